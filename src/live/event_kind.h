#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "live/event_wrapper.h"

namespace engine {
class Node;
}

namespace live {

class EventView;

/// One kind of live event: its rules and its views. A new kind takes
///   - a name at the end of UniqueEventType, and its rules in a class derived from UniqueEventWrapper,
///   - a view for each place where players see it, derived as event_views.h tells (pass_event_view.h for an
///     event with a pass); a kind without a card, for one, is not in the menu,
///   - a line in app/live_events.cpp, which fills EventKinds(),
///   - runs planned in assets/config/settings/UniqueEventsCalendar.json.
///
///     EventKind PiggyBankKind() {
///         return {Rules<PiggyBankEventWrapper>, View<PiggyBankEventView>, View<PiggyBankEventSection>,
///                 View<PiggyBankMiniEventSection>};
///     }
struct EventKind {
    std::shared_ptr<UniqueEventWrapper> (*Create)(EventRow row, LevelGetter level);
    // Each adds its view to a node; see event_views.h.
    EventView& (*Icon)(engine::Node& node) = nullptr;    ///< Beside a board: a BaseUniqueEventView.
    EventView& (*Card)(engine::Node& node) = nullptr;    ///< On the menu's events page: an EventSection.
    EventView& (*Widget)(engine::Node& node) = nullptr;  ///< In a board's strip: a BaseMiniEventSection.
    /// Every pack that the kind's configuration names, whether an event needs it now or not.
    std::vector<std::string> (*AllPacks)() = nullptr;
};
template <class T>
std::shared_ptr<UniqueEventWrapper> Rules(EventRow row, LevelGetter level) {
    return std::make_shared<T>(std::move(row), std::move(level));
}
/// Events of a type without a kind follow their schedule and are never seen.
std::map<UniqueEventType, EventKind>& EventKinds();

/// The packs of these books, for an event's Packs and AllPacks. What is shipped with the game stays anyway.
std::vector<std::string> DownloadedBooks(const std::vector<std::string>& stickerBookIds);
/// For AllPacks: what each content of a configuration needs, and the skin of its pass.
template <class Contents, class PacksOf>
std::vector<std::string> PacksOfAll(const Contents& contents, PacksOf packsOf) {
    std::vector<std::string> all;
    for (const auto& content : contents) {
        for (auto& pack : packsOf(content)) all.push_back(std::move(pack));
        all.push_back(content.BattlePassConfig.SkinBundle.BundleName);
    }
    return all;
}

}  // namespace live
