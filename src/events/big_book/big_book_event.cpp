/*
 * Ties an event to one big sticker book and answers the event board from that book's settings and
 * saved progress. The constructor chooses a book before other events are considered,
 * LateInitialize may choose again with their books put last, and the choice saved when the event
 * starts or begins fixes the book from then on. The outcome lives in _info, which stays empty
 * until a book that the catalogue holds is found. Look and PopUpRules read it unchecked, so
 * IsValid must hold before they are called.
 */
#include "events/big_book/big_book_event.h"

#include <algorithm>
#include <sstream>
#include <tuple>

#include "config/remote_config.h"
#include "content/catalogue/level_configs_container.h"
#include "events/event_board/board_event_views.h"
#include "live/as_started.h"
#include "live/events_system.h"
#include "menu/book_card.h"

namespace events {

using frame::Service;

namespace {

// Trims only the two ends of the whole list and drops empty parts: " a,,b " gives "a" and "b",
// while a space beside an inner comma stays in the id.
std::vector<std::string> Split(const std::string& ids) {
    std::vector<std::string> parts;
    const size_t first = ids.find_first_not_of(" \t\r\n"), last = ids.find_last_not_of(" \t\r\n");
    if (first == std::string::npos) return parts;
    std::istringstream text(ids.substr(first, last - first + 1));
    for (std::string part; std::getline(text, part, ',');)
        if (!part.empty()) parts.push_back(part);
    return parts;
}

std::vector<std::string> PacksOf(const BigStickerBookInfo& info) {
    auto packs = live::DownloadedBooks({info.StickerBookId});
    packs.push_back(info.BackgroundId);
    return packs;
}

std::vector<std::string> AllPacks() {
    const auto books = config::GetConfig<BigStickerBookConfig>();
    return books ? live::PacksOfAll(books->Infos, PacksOf) : std::vector<std::string>();
}

}  // namespace

// An entry with an empty StickerBookId counts as no book. The catalogue isn't asked here;
// ChooseByPriority and Select do that themselves. The pointer leads into Infos.
const BigStickerBookInfo* BigStickerBookConfig::TryGetInfo(const std::string& uniqueId) const {
    const auto found = std::ranges::find(Infos, uniqueId, &BigStickerBookInfo::UniqueId);
    return found == Infos.end() || found->StickerBookId.empty() ? nullptr : &*found;
}

std::string BigStickerBookConfig::ChooseByPriority(const std::string& candidateIds,
                                                   const std::vector<std::string>& booksInPlay) const {
    const std::vector<std::string> candidates = Split(candidateIds);
    // A lone candidate is returned even when it has no entry here, so Select must cope with
    // TryGetInfo finding nothing.
    if (candidates.size() == 1) return candidates.front();
    std::string chosen;
    std::tuple<bool, bool, int> least;
    for (const std::string& id : candidates) {
        const BigStickerBookInfo* info = TryGetInfo(id);
        if (!info || !content::Catalogue().IsContains(info->StickerBookId)) continue;
        const BigStickerBookRepository book(info->StickerBookId);
        // Tuples compare from left to right, and false is less than true. A free, unfinished book
        // played 3 times (false, false, 3) therefore beats a free, finished one never played
        // (false, true, 0).
        const std::tuple played(std::ranges::count(booksInPlay, info->StickerBookId) > 0,
                                book.IsStickerBookComplete(), book.StartedEventCount());
        // While nothing is chosen, least holds (false, false, 0), which a fresh book only equals,
        // so the first usable one must be taken without comparing. Among equals the earlier
        // candidate stays.
        if (!chosen.empty() && played >= least) continue;
        chosen = id;
        least = played;
    }
    return chosen;
}

void BigStickerBookRepository::SetStickerBookOpened() {
    StickerBookRepository::SetStickerBookOpened();
    _startedEventCount += 1;
}

BigStickerBookEventWrapper::BigStickerBookEventWrapper(live::EventRow row, live::LevelGetter level,
                                                       const EventBoardKind& kind)
    : BoardEventWrapper(std::move(row), std::move(level), kind),
      _savedChoice("big_sticker_book_selected_unique_id_" + Id()) {
    Select({});
}

void BigStickerBookEventWrapper::LateInitialize() {
    BoardEventWrapper::LateInitialize();
    // An event that has saved its choice must keep that book, or a restart in the middle of a run
    // could switch it.
    if (_savedChoice.IsHasSaves()) return;
    std::vector<std::string> booksInPlay;
    for (const auto& event : live::Events().GetEvents<BigStickerBookEventWrapper>())
        if (event.get() != this && event->IsUnderWay()) booksInPlay.push_back(event->TargetStickerBookId());
    if (!booksInPlay.empty()) Select(booksInPlay);
}

void BigStickerBookEventWrapper::Select(const std::vector<std::string>& booksInPlay) {
    const auto books = config::GetConfig<BigStickerBookConfig>();
    if (!books) return;
    _selectedId =
        _savedChoice.IsHasSaves() ? _savedChoice.Value() : books->ChooseByPriority(UniqueId(), booksInPlay);
    const BigStickerBookInfo* present = books->TryGetInfo(_selectedId);
    auto info = live::ContentsOf(Id(), present);
    // Each early return leaves _info as it was, so after a failed first call the event stays
    // invalid.
    if (!info) return;
    const auto& catalogue = content::Catalogue();
    // A book that was withdrawn makes way for the one that stands in its place.
    if (present && !catalogue.IsContains(info->StickerBookId)) info->StickerBookId = present->StickerBookId;
    if (!catalogue.IsContains(info->StickerBookId)) return;
    _info = std::move(info);
    ReturnToBooks();
}

void BigStickerBookEventWrapper::SetStarted() {
    BoardEventWrapper::SetStarted();
    _savedChoice = _selectedId;
}

const std::string& BigStickerBookEventWrapper::TargetStickerBookId() const {
    static const std::string none;
    return _info ? _info->StickerBookId : none;
}

bool BigStickerBookEventWrapper::IsCanCreateView() const {
    return BoardEventWrapper::IsCanCreateView() && _info->AvailableCondition.IsTrue();
}

bool BigStickerBookEventWrapper::IsCanStartEvent() const {
    return BoardEventWrapper::IsCanStartEvent() && _info->AvailableCondition.IsTrue();
}

bool BigStickerBookEventWrapper::IsCanStartEvent(const std::string& stickerBookId) const {
    return stickerBookId == TargetStickerBookId() && IsStarted() && IsCanStartEvent();
}

bool BigStickerBookEventWrapper::TryStartEvent(const std::string& stickerBookId) {
    return stickerBookId == TargetStickerBookId() && TryStartEvent();
}

std::vector<std::string> BigStickerBookEventWrapper::Packs() const {
    return _info ? PacksOf(*_info) : std::vector<std::string>();
}

bool BigStickerBookEventWrapper::IsComplete() const {
    // An event clears its book when it begins, so until then the repository can still hold
    // stickers of an earlier run, which must not count here. GetProgress and CountInRun guard
    // against the same.
    return _info && HasBegun() &&
           content::Catalogue().GetRepository(_info->StickerBookId).IsStickerBookComplete();
}

float BigStickerBookEventWrapper::GetProgress() const {
    if (!HasBegun()) return 0;
    const auto book = content::Catalogue().GetRepository(TargetStickerBookId());
    // The floor of 1 avoids a division by zero for a book without stickers; 3 opened of 12 give
    // 0.25.
    return float(book.OpenedStickersCount()) / float(std::max(1, book.StickersCount()));
}

int BigStickerBookEventWrapper::CountInRun(int (Book::*count)() const) const {
    return HasBegun() ? (content::Catalogue().GetRepository(TargetStickerBookId()).*count)() : 0;
}

std::string BigStickerBookEventWrapper::Title() const {
    const auto book = content::Catalogue().GetInfo(TargetStickerBookId());
    return book ? book->LevelName : "";
}

EventBoardLook BigStickerBookEventWrapper::Look() const {
    return {_info->Color, _info->EmitterColor, _info->BackgroundId, _info->BackgroundVersion};
}

// The keys hold no event id, and the special events inherit this method, so they share these keys
// with the common ones.
live::UniqueEventPopUpPresenter::Options BigStickerBookEventWrapper::PopUpRules() const {
    return {.StartedKey = "big_sticker_book_event_last_time_show_start_popup",
            .ComingSoonKey = "big_sticker_book_event_last_time_show_coming_soon_popup",
            .ComingSoonGap = int(_info->EventComingSoonPopUpGAP),
            .StartedGap = int(_info->EventStartPopUpGAP)};
}

BoardEventWrapper::Visit BigStickerBookEventWrapper::Begin(const std::string& stickerBookId) {
    // The choice is saved and the start counted only once BeginRun has succeeded, so a failed
    // attempt neither fixes the book nor makes it look played.
    if (!BeginRun()) return {};
    _savedChoice = _selectedId;
    BigStickerBookRepository(stickerBookId).SetStickerBookOpened();
    return {true, true};
}

live::EventKind BigStickerBookKind() {
    return BoardEventKind<BigStickerBookEventWrapper>(AllPacks);
}
live::EventKind BigStickerBookSpecialKind() {
    return BoardEventKind<BigStickerBookSpecialEventWrapper>(AllPacks);
}

void ConnectGallery() {
    menu::EventBooks::IsCanStartEvent = [](const std::string& book) {
        return std::ranges::any_of(live::Events().GetEvents<BigStickerBookEventWrapper>(),
                                   [&](const auto& event) { return event->IsCanStartEvent(book); });
    };
    menu::EventBooks::TryStartEvent = [](const std::string& book) {
        // any_of stops at the first event that starts, so one call can't begin two events with the
        // same book.
        return std::ranges::any_of(live::Events().GetEvents<BigStickerBookEventWrapper>(),
                                   [&](const auto& event) { return event->TryStartEvent(book); });
    };
}

}  // namespace events
