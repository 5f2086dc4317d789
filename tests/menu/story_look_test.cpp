/*
 * Goes through the combinations of story progress and event state that decide how a story is
 * shown, comparing the whole set of flags each time.
 */
#include <gtest/gtest.h>

#include "menu/stories_page.h"

namespace menu {
namespace {

TEST(StoryLook, FollowsTheStoryAndItsEvent) {
    using enum live::UniqueEventState;
    struct Case {
        const char* what;
        bool isComplete, isBegun;
        std::optional<live::UniqueEventState> event;
        StoryLook look;
    };
    // Having begun outweighs an announcement, so no coming soon appears then. Opened and closed
    // can both be set, once the event of a begun story is ending. A story complete but never begun
    // has no flag at all.
    for (const Case& c : {
             Case{"never heard of", false, false, {}, {.IsClosed = true}},
             Case{"announced", false, false, Announcement, {.IsClosed = true, .IsComingSoon = true}},
             Case{"announced again", false, true, Announcement, {.IsOpened = true}},
             Case{"runs", false, false, Available, {.IsOpened = true}},
             Case{"begun, and its event is over", false, true, Ending, {.IsOpened = true, .IsClosed = true}},
             Case{"finished", true, true, NotAvailable, {.IsCompleted = true}},
             Case{"finished without having been begun", true, false, {}, {}},
         })
        EXPECT_EQ(StoryLook::Calculate(c.isComplete, c.isBegun, c.event), c.look) << c.what;
}

}  // namespace
}  // namespace menu
