#pragma once

#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace board {

class Sticker;
struct StickerKind;

/// The stickers that lie on a board, in the order in which they came.
class StickersListWrapper {
  public:
    int Count() const { return int(_stickers.size()); }
    void Add(Sticker& sticker);
    /// Returns whether the sticker was in the list.
    bool Remove(Sticker& sticker);
    bool Contains(const Sticker& sticker) const;
    /// The live list: copy it before a loop that may remove stickers.
    const std::vector<Sticker*>& GetActiveStickers() const { return _stickers; }
    std::vector<Sticker*> GetStickers(const std::string& stickerBookId) const;
    /// The stickers of exactly this kind.
    std::vector<Sticker*> GetStickers(const StickerKind& kind) const;
    /// The first two stickers that would merge. The earlier one comes first and can be dragged.
    std::pair<Sticker*, Sticker*> TryFindMerge() const;
    /// Merges until no pair is left.
    void MergeAll();

  private:
    std::vector<Sticker*> _stickers;
    std::unordered_map<std::string, std::vector<Sticker*>> _stickersByStickerBookId;
    std::unordered_map<const StickerKind*, std::vector<Sticker*>> _stickersByType;
};

}  // namespace board
