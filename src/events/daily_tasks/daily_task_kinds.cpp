/*
 * Describes the daily tasks in one table and works from its rows: what signal moves a task, how
 * its title reads and which events it depends on. A configuration passes through
 * LeaveOutUnknownTasks first, because the later steps look up the row with DailyTaskKind::Of,
 * which throws for an unknown type. IsDailyTaskAvailable then tells whether a task can be
 * fulfilled in a given day, and CountDailyTask listens to the row's signal and feeds
 * TrySetProgress. Task states belong to the caller and are changed in place.
 */
#include "events/daily_tasks/daily_task_kinds.h"

#include <fmt/format.h>

#include <algorithm>
#include <limits>
#include <stdexcept>

#include "board/board_save.h"
#include "board/deliveries/delivery_config.h"
#include "board/sticker_template.h"
#include "config/remote_settings.h"
#include "content/catalogue/level_configs_container.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "engine/log.h"
#include "events/event_board/board_event.h"
#include "frame/constants.h"
#include "frame/global_actions_service.h"
#include "frame/time_utils.h"
#include "live/events_system.h"
#include "services/ads/ad_service.h"

namespace events {

using frame::GlobalActionsService;
using frame::Service;

namespace {

using Heard = DailyTaskKind::Heard;

// The signal is a template argument, so each use becomes a plain function of the same form that
// fits into the table. A signal without a value counts as 1.
template <auto Event>
engine::Connection Once(Heard heard) {
    return (Service<frame::IGlobalActionsService>().*Event).Subscribe([heard] { heard(1); });
}

// Passes on the number that the signal carries. The rows that count by Best use this, since their
// signals report a score or stage reached and not an increase.
template <auto Event>
engine::Connection Value(Heard heard) {
    return (Service<frame::IGlobalActionsService>().*Event).Subscribe(std::move(heard));
}

template <economy::EnergyType Type>
engine::Connection Energy(Heard heard) {
    return Service<economy::IEnergyService>().EnergySpent.Subscribe([heard](auto type, int amount) {
        // The signal covers the spending of every energy type, so without this test blue energy
        // would also count for the task of base energy.
        if (type == Type) heard(amount);
    });
}

engine::Connection Gems(Heard heard) {
    auto& gems = Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard);
    return gems.CurrencySpent.Subscribe(std::move(heard));
}

engine::Connection RewardedVideo(Heard heard) {
    return Service<services::IAdService>().RewardedVideoCompleted.Subscribe([heard] { heard(1); });
}

/// Whether there are still as many books to deliver as the task demands.
bool AreDeliveriesOpen(int books) {
    // Deliveries are closed below the opening level or without settings for them. Otherwise
    // unfinished books are counted: with 3 books, one of them complete, a task for 2 is possible
    // and one for 3 isn't.
    const auto config = config::GetConfig<board::DeliveryConfig>();
    if (frame::Constants::PlayerLevel() < config->GetOpeningPlayerLevel() ||
        !config->TryGetDeliverySettings())
        return false;
    auto& levels = content::Catalogue();
    return std::ranges::count_if(levels.GetIds(content::IdsKey::Delivery), [&](const std::string& id) {
               return !levels.GetRepository(id).IsStickerBookComplete();
           }) >= books;
}

using board::StickerTemplateIdConventions::GetStickerTemplateInfo;

/// What the stickers on the event's board have cost. Each was made of stickers of the first stage.
int EnergyOnBoard(const BoardEventWrapper& event) {
    // Before the run begins, the saved board can't count as energy spent in it.
    if (!event.HasBegun()) return 0;
    const board::ActiveStickersSaver saver(event.MapSaveKey(event.TargetStickerBookId()));
    int energy = 0;
    // Each stage is worth twice the one before: index 0 gives 1, index 3 gives 1 << 3 = 8. The
    // clamp keeps a saved index from shifting by a negative number or beyond the template's
    // stages. Stickers of no book don't bring the event's books forward and are left out.
    for (const auto& sticker : saver.GetData().ActiveStickerInfos)
        if (!sticker.IsOfNoBook())
            energy += 1 << std::clamp(sticker.StageIndex, 0,
                                      GetStickerTemplateInfo(sticker.TemplateId).StagesCount);
    return energy;
}

/// How much the event still takes. Counts by the pass, whose points are all stickers of the event's books.
int LeftIn(const live::UniqueEventWrapper& event, DailyTaskKind::Stock stock) {
    const auto* board = dynamic_cast<const BoardEventWrapper*>(&event);
    // An event without a board or a pass sets no limit, so the largest int lets every target
    // through.
    if (!board || !board->Pass()) return std::numeric_limits<int>::max();
    const int stickers = board->Pass()->CalculateSumCountForOpenLevel(board->Pass()->MaxLevel());
    if (stock != DailyTaskKind::Stock::EnergyToSpend) return stickers - board->CalculatePastedStickersCount();
    const int energyOfSticker = GetStickerTemplateInfo("").MaxFirstStageStickersCount();
    // With 100 stickers in the pass, 90 finished, 64 energy for each and 40 already on the board,
    // (100 - 90) * 64 - 40 = 600 energy can still be spent. Finished stickers are subtracted here
    // instead of pasted ones, since they take no more energy even while they wait to be pasted.
    return (stickers - board->CalculateFinishedStickersCount()) * energyOfSticker - EnergyOnBoard(*board);
}

/// What the nearest run of these events is called.
std::string PresentName(const std::vector<live::UniqueEventType>& types) {
    auto runs = live::Events().GetAllEvents();
    std::erase_if(runs,
                  [&](const auto& run) { return std::ranges::count(types, run->UniqueEventType()) == 0; });
    const auto run = live::PresentRun(runs);
    // Without a matching run, or with one that has no title, the task still reads well: "Score 500
    // in the event".
    const std::string name = run ? run->Title() : "";
    return name.empty() ? "the event" : name;
}

}  // namespace

// In the titles {0} is the target, {1} the plural ending and {2} the name of the present event. A
// row's events are alternatives: one suitable event is enough, and an empty list asks for none.
// The stock after them says what limits the target in IsDailyTaskAvailable. The table is static,
// so references handed out by Of stay valid. A type without a row is removed from the
// configuration as unknown.
const std::vector<DailyTaskKind>& DailyTaskKind::All() {
    using enum DailyTaskType;
    using enum DailyTaskGroup;
    using enum Counting;
    using enum Stock;
    using enum live::UniqueEventType;
    using Hub = GlobalActionsService;
    using economy::EnergyType;
    // clang-format off
    static const std::vector<DailyTaskKind> kinds = {
        {MergeCore, CoreGameplay, Add, Once<&Hub::CoreMerged>, "Merge {0} sticker{1} on the main board", "sunflower"},
        {CollectCoreSticker, CoreGameplay, Add, Once<&Hub::CoreStickerCollected>, "Complete {0} sticker{1} on the main board", "butterfly"},
        {PasteBigStickerBook, TimeLimitedEvent, Add, Once<&Hub::BigStickerBookStickerPasted>, "Stick {0} sticker{1} in the big book", "gallery", {BigStickerBook}, StickersToPaste},
        {SpendBaseEnergy, CoreGameplay, Add, Energy<EnergyType::Base>, "Spend {0} energy", "energy"},
        {SpendGems, Monetization, Add, Gems, "Spend {0} gem{1}", "hard_curr"},
        {LogInDays, Basic, Add, Once<&Hub::LoggedIn>, "Log in on {0} days", "calendar", {}, LogIns, "Log in today"},
        {CompleteClassicStickerBook, CoreGameplay, Add, Once<&Hub::ClassicStickerBookCompleted>, "Finish {0} book{1} of the main board", "book"},
        {SpendBlueEnergy, TimeLimitedEvent, Add, Energy<EnergyType::Blue>, "Spend {0} blue energy", "energy_blue", {BigStickerBook, StoryLine}, EnergyToSpend},
        {SpendSpecialEnergy, TimeLimitedEvent, Add, Energy<EnergyType::Special>, "Spend {0} special energy", "energy_special", {BigSpecialStickerBook, StoryLineSpecial}, EnergyToSpend},
        {PasteBigStickerBookSpecial, TimeLimitedEvent, Add, Once<&Hub::BigStickerBookSpecialStickerPasted>, "Stick {0} sticker{1} in the special book", "palette", {BigSpecialStickerBook}, StickersToPaste},
        {SendDeliveryElement, TimeLimitedEvent, Add, Once<&Hub::DeliveryElementSent>, "Send {0} sticker{1} by van", "delivery", {}, DeliveryBooks},
        {CompleteDeliveryBook, TimeLimitedEvent, Add, Once<&Hub::DeliveryBookCompleted>, "Deliver {0} book{1}", "delivery", {}, DeliveryBooks, nullptr, 3},
        {ReachFruitDropScore, TimeLimitedEvent, Best, Value<&Hub::FruitDropScoreChanged>, "Score {0} in {2}", "trophy", {FallStickersEvent}},
        {MergeFruitDropItem, TimeLimitedEvent, Add, Once<&Hub::FruitDropMerged>, "Merge {0} pair{1} in {2}", "magnet", {FallStickersEvent}},
        {ReachHorseRaceStage, TimeLimitedEvent, Best, Value<&Hub::HorseRaceStageReached>, "Win race stage {0}", "finish_flag", {RaceEvent}},
        {UseHint, TimeLimitedEvent, Add, Once<&Hub::HintUsed>, "Use {0} hint{1} in an event's book", "sticker_book_hint", {BigStickerBook, StoryLine, BigSpecialStickerBook, StoryLineSpecial}, StickersToFind},
        {WatchRewardedVideo, Monetization, Add, RewardedVideo, "Watch {0} video{1}", "video"},
        {UnlockBubble, Monetization, Add, Once<&Hub::BubbleUnlocked>, "Open {0} bubble{1}", "bubble"},
        {PasteStory, TimeLimitedEvent, Add, Once<&Hub::StoryStickerPasted>, "Stick {0} sticker{1} in the story", "scroll", {StoryLine}, StickersToPaste},
        {PasteStorySpecial, TimeLimitedEvent, Add, Once<&Hub::StorySpecialStickerPasted>, "Stick {0} sticker{1} in the special story", "scroll", {StoryLineSpecial}, StickersToPaste},
    };
    // clang-format on
    return kinds;
}

const DailyTaskKind& DailyTaskKind::Of(DailyTaskType type) {
    auto found = std::ranges::find(All(), type, &DailyTaskKind::Type);
    if (found == All().end())
        throw std::out_of_range(fmt::format("there is no daily task type {}", int(type)));
    return *found;
}

std::string DailyTaskKind::Title(int targetValue) const {
    // Only a row with its own wording for one takes this way: logging in on 1 day becomes "Log in
    // today".
    if (targetValue == 1 && TitleOfOne) return TitleOfOne;
    // The events are searched only for titles that name one. Formatting ignores the arguments that
    // a title doesn't use, so all rows can share one call: 1 gives "Merge 1 sticker on the main
    // board", 5 gives "Merge 5 stickers".
    const bool isNamingEvent = std::string_view(TitleFormat).find("{2}") != std::string_view::npos;
    return fmt::format(fmt::runtime(TitleFormat), targetValue, targetValue == 1 ? "" : "s",
                       isNamingEvent ? PresentName(Events) : "");
}

void LeaveOutUnknownTasks(DailyTasksConfiguration& configuration) {
    for (auto& difficulty : configuration.Difficulties)
        for (auto& day : difficulty.Days)
            std::erase_if(day.Tasks, [](const DailyTaskDefinition& task) {
                // Searches the table itself instead of calling Of, which would throw for just the
                // types that are to be removed here.
                const bool isUnknown =
                    std::ranges::count(DailyTaskKind::All(), task.Type, &DailyTaskKind::Type) == 0;
                if (isUnknown)
                    engine::log::Warning("daily task {} is of unknown type {}", task.Id, int(task.Type));
                return isUnknown;
            });
}

bool IsDailyTaskAvailable(const DailyTaskDefinition& definition, const DailyTaskAvailabilityContext& day) {
    // A target of 0 would be reached before anything was done.
    if (definition.TargetValue <= 0) return false;
    using enum DailyTaskKind::Stock;
    const DailyTaskKind& kind = DailyTaskKind::Of(definition.Type);
    if (kind.Takes == LogIns) return definition.TargetValue <= day.LogInsLeft;
    if (kind.Takes == DeliveryBooks) return AreDeliveriesOpen(definition.TargetValue);
    // Stickers are pasted and energy is spent by playing on, but nobody has to use hints. When a later day
    // comes, only a book that begins with it is sure to have places left to find.
    const bool isNewBookNeeded = kind.Takes == StickersToFind && day.Start > frame::TimeUtils::NowTime();
    // One event has to meet all conditions by itself: two events with 5 places left each don't
    // allow a target of 8. Where a new book is needed, asking again with the start a day earlier
    // finds the events that were there before, and refuses them.
    return kind.Events.empty() || std::ranges::any_of(live::Events().GetAllEvents(), [&](const auto& event) {
               return std::ranges::count(kind.Events, event->UniqueEventType()) > 0 &&
                      event->IsAvailableDuring(day.Start, day.End) &&
                      !(isNewBookNeeded && event->IsAvailableDuring(day.Start.AddDays(-1), day.End)) &&
                      !(event->IsStarted() && event->IsComplete()) &&
                      definition.TargetValue <= LeftIn(*event, kind.Takes);
           });
}

bool TrySetProgress(const DailyTaskDefinition& definition, DailyTaskState& state, int64_t progress) {
    // The upper bound is raised to at least 0, because std::clamp is undefined when the bounds are
    // reversed. With a target of 10, a progress of 13 is stored as 10.
    const int clamped = int(std::clamp<int64_t>(progress, 0, std::max(definition.TargetValue, 0)));
    // Progress only rises, so a lower score after a better one changes nothing. A full or claimed
    // task returns false as well, which spares the caller a needless notice.
    if (state.IsClaimed || clamped <= state.Progress) return false;
    state.Progress = clamped;
    return true;
}

engine::Connection CountDailyTask(const DailyTaskDefinition& definition, DailyTaskState& state,
                                  std::function<void(int taskId)> changed) {
    const DailyTaskKind& kind = DailyTaskKind::Of(definition.Type);
    const bool isSum = kind.Count == DailyTaskKind::Counting::Add;
    // The listener keeps references to the definition and the state, so both must stay in place
    // for as long as the connection lives.
    return kind.Listen([&definition, &state, isSum, changed = std::move(changed)](int amount) {
        // Add puts the amount on top of what is stored, Best offers it as it is: from 8, an amount
        // of 5 leads to 13 or leaves 8. The sum is made in 64 bits so that a large amount can't
        // overflow before it is clamped.
        if (TrySetProgress(definition, state, isSum ? int64_t(state.Progress) + amount : amount))
            changed(definition.Id);
    });
}

}  // namespace events
