/*
 * Turns what the stage and the log show into signs and failures in a diary. Watch does the regular
 * work: it walks the scene through Look, which gathers open windows, lessons, signs and a hash of
 * the picture, and then runs the checks over what was gathered. Tapped and Played record the
 * player's last action, so that a failure can name it and a window that was asked for can be told
 * from one that came by itself. The order matters around a tap: Tapped keeps the picture and the
 * line count of the last look, and CheckAnswer compares them with those of the next one.
 */
#include "game/life_witness.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <utility>

#include "board/sticker.h"
#include "content/catalogue/level_configs_container.h"
#include "core/board_scene.h"
#include "core/tutorials/finger_animator.h"
#include "core/tutorials/maskable_tutor.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "economy/rewards_service.h"
#include "engine/enum_values.h"
#include "engine/log.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "engine/visuals.h"
#include "events/flowers/flowers_event.h"
#include "frame/constants.h"
#include "frame/global_actions_service.h"
#include "frame/popups/pop_up.h"
#include "frame/type_name.h"
#include "live/event_views.h"
#include "live/events_system.h"
#include "profile/player_info_provider.h"

namespace test {

using namespace engine;
using frame::Service;

namespace {

/// These pop-ups are no windows, or answer the player's last action.
bool IsWindow(const std::string& popUp) {
    static const std::set<std::string> others{
        "CurrencyPopUp",        "WarmupButton",        "UniversalHintSystemPopUp",
        "LoadingPopUp",         "SoftLoadingPopUp",    "DebugPanel",
        "LoadingProcessView",   "PurchaseProcessView", "AreYouSurePopUp",
        "RaceSearchPlayerView", "RaceInfoPopUp",       "RevivePopUp",
        "YourScorePopUp"};
    return !others.contains(popUp);
}

// Returns the word that follows `before`, up to the next space or the end of the line, or an empty
// view when `before` is absent. With "Test ad: rewarded at ", the line "Test ad: rewarded at shop
// now" gives "shop". The result points into `line` and lives no longer than its text.
std::string_view Placement(std::string_view line, std::string_view before) {
    const size_t start = line.find(before);
    if (start == std::string_view::npos) return {};
    line.remove_prefix(start + before.size());
    return line.substr(0, line.find(' '));
}

}  // namespace

void Witness::Tapped(const std::string& button, bool isClosing) {
    log::Info("Life: taps {}", button);
    _looksAtNothing = 0;
    _lastTap = button;
    ++_diary.buttons[button].taps;
    // This is the picture of the last Watch, not of this moment, so changes between that look and
    // the tap count as an answer too.
    _pictureBefore = _picture;
    _linesBefore = _lines;
    // A closing tap keeps the list. Window A opens by itself, the player closes it, B opens: both
    // are in the list, and CheckWindows sees two in a row.
    if (!isClosing) _unasked.clear();
    _isAsked = !isClosing;
}

// For actions that are not button taps: it clears the same suspicions as Tapped but counts no tap
// and keeps no picture to compare with.
void Witness::Played(const std::string& what) {
    log::Info("Life: {}", what);
    _looksAtNothing = 0;
    _lastTap = what;
    _unasked.clear();
    _isAsked = true;
}

void Witness::FoundNothingToTap() {
    constexpr int Patience = 50;
    // Compares with == so that one dead end is reported once, at the fiftieth look in a row.
    // Tapped and Played set the count back to 0.
    if (++_looksAtNothing == Patience) _diary.Fail(fmt::format("no way on after {}", _lastTap));
}

void Witness::Heard(std::string_view logLine) {
    // The witness's own lines are no reaction of the game, so they neither count as an answer nor
    // give a sign.
    if (logLine.starts_with("Life:")) return;
    // A vibration alone is not an answer to a tap, so its lines leave the count as it is.
    if (logLine.find("Haptic") == std::string_view::npos) ++_lines;
    if (const auto placement = Placement(logLine, "Test ad: rewarded at "); !placement.empty())
        See(fmt::format("ad: {}", placement));
    if (const auto placement = Placement(logLine, "Test ad: interstitial at "); !placement.empty())
        See(fmt::format("ad between: {}", placement));
    if (logLine.find("Test purchase") != std::string_view::npos && logLine.ends_with("bought"))
        See(fmt::format("bought: {}", Placement(logLine, "Test purchase of ")));
}

void Witness::Watch() {
    // Subscribes at the first look. The list is filled from then on, which keeps later looks from
    // subscribing again and noting everything twice.
    if (_connections.empty()) Listen();
    _windows.clear();
    _lessons.clear();
    _picture = 0;
    Look(Stage::Root());
    const std::string state = frame::ToText(frame::Constants::CurrentGameState());
    if (state != _state) {
        _state = state;
        // All windows right after the arrival open by themselves.
        _isAsked = false;
        _unasked.clear();
        // Makes the next look at each board an arrival again, so that CheckBelongings compares it
        // with what was stored.
        _comparedBoards.clear();
        _openWindows.clear();
    }
    See("state " + state);
    for (const auto& event : live::Events().GetAllEvents())
        if (event->IsStarted())
            See(fmt::format("event {}: {}", ToText(event->UniqueEventType()), int(event->State())));
    for (const auto& event : live::Events().GetEvents<events::FlowersEventWrapper>())
        if (event->IsStarted() && event->CurrentCount() > 0) See("done: flower found");
    // One may still be leaving while the next begins.
    _looksAtMany = _lessons.size() > 1 ? _looksAtMany + 1 : 0;
    // Counts looks in a row that found more than one lesson. The fourth one fails, and later ones
    // stay quiet until a look with at most one lesson has reset the count.
    if (_looksAtMany == 4)
        _diary.Fail(fmt::format("lessons at once after {}: {}", _lastTap, fmt::join(_lessons, ", ")));
    // Has to come after Look, because it compares the new picture with the one from before the
    // tap.
    CheckAnswer();
    _reach.Look();
    _ledger.Look();
    CheckWindows();
    CheckDarkness();
    CheckEarnings();
    CheckBelongings();
}

void Witness::Listen() {
    _connections.push_back(
        economy::Rewards().ONPurchaseComplete.Subscribe([this](const economy::Payouts& payouts) {
            _ledger.Given(payouts, _lastTap);
            for (const auto& payout : payouts) {
                See(fmt::format("given: {}", engine::ToText(payout.Type)));
                if (!payout.Id.empty()) See(fmt::format("given: {}", payout.Id));
                // It holds the chest of the daily tasks.
                if (payout.Type == economy::IAPPayoutType::chest &&
                    _lastTap == "a merge with on the board: OpenableChestSticker")
                    See("given: pinata");
            }
        }));
    auto& actions = Service<frame::IGlobalActionsService>();
    // The subscription keeps only the pointer `what`, so pass string literals, which live as long
    // as the program.
    auto note = [this](engine::Signal<>& action, const char* what) {
        _connections.push_back(action.Subscribe([this, what] { See(fmt::format("done: {}", what)); }));
    };
    note(actions.CoreMerged, "merge");
    note(actions.BigStickerBookMerged, "merge for a big book");
    note(actions.BigStickerBookSpecialMerged, "merge for a special big book");
    note(actions.StoryMerged, "merge for a story");
    note(actions.StorySpecialMerged, "merge for a special story");
    note(actions.FruitDropMerged, "merge of fruits");
    note(actions.CoreStickerPasted, "sticker pasted");
    note(actions.BigStickerBookStickerPasted, "sticker pasted into a big book");
    note(actions.BigStickerBookSpecialStickerPasted, "sticker pasted into a special big book");
    note(actions.StoryStickerPasted, "sticker pasted into a story");
    note(actions.StorySpecialStickerPasted, "sticker pasted into a special story");
    note(actions.ClassicStickerBookCompleted, "book finished");
    note(actions.DeliveryElementSent, "delivery sent");
    note(actions.DeliveryBookCompleted, "delivery book finished");
    note(actions.HintUsed, "hint used");
    note(actions.BubbleUnlocked, "bubble opened");
    _connections.push_back(actions.HorseRaceStageReached.Subscribe(
        [this](int stage) { See(fmt::format("done: race stage {}", stage)); }));
}

// A node that is inactive or fully transparent hides its whole subtree: nothing under it gives
// signs or adds to the picture.
void Witness::Look(const Node& node) {
    if (!node.IsActive() || node.Alpha() == 0) return;
    auto paint = [this](std::string_view text) {
        // Hashes names and texts in the order of the walk: "ab" from 0 gives 97 * 31 + 98 = 3105.
        // Digits are left out, so a clock going from 0:59 to 0:58 leaves the picture the same and
        // can't pass for an answer.
        for (char letter : text)
            if (letter < '0' || letter > '9') _picture = _picture * 31 + size_t(letter);
    };
    paint(node.Name());
    if (auto* label = node.Get<Label>()) paint(label->Text());
    if (auto* picture = node.Get<Picture>(); picture && picture->GetSprite())
        paint(picture->GetSprite()->name);
    if (auto* popUp = node.Get<frame::PopUp>(); popUp && popUp->IsRunning()) {
        const std::string name = frame::ShortTypeName(typeid(*popUp));
        See(name);
        if (IsWindow(name)) _windows.push_back(name);
    }
    if (auto* view = node.Get<live::EventView>(); view && view->IsRunning())
        See(frame::ShortTypeName(typeid(*view)));
    if (auto* sticker = node.Get<board::Sticker>(); sticker && sticker->IsRunning())
        See(fmt::format("on the board: {}", sticker->Kind().Name));
    // A finger counts only while its hand can be seen. It needs a descendant named "Hand" and two
    // ancestors, whose names identify the lesson.
    if (auto* finger = node.Get<core::TutorFingerAnimator>(); finger && node.Find("Hand")->Alpha() > 0)
        _lessons.push_back(node.Parent()->Parent()->Name() + "/" + node.Parent()->Name());
    for (size_t i = 0; i < node.ChildCount(); ++i) Look(node.Child(i));
}

void Witness::CheckWindows() {
    // A set, so two windows of the same class count as one.
    const std::set<std::string> open(_windows.begin(), _windows.end());
    for (const auto& window : open) {
        // After a tap that asks for something, no window counts as unasked until a closing tap or
        // a new state clears the flag.
        if (_openWindows.contains(window) || _isAsked) continue;
        _unasked.push_back(window);
        // A player who knows the game may meet an offer and an event at once.
        if (_unasked.size() > 1 && _diary.Day() <= 7)
            _diary.Fail(fmt::format("nobody asked for these in a row: {}", fmt::join(_unasked, ", ")));
    }
    _openWindows = open;
}

/// Complains when the same windows or the same lesson stay, whatever the player taps.
void Witness::CheckDarkness() {
    constexpr double Patience = 180;
    const bool isLocked = core::MaskableTutor::IsLocking();
    const std::string darkness =
        fmt::format("{}{}", fmt::join(_windows, ", "), isLocked ? " and a lesson" : "");
    // Stores the new text and compares the old one with it, so the clock restarts whenever the set
    // of windows or the lock changes.
    if (std::exchange(_darkness, darkness) != darkness) _darkSince = Time::RealNow();
    if (darkness.empty() || Time::RealNow() - _darkSince < Patience) return;
    _diary.Fail(fmt::format("no tap leaves {}, the last was {}", darkness, _lastTap));
    // Starts another 180 seconds, or each further look would repeat the complaint.
    _darkSince = Time::RealNow();
}

void Witness::CheckAnswer() {
    // Clears the debt while reading it, so a tap is judged once, at the first look after
    // ExpectAnswer.
    if (!std::exchange(_isAnswerOwed, false)) return;
    auto& use = _diary.buttons[_lastTap];
    ++(_picture != _pictureBefore || _lines != _linesBefore ? use.answers : use.silences);
}

// --- What the player has ---

Witness::Amounts Witness::Earnings() {
    // Amounts that may only grow: CheckEarnings reports any decrease as a loss.
    auto& profile = Service<profile::IPlayerInfoProvider>();
    Amounts now{{"stars", profile.Stars()},
                {"levels", profile.Level()},
                {"finished books", frame::Constants::ActualNumberOfLevelsComplete()},
                {"pasted stickers", frame::Constants::PastedStickersCount()}};
    auto& books = Service<content::ILevelConfigsContainer>();
    for (const auto& id : books.GetIds(content::IdsKey::CoreAll))
        now["collected stickers of " + id] = books.GetRepository(id).OpenedStickersCount();
    return now;
}

void Witness::CheckEarnings() {
    const Amounts now = Earnings();
    for (const auto& [what, amount] : now)
        if (const int had = _diary.earned[what]; amount < had)
            _diary.Fail(fmt::format("{} of {} {} are left after {}", amount, had, what, _lastTap));
    // Stored after a failure as well, so a loss is reported once. If 100 stars become 90, the next
    // look compares with 90.
    _diary.earned = now;
}

Witness::Amounts Witness::Belongings() {
    Amounts now;
    using economy::CurrencyType;
    for (auto type : {CurrencyType::Hard, CurrencyType::StickerBookHint, CurrencyType::Destroy,
                      CurrencyType::Shuffle, CurrencyType::AutoPaste})
        now[engine::ToText(type)] = Service<economy::IMultiCurrencyStorage>().Get(type).CurrencyCount();
    using economy::EnergyType;
    for (auto type : {EnergyType::Base, EnergyType::Blue, EnergyType::Special})
        now[fmt::format("{} energy", engine::ToText(type))] =
            Service<economy::IEnergyService>().GetEnergy(type);
    return now;
}

void Witness::CountBelongings() {
    for (const auto& [what, amount] : Belongings()) _diary.owned[what] = amount;
    _ledger.Close();
}

void Witness::CheckBelongings() {
    // Before the player has spent anything.
    if (std::exchange(_isFirstLook, false)) {
        // Compared at the first look only, as spending is allowed later. What the diary has no
        // amount for is skipped, and having more than before is fine.
        for (const auto& [what, amount] : Belongings())
            if (const auto had = _diary.owned.find(what); had != _diary.owned.end() && amount < had->second)
                _diary.Fail(
                    fmt::format("{} of {} {} are left since the last visit", amount, had->second, what));
    }
    auto* scene = Stage::Scene().GetInChildren<core::BoardScene>();
    if (!scene || !scene->GetNode().Find("Board") || scene->GetOptions().stickerBookIds.empty()) return;
    // State and save key together tell boards apart. The colon that follows in each entry keeps a
    // key ending in "1" from matching one ending in "10".
    const std::string board = fmt::format("{} {}", _state, scene->GetOptions().board.saveKey);
    Amounts now;
    for (const auto* sticker : scene->Board().Stickers().GetActiveStickers())
        // Others come and go by themselves.
        if (!sticker->Kind().IsCustom)
            ++now[fmt::format("{}: {} at stage {}", board, sticker->Id(), sticker->CurrentStageIndex())];
    const bool isArriving = _comparedBoards.insert(board).second;
    // Drops the old entries of this board and, on arrival, compares each with what lies there now.
    // With 2 stored and 1 found it reports "1 of 2"; `now[...]` yields 0 for stickers that are
    // gone. The current ones are inserted afterwards, so outside an arrival this only refreshes
    // the record.
    std::erase_if(_diary.owned, [&](const auto& it) {
        if (!it.first.starts_with(board + ":")) return false;
        if (isArriving && now[it.first] < it.second)
            _diary.Fail(fmt::format("{} of {} are left on {}", now[it.first], it.second, it.first));
        return true;
    });
    // A player who leaves while a book deals its first stickers gets them anew.
    if (scene->Board().IsStored()) _diary.owned.insert(now.begin(), now.end());
}

}  // namespace test
