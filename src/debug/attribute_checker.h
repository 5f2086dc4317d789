#pragma once

#include "config/condition.h"
#include "engine/log.h"
#include "engine/time.h"

namespace debug {

/// Tells testers whether a condition holds for the present player, and how long the answer took.
class AttributeChecker {
  public:
    explicit AttributeChecker(config::ConditionWrapper dataToCheck) : _dataToCheck(std::move(dataToCheck)) {}
    bool CheckAttribute() const {
        const double start = engine::Time::RealNow();
        const bool result = _dataToCheck.IsTrue();
        engine::log::Info("End Check with result: {}; Time spend {}ms", result ? "True" : "False",
                          int((engine::Time::RealNow() - start) * 1000));
        return result;
    }

  private:
    config::ConditionWrapper _dataToCheck;
};

}  // namespace debug
