/*
 * Runs menu cards for sticker books against a preview loader that answers when the test tells it
 * to, so the order of asking, releasing and arriving can be chosen freely. The fixture clears the
 * preferences, registers the loader and a catalogue of two books, and builds a card on a canvas.
 * The tests then set a book's progress through its repository, initialize the card again and read
 * its state and picture. Progress is read when a card is initialized, so a change to the
 * repository has to come before that call.
 */
#include "menu/book_card.h"

#include <map>

#include "content/catalogue/level_data.h"
#include "content/packs/preview_loader.h"
#include "engine/preferences.h"
#include "ui/screen.h"

using engine::Place::Center;
using testing::ElementsAre;

namespace menu {
namespace {

/// Pictures arrive when the test says so.
struct Previews : content::IPreviewLoaderService {
    // One callback is kept per id, so a second request for the same book replaces the first.
    void GetInfo(const content::LevelInfoPtr& info, Receiver callback) override {
        asked[info->Id] = callback;
    }
    bool TryUnload(const content::LevelInfoPtr& info) override {
        released.push_back(info->Id);
        return true;
    }
    bool TryUnload(const std::string&) override { return false; }
    std::string ValidateBundleName(const std::string& id) const override { return id; }

    // Throws if nobody asked for the id. White and color are different sprites, so a test can tell
    // which of the two a card chose.
    void Arrive(const std::string& id) { asked.at(id)({white, color, nullptr}); }
    std::map<std::string, Receiver> asked;
    std::vector<std::string> released;
    engine::Sprite white = engine::Sprites::Get("gift"), color = engine::Sprites::Get("energy");
};

class BookCardTest : public Screen {
  protected:
    // The services have to be registered before a card is initialized. The container owns the
    // loader, and the plain pointer is kept beside it to steer the answers.
    BookCardTest() {
        engine::Preferences::DeleteAll();
        auto& container = frame::AllServices::Container();
        previews = new Previews;
        container.RegisterSingle<content::IPreviewLoaderService>(
            std::unique_ptr<content::IPreviewLoaderService>(previews));
        auto& catalogue = container.RegisterSingle<content::ILevelConfigsContainer>(
            std::make_unique<content::LevelConfigsContainer>());
        content::LevelsConfiguration configuration;
        for (auto* id : {"farm", "reef"}) configuration.LevelInfos.push_back({.Id = id, .LevelName = id});
        catalogue.Initialize(configuration);
    }
    // Runs before the destructor of Screen, so the cards go while the base is still whole.
    ~BookCardTest() override { canvas.DestroyChildren(); }

    Previews* previews;
    engine::Node& canvas = engine::Canvas::Create(engine::Stage::Scene(), "Canvas");
    BookCard& card = BookCard::Create(canvas, Center({}, {438, 560}));
};

TEST_F(BookCardTest, APictureThatComesLateNeverLandsOnAnotherBook) {
    // The card changes books while the first picture is still under way: farm is released at once,
    // and its late answer must leave the card without a picture.
    card.Initialize("farm");
    card.Initialize("reef");
    EXPECT_THAT(previews->released, ElementsAre("farm"));
    previews->Arrive("farm");
    EXPECT_FALSE(card.GetCurrentPreview());
    previews->Arrive("reef");
    EXPECT_EQ(card.GetCurrentPreview(), previews->white);

    card.Release();
    // The callback from before the release is still in the map, so this plays an answer that was
    // already on its way when the card let go.
    previews->Arrive("reef");
    EXPECT_FALSE(card.GetCurrentPreview());
    EXPECT_THAT(previews->released, ElementsAre("farm", "reef"));
}

TEST_F(BookCardTest, AHiddenCardAsksWhenItIsSeen) {
    // Initializing a hidden card only notes the book; the request for its picture waits until the
    // node becomes active.
    card.GetNode().SetActive(false);
    card.Initialize("farm");
    EXPECT_TRUE(previews->asked.empty());
    card.GetNode().SetActive(true);
    EXPECT_EQ(previews->asked.count("farm"), 1u);
}

TEST_F(BookCardTest, LooksAsFarAsTheBookIs) {
    content::StickerBookRepository farm("farm");
    int taps = 0;
    card.Clicked.SubscribeForever([&](BookCard&) { ++taps; });
    Tap(card.GetNode());
    EXPECT_EQ(taps, 0) << "there is no book";

    card.Initialize("farm");
    EXPECT_EQ(card.GetState(), BookCard::State::Closed);
    // The repository alone does not change the card; the next Initialize reads the new progress.
    farm.SetStickerBookOpened();
    card.Initialize("farm");
    EXPECT_EQ(card.GetState(), BookCard::State::Opened);
    farm.SilentSetStickerBookComplete();
    card.Initialize("farm");
    EXPECT_EQ(card.GetState(), BookCard::State::Complete);
    previews->Arrive("farm");
    // A complete book takes the colored picture of the two, where the card for an untouched book
    // above took the white one.
    EXPECT_EQ(card.GetCurrentPreview(), previews->color);
    Tap(card.GetNode());
    EXPECT_EQ(taps, 1);
    Show("book_card");
}

TEST_F(BookCardTest, IsReadableInGridsOfAnySize) {
    // The fixture's own card would otherwise lie among the cells in the picture.
    card.GetNode().SetActive(false);
    const engine::Vec2 sizes[] = {{438, 500}, {452, 222}, {298, 222}, {221, 222}, {175, 222}};
    float y = 900;
    for (const engine::Vec2 size : sizes) {
        SCOPED_TRACE(size.x);
        // After this step y is the lower edge of the row. The first row has 900 - 530 = 370 and
        // its center at 620; the second has 370 - 252 = 118 and reaches up to 340, which leaves a
        // gap of 30.
        y -= size.y + 30;
        // Cards are pooled: they get their size after they were built.
        BookCard& cell = BookCard::Create(canvas, Center({}, engine::Vec2(100)));
        cell.GetNode().SetPlacement(Center({-200, y + size.y / 2}, size));
        cell.Initialize("reef");
        // The map holds the callback of the cell that asked last, so the answer goes to the one
        // built in this round.
        previews->Arrive("reef");
        const engine::Node& closed = *cell.GetNode().Find("Frame/Closed");
        const engine::Box frame = closed.WorldRect(), lock = closed.Find("Picture")->WorldRect();
        EXPECT_TRUE(frame.Contains(lock.min) && frame.Contains(lock.max));
        const auto& text = *closed.GetInChildren<engine::Label>();
        // A label that is switched off ends the loop at once: a small cell may hide its text, but
        // text that is shown must stay inside the frame and clear of the lock.
        for (int i = 0; text.GetNode().IsActive() && i < text.LetterCount(); ++i) {
            const engine::Box letter = text.LetterBox(i);
            const engine::Vec2 from = text.GetNode().ToWorld(letter.min),
                               to = text.GetNode().ToWorld(letter.max);
            ASSERT_TRUE(frame.Contains(from) && frame.Contains(to)) << "letter " << i;
            ASSERT_FALSE(lock.Overlaps({from, to})) << "letter " << i;
        }
        content::StickerBookRepository("farm").SetStickerBookOpened();
        BookCard& open = BookCard::Create(canvas, Center({250, y + size.y / 2}, size));
        open.Initialize("farm");
        previews->Arrive("farm");
    }
    Pass(0.1f);
    Show("book_cards");
}

}  // namespace
}  // namespace menu
