#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "frame/custom_transform.h"
#include "frame/saved.h"

namespace board {

class Sticker;

/// One sticker of a stored board. The names are those of the stored text.
struct ActiveStickerInfo {
    std::string EmitterId;  ///< The book, or "custom_emitter".
    int StickerIndex = 0, StageIndex = 0;
    std::string TemplateId;
    frame::CustomTransform CustomTransform;
    std::optional<std::string> UniqueSavesJson;  ///< Further state of its kind.
    RECORD(EmitterId, StickerIndex, StageIndex, TemplateId, CustomTransform, UniqueSavesJson)

    bool IsOfNoBook() const;
};

struct ActiveStickersSaveData {
    std::vector<ActiveStickerInfo> ActiveStickerInfos;
    RECORD(ActiveStickerInfos)
};

/// What a stored board is checked against.
struct BoardSaveRules {
    std::function<bool(const std::string& stickerBookId, int stickerIndex)> IsStickerOpened;
    std::function<bool(const std::string& stickerBookId)> IsStickerBookDownloaded;
    std::function<bool(engine::Vec2 position)> IsOutOfBounds;
};

/// Keeps a board's stickers from one visit to the next.
class ActiveStickersSaver {
  public:
    explicit ActiveStickersSaver(const std::string& saveKey) : _saved(saveKey) {}
    /// Empty when nothing is stored or the text cannot be read.
    ActiveStickersSaveData GetData() const { return _saved.Value(); }
    void SaveData(const ActiveStickersSaveData& data) const { _saved.SetValue(data); }
    /// Takes stickers off a board that is not open now.
    std::vector<ActiveStickerInfo> TakeOut(
        const std::function<bool(const ActiveStickerInfo&)>& isWanted) const;
    static ActiveStickersSaveData Describe(const std::vector<Sticker*>& stickers);
    /// Removes stickers that were collected meanwhile, and moves those whose book isn't loaded, or isn't in
    /// today's catalogue, to `keptAside`. Returns whether any of the rest lies outside the board.
    static bool Validate(ActiveStickersSaveData& data, std::vector<ActiveStickerInfo>& keptAside,
                         const BoardSaveRules& rules);

  private:
    frame::SavedRecord<ActiveStickersSaveData> _saved;
};

}  // namespace board
