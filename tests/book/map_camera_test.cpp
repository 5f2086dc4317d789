/*
 * Checks the arithmetic of the map's camera without starting the engine. Size is half the height
 * the camera sees, so its width follows from the aspect, and the palette hides a share of that
 * height at the bottom. The tests go from the sizes derived from the picture, through limits,
 * finger moves and zoom steps, to the views that focus on or reveal a part.
 */
#include "book/map_camera.h"

#include <gmock/gmock.h>

namespace book {
namespace {

using engine::Box;
using engine::Vec2;

/// A picture 10 wide and 12 high on a screen half as wide as high, a quarter of which lies under the palette.
MapCamera::Options Picture() {
    return {.picture = {{-5, -6}, {5, 6}}, .aspect = 0.5f, .covered = 0.25f, .minSize = 2};
}

TEST(MapCamera, FitsWhatIsLargest) {
    struct Case {
        const char* what;
        float aspect, covered;
        Vec2 largestSlot;
        float full, start;
    };
    // On the long phone, size 15 shows 2 * 15 * 0.4 = 12 across, 1.2 times the picture's width.
    // Its start of 8 shows 16 in height, and the 0.75 above the palette are the picture's 12. At
    // an aspect of 0.63 that same size would already show 10.08 across, the whole width, so the
    // camera starts at its full size.
    for (const Case& c :
         {Case{"the width on a long phone", 0.4f, 0.25f, {0, 0}, 15, 8},
          {"the height on a tablet, which sees it whole", 1, 0.25f, {0, 0}, 40 / 3.0f, 40 / 3.0f},
          {"a picture that just fills the width", 0.63f, 0.25f, {0, 0}, 40 / 3.0f, 40 / 3.0f},
          {"without a palette", 0.5f, 0, {0, 0}, 12, 6},
          {"small places", 0.5f, 0.25f, {2, 3}, 40 / 3.0f, 32 / 3.0f},
          {"a very high place", 0.4f, 0.25f, {1, 30}, 18, 14.4f},
          {"a very wide place", 0.5f, 0.25f, {12, 1}, 14.4f, 11.52f}}) {
        SCOPED_TRACE(c.what);
        auto options = Picture();
        options.aspect = c.aspect;
        options.covered = c.covered;
        options.largestSlot = c.largestSlot;
        const MapCamera camera(options);
        EXPECT_FLOAT_EQ(camera.FullSize(), c.full);
        EXPECT_FLOAT_EQ(camera.StartSize(), c.start);
        EXPECT_EQ(camera.Size(), camera.FullSize());
    }
}

TEST(MapCamera, MovesWithinItsLimits) {
    struct Case {
        const char* what;
        float size, covered;
        Vec2 wanted, found;
    };
    // At size 3 the camera sees 1.5 to either side, so at -3.8 it looks 0.3 past the picture's
    // edge. The palette hides 0.25 * 6 = 1.5, just what the lower limit gains with it: -5.1
    // against -3.6. At size 12 the lower limit, 3.6, lies above the upper one, -1.2, and their
    // middle is 1.2.
    for (const Case& c :
         {Case{"free", 3, 0.25f, {1, 1}, {1, 1}},
          {"left and down", 3, 0.25f, {-99, -99}, {-3.8f, -5.1f}},
          {"right and up", 3, 0.25f, {99, 99}, {3.8f, 4.2f}},
          {"the palette is gone", 3, 0, {-99, -99}, {-3.8f, -3.6f}},
          {"a picture lower than the screen stays in the middle", 12, 0, {4, 9}, {0.2f, 1.2f}}}) {
        SCOPED_TRACE(c.what);
        MapCamera camera(Picture());
        // Cover and size come before the position, because its limits depend on both.
        camera.SetCovered(c.covered);
        camera.SetSize(c.size);
        camera.SetPosition(c.wanted);
        EXPECT_NEAR(camera.Position().x, c.found.x, 1e-5f);
        EXPECT_NEAR(camera.Position().y, c.found.y, 1e-5f);
    }
}

TEST(MapCamera, KeepsWhatTheFingersHold) {
    MapCamera camera(Picture());
    camera.SetSize(4);
    camera.SetPosition({0.5f, 0});
    const Vec2 from{0.1f, 0.2f}, to{0.05f, 0.25f};
    Vec2 held = camera.ToPicture(from);
    camera.Move(from, to);
    EXPECT_NEAR(camera.ToPicture(to).x, held.x, 1e-5f);
    EXPECT_NEAR(camera.ToPicture(to).y, held.y, 1e-5f);
    // Read anew, since after the move another point of the picture lies under from.
    held = camera.ToPicture(from);
    camera.Zoom(0.8f, from, to);
    EXPECT_FLOAT_EQ(camera.Size(), 3.2f);
    EXPECT_NEAR(camera.ToPicture(to).x, held.x, 1e-5f);
    EXPECT_NEAR(camera.ToPicture(to).y, held.y, 1e-5f);
}

TEST(MapCamera, ZoomsInStepsBetweenItsEnds) {
    MapCamera camera(Picture());
    camera.ZoomOut();
    EXPECT_FLOAT_EQ(camera.Size(), camera.FullSize());
    camera.ZoomIn();
    EXPECT_FLOAT_EQ(camera.Size(), camera.FullSize() / 1.2f);
    // From the full size of 40 / 3, eleven steps of 1.2 are enough to reach the smallest size, so
    // the rest must change nothing.
    for (int i = 0; i < 20; ++i) camera.ZoomIn();
    EXPECT_FLOAT_EQ(camera.Size(), 2);
    camera.ZoomOut();
    EXPECT_FLOAT_EQ(camera.Size(), 2.4f);
}

TEST(MapCamera, FocusesAboveThePalette) {
    const MapCamera camera(Picture());
    // 0.55 of the height is free, and the place takes 0.6 of that.
    auto target = camera.FocusOn(Box::Around({1, 2}, {1, 3.3f}));
    // At size 5 the camera sees 10 in height, and 10 * 0.55 * 0.6 = 3.3 is the place's height. The
    // wide one is bound by the width instead: 5 * 0.6 = 3.
    EXPECT_FLOAT_EQ(target.size, 5);
    EXPECT_FLOAT_EQ(target.position.x, 1);
    // The free part lies a little above the middle of the screen, so the camera aims below the
    // place.
    EXPECT_FLOAT_EQ(target.position.y, 2 - 5 * 0.05f);
    EXPECT_FLOAT_EQ(camera.FocusOn(Box::Around({1, 2}, {3, 1})).size, 5) << "a wide one";
    EXPECT_FLOAT_EQ(camera.FocusOn(Box::Around({1, 2}, {0.1f, 0.1f})).size, 2) << "never too close";
}

TEST(MapCamera, BringsPartsIntoSight) {
    struct Case {
        const char* what;
        Box part;
        Vec2 found;
    };
    // The camera sees 3 to either side, 4.8 upwards and, above the palette, 3 downwards.
    for (const Case& c : {Case{"in sight already", Box::Around({1, 1}, {2, 2}), {0, 0}},
                          {"to the right", Box::Around({3, 1}, {2, 2}), {1, 0}},
                          {"under the palette", Box::Around({-1, -4}, {2, 2}), {0, -2}},
                          {"up and left", Box::Around({-4, 5}, {2, 2}), {-2, 1.2f}},
                          {"too wide", Box::Around({1, 0}, {8, 2}), {1, 0}}}) {
        SCOPED_TRACE(c.what);
        MapCamera camera(Picture());
        camera.SetView({0, 0}, 6);
        EXPECT_NEAR(camera.Reveal(c.part).x, c.found.x, 1e-5f);
        EXPECT_NEAR(camera.Reveal(c.part).y, c.found.y, 1e-5f);
    }
}

TEST(MapCamera, FollowsATurningTablet) {
    auto options = Picture();
    options.aspect = 0.75f;
    MapCamera camera(options);
    // A camera showing everything goes on doing so after the turn, while a size chosen by hand, as
    // below, is kept.
    camera.SetAspect(1.33f);
    EXPECT_EQ(camera.Size(), camera.FullSize());
    camera.SetSize(4);
    camera.SetAspect(0.75f);
    EXPECT_FLOAT_EQ(camera.Size(), 4);
}

}  // namespace
}  // namespace book
