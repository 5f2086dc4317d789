#pragma once

#include "config/condition.h"
#include "engine/log.h"
#include "engine/node.h"
#include "engine/time.h"

namespace debug {

/// Tells testers whether a condition holds for the present player, and how long the answer took.
class AttributeChecker : public engine::Component {
  public:
    explicit AttributeChecker(config::ConditionWrapper dataToCheck) : _dataToCheck(std::move(dataToCheck)) {}
    void CheckAttribute() {
        const double start = engine::Time::RealNow();
        _result = _dataToCheck.IsTrue();
        engine::log::Info("End Check with result: {}; Time spend {}ms", _result ? "True" : "False",
                          int((engine::Time::RealNow() - start) * 1000));
    }
    bool Result() const { return _result; }

  private:
    config::ConditionWrapper _dataToCheck;
    bool _result = false;
};

}  // namespace debug
