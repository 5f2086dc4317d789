#pragma once

#include <optional>

#include "config/condition.h"
#include "content/catalogue/sticker_book_repository.h"
#include "events/event_board/board_event.h"
#include "live/event_kind.h"

namespace events {

/// One big book with its settings as an event.
struct BigStickerBookInfo {
    std::string UniqueId;
    std::string StickerBookId;
    engine::Color Color{0, 0, 0, 0}, EmitterColor{0, 0, 0, 0};
    std::string BackgroundId;
    int64_t BackgroundVersion = 0;
    // Seconds between two pop-ups that open by themselves.
    float EventComingSoonPopUpGAP = 1500, EventStartPopUpGAP = 600, ShowBattlePassIfEnterFromCoreGap = 600;
    float DropChance = 102;  ///< The chance that a sticker finished on the main board drops special energy.
    int DropCount = 3;
    live::BattlePassConfig BattlePassConfig;
    config::ConditionWrapper AvailableCondition = config::ConditionWrapper::None();
    RECORD(UniqueId, StickerBookId, Color, EmitterColor, BackgroundId, BackgroundVersion,
           EventComingSoonPopUpGAP, EventStartPopUpGAP, ShowBattlePassIfEnterFromCoreGap, DropChance,
           DropCount, BattlePassConfig, AvailableCondition)
    USABLE(AsCount(DropCount))
};

struct BigStickerBookConfig {
    static constexpr char DocumentKey[] = "BigStickerBookConfig";
    int StartedAtOnce = 1;
    std::vector<BigStickerBookInfo> Infos;
    RECORD(StartedAtOnce, Infos)
    /// Null when the book doesn't exist or isn't in the catalogue.
    const BigStickerBookInfo* TryGetInfo(const std::string& uniqueId) const;
    /// Chooses one of the candidates, which are separated by commas: an unfinished book before finished ones,
    /// and then the one played least. A single candidate is taken unchecked. Books that other events play now
    /// come last, since an event clears its book when it begins.
    std::string ChooseByPriority(const std::string& candidates,
                                 const std::vector<std::string>& booksInPlay = {}) const;
};

/// A big book's progress, and in how many events it was played.
class BigStickerBookRepository : public content::StickerBookRepository {
  public:
    explicit BigStickerBookRepository(const std::string& id)
        : StickerBookRepository(id), _startedEventCount("started_big_sticker_book_event_count" + id) {}
    int StartedEventCount() const { return _startedEventCount; }
    void SetStickerBookOpened() override;

  private:
    frame::SavedIntWrapper _startedEventCount;
};

/// An event with one big book: that of its candidates which was played least. Once begun, the event keeps its
/// book.
class BigStickerBookEventWrapper : public BoardEventWrapper, public frame::IExtendableDurationEvent {
  public:
    BigStickerBookEventWrapper(live::EventRow row, live::LevelGetter level,
                               const EventBoardKind& kind = BigStickerBookBoard);

    // For the gallery's cards.
    bool IsCanStartEvent(const std::string& stickerBookId) const;
    bool TryStartEvent(const std::string& stickerBookId);

    // Offers that sell more time use these.
    bool IsValid() const override { return _info.has_value(); }
    live::UniqueEventState State() const override { return BoardEventWrapper::State(); }
    double CalculateSecondsUntilChangeState() const override {
        return BoardEventWrapper::CalculateSecondsUntilChangeState();
    }
    void ExtendDuration(int seconds) override { BoardEventWrapper::ExtendDuration(seconds); }
    float GetProgress() const override;
    bool TryStartEvent() override { return BoardEventWrapper::TryStartEvent(); }
    std::string GetLevelName() const override { return Title(); }

    /// Chooses the book once more, now that the other runs are known.
    void LateInitialize() override;
    void SetStarted() override;
    bool IsCanCreateView() const override;
    bool IsCanStartEvent() const override;
    std::vector<std::string> Packs() const override;
    /// Whether the event's book is finished.
    bool IsComplete() const override;

    const std::string& TargetStickerBookId() const override;
    const live::BattlePassConfig* Pass() const override { return _info ? &_info->BattlePassConfig : nullptr; }
    std::string Title() const override;
    EventBoardLook Look() const override;
    live::UniqueEventPopUpPresenter::Options PopUpRules() const override;
    float ShowBattlePassGap() const override { return _info->ShowBattlePassIfEnterFromCoreGap; }
    std::string MapSaveKey(const std::string&) const override { return "big_stickerBook_event_" + Id(); }
    std::string PassLevelName() const override { return Title(); }
    Visit Begin(const std::string& stickerBookId) override;
    EnergyDrop Drop() const override { return {_info->DropChance, _info->DropCount}; }
    bool IsDropOver(const std::string&) const override { return HasBegun() && IsFull(_info->StickerBookId); }

  protected:
    std::vector<std::string> StickerBookIds() const override { return {_info->StickerBookId}; }
    bool IsToBeginAnew() const override { return _info && !HasBegun(); }
    int CountInRun(int (Book::*count)() const) const override;

  private:
    void Select(const std::vector<std::string>& booksInPlay);
    std::string _selectedId;
    frame::SavedStringWrapper _savedChoice;
    std::optional<BigStickerBookInfo> _info;
};

class BigStickerBookSpecialEventWrapper : public BigStickerBookEventWrapper {
  public:
    BigStickerBookSpecialEventWrapper(live::EventRow row, live::LevelGetter level)
        : BigStickerBookEventWrapper(std::move(row), std::move(level), BigStickerBookSpecialBoard) {}
};

live::EventKind BigStickerBookKind();
live::EventKind BigStickerBookSpecialKind();
/// The gallery's cards start the event of their book.
void ConnectGallery();

}  // namespace events
