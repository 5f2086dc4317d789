#include "board/stickers_list.h"

#include <algorithm>
#include <map>

#include "board/sticker.h"

namespace board {

namespace {

template <class Groups, class Key>
std::vector<Sticker*> Group(const Groups& groups, const Key& key) {
    auto group = groups.find(key);
    return group == groups.end() ? std::vector<Sticker*>() : group->second;
}

}  // namespace

void StickersListWrapper::Add(Sticker& sticker) {
    _stickers.push_back(&sticker);
    _stickersByStickerBookId[sticker.StickerBookId()].push_back(&sticker);
    _stickersByType[&sticker.Kind()].push_back(&sticker);
}

bool StickersListWrapper::Remove(Sticker& sticker) {
    if (std::erase(_stickers, &sticker) == 0) return false;
    std::erase(_stickersByStickerBookId[sticker.StickerBookId()], &sticker);
    std::erase(_stickersByType[&sticker.Kind()], &sticker);
    return true;
}

bool StickersListWrapper::Contains(const Sticker& sticker) const {
    return std::find(_stickers.begin(), _stickers.end(), &sticker) != _stickers.end();
}

std::vector<Sticker*> StickersListWrapper::GetStickers(const std::string& stickerBookId) const {
    return Group(_stickersByStickerBookId, stickerBookId);
}

std::vector<Sticker*> StickersListWrapper::GetStickers(const StickerKind& kind) const {
    return Group(_stickersByType, &kind);
}

std::pair<Sticker*, Sticker*> StickersListWrapper::TryFindMerge() const {
    std::map<std::pair<std::string_view, int>, Sticker*> first;
    for (Sticker* sticker : _stickers) {
        std::pair<std::string_view, int> key{sticker->Id(), sticker->CurrentStageIndex()};
        auto equal = first.find(key);
        if (equal == first.end()) {
            if (sticker->IsCanDragAndDrop()) first.emplace(key, sticker);
        } else if (equal->second->IsCanMerge(*sticker)) {
            return {equal->second, sticker};
        }
    }
    return {};
}

void StickersListWrapper::MergeAll() {
    for (auto [first, second] = TryFindMerge(); first; std::tie(first, second) = TryFindMerge())
        first->TryMerge(*second);
}

}  // namespace board
