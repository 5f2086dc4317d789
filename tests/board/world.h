/*
 * Gives the board tests a whole small game: a headless loop, settings, books read from real packs
 * and a stage that builds the board. Open makes them in that order, because loading books needs
 * the loop's content folder, and Kill takes them down without saving. The stage's builder sets
 * board and canvas, so both change whenever the stage is loaded again. Tests then drop stickers,
 * move one finger and let time pass by running frames.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <map>
#include <set>
#include <string>

#include "board/animations.h"
#include "board/board.h"
#include "board/merge_input.h"
#include "board/sticker.h"
#include "content/catalogue/sticker_books_informer.h"
#include "engine/canvas.h"
#include "engine/game_loop.h"
#include "engine/input.h"
#include "engine/physics.h"
#include "engine/stage.h"
#include "engine/view.h"
#include "support/settings.h"
#include "support/temporary_folder.h"
#include "ui/widgets.h"

namespace board {

/// Books straight out of their packs.
class Books : public content::IStickerBooksInformer {
  public:
    /// All stickers of a fruit book are stages of one.
    void Load(const std::string& book, bool areFruits = false) {
        auto pack = engine::Sprites::LoadAtlasNow(engine::GameLoop::ContentFolder() / "LevelBundles" /
                                                  (book + ".bundle"));
        auto level = frame::FromJson<content::LevelData>(pack->Text("LevelData.json"));
        content::DataConverter::FillLevelData(level, pack->Sprites());
        content::DataConverter::ConfirmSizeMultiplierToLevelData(level, 0.68f);
        if (areFruits) content::DataConverter::RefillLevelDataForFallEvent(level);
        // The count on the next line is read back from _books, so the stickers have to be stored
        // first.
        _books[book] = std::move(level.StickersMergeData.StickersInitializeData);
        GetRepository(book).SetStickersCount(GetStickersCount(book));
        _catalogue.insert(book);
    }
    /// The book's pack is missing now.
    void Unload(const std::string& book) override { _books.erase(book); }
    /// The game no longer has this book.
    void Forget(const std::string& book) {
        // Unlike after Unload, GetInfo returns null from now on. That difference tells a board
        // whether saved stickers should wait for their book or be given up.
        _books.erase(book);
        _catalogue.erase(book);
    }

    std::optional<content::StickerInitializeData> GetStickerInitializeData(const std::string& book,
                                                                           int index) override {
        // The check also keeps unknown books away from the operator[] below, which would add an
        // empty entry and make IsStickerBookDownloaded true. Their count is 0, so no index passes.
        if (index < 0 || index >= GetStickersCount(book)) return std::nullopt;
        return _books[book][size_t(index)];
    }
    int GetStickersCount(const std::string& book) override {
        return _books.count(book) ? int(_books[book].size()) : 0;
    }
    std::string GetLevelName(const std::string& book) override { return book; }
    content::LevelInfoPtr GetInfo(const std::string& book) override {
        // What counts here is null or not null; the info itself is blank.
        return _catalogue.count(book) ? std::make_shared<content::LevelInfo>() : nullptr;
    }
    content::StickerBookRepository GetRepository(const std::string& book) override {
        // A new object for each call: what one writes, the next one must find by the book's name,
        // so nothing may depend on keeping the object.
        return content::StickerBookRepository(book);
    }
    content::EmitterSettings GetEmitterSettings(const std::string&) override { return {}; }
    int CalculateNeedLevelsCompleteToOpenLevel(const std::string&) override { return 0; }
    void GetIcon(const std::string&, SpriteReceiver) override {}
    void GetWhitePreview(const std::string&, SpriteReceiver) override {}
    void GetColorPreview(const std::string&, SpriteReceiver) override {}
    bool IsStickerBookDownloaded(const std::string& book) override { return _books.count(book) > 0; }
    engine::Sprite GetWhiteBackground(const std::string&) override { return {}; }
    std::shared_ptr<content::StickerBookAnalyticRepository> GetStickerBookAnalyticRepository(
        const std::string& book) override {
        return std::make_shared<content::StickerBookAnalyticRepository>(book);
    }
    void SaveAllStickerBookAnalyticRepositories() override {}
    void ClearAllStickerBookAnalyticRepositories() override {}

  private:
    // The books that can be read now. Counts, stickers and IsStickerBookDownloaded come from here.
    std::map<std::string, std::vector<content::StickerInitializeData>> _books;
    // The books the game knows, whether or not their packs are there.
    std::set<std::string> _catalogue;
};

/// A phone with a board on a tray, and books whose stickers fall onto it. The finger is a real one. With
/// STICKERLOOM_PICTURES set to a folder, Show keeps a picture there of what is on the screen.
class BoardTest : public testing::Test {
  protected:
    // Null stands for the default settings. The pointer is kept and read again by each Open, so
    // the text has to live as long as the fixture, as a literal does.
    explicit BoardTest(const char* generalParams = nullptr) : generalParams(generalParams) { Open(); }

    void Open() {
        loop = std::make_unique<engine::GameLoop>(Options());
        settings = generalParams ? std::make_unique<test::Settings>(
                                       std::initializer_list<std::pair<const std::string, std::string>>{
                                           {"GeneralParams", generalParams}})
                                 : std::make_unique<test::Settings>();
        books = std::make_unique<Books>();
        for (const char* book : {"farm", "bakery", "reef"}) books->Load(book);
        // The builder runs when the stage is loaded, also when a test loads it again without Open,
        // and takes the options as they are at that moment.
        engine::Stage::Define("Board", [this](engine::Node& root) {
            engine::Node& ground =
                ui::AddBackground(engine::Canvas::Create(root, "Ground", engine::Layer::Background));
            ground.AddChild("Tray", engine::Place::Fill(24, 210, 24, 500))
                .Add<engine::Panel>(ui::Theme::Tray())
                .SetCatchesInput(false);
            canvas = engine::Canvas::Create(root, "Interface");
            Board::Options own = options;
            // Set on the copy and after it, so a test cannot change the area through options. It
            // is 5.2 wide and 6.15 high.
            own.area = [] { return engine::Box{{-2.6f, -3.85f}, {2.6f, 2.3f}}; };
            board = Board::Create(root, *books, own);
        });
        engine::Stage::Load("Board");
        loop->RunFrame();
    }
    /// The game is killed without any chance to store something.
    void Kill() {
        // Saving is switched off before anything is torn down, so what a test finds after the next
        // Open was stored by an earlier save. The board must be open: after Kill, the reference is
        // null until Open sets it.
        board->SetCanSave(false);
        board = nullptr;
        loop.reset();
        settings.reset();
        books.reset();
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) loop->RunFrame();
    }
    // A second is 60 frames and a part of a frame is cut off: 0.99 seconds give 59 frames.
    void Seconds(float seconds) { Frames(int(seconds * 60)); }
    Sticker& Drop(const std::string& book, int index, int stage = 0, const std::string& templateId = "") {
        // Spawning can return null, which is not checked here, so the book must be loaded and the
        // index within it.
        return *board->SpawnElementFromEmitter(book, index, templateId, stage);
    }
    /// A sticker that hangs where it is put.
    Sticker& Pin(engine::Vec2 place, const std::string& book, int index, int stage = 0) {
        Sticker& sticker = Drop(book, index, stage);
        // Physics goes off first, so the sticker neither falls nor is pushed from the place it
        // gets next.
        sticker.SetPhysicsActiveState(false);
        sticker.GetNode().SetWorldPosition(place);
        return sticker;
    }
    void Press(engine::Vec2 world) { engine::Input::PointerDown(1, engine::View::WorldToScreen(world)); }
    void Move(engine::Vec2 world) { engine::Input::PointerMove(1, engine::View::WorldToScreen(world)); }
    void Release(bool cancelled = false) { engine::Input::PointerUp(1, cancelled); }
    // The way is cut into eight moves with a frame after each, so the game sees a finger sliding
    // and not jumping: over a distance of 4 it moves 0.5 per frame. The last move lands exactly on
    // the target, before the finger is lifted.
    void DragTo(Sticker& sticker, engine::Vec2 to) {
        const engine::Vec2 from = sticker.GetNode().WorldPosition();
        Press(from);
        Frames(1);
        for (int i = 1; i <= 8; ++i) {
            Move(engine::Lerp(from, to, float(i) / 8));
            Frames(1);
        }
        Release();
        Frames(1);
    }
    void Show(const std::string& name) {
        if (const char* folder = std::getenv("STICKERLOOM_PICTURES"))
            loop->SaveScreenshot(std::filesystem::path(folder) / (name + ".png"));
    }

    const char* generalParams;
    Board::Options options;  ///< Of the boards that are opened from now on.
    // Holds what the game stores. Kill leaves it alone, which is how a save reaches the next Open,
    // and as it is declared before the loop it is also removed after it.
    test::TemporaryFolder folder;
    std::unique_ptr<engine::GameLoop> loop;
    std::unique_ptr<test::Settings> settings;
    std::unique_ptr<Books> books;
    engine::Ref<Board> board;
    engine::Ref<engine::Node> canvas;

  private:
    engine::Options Options() const {
        engine::Options options;
        options.headless = options.fast = options.silent = true;
        options.data = folder.Path();
        // A fixed seed, so that chance plays out the same in each run.
        options.seed = 1;
        return options;
    }
};

}  // namespace board
