/*
 * Checks the decoding of UTF-8, the fonts, the layout of letters and the editing of text fields.
 * The fixture runs a headless game loop on a temporary folder, and labels and fields hang under
 * its canvas. Tests hand keys, text and taps to Input and then run frames to have them handled.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/canvas.h"
#include "engine/game_loop.h"
#include "engine/stage.h"
#include "engine/text.h"
#include "engine/text_field.h"
#include "engine/utf8.h"
#include "engine/view.h"
#include "support/temporary_folder.h"

namespace engine {
namespace {

using testing::ElementsAre;

class TextTest : public testing::Test {
  protected:
    TextTest() : _loop(Headless(_folder.Path())), canvas(Canvas::Create(Stage::Scene(), "Canvas")) {}
    static Options Headless(const std::filesystem::path& data) {
        Options options;
        options.headless = options.fast = options.silent = true;
        options.data = data;
        return options;
    }
    Label& Add(std::string_view text, TextStyle style = {}, Vec2 size = {400, 300}) {
        return canvas.AddChild("Text", Place::Center({}, size)).Add<Label>(text, style);
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) _loop.RunFrame();
    }
    // Frames pass after the press and again after the release, so the two are not handled as one
    // moment.
    void Tap(Vec2 world) {
        Input::PointerDown(1, View::WorldToScreen(world));
        Frames(2);
        Input::PointerUp(1);
        Frames(2);
    }

  private:
    // The order of these members matters. The loop needs the folder, the canvas needs the stage
    // that the loop has started, and on the way out the loop ends before its folder is removed.
    test::TemporaryFolder _folder;
    GameLoop _loop;

  protected:
    Node& canvas;
};

}  // namespace

TEST(Utf8, LettersComeBackAndBrokenBytesHarmNothing) {
    const std::string text = "aßЖ中🦊";
    EXPECT_EQ(Utf8::Letters(text), U"aßЖ中🦊");
    EXPECT_EQ(Utf8::Text(Utf8::Letters(text)), text);
    // The byte ff can begin no letter, and e4 b8 begins one of three bytes that z cuts short. Each
    // of the three bytes becomes a question mark, and z is kept.
    EXPECT_EQ(Utf8::Letters("a\xff\xe4\xb8z"), U"a???z");
}

TEST_F(TextTest, LightLettersAreLighter) {
    EXPECT_LT(Add("A long story", {.heavy = false}).PreferredSize().x, Add("A long story").PreferredSize().x);
}

TEST_F(TextTest, OtherAlphabetsAreDrawnByFontsThatStandIn) {
    for (const uint32_t letter : U"aжΩ中这のé☺🦊") {
        // The loop also walks over the zero that ends the literal.
        if (!letter) continue;
        EXPECT_TRUE(Font::Has(letter)) << std::hex << letter;
        EXPECT_GT(Font::Get(true).Find(letter).uv.max.x, 0) << std::hex << letter;
    }
    // This code lies in a private area of Unicode, where fonts share no letters.
    EXPECT_FALSE(Font::Has(0xe123));
}

TEST_F(TextTest, EveryLetterHasItsPlaceAndItsLine) {
    Label& label = Add("one two three", {.size = 60}, {300, 300});
    EXPECT_EQ(label.LetterLine(0), 0);
    // Letter 12 is the last one of "three", counted with the spaces, and the width of 300 pushes
    // that word to the second line. Y grows upwards, so lower lines have smaller values.
    EXPECT_EQ(label.LetterLine(12), 1);
    EXPECT_LT(label.LetterBox(0).max.x, label.LetterBox(1).Center().x);
    EXPECT_LT(label.LetterBox(12).max.y, label.LetterBox(0).Center().y);
    label.SetLetterAlpha(1, 0);
    // An index past the last letter must be ignored.
    label.SetLetterAlpha(99, 0);

    label.SetText("arch");
    const float flat = label.LetterBox(0).Center().y;
    label.SetStyle({.size = 60, .arcRadius = 200});
    EXPECT_LT(label.LetterBox(0).Center().y, flat - 5);
    // The first and the last letter mirror each other on the arc, so both sink by nearly the same
    // amount.
    EXPECT_NEAR(label.LetterBox(0).Center().y, label.LetterBox(3).Center().y, 8);
}

TEST_F(TextTest, ASizeThatIsNoNumberHarmsNobody) {
    Label& label = Add("Stickers", {.marks = true}, {NAN, 100});
    label.GetNode().SetScale(INFINITY);
    Frames(2);
    // A comparison with NaN is false, so this also proves that the height is a number.
    EXPECT_GE(label.LetterBox(3).Size().y, 0);
}

TEST_F(TextTest, ANameIsWrittenIntoAField) {
    Node& node = canvas.AddChild("Field", Place::Center({}, {600, 120}));
    node.Add<Panel>(PanelStyle{});
    auto& field = node.Add<TextField>(
        TextField::Options{.mostUnits = 6, .isAllowed = [](uint32_t letter) { return letter != '!'; }});
    std::vector<std::string> changes, submitted;
    field.Changed.SubscribeForever([&](const std::string& text) { changes.push_back(text); });
    field.Submitted.SubscribeForever([&](const std::string& text) { submitted.push_back(text); });
    Frames(2);

    // Typed before the field has focus, so none of it may turn up in the text below.
    Input::Type("lost");
    Frames(1);
    Tap(node.WorldPosition());
    ASSERT_TRUE(field.IsFocused());
    // The field drops the "!", then holds four units after "a<b>". One fox fills it to six and the
    // second no longer fits.
    for (const char* typed : {"a!", "<b>", "🦊🦊"}) {
        Input::Type(typed);
        Frames(1);
    }
    EXPECT_EQ(field.Text(), "a<b>🦊") << "six units, of which the fox takes two";
    // Home and EraseNext take the "a", End and Erase take the whole fox, and Left puts the caret
    // before ">", where the "c" then goes.
    for (Key key : {Key::Home, Key::EraseNext, Key::End, Key::Erase, Key::Left, Key::M}) Input::Press(key);
    Input::Type("c");
    Frames(1);
    EXPECT_EQ(field.Text(), "<bc>");
    // With nothing selected the whole "<bc>" is copied. Two units are free, so the paste is cut to
    // "<b".
    for (Key key : {Key::Copy, Key::End, Key::Paste}) Input::Press(key);
    Frames(1);
    EXPECT_EQ(field.Text(), "<bc><b");
    // A tap on the field while it is being written into ends the writing and submits the text.
    Tap(node.WorldPosition() + Vec2(0, 3));
    EXPECT_FALSE(field.IsFocused() || Input::IsTyping());
    EXPECT_THAT(submitted, ElementsAre("<bc><b"));
    // The phone closes its keyboard by itself, and the player wants it back.
    Tap(node.WorldPosition());
    Input::SetTyping(false);
    Tap(node.WorldPosition());
    EXPECT_TRUE(Input::IsTyping());
    Node& below = canvas.AddChild("Second", Place::Center({0, -300}, {600, 120}));
    below.Add<Panel>(PanelStyle{});
    auto& second = below.Add<TextField>(TextField::Options{});
    Frames(1);
    Tap(below.WorldPosition());
    EXPECT_TRUE(second.IsFocused() && !field.IsFocused());
    // The first field loses its focus in the same tap, and that must not switch off the typing
    // that the second one needs.
    EXPECT_TRUE(Input::IsTyping());
    second.Unfocus();

    const size_t count = changes.size();
    field.SetTextWithoutNotify("quiet");
    EXPECT_EQ(changes.size(), count);
    field.SetText("loud");
    EXPECT_EQ(changes.back(), "loud");
}

}  // namespace engine
