/*
 * Draws small scenes off screen and compares single pixels with the colours they should have. A
 * test puts nodes on the canvas, calls Look to draw them and keep the pixels, and then asks At or
 * Ink about canvas points; after a change it must look again. Other tests here run the loop itself
 * to check particles, pictures loaded in the background, positions in the world, pausing,
 * quitting, the clock and the command line.
 */
#include <SDL2/SDL_timer.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <fstream>
#include <glm/common.hpp>
#include <random>
#include <thread>

#include "engine/absence.h"
#include "engine/backdrop.h"
#include "engine/canvas.h"
#include "engine/game_loop.h"
#include "engine/pack.h"
#include "engine/particles.h"
#include "engine/renderer.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "engine/view.h"
#include "support/temporary_folder.h"

namespace engine {
namespace {

// Channels of 0 and 1 come back unchanged from 8 bits, so tests can compare these colours exactly.
constexpr Color Red{1, 0, 0}, Green{0, 1, 0}, Blue{0, 0, 1}, Black{0, 0, 0};

PanelStyle Plain(Color color, float radius = 0) {
    // With the same colour above and below there is no gradient, and a point gives the same colour
    // wherever it lies inside.
    return {.top = color, .bottom = color, .radius = radius};
}

/// The game's loop without a window, a canvas to put things on, and a look at the picture by canvas points
/// counted from the middle.
class DrawingTest : public testing::Test {
  protected:
    DrawingTest() : _loop(Headless(_folder.Path())), _canvas(Canvas::Create(Stage::Scene(), "Canvas")) {}

    // Static, because it is called while the members are still being built.
    static Options Headless(const std::filesystem::path& data) {
        Options options;
        options.headless = options.fast = true;
        options.data = data;
        options.seed = 1;
        return options;
    }

    Node& Rectangle(Node& parent, Vec2 position, Vec2 size, Color color) {
        Node& node = parent.AddChild("Rectangle", Place::Center(position, size));
        node.Add<Panel>(Plain(color));
        return node;
    }

    void Look() {
        // A quarter of the canvas of 1080 by 1920 each way, so one pixel covers 4 by 4 canvas
        // units.
        constexpr int Width = 270, Height = 480;
        const OffscreenTarget target(Width, Height);
        Renderer::Get().Draw(Stage::Root(), {.framebuffer = target.Framebuffer(),
                                             .width = Width,
                                             .height = Height,
                                             .view = ViewOf(View::World()),
                                             .pixel = View::World().Size().x / Width,
                                             .background = Black});
        // The pixels are a copy of this moment, and changes to the nodes show after the next Look.
        _pixels = target.ReadPixels();
    }

    Color At(Vec2 point) const {
        // Canvas points count from the middle with y upwards, pixels from the upper left corner
        // with y downwards: {20, 40} becomes column 140 in row 230. The point must lie on the
        // canvas, as nothing checks the index.
        const size_t x = size_t(point.x / 4 + 135), y = size_t(240 - point.y / 4);
        const uint8_t* pixel = &_pixels[(y * 270 + x) * 4];
        return {float(pixel[0]) / 255, float(pixel[1]) / 255, float(pixel[2]) / 255};
    }

    /// How many of the pixels in the box are not the background.
    int Ink(Box box) const {
        int count = 0;
        // Steps of 4 units visit each pixel once.
        for (float y = box.min.y; y < box.max.y; y += 4)
            for (float x = box.min.x; x < box.max.x; x += 4) count += At({x, y}) != Black;
        return count;
    }

    // Members are built in this order: the loop needs the folder's path, and the canvas needs the
    // scene that comes with the loop.
    test::TemporaryFolder _folder;
    GameLoop _loop;
    Node& _canvas;
    std::vector<uint8_t> _pixels;
};

TEST_F(DrawingTest, LaterSiblingsHigherOrdersAndHigherLayersCoverTheOthers) {
    // Red reaches from -100 to 100 and green from -50 to 150, so both lie at 20 and only red at
    // -80.
    Node& red = Rectangle(_canvas, {0, 0}, {200, 200}, Red);
    Node& green = Rectangle(_canvas, {50, 0}, {200, 200}, Green);
    Look();
    EXPECT_EQ(At({20, 0}), Green);
    EXPECT_EQ(At({-80, 0}), Red);

    red.SetOrder(1);
    Look();
    EXPECT_EQ(At({20, 0}), Red);

    // Deep inside an earlier node, yet in a layer above it.
    Node& deep = Rectangle(green, {0, 0}, {40, 40}, Blue);
    deep.SetLayer(Layer::Hints);
    Look();
    // Red has the higher order here, and still the layer decides.
    EXPECT_EQ(At({50, 0}), Blue);
    red.SetActive(false);
    deep.SetActive(false);
    Look();
    EXPECT_EQ(At({50, 0}), Green);
    EXPECT_EQ(At({-80, 0}), Black);
}

TEST_F(DrawingTest, PiecesDrawnTogetherStillCoverEachOtherInOrder) {
    // Pictures and panels in turns, each over the last one: none may be drawn below an earlier one.
    for (int i = 0; i < 6; ++i) {
        // The squares are 60 wide and 40 apart, so each overlaps the next by 20.
        Rectangle(_canvas, {float(i) * 40 - 100, 0}, {60, 60}, i % 2 ? Red : Green);
        _canvas.AddChild("Text", Place::Center({float(i) * 40 - 80, 0}, {60, 60}))
            .Add<Label>("I", TextStyle{.size = 60});
    }
    // Far apart they need few calls to the device, one above the other many.
    Look();
    // The count belongs to the last drawing, so it must be read before the next Look.
    const int stacked = Renderer::Get().DrawCalls();
    for (int i = 0; i < 6; ++i) {
        // This point lies where square i overlaps the one before it. For i = 1 it is -78: the
        // first square ends at -70, the second begins at -90.
        EXPECT_EQ(At({float(i) * 40 - 118, 24}), i % 2 ? Red : Green) << i;
        if (i < 5) {
            // The letter's middle lies 10 inside the left border of the next square, which comes
            // later and must hide it.
            EXPECT_EQ(At({float(i) * 40 - 80, 0}), i % 2 ? Green : Red) << "the letter lies below the next";
        }
    }
    // At 70 apart none of the pieces overlap any more, so squares and letters may each be drawn in
    // one go.
    for (size_t i = 0; i < _canvas.ChildCount(); ++i)
        _canvas.Child(i).SetAnchoredPosition({0, float(i) * 70 - 400});
    Look();
    EXPECT_LE(Renderer::Get().DrawCalls(), 2);
    EXPECT_GT(stacked, 6);
}

TEST_F(DrawingTest, MasksCutTheirChildrenAndNothingElse) {
    Node& outer = _canvas.AddChild("Outer", Place::Center({0, 0}, {200, 200}));
    // A radius of half the size makes the mask a circle.
    outer.Add<Mask>(100.0f);
    Rectangle(outer, {0, 0}, {600, 600}, Red);
    Node& inner = outer.AddChild("Inner", Place::Center({60, 0}, {120, 120}));
    inner.Add<Mask>();
    Rectangle(inner, {0, 0}, {600, 600}, Green);
    Rectangle(outer, {-60, 0}, {20, 600}, Blue);
    Rectangle(_canvas, {0, 200}, {40, 40}, Red);
    Look();
    EXPECT_EQ(At({-20, 0}), Red);
    EXPECT_EQ(At({60, 0}), Green);
    // 70 up is past the inner mask's 60, yet only 92 from the middle and so within the circle of
    // 100.
    EXPECT_EQ(At({60, 70}), Red) << "outside the inner one";
    EXPECT_EQ(At({110, 0}), Black) << "outside both";
    EXPECT_EQ(At({-90, 90}), Black) << "the rounded corner";
    EXPECT_EQ(At({-60, 0}), Blue) << "after the inner one only the outer holds";
    // The blue strip reaches this far up, but the point is 112 from the middle and the circle ends
    // at 100.
    EXPECT_EQ(At({-60, 95}), Black);
    EXPECT_EQ(At({0, 200}), Red) << "beside the masks";

    // Neither a mask without any room nor one out of view holds what lies in a higher layer.
    for (const Vec2 place : {Vec2(0, 0), Vec2(5000, 0)}) {
        // The size is 0 at the first place and 100 at the second, which lies far outside the view.
        Node& mask = _canvas.AddChild("Empty", Place::Center(place, Vec2(place.x / 50)));
        mask.Add<Mask>();
        // Taking away the place puts the child at the same canvas point in both rounds.
        Rectangle(mask, Vec2(0, -200) - place, {90, 90}, Green);
        Node& raised = Rectangle(mask, Vec2(0, -400) - place, {90, 90}, Blue);
        raised.SetLayer(Layer::Hints);
        Look();
        EXPECT_EQ(At({0, -200}), Black);
        EXPECT_EQ(At({0, -400}), Blue);
        // Otherwise the blue of the first round would still be there in the second and hide a
        // failure.
        raised.Destroy();
    }
}

TEST_F(DrawingTest, WhateverIsDrawnTogetherTheLastOneAtAPointIsSeen) {
    // Panels and pictures of several textures, in masks that cut straight and masks that cut round.
    std::vector<Sprite> pictures(1);
    // The first entry stays empty and stands for a panel. The sources are white, so that a tint
    // comes out exactly, and lie at 1500, above the visible 960.
    for (int i = 0; i < 3; ++i)
        pictures.push_back(DrawToSprite(Rectangle(_canvas, {0, 1500}, {9, 9}, White), 8, 8));
    // For each of 11 by 11 points, 92 apart, the colour that should be on top.
    std::vector<std::pair<Vec2, Color>> seen;
    for (float x = -460; x < 500; x += 92)
        for (float y = -460; y < 500; y += 92) seen.emplace_back(Vec2(x, y), Black);

    // A fixed seed gives the same scenes in every run.
    std::mt19937 random(7);
    auto number = [&](int from, int to) { return std::uniform_int_distribution(from, to)(random); };
    // A std::function, because the lambda calls itself for the content of masks.
    const std::function<void(Node&, Box, int)> fill = [&](Node& parent, Box room, int depth) {
        for (int i = 0; i < 12; ++i) {
            // Everything lies between the points, so that no border decides.
            const Vec2 low(number(-6, 4) * 92 + 46, number(-6, 4) * 92 + 46);
            // Borders fall on odd multiples of 46, halfway between the points. That is more than
            // 11 pixels away from each, so neither rounding nor a mask's corner of 8 can touch a
            // point.
            const Box box{low, low + Vec2(number(1, 5) * 92, number(1, 5) * 92)};
            Node& node = parent.AddChild("Part", Place::Center(box.Center() - room.Center(), box.Size()));
            // The part of the box that the masks around it leave visible. Where the two don't
            // meet, min ends up above max, which is tested before anything is put inside.
            const Box free{glm::max(box.min, room.min), glm::min(box.max, room.max)};
            // Masks nest up to three deep, and about one part in four is a mask while that is not
            // reached.
            if (depth < 3 && number(0, 3) == 0) {
                node.Add<Mask>(number(0, 1) * 8.0f);
                // The content is placed by its own middle, and seen only in the free part.
                Node& content = node.AddChild("Content", Place::Center(free.Center() - box.Center(), {0, 0}));
                if (free.min.x < free.max.x && free.min.y < free.max.y) fill(content, free, depth + 1);
                continue;
            }
            // Fifths are whole steps of 8 bits, 0.2 being 51 of 255, so they survive the trip
            // exactly. Blue is always 1, so no part looks like the background.
            const Color color{number(0, 5) / 5.0f, number(0, 5) / 5.0f, 1};
            const Sprite& picture = pictures[size_t(number(0, 3))];
            if (picture) {
                // The pictures are square and the boxes often not. Keeping the shape would leave
                // parts of a box empty.
                node.Add<Picture>(picture, color).SetKeepShape(false);
            } else {
                node.Add<Panel>(Plain(color));
            }
            // Parts are drawn in the order they are made, so the latest one over a point simply
            // replaces what was expected there.
            for (auto& [point, last] : seen)
                if (free.Contains(point)) last = color;
        }
    };
    for (int round = 0; round < 20; ++round) {
        Node& scene = _canvas.AddChild("Scene", Place::Center({0, 0}, {0, 0}));
        // The points are shared by all rounds, and each round starts on an empty canvas.
        for (auto& [point, last] : seen) last = Black;
        fill(scene, {Vec2(-540), Vec2(540)}, 0);
        Look();
        for (const auto& [point, last] : seen)
            ASSERT_EQ(At(point), last) << "round " << round << " at " << point.x << ", " << point.y;
        scene.Destroy();
    }
}

TEST_F(DrawingTest, ABackdropSoftensWhatLiesBehindAndNothingElse) {
    // Red ends at x = 0, and the points 12 to either side of it are three pixels from the edge.
    Rectangle(_canvas, {-300, 0}, {600, 2000}, Red);
    Node& window = _canvas.AddChild("Window", Place::Fill());
    window.Add<Backdrop>();
    Rectangle(window, {0, 300}, {100, 100}, Green);
    Look();
    EXPECT_NEAR(At({-12, 0}).r, 0.6f, 0.2f) << "an edge that was sharp";
    EXPECT_NEAR(At({12, 0}).r, 0.4f, 0.2f);
    // Far from the edge there is one colour all around, and softening must leave it as it is.
    EXPECT_GT(At({-200, 0}).r, 0.98f);
    EXPECT_LT(At({200, 0}).r, 0.02f);
    // The square begins at -50, so this point is just one pixel inside, where any blur would show.
    EXPECT_EQ(At({-46, 300}), Green) << "before it all is sharp";
    window.SetAlpha(0);
    Look();
    // A window faded out completely must not soften what is behind it.
    EXPECT_EQ(At({-12, 0}), Red);
}

TEST_F(DrawingTest, GroupsAndColoursFadeWhatTheyHold) {
    Node& group = _canvas.AddChild("Group", Place::Fill());
    Node& white = Rectangle(group, {0, 0}, {100, 100}, White);
    group.SetAlpha(0.5f);
    Look();
    EXPECT_NEAR(At({0, 0}).r, 0.5f, 0.01f);
    white.Get<Panel>()->SetColor({1, 0, 0, 0.5f});
    Look();
    // The half of the group and the half of the colour multiply to a quarter. The tolerance is for
    // rounding to 8 bits.
    EXPECT_NEAR(At({0, 0}).r, 0.25f, 0.01f);
    EXPECT_EQ(At({0, 0}).g, 0);
}

TEST_F(DrawingTest, PanelsHaveRimEdgeAndFill) {
    Node& node = _canvas.AddChild("Panel", Place::Center({0, 0}, {400, 200}));
    auto& panel = node.Add<Panel>(PanelStyle{.top = Red,
                                             .bottom = Red,
                                             .radius = 40,
                                             .rim = 20,
                                             .rimColor = White,
                                             .edge = 30,
                                             .edgeColor = Blue});
    Look();
    EXPECT_EQ(At({0, 0}), Red);
    EXPECT_EQ(At({-190, 0}), White);
    // The panel ends at -100 and the edge adds 30 below it.
    EXPECT_EQ(At({0, -115}), Blue);
    // The edge goes downwards only, so nothing may show above 100.
    EXPECT_EQ(At({0, 108}), Black);
    // The corner's circle of 40 has its centre at {-160, 60}, and this point is 51 away from it.
    EXPECT_EQ(At({-196, 96}), Black) << "a round corner";

    panel.SetStyle(Plain(Green, 100));
    panel.SetFill(0.5f);
    Look();
    EXPECT_EQ(At({-50, 0}), Green);
    EXPECT_EQ(At({20, 0}), Black);
    // Half of the fill ends at x = 0 with a circle of 100 around {-100, 0}. This point is 127 from
    // there, but a straight cut would have left it green.
    EXPECT_EQ(At({-8, 88}), Black) << "the end stays round";
    node.SetSize({800, 200});
    Look();
    // The point lies outside the old width of 200 to each side and inside the new filled half,
    // from -400 to 0.
    EXPECT_EQ(At({-300, 0}), Green) << "a new size is drawn at once";
}

TEST_F(DrawingTest, PicturesFillTintAndTile) {
    Node& source = Rectangle(_canvas, {0, 600}, {100, 100}, Red);
    Rectangle(source, {25, 0}, {50, 100}, Green);
    const Sprite halves = DrawToSprite(source, 64, 64);  // red on the left, green on the right

    Node& node = _canvas.AddChild("Picture", Place::Center({0, 0}, {200, 200}));
    auto& picture = node.Add<Picture>(halves);
    struct Case {
        FillFrom from;
        Vec2 seen, gone;
    };
    // A quarter of 200 is a strip of 50, so 80 from the middle is inside on the side it starts
    // from and empty on the other. Clockwise starts at the top, and its first quarter is the upper
    // right.
    picture.SetFill(0.25f);
    for (const Case& each :
         {Case{FillFrom::Left, {-80, 0}, {80, 0}}, Case{FillFrom::Right, {80, 0}, {-80, 0}},
          Case{FillFrom::Bottom, {0, -80}, {0, 80}}, Case{FillFrom::Top, {0, 80}, {0, -80}},
          Case{FillFrom::Clockwise, {50, 50}, {-50, 50}}}) {
        picture.SetFillFrom(each.from);
        Look();
        // Any colour will do here, as the strip may show the red half or the green one.
        EXPECT_NE(At(each.seen), Black) << int(each.from);
        EXPECT_EQ(At(each.gone), Black) << int(each.from);
    }
    picture.SetFill(1);
    picture.SetFillFrom(FillFrom::Left);
    Look();
    EXPECT_EQ(At({-50, 0}), Red);
    EXPECT_EQ(At({50, 0}), Green);

    picture.SetEffect({Effect::Kind::ColorIn, White, 0.5f});
    Look();
    EXPECT_EQ(At({-50, -50}), Red);
    // The colour rises from below and has reached the middle. In pure red these two channels would
    // differ, in grey they are the same.
    EXPECT_EQ(At({-50, 50}).r, At({-50, 50}).b) << "still grey";
    picture.SetEffect({Effect::Kind::Outline, Blue, 20});
    Look();
    // The picture ends at -100 and the outline at -120, so the two points lie on either side of
    // its border.
    EXPECT_EQ(At({-110, 0}), Blue);
    EXPECT_EQ(At({-130, 0}), Black);

    picture.SetEffect({});
    // Tiles of 50 are shifted by half their width. At -90, 10 from the left border, that gives 0.2
    // + 0.5 = 0.7 of the tile, its green half; at -64 it gives 1.22, so 0.22 of the next one,
    // which is red.
    picture.SetTiled({50, 50}, {0.5f, 0});
    Look();
    EXPECT_EQ(At({-90, 0}), Green);
    EXPECT_EQ(At({-64, 0}), Red);
    EXPECT_EQ(At({-40, 30}), Green);
}

TEST_F(DrawingTest, TextFitsItsRectangleAndUnderstandsItsMarks) {
    Node& node = _canvas.AddChild("Text", Place::Center({0, 0}, {400, 120}));
    auto& label =
        node.Add<Label>("Some words that are far too long for so little room", TextStyle{.color = White});
    Look();
    EXPECT_GT(Ink({{-200, -60}, {200, 60}}), 100);
    // The gap of 12 above the rectangle leaves room for soft borders of the letters.
    EXPECT_EQ(Ink({{-500, 72}, {500, 300}}), 0);
    EXPECT_EQ(Ink({{208, -200}, {500, 200}}), 0);

    struct Case {
        const char* text;
        int letters;
    };
    // Known tags count no letters, while unknown, wrong or unmatched ones stay as plain text: x
    // and the stray closing tag make 5. A name is no colour here, so all 11 characters remain.
    // Letters are counted in UTF-8, not in bytes, and a broken byte still counts as one.
    for (const Case& each :
         {Case{"a<b>b</b>c", 3}, Case{"<color=#ff0000>red</color>", 3}, Case{"1 < 2 > 0", 9},
          Case{"<size=50%>x</size></b>", 5}, Case{"<unknown>", 9}, Case{"<color=red>", 11},
          Case{"\xc3\xa4\xe2\x82\xac", 2}, Case{"\xff", 1}, Case{"", 0}}) {
        label.SetText(each.text);
        EXPECT_EQ(label.LetterCount(), each.letters) << each.text;
    }

    const float oneLine = Label("one two").PreferredSize().x;
    EXPECT_GT(oneLine, Label("one").PreferredSize().x);
    // Too narrow for both words, so the line must break at the space and measure the same as one
    // with a line break written out.
    const Vec2 wrapped = Label("one two").PreferredSize(oneLine * 0.7f);
    EXPECT_LT(wrapped.x, oneLine);
    EXPECT_EQ(wrapped, Label("one\ntwo").PreferredSize());
    EXPECT_FLOAT_EQ(Label("<size=200%>one two</size>").PreferredSize().x, oneLine * 2);

    label.SetText("<color=#ff0000>HHHH</color>");
    Look();
    const int red = Ink({{-200, -60}, {200, 60}});
    EXPECT_GT(red, 50);
    // The outline goes around the same letters, so the number of inked pixels has to grow.
    label.SetStyle({.outline = 8, .outlineColor = White});
    Look();
    EXPECT_GT(Ink({{-200, -60}, {200, 60}}), red * 1.2f);
}

TEST_F(DrawingTest, ParticlesLandEachAndFinishOnce) {
    Node& from = _canvas.AddChild("From", Place::Center({-300, 0}, {10, 10}));
    Node& to = _canvas.AddChild("To", Place::Center({300, 0}, {10, 10}));
    // The size is fixed and nothing fades, so that a particle in flight is surely seen by Ink.
    auto& particles = from.Add<Particles>(
        ParticleStyle{.sprites = {DrawToSprite(Rectangle(_canvas, {0, 800}, {9, 9}, Red), 8, 8)},
                      .sizeMin = 40,
                      .sizeMax = 40,
                      .fade = false});
    std::vector<int> landed;
    int finished = 0;
    const Particles::Landing landing{[&](int index, int count) {
                                         // The count is that of the whole burst, while the index
                                         // says which particle has landed.
                                         EXPECT_EQ(count, 5);
                                         landed.push_back(index);
                                     },
                                     [&] { ++finished; }};
    particles.BurstTo(5, to, landing);
    _loop.RunFrame();
    Look();
    EXPECT_GT(Ink({{-500, -100}, {0, 100}}), 0);
    for (int i = 0; i < 120; ++i) _loop.RunFrame();
    EXPECT_THAT(landed, testing::ElementsAre(0, 1, 2, 3, 4));
    EXPECT_EQ(finished, 1);
    EXPECT_FALSE(particles.IsPlaying());

    // Switched off in flight, by the end of another burst even.
    particles.BurstTo(5, to, {{}, [&] {
                                  ++finished;
                                  // Switching the emitter off inside a finish callback runs into
                                  // the second burst, which is still flying.
                                  from.SetActive(false);
                              }});
    particles.BurstTo(5, to, {{}, [&] { ++finished; }});
    _loop.RunFrame();
    from.SetActive(false);
    // Switching off ends both bursts at once, and each reports it a single time: 1 + 2 = 3.
    EXPECT_EQ(finished, 3);
    // The target may go, and so may the emitter inside its own callback.
    from.SetActive(true);
    particles.BurstTo(5, to, {[&](int, int) { from.Destroy(); }, [&] { ++finished; }});
    // The particles are still on their way when their target goes.
    to.Destroy();
    for (int i = 0; i < 120; ++i) _loop.RunFrame();
    // Though its emitter was destroyed by a landing, the burst still finishes, and just once.
    EXPECT_EQ(finished, 4);
}

TEST_F(DrawingTest, PicturesOutliveTheirPackAndFreeTheirMemory) {
    const size_t before = Sprites::TextureBytes();
    const auto file = _folder.Path() / "one.pack";
    PackWriter writer;
    // The picture is opaque white in spite of its name, which is why White is expected below.
    writer.AddSprite({.name = "blue"}, {64, 64, std::vector<uint8_t>(64 * 64 * 4, 255)});
    writer.AddFile("notes", "text");
    writer.Write(file);

    std::shared_ptr<Atlas> atlas;
    std::vector<std::string> errors;
    auto answer = [&](std::shared_ptr<Atlas> loaded, const std::string& error) {
        // The failed load brings no atlas and may answer last, so it must not overwrite the good
        // one.
        if (loaded) atlas = loaded;
        errors.push_back(error);
    };
    Sprites::LoadAtlas(file, answer);
    Sprites::LoadAtlas(_folder.Path() / "none.pack", answer);
    EXPECT_TRUE(errors.empty()) << "never inside the call";
    // Answers arrive while frames run. The loop doesn't wait by itself when fast, so the delay
    // gives the loading real time, with a limit in case no answer comes.
    for (int i = 0; i < 2000 && errors.size() < 2; ++i) _loop.RunFrame(), SDL_Delay(1);
    ASSERT_EQ(errors.size(), 2u);
    ASSERT_TRUE(atlas);
    EXPECT_THAT(errors, testing::UnorderedElementsAre("", testing::Not("")));
    EXPECT_EQ(atlas->Text("notes"), "text");

    auto& picture =
        _canvas.AddChild("Picture", Place::Center({0, 0}, {100, 100})).Add<Picture>(atlas->Find("blue"));
    // From here on the picture alone keeps its sprite, and so the texture, in use.
    atlas.reset();
    Look();
    EXPECT_EQ(At({0, 0}), White);
    EXPECT_GT(Sprites::TextureBytes(), before);
    picture.GetNode().Destroy();
    // The texture is given back by the time this frame is over.
    _loop.RunFrame();
    EXPECT_EQ(Sprites::TextureBytes(), before);

    EXPECT_EQ(Sprites::FromImage("no picture"), nullptr);
}

TEST(BackgroundPictures, AppearLaterWithoutHoldingUpTheGame) {
    const test::TemporaryFolder folder;
    const auto file = folder.Path() / "two.pack";
    PackWriter writer;
    writer.AddSprite({.name = "large"}, {1024, 1024, std::vector<uint8_t>(1024 * 1024 * 4, 255)}, "rare");
    // Marked before writing, so that the pack says the group is to be loaded when it is first
    // needed.
    writer.SetOnDemand("rare");
    writer.Write(file);

    GameLoop loop({.headless = true, .data = folder.Path()});
    std::shared_ptr<Atlas> atlas;
    Sprites::LoadAtlas(file, [&](std::shared_ptr<Atlas> loaded, const std::string&) { atlas = loaded; });
    for (int i = 0; i < 2000 && !atlas; ++i) loop.RunFrame(), SDL_Delay(1);
    ASSERT_TRUE(atlas);

    // Read after the atlas has arrived, so that any growth from here on comes from the picture
    // being shown.
    const size_t before = Sprites::TextureBytes();
    Canvas::Create(Stage::Scene(), "Canvas")
        .AddChild("Picture", Place::Center({0, 0}, {100, 100}))
        .Add<Picture>(atlas->Find("large"));
    loop.RunFrame();
    EXPECT_EQ(Sprites::TextureBytes(), before) << "the first frame waits for it";
    for (int i = 0; i < 2000 && Sprites::TextureBytes() == before; ++i) loop.RunFrame(), SDL_Delay(1);
    EXPECT_GT(Sprites::TextureBytes(), before);
}

TEST_F(DrawingTest, CanvasesHaveTrueWorldPositions) {
    Node& corner = _canvas.AddChild("Corner", Place::At({1, 1}, {0, 0}, {100, 100}));
    const Box world = View::World();
    // Anchored to the upper right corner, the node must end exactly where the visible world does.
    EXPECT_NEAR(corner.WorldRect().max.x, world.max.x, 0.001f);
    EXPECT_NEAR(corner.WorldRect().max.y, world.max.y, 0.001f);
    // Screen points start at zero in the lowest corner of the world and grow upwards to 1920.
    EXPECT_EQ(View::WorldToScreen(world.min), Vec2(0));
    EXPECT_NEAR(View::WorldToScreen(world.max).y, 1920, 0.01f);
    // There and back must give the same point, up to rounding.
    const Vec2 point = View::ScreenToWorld(View::WorldToScreen({1, 2}));
    EXPECT_NEAR(point.x, 1, 0.0001f);
    EXPECT_NEAR(point.y, 2, 0.0001f);
}

TEST(GameLoopTest, ClosingPausesFirstAndSavesTheLastFrame) {
    test::TemporaryFolder folder;
    std::vector<std::string> events;
    const auto paused =
        GameLoop::Paused().Subscribe([&](bool on) { events.push_back(on ? "pause" : "resume"); });
    const auto quitting = GameLoop::Quitting().Subscribe([&] { events.push_back("quit"); });
    Options options;
    options.headless = options.fast = true;
    options.seconds = 0.2f;
    options.data = folder.Path() / "new";
    options.screenshot = folder.Path() / "last.png";
    {
        GameLoop loop(options);
        loop.SetPaused(true);
        // Pausing twice is one pause, so this call adds no event.
        loop.SetPaused(true);
        loop.SetPaused(false);
        EXPECT_EQ(loop.Run(), 0);
    }
    // The first two events come from the calls above, the last two from the loop ending by itself
    // after 0.2 seconds.
    EXPECT_THAT(events, testing::ElementsAre("pause", "resume", "pause", "quit"));
    std::ifstream file(options.screenshot, std::ios::binary);
    unsigned char head[24] = {};
    file.read(reinterpret_cast<char*>(head), sizeof head);
    // A PNG keeps its width in bytes 16 to 19 and its height in 20 to 23, highest byte first. Both
    // numbers fit the lower two bytes: 1080 is 4 * 256 + 56.
    EXPECT_EQ(head[18] << 8 | head[19], 1080);
    EXPECT_EQ(head[22] << 8 | head[23], 1920);
}

TEST(GameLoopTest, OnlyTheClockForDatesGoesOnInTheBackground) {
    test::TemporaryFolder folder;
    Options options;
    options.headless = true;
    options.data = folder.Path();
    GameLoop loop(options);
    // The real clock has to run, or the sleep below would pass unnoticed.
    Time::SetManual(false);
    double returned = 0;
    // Called for pausing and for returning, so what remains is the time seen on return.
    const auto paused = GameLoop::Paused().Subscribe([&](bool) { returned = Time::SinceStart(); });
    loop.SetPaused(true);
    const double left = Time::SinceStart(), waited = Time::RealNow();
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    loop.SetPaused(false);
    EXPECT_GE(returned, left + 0.05) << "listeners of the return see the time that has passed";
    // The two clocks differ here: SinceStart has gone on by at least the 50 milliseconds, RealNow
    // has stood still.
    EXPECT_EQ(Time::RealNow(), waited) << "nobody waits while in another app";
}

TEST(GameLoopTest, ReadsItsOptions) {
    auto parse = [](std::vector<const char*> words, Options& options) {
        // The first word is the program's name, as in any argv, and is not read as an option.
        words.insert(words.begin(), "game");
        return ParseOptions(int(words.size()), const_cast<char**>(words.data()), options);
    };
    Options options;
    EXPECT_EQ(parse({"--headless", "--seconds", "2.5", "--seed", "7", "--data", "d", "--fast"}, options),
              std::nullopt);
    EXPECT_TRUE(options.headless && options.fast);
    EXPECT_EQ(options.seconds, 2.5f);
    EXPECT_EQ(options.seed, 7u);
    EXPECT_EQ(options.data, "d");
    // A missing value, a word for a number, a negative seed and an unknown option all answer 2,
    // where good options answer nothing.
    for (auto wrong :
         {std::vector<const char*>{"--seconds"}, {"--seconds", "soon"}, {"--seed", "-1"}, {"--what"}})
        EXPECT_EQ(parse(wrong, options), 2) << wrong[0];
}

}  // namespace
}  // namespace engine
