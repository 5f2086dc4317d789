#pragma once

#include <string>
#include <vector>

#include "content/catalogue/level_configs_container.h"

namespace core {

/// Chooses the books on the main board: all that are not finished, of which the first few are open. A new
/// player has only one until it is finished.
class BaseIdsController {
  public:
    explicit BaseIdsController(content::ILevelConfigsContainer& catalogue);

    const std::vector<std::string>& ActualIds() const { return _actualIds; }
    /// The open ones, whose content the board needs.
    std::vector<content::LevelInfoPtr> GetNeedToDownloadInfos() const;

  private:
    content::ILevelConfigsContainer& _catalogue;
    std::vector<std::string> _actualIds;
    size_t _alwaysOpenCount;
};

}  // namespace core
