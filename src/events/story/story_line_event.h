#pragma once

#include <optional>

#include "events/event_board/board_event.h"
#include "events/story/story_line_grid.h"
#include "live/event_kind.h"
#include "menu/stories_page.h"

namespace events {

/// A story told in books: a player who finishes one reads on, and plays the next.
class StoryLineEventWrapper : public BoardEventWrapper {
  public:
    StoryLineEventWrapper(live::EventRow row, live::LevelGetter level,
                          const EventBoardKind& kind = StoryLineBoard);

    const StoryLineConfig& Config() const { return *_config; }
    StoryLineGridWrapper& Grid() { return *_grid; }
    /// False as long as a finished story can be told again.
    bool IsComplete() const override { return IsTold() && !IsToBeginAnew(); }

    /// The first time, and before a finished story begins anew, the player sees its page instead of the
    /// board.
    bool TryStartEvent() override;
    /// Leads from the story's page to the board.
    void StartBoard();
    /// Opens the story's page. `isCanPlay`: it has a play button whenever there is something to play. Only a
    /// page with that button can forbid to leave it.
    void OpenStoryLineViewIsCan(bool isCanHide, bool isCanPlay = true);

    std::vector<std::string> Packs() const override;

    /// For testers: finishes the present book.
    void Skip();

    const std::string& TargetStickerBookId() const override { return _targetStickerBookId; }
    const live::BattlePassConfig* Pass() const override {
        return _config ? &_config->BattlePassConfig : nullptr;
    }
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
    bool IsDropOver(const std::string& stickerBookId) const override { return IsFull(stickerBookId); }

  protected:
    std::vector<std::string> StickerBookIds() const override { return _config->StoryIds; }
    /// True for a finished story. An unfinished one goes on where the player left it; when it is finished
    /// before the pass is, it is told once more, so that every level can be reached.
    bool IsToBeginAnew() const override;
    int CountInRun(int (Book::*count)() const) const override;

  private:
    bool IsTold() const { return _config && _config->IsComplete(); }
    void UpdateTargetStickerBookId();
    int CountStickers(int (Book::*count)() const) const;

    std::optional<StoryLineConfig> _config;
    std::optional<StoryLineGridWrapper> _grid;
    std::string _targetStickerBookId;
    frame::SavedBoolWrapper _isFirstTryStart;
    /// The number of stickers finished in earlier runs, which don't count for this run's pass. Below 0 when
    /// the story is told again within the run.
    frame::SavedIntWrapper _finishedBefore;
    bool _isNeedShowStoryLineViewOnEnter = false;
};

class StoryLineSpecialEventWrapper : public StoryLineEventWrapper {
  public:
    StoryLineSpecialEventWrapper(live::EventRow row, live::LevelGetter level)
        : StoryLineEventWrapper(std::move(row), std::move(level), StoryLineSpecialBoard) {}
};

live::EventKind StoryLineKind();
live::EventKind StoryLineSpecialKind();
/// All stories for the menu's page.
std::vector<menu::StoryLine> AllStories();

}  // namespace events
