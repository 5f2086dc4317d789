/*
 * Decides at construction which unfinished books are open, marks them so in the catalogue and
 * makes the first the last active one. The list is not refreshed later, so it shows the books as
 * they were then.
 */
#include "core/ids_controller.h"

#include <algorithm>

#include "content/catalogue/changed_catalogue.h"
#include "frame/constants.h"

namespace core {

using frame::Constants::LastActiveLevelType;
using frame::Constants::LastActiveStickerBookId;

BaseIdsController::BaseIdsController(content::ILevelConfigsContainer& catalogue)
    : _catalogue(catalogue), _alwaysOpenCount(size_t(std::max(catalogue.LevelAlwaysOpenCount(), 1))) {
    // The books go on before the player has finished the last one.
    _catalogue.TryIncreaseLevelConfiguration(catalogue.LevelAlwaysOpenCount());
    _actualIds = content::UnfinishedBooks(_catalogue);
    // Must come before the loop below, which opens as many books as this count says.
    if (content::IsNewcomer(_catalogue)) _alwaysOpenCount = 1;

    for (size_t i = 0; i < std::min(_alwaysOpenCount, _actualIds.size()); ++i)
        _catalogue.GetRepository(_actualIds[i]).SetStickerBookOpened();
    // With no unfinished book, the last active one stays as it was.
    if (_actualIds.empty()) return;
    LastActiveStickerBookId = _actualIds.front();
    LastActiveLevelType = frame::LevelTypes::Merge;
}

std::vector<content::LevelInfoPtr> BaseIdsController::GetNeedToDownloadInfos() const {
    std::vector<content::LevelInfoPtr> infos;
    for (size_t i = 0; i < std::min(_alwaysOpenCount, _actualIds.size()); ++i)
        infos.push_back(_catalogue.GetInfo(_actualIds[i]));
    return infos;
}

}  // namespace core
