#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "content/packs/smart_bundle_loader.h"
#include "live/event_wrapper.h"
#include "menu/menu_page.h"

namespace content {
class BundleDecisions;
}

namespace menu {

/// A story as its card shows it.
struct StoryLine {
    std::string Title;
    std::vector<std::string> StoryIds;  ///< Its books.
    content::SmartBundleDownloadRequest SkinBundle;
    std::shared_ptr<live::UniqueEventWrapper> Event;  ///< Null while none is planned for it.
    std::function<void()> Open;
};

/// The list of stories, which the story events fill in.
struct Stories {
    static std::function<std::vector<StoryLine>()> All;
    /// For the clean-up of packs: the page shows past stories, too.
    static void KeepArt(content::BundleDecisions& decisions);
};

/// What a story's card shows. A story that was begun but whose event doesn't run is both opened and closed.
struct StoryLook {
    bool IsOpened = false, IsClosed = false, IsCompleted = false;
    bool IsComingSoon = false;
    bool operator==(const StoryLook&) const = default;

    /// The event's state is none for a story without an event.
    static StoryLook Calculate(bool isComplete, bool isBegun, std::optional<live::UniqueEventState> event);
};

/// All stories of the game, whether their events run or not.
class StoriesMenuPage : public MenuPagePopUp {
  protected:
    void OnCreated() override;
};

}  // namespace menu
