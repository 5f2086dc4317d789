#include <gtest/gtest.h>

#include <cstdlib>

#include "book/stickers_map.h"
#include "content/catalogue/level_data.h"
#include "engine/game_loop.h"
#include "engine/renderer.h"
#include "engine/stage.h"
#include "engine/texture.h"

namespace book {
namespace {

using namespace engine;

constexpr int Width = 840, Height = 1008, Block = 8;

/// The picture in the box, as the mean colours of small blocks: these show wrong places, but not different
/// filters.
std::vector<int> Look(const Box& box) {
    const OffscreenTarget target(Width, Height);
    Renderer::Get().Draw(Stage::Root(), {.framebuffer = target.Framebuffer(),
                                         .width = Width,
                                         .height = Height,
                                         .view = ViewOf(box),
                                         .pixel = box.Size().x / Width,
                                         .background = White});
    const std::vector<uint8_t> pixels = target.ReadPixels();
    constexpr int Columns = Width / Block;
    std::vector<int> blocks(size_t(Columns * (Height / Block) * 3));
    for (int y = 0; y < Height; ++y)
        for (int x = 0; x < Width; ++x)
            for (int channel = 0; channel < 3; ++channel)
                blocks[size_t((y / Block * Columns + x / Block) * 3 + channel)] +=
                    pixels[size_t((y * Width + x) * 4 + channel)];
    for (int& sum : blocks) sum /= Block * Block;
    return blocks;
}

TEST(BookPicture, PastedStickersRebuildTheFinishedPicture) {
    GameLoop loop({.headless = true, .fast = true, .silent = true});
    int books = 0;
    for (const auto& file : std::filesystem::directory_iterator(GameLoop::ContentFolder() / "LevelBundles")) {
        const std::string name = file.path().stem();
        const auto previewFile = file.path().parent_path() / (name + "_preview.bundle");
        // The folder also has previews and the skins of events.
        if (!exists(previewFile)) continue;
        SCOPED_TRACE(name);
        ++books;
        const auto pack = Sprites::LoadAtlasNow(file.path());
        const auto preview = Sprites::LoadAtlasNow(previewFile);
        auto level = frame::FromJson<content::LevelData>(pack->Text("LevelData.json"));
        content::DataConverter::FillLevelData(level, pack->Sprites());

        // Pages are only fetched when something on them is drawn.
        for (const auto& sprites : {pack->Sprites(), preview->Sprites()})
            for (const Sprite& sprite : sprites)
                while (sprite->texture->Id() == 0) loop.RunFrame();

        Node& scene = Stage::Scene().AddChild("Book");
        auto& map = StickersMap::Create(scene);
        content::StickerBookRepository progress(name);
        for (size_t i = 0; i < level.StickerBookData.StickerBookStickers.size(); ++i)
            progress.SetStickerPasted(int(i));
        map.Initialize(level, progress, {.isAllStickersPasted = true});
        const Box picture = map.Picture();
        EXPECT_TRUE(map.ActiveStickers().empty());
        // The frame lies over the corners.
        map.GetNode().Find("Frame")->SetActive(false);
        const std::vector<int> pasted = Look(picture);
        scene.DestroyChildren();

        scene.Add<engine::Picture>(preview->Find("bc"));
        const std::vector<int> finished = Look(picture);
        scene.Destroy();

        // Filters may change half a pixel of an edge. A piece that is one unit out of place changes more.
        int worst = 0;
        for (size_t i = 0; i < pasted.size(); ++i) worst = std::max(worst, std::abs(pasted[i] - finished[i]));
        EXPECT_LE(worst, 28);
    }
    EXPECT_GT(books, 30);
}

}  // namespace
}  // namespace book
