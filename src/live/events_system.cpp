/*
 * Turns the configured rows into the list of live events and answers questions about it for the
 * clean-up, the store and the boards. Initialize must come first, as the other methods walk the
 * list it fills. GiveUnfinishedPurchases and BringHome then hand over what is still owed. Wherever
 * an event is started, ended or paid out, each event gets a Guard of its own.
 */
#include "live/events_system.h"

#include <fmt/format.h>

#include "config/error_events.h"
#include "content/packs/memory_free_up.h"
#include "economy/offers/time_extension_offer.h"
#include "economy/purchases/iap_service.h"
#include "engine/log.h"
#include "frame/remote_time.h"
#include "frame/time_utils.h"
#include "live/as_started.h"
#include "live/event_kind.h"
#include "live/pass_settlement.h"

namespace live {

namespace {

// Throws for a null row, which Initialize turns into a report. A type without an entry in
// EventKinds still becomes an event, with the plain rules.
std::shared_ptr<UniqueEventWrapper> CreateWrapper(const EventRow& row, const LevelGetter& level) {
    if (!row) throw std::invalid_argument("the row is missing");
    const auto kind = EventKinds().find(row->UniqueEventType);
    return kind == EventKinds().end() ? Rules<UniqueEventWrapper>(row, level)
                                      : kind->second.Create(row, level);
}

// The row may be null here, since a null row is one of the errors that lead to this report.
void Report(const EventRow& row, const std::exception& error) {
    const std::string description =
        row ? fmt::format("{}_{}_{}", row->Id, row->UniqueEventId, ToText(row->UniqueEventType)) : "empty";
    const std::string message =
        fmt::format("CRITICAL LOAD ERROR IN EVENT: {}\n{}", description, error.what());
    config::ForceSendErrorEvent(config::ErrorEventType::Error, message);
    engine::log::Error("{}", message);
}

// Gives each element of the list its own ReadJson, so that an error can be caught per row and not
// for the whole list.
struct PlannedRow {
    EventRow Row;
};
void WriteJson(frame::JsonWriter& writer, const PlannedRow& planned) {
    writer.Write(planned.Row);
}
void ReadJson(const frame::Json& json, PlannedRow& planned) {
    try {
        frame::JsonReader::Read(json, planned.Row);
    } catch (const frame::JsonError& error) {
        engine::log::Error("A planned event can't be read: {}", error.what());
    }
}

}  // namespace

void WriteJson(frame::JsonWriter& writer, const EventRows& rows) {
    // Without the cast the same overload could be chosen again and call itself without end.
    writer.Write(static_cast<const std::vector<EventRow>&>(rows));
}

void ReadJson(const frame::Json& json, EventRows& rows) {
    std::vector<PlannedRow> planned;
    frame::JsonReader::Read(json, planned);
    // Cleared only after the list was read: if that throws, the old rows stay.
    rows.clear();
    for (auto& [row] : planned) rows.push_back(std::move(row));
}

// Marks the packs of all kinds first, then keeps those of events that are not over. A pack in use
// may get both calls.
void DecideEventPacks(content::BundleDecisions& decisions) {
    auto each = [](const std::vector<std::string>& packs, auto decide) {
        for (const auto& pack : packs)
            if (!pack.empty()) decide(pack);
    };
    for (const auto& [type, kind] : EventKinds())
        if (kind.AllPacks)
            each(kind.AllPacks(), [&](const std::string& pack) { decisions.MarkForDeletion(pack); });
    // On the device's own clock a running event may look as if it were over.
    const bool isTimeKnown = frame::IsTimeTrusted();
    for (const auto& event : Events().GetAllEvents()) {
        if (isTimeKnown && event->State() == UniqueEventState::NotAvailable) continue;
        auto packs = event->Packs();
        // The skin's pack is added separately. An event may leave the name empty, and `each` skips
        // it.
        if (const auto* pass = event->Pass()) packs.push_back(pass->SkinBundle.BundleName);
        each(packs, [&](const std::string& pack) { decisions.Keep(pack); });
    }
}

int Nearness(const UniqueEventWrapper& run) {
    switch (run.State()) {
        case UniqueEventState::Available:
            return 4;
        case UniqueEventState::Ending:
            return 3;
        case UniqueEventState::Announcement:
            return 2;
        default:
            // The comparison counts as 1 or 0: an announcement that starts tomorrow gives 1, one
            // that started last month gives 0.
            return run.GetEventStateStartTime(UniqueEventState::Announcement) > frame::TimeUtils::NowTime();
    }
}

UniqueEventsSystem& Events() {
    return dynamic_cast<UniqueEventsSystem&>(frame::Service<frame::IUniqueEventsSystem>());
}

void UniqueEventsSystem::Initialize(const UniqueEventsConfig& config, const LevelGetter& level) {
    // The member is emptied before the first Dispose, so code that asks for events meanwhile finds
    // none of the old ones.
    for (const auto& event : std::exchange(_events, {}))
        engine::log::Guard("end of a live event", [&] { event->Dispose(); });
    for (const auto& row : config.Events) {
        try {
            // Built before the id is looked up, because this call is what stops a null row. Of two
            // rows with one id the first wins.
            auto wrapper = CreateWrapper(row, level);
            if (GetEventById(row->Id))
                engine::log::Error("EVENT WRAPPER SAME ID: {}", row->Id);
            else
                _events.push_back(std::move(wrapper));
        } catch (const std::exception& error) {
            Report(row, error);
        }
    }
    // A second pass, so that each event can find all others when it starts. The copy keeps the
    // loop valid if the list changes.
    for (const auto& event : std::vector(_events))
        engine::log::Guard("start of a live event", [&] { event->LateInitialize(); });
}

void UniqueEventsSystem::GiveUnfinishedPurchases() {
    auto& iap = frame::Service<economy::IIAPService>();
    // All runs of one event sell the same products, so several could claim a purchase. The running one comes
    // first. Runs that are over can still give what they held, the latest first. A pass that was paid for
    // opens what was won in such a run, if that is worth the price; else it waits for the next run.
    const std::vector events(_events.rbegin(), _events.rend());
    // With A and B over and C running, listed in that order, the purchases are offered to C, then
    // B, then A.
    for (const bool isOver : {false, true})
        for (const auto& event : events) {
            if (!event->IsStarted()) continue;
            if ((event->State() == UniqueEventState::NotAvailable || event->IsEnded()) != isOver) continue;
            engine::log::Guard("purchase of a live event", [&] {
                const BattlePassConfig* pass = event->Pass();
                // TakeUnfinished stands last, so a purchase is taken only when this pass can use
                // it. This also has to happen before TakeRewards below, which then pays what the
                // ticket opened.
                if (pass && !BattlePassModel(*pass).IsPurchased() &&
                    (!isOver || SettlementOf(BattlePassModel(*pass)) == PassSettlement::LastChance) &&
                    TakeUnfinished(event->Id(), "pass", *pass, &BattlePassConfig::ProductId))
                    BattlePassModel(*pass).Purchase();
                event->GiveUnfinished();
            });
        }
    engine::log::Guard("purchase of more time", economy::TimeExtensionOffers::GiveUnfinished);
    // Nobody loses what was won by staying away until a run was over.
    Payouts won;
    for (const auto& event : events) {
        if (!event->IsStarted() || event->IsUnderWay() || !event->Pass()) continue;
        engine::log::Guard("rewards of a live event", [&] {
            for (const auto& payout : TakeRewards(*event)) won.push_back(payout);
        });
    }
    iap.ShowOnBoard(won);
}

void UniqueEventsSystem::BringHome() const {
    for (const auto& event : _events)
        engine::log::Guard("what comes home from a live event", [&] { event->BringHome(); });
}

// Each type is followed by a slash, the last one too.
std::string UniqueEventsSystem::ActiveEvents() const {
    std::string text;
    for (const auto& event : _events)
        if (event->State() == UniqueEventState::Available) text += ToText(event->UniqueEventType()) + "/";
    return text;
}

// Each id has a comma before it, the first one too. On an untrusted clock the text is empty.
std::string UniqueEventsSystem::ActiveEventIds() const {
    std::string text;
    if (!frame::IsTimeTrusted()) return text;
    for (const auto& event : _events)
        if (event->IsStarted() && event->State() != UniqueEventState::NotAvailable) text += "," + event->Id();
    return text;
}

UniqueEventsSystem::Wrapper UniqueEventsSystem::GetEventById(const std::string& id) const {
    for (const auto& event : _events)
        if (event->Id() == id) return event;
    return nullptr;
}

// An exact id wins. Otherwise "big_book" has 8 characters, and in "big_book_2026w52" the first
// digit stands at 9, so it matches. A name that holds a digit itself can't match a run this way.
// Without a current run the name comes back unchanged.
std::string UniqueEventsSystem::GetRunningId(const std::string& name) const {
    if (GetEventById(name)) return name;
    std::vector<Wrapper> runs;
    for (const auto& event : _events) {
        // Behind the name stands the year: "big_book" has nothing to do with "big_book_special_2026w52".
        const std::string& id = event->Id();
        if (id.starts_with(name + "_") && id.find_first_of("0123456789") == name.size() + 1)
            runs.push_back(event);
    }
    const auto run = PresentRun(runs);
    return run && run->State() != UniqueEventState::NotAvailable ? run->Id() : name;
}

// Null both for an unknown id and for an event that can't be extended.
std::shared_ptr<frame::IExtendableDurationEvent> UniqueEventsSystem::GetExtendableEvent(
    const std::string& id) const {
    return std::dynamic_pointer_cast<frame::IExtendableDurationEvent>(GetEventById(id));
}

}  // namespace live
