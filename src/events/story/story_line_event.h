#pragma once

#include <optional>

#include "events/event_board/board_event.h"
#include "events/story/story_line_grid.h"
#include "live/events_system.h"
#include "menu/stories_page.h"

namespace events {

/// A story told in books: a player who finishes one reads on, and plays the next.
class StoryLineEventWrapper : public BoardEventWrapper {
  public:
    StoryLineEventWrapper(live::EventRow row, live::LevelGetter level,
                          const EventBoardKind& kind = StoryLineBoard);

    const StoryLineConfig& Config() const { return *_config; }
    StoryLineGridWrapper& Grid() { return *_grid; }
    /// Not yet in a run that tells a finished story from the beginning.
    bool IsComplete() const override { return IsTold() && BooksToBeginAnew().empty(); }

    /// The first time the story's page comes before the board.
    bool TryStartEvent() override;
    /// From its page.
    void StartBoard();
    /// Whether one may leave it, and play from it; by default whenever the event can be played.
    void OpenStoryLineViewIsCan(bool isCanHide, std::optional<bool> isCanPlay = {});

    std::vector<std::string> Packs() const override;

    /// For testers: the present book is finished.
    void Skip();

    const std::string& TargetStickerBookId() const override { return _targetStickerBookId; }
    const live::BattlePassConfig* Pass() const override {
        return _config ? &_config->BattlePassConfig : nullptr;
    }
    int CalculatePastedStickersCount() const override;
    std::string Title() const override { return _config->Title; }
    EventBoardLook Look() const override;
    live::EventSkin Skin() const override;
    void GetIcon(SpriteReceiver callback) const override;
    void GetGround(SpriteReceiver callback) const override;
    live::UniqueEventPopUpPresenter::Options PopUpRules() const override;
    float ShowBattlePassGap() const override { return 600; }
    std::string MapSaveKey(const std::string& stickerBookId) const override;
    std::string PassLevelName() const override { return _config->Id; }
    Visit Begin(const std::string& stickerBookId) override;
    void StickerBookCompleted() override;
    void BoardEntered() override;
    bool HasPage() const override { return true; }
    void OpenPage() override { OpenStoryLineViewIsCan(true, false); }
    EnergyDrop Drop() const override { return {_config->DropChance, _config->DropCount}; }
    /// Of the main board's own book.
    bool IsDropOver(const board::Sticker& collected) const override;

  protected:
    /// All of a finished story; in one that isn't the player reads on.
    std::vector<std::string> BooksToBeginAnew() const override;

  private:
    bool IsTold() const { return _config && _config->IsComplete(); }
    void UpdateTargetStickerBookId();
    int CountPastedStickers() const;

    /// A copy: its pass belongs to this run alone.
    std::optional<StoryLineConfig> _config;
    std::optional<StoryLineGridWrapper> _grid;
    std::string _targetStickerBookId;
    frame::SavedBoolWrapper _isFirstTryStart;
    /// What was pasted in earlier runs doesn't count for this one's pass.
    frame::SavedIntWrapper _pastedBefore;
    bool _isNeedShowStoryLineViewOnEnter = false;
};

class StoryLineSpecialEventWrapper : public StoryLineEventWrapper {
  public:
    StoryLineSpecialEventWrapper(live::EventRow row, live::LevelGetter level)
        : StoryLineEventWrapper(std::move(row), std::move(level), StoryLineSpecialBoard) {}
};

live::EventKind StoryLineKind();
live::EventKind StoryLineSpecialKind();
/// For the menu.
std::vector<menu::StoryLine> AllStories();

}  // namespace events
