/*
 * Drives the loaders above the packs: level data, previews, decorative records, remote pictures
 * and the clean-up of the device. FakeBundles holds each load until the test calls Arrive, so the
 * order of requests, answers and cancellations can be checked step by step. Work that runs as a
 * routine moves on in Frames, while callbacks of previews and records come from within Arrive. The
 * catalogue is shared by the loaders and supplies the books and their saved state.
 */
#include <gmock/gmock.h>

#include "content/catalogue/sticker_books_informer.h"
#include "content/fake_bundles.h"
#include "content/packs/level_data_loader.h"
#include "content/packs/memory_free_up.h"
#include "content/packs/preview_loader.h"
#include "content/packs/remote_sprite_provider.h"
#include "content/packs/smart_bundle_loader.h"
#include "engine/log.h"
#include "engine/preferences.h"
#include "engine/routine.h"
#include "engine/time.h"
#include "support/settings.h"

namespace content {
namespace {

using test::FakeBundle;
using testing::ElementsAre;

// Two stickers, two slots and an empty background give places to the pictures that Book puts in
// the pack.
constexpr char TwoStickers[] = R"({"LevelName": "Farm",
    "StickersMergeData": {"StickersInitializeData": [{"Id": "1"}, {"Id": "2"}]},
    "StickerBookData": {"StickerBookStickers": [{}, {}], "BackgroundInfo": {}}})";

Bundle Book(std::string document = TwoStickers) {
    return std::make_shared<FakeBundle>(
        std::initializer_list<const char*>{"1_1", "1_2", "1c", "1s", "1l", "2_1", "2_2", "2c", "2s", "2l",
                                           "bc", "bl"},
        std::map<std::string, std::string>{{"LevelData.json", std::move(document)}});
}

/// Six main books, two deliveries and a fruit book; packs arrive when the test says so.
class Loaders : public testing::Test {
  protected:
    // The loaders are members and already hold the catalogue by now; it is filled afterwards,
    // before a test uses them.
    Loaders() {
        engine::Preferences::Close();
        LevelsConfiguration configuration;
        for (auto* id : {"a", "b", "c", "d", "e", "f"}) configuration.LevelInfos.push_back(Info(id));
        for (auto* id : {"truck", "ship"}) configuration.DeliveryInfos.push_back(Info(id));
        configuration.FruitMergeInfos.push_back(Info("fruits"));
        catalogue.Initialize(configuration);
    }
    // Routines are global and may still refer to the members. This body runs before those are
    // destroyed, so pending routines are gone first.
    ~Loaders() override { engine::Routines::Reset(); }
    static LevelInfo Info(const char* id) {
        return {.Id = id,
                .LevelName = std::string("Book ") + id,
                .BundleName = id,
                .Location = TypeLocation::Remote};
    }
    // Time moves before each step. Two frames let a waiting routine notice an arrival and go on to
    // its next load.
    static void Frames() {
        for (int i = 0; i < 2; ++i) {
            engine::Time::Advance(1.0 / 60);
            engine::Routines::StepFrame();
        }
    }
    std::vector<LevelInfoPtr> Infos(std::initializer_list<const char*> ids) const {
        std::vector<LevelInfoPtr> infos;
        for (auto* id : ids) infos.push_back(catalogue.GetInfo(id));
        return infos;
    }

    // The order of members matters: the loaders below are built from bundles and catalogue, and
    // the callbacks of levels write to shown.
    test::FakeBundles bundles;
    LevelConfigsContainer catalogue;
    std::vector<std::string> shown;
    LevelDataLoader levels{bundles,
                           catalogue,
                           {[this](const std::string& name) { shown.push_back(name); },
                            [this] { shown.push_back("can't load"); }}};
    PreviewLoaderService previews{bundles, catalogue};
    StickerBooksInformer informer{catalogue, levels, previews};
};

// Stopping "b" reports both the loader's "can't load" and the caller's "failed", but it doesn't
// end the routine: "c" is still loaded and "complete" comes last. The first load begins within
// RunGlobal, before a frame has passed.
TEST_F(Loaders, BooksAreLoadedOneAfterTheOther) {
    engine::RunGlobal(levels.DownloadLevels(
        Infos({"a", "b", "c"}), [this] { shown.push_back("complete"); },
        [this] { shown.push_back("failed"); }));
    EXPECT_THAT(bundles.Started, ElementsAre("a"));
    bundles.Arrive("a", Book());
    Frames();
    bundles.UnloadBundle("b");  // somebody stops it: waiting ends
    Frames();
    bundles.Arrive("c", Book());
    Frames();
    EXPECT_THAT(shown, ElementsAre("Book a", "Book b", "can't load", "failed", "Book c", "complete"));
}

// Level data is made from a loaded pack once and handed out again until the pack is unloaded. The
// leading colons are needed, because inside this namespace "test" means content::test.
TEST_F(Loaders, LevelDataFollowsItsPack) {
    ::test::Settings settings{{"GeneralParams", R"({"GlobalStickerSizeMultiplier": 0.5})"}};
    EXPECT_FALSE(informer.IsStickerBookDownloaded("a"));
    // The saved 3 differs from the two stickers in the pack, so the check below shows that reading
    // the data corrects it.
    catalogue.GetRepository("a").SetStickersCount(3);  // The book has been revised since.
    bundles.LoadBundle("a", TypeLocation::Remote, 0, nullptr, false);
    bundles.Arrive("a", Book());
    auto level = levels.TryGetLevelData(*catalogue.GetInfo("a"));
    ASSERT_TRUE(level);
    // The same object must come back: converting it a second time would turn 0.5 into 0.25.
    EXPECT_EQ(levels.TryGetLevelData(*catalogue.GetInfo("a")), level) << "sizes are multiplied once";
    EXPECT_FLOAT_EQ(level->StickersMergeData.StickersInitializeData[0].TargetWorldSize, 0.5f);
    EXPECT_EQ(catalogue.GetRepository("a").StickersCount(), 2);

    bundles.UnloadBundle("a");
    EXPECT_FALSE(levels.TryGetLevelData(*catalogue.GetInfo("a")));
    EXPECT_EQ(level->StickerBookData.StickerBookStickers[1].Color->name, "2c")
        << "a picture in use outlives its pack";

    // The pack is loaded again with another document under the same name, so an answer left over
    // from the first load would show up here.
    bundles.LoadBundle("a", TypeLocation::Remote, 0, nullptr, false);
    bundles.Arrive("a", Book(R"({"LevelName": "no background"})"));
    EXPECT_FALSE(levels.TryGetLevelData(*catalogue.GetInfo("a")));
}

TEST_F(Loaders, TheInformerAnswersByTheBooksState) {
    ::test::Settings settings;
    for (auto* id : {"a", "fruits"}) {
        bundles.LoadBundle(id, TypeLocation::Remote, 0, nullptr, false);
        bundles.Arrive(id, Book());
    }
    EXPECT_EQ(informer.GetStickersCount("a"), 2);
    EXPECT_EQ(informer.GetStickerInitializeData("a", 1)->Id, "2");
    EXPECT_FALSE(informer.GetStickerInitializeData("a", 2));
    EXPECT_FALSE(informer.GetStickerInitializeData("a", -1));
    EXPECT_EQ(informer.GetWhiteBackground("a")->name, "bl");
    // Unlike "a", this book stands in FruitMergeInfos, so the same pack is turned into one sticker
    // with the pictures 1c and 2c as its stages.
    EXPECT_EQ(informer.GetStickersCount("fruits"), 1) << "all fruits are stages of one sticker";
    EXPECT_EQ(informer.GetStickerInitializeData("fruits", 0)->Stages.size(), 2);

    // A complete book no longer gives out sticker data, but its count is still known.
    catalogue.GetRepository("a").SilentSetStickerBookComplete();
    EXPECT_FALSE(informer.GetStickerInitializeData("a", 1));
    EXPECT_EQ(informer.GetStickersCount("a"), 2);

    EXPECT_EQ(informer.GetLevelName("nowhere"), "");
    EXPECT_EQ(informer.GetStickersCount("nowhere"), 0);
    EXPECT_FALSE(informer.IsStickerBookDownloaded("nowhere"));

    auto statistics = informer.GetStickerBookAnalyticRepository("a");
    EXPECT_EQ(informer.GetStickerBookAnalyticRepository("a"), statistics);
    statistics->IncreaseMergeCount(4);
    // Saving comes before clearing, so the new object made after it can read the 4 merges back.
    informer.SaveAllStickerBookAnalyticRepositories();
    informer.ClearAllStickerBookAnalyticRepositories();
    EXPECT_NE(informer.GetStickerBookAnalyticRepository("a"), statistics);
    EXPECT_EQ(informer.GetStickerBookAnalyticRepository("a")->MergeCount, 4);
}

// "a" is opened, so the next three are "b", "c" and "d", and one delivery follows. "b" is on the
// device already and the second call adds nothing, which leaves three loads. A pack fetched for
// its file is unloaded after arrival, unless somebody has asked for its level data meanwhile, as
// for "d".
TEST_F(Loaders, TheNextBooksAreDownloadedSilently) {
    ::test::Settings settings{
        {"BackConfig", R"({"PreDownloadLevelsCount": 3, "PreDownloadDeliveryLevelsCount": 1,
                                                 "PreDownloadLevelsCondition": "true"})"}};
    catalogue.GetRepository("a").SetStickerBookOpened();
    bundles.OnDevice = {"b"};
    levels.PreDownloadLevelsSilent();
    levels.PreDownloadLevelsSilent();
    levels.TryGetLevelData(*catalogue.GetInfo("d"));  // the board wants this one by now
    for (auto* id : {"c", "d", "truck"}) {
        bundles.Arrive(id, Book());
        Frames();
    }
    EXPECT_THAT(bundles.Started, ElementsAre("c", "d", "truck"));
    EXPECT_FALSE(bundles.TryGetLoadedBundle("c")) << "only the file was wanted";
    EXPECT_TRUE(bundles.TryGetLoadedBundle("d"));
}

TEST_F(Loaders, NothingIsDownloadedSilentlyWithoutACondition) {
    ::test::Settings settings{{"BackConfig", "{}"}};
    levels.PreDownloadLevelsSilent();
    EXPECT_TRUE(bundles.Started.empty());
}

// The second request is made from within the answer to the first, while that load is still being
// finished. It must begin a new load and not join the failed one.
TEST_F(Loaders, AFailedPreviewMayBeAskedForAgainAtOnce) {
    std::vector<bool> answers;
    informer.GetIcon("a", [&](const engine::Sprite& icon) {
        answers.push_back(icon != nullptr);
        informer.GetIcon("a", [&](const engine::Sprite& again) { answers.push_back(again != nullptr); });
    });
    bundles.Arrive("a_preview", nullptr);
    bundles.Arrive("a_preview", std::make_shared<FakeBundle>(std::initializer_list<const char*>{"picon"}));
    EXPECT_THAT(answers, ElementsAre(false, true));
}

// Downloads go one at a time, so "b" and "c" wait behind "a", while "d" is on the device and
// begins at once. Unloading "b" takes it out of the queue and its receiver is never called. When
// "a" arrives, both its receivers are answered and "c" begins. A loaded preview and an unknown id
// are answered immediately.
TEST_F(Loaders, PreviewsOnTheDeviceDontQueue) {
    std::vector<std::string> icons;
    auto receive = [&](const engine::Sprite& icon) { icons.push_back(icon ? icon->name : "-"); };
    auto preview = std::make_shared<FakeBundle>(std::initializer_list<const char*>{"bc", "bl", "picon"});
    bundles.OnDevice = {"d_preview"};
    for (auto* id : {"a", "a", "b", "c", "d"}) informer.GetIcon(id, receive);
    EXPECT_THAT(bundles.Started, ElementsAre("a_preview", "d_preview"));

    EXPECT_FALSE(previews.TryUnload("a")) << "it is being downloaded";
    EXPECT_TRUE(previews.TryUnload("b"));
    bundles.Arrive("a_preview", preview);
    EXPECT_THAT(icons, ElementsAre("picon", "picon"));
    EXPECT_THAT(bundles.Started, ElementsAre("a_preview", "d_preview", "c_preview"));
    bundles.Arrive("c_preview", nullptr);
    EXPECT_THAT(icons, ElementsAre("picon", "picon", "-"));

    informer.GetIcon("a", receive);
    informer.GetIcon("nowhere", receive);
    EXPECT_THAT(icons, ElementsAre("picon", "picon", "-", "picon", "-"));
    EXPECT_TRUE(previews.TryUnload("a"));
    EXPECT_FALSE(previews.TryUnload("a"));
}

struct Skin {
    // Names the text file in the pack from which a field of this type is read.
    static constexpr char BundleAssetName[] = "skin_config.asset";
    std::string Title;
    RECORD(Title)
};
struct SkinBundle : SmartBundle {
    Skin SkinConfig;
    RECORD(SkinConfig)
};

// Two callers of the same kind of record share one object, and another kind is made from the same
// pack without a second load. "other" waits until "tale" has arrived.
TEST_F(Loaders, DecorativePacksBecomeRecords) {
    SmartBundleLoader smart(bundles);
    std::vector<std::shared_ptr<StoryLinePreviewBundle>> stories;
    std::vector<std::shared_ptr<SkinBundle>> skins;
    auto story = [&](const auto& bundle) { stories.push_back(bundle); };
    for (auto* name : {"tale", "other", "tale"})
        smart.Request<StoryLinePreviewBundle>({.BundleName = name}, story);
    smart.Request<SkinBundle>({.BundleName = "tale"}, [&](const auto& bundle) { skins.push_back(bundle); });
    EXPECT_THAT(bundles.Started, ElementsAre("tale"));

    int errors = engine::log::ErrorCount();
    bundles.Arrive(
        "tale",
        std::make_shared<FakeBundle>(
            std::initializer_list<const char*>{"IconComplete", "IconNotComplete", "MenuNotCompleteUI",
                                               "PopUpCompleteUI", "PopUpNotCompleteUI", "MiniEventSectionBg"},
            std::map<std::string, std::string>{{"skin_config.asset", R"({"Title": "Gold"})"}}));
    EXPECT_EQ(engine::log::ErrorCount(), errors + 1) << "MenuCompleteUI is missing";
    ASSERT_EQ(stories.size(), 2);
    EXPECT_EQ(stories[0], stories[1]);
    EXPECT_TRUE(stories[0]->IconComplete);
    EXPECT_FALSE(stories[0]->MenuCompleteUI);
    ASSERT_EQ(skins.size(), 1) << "another kind of record from the same pack";
    EXPECT_EQ(skins[0]->SkinConfig.Title, "Gold");

    EXPECT_THAT(bundles.Started, ElementsAre("tale", "other"));
    // A failed pack still gives its callers a record, with empty pictures, so they get no null
    // pointer.
    bundles.Arrive("other", nullptr);
    ASSERT_EQ(stories.size(), 3);
    EXPECT_FALSE(stories[2]->IconComplete);

    smart.Request<StoryLinePreviewBundle>({.BundleName = "third"}, story);
    EXPECT_TRUE(smart.TryUnloadBundle("third"));
    EXPECT_FALSE(smart.TryUnloadBundle("third"));
    EXPECT_EQ(stories.size(), 3) << "callers of an unloaded pack are not called any more";
}

// The sprite is taken from the pack whatever its name: "clouds" comes out of "sky".
TEST_F(Loaders, RemotePicturesShareOneLoad) {
    RemoteSpriteProvider provider(bundles);
    std::vector<engine::Sprite> pictures;
    for (int i = 0; i < 2; ++i)
        provider.Request({"sky", 1}, [&](const auto& sprite) { pictures.push_back(sprite); });
    bundles.Arrive("sky", std::make_shared<FakeBundle>(std::initializer_list<const char*>{"clouds"}));
    ASSERT_EQ(pictures.size(), 2);
    EXPECT_EQ(pictures[0]->name, "clouds");
    EXPECT_EQ(pictures[0], pictures[1]);
}

// Arguments are the number of items, the current position and the size; both ends of the result
// are included. Size 5 around 10 gives 8 to 12, and an even size puts the extra item behind, 9 to
// 12. Near an end the window moves instead of shrinking. Size 0 gives first > last, so a loop over
// it does nothing.
TEST(PreviewWindow, SlidesInwardsAtTheEnds) {
    using Window = std::pair<int, int>;
    EXPECT_EQ(PreviewWindow(20, 0, 5), Window(0, 4));
    EXPECT_EQ(PreviewWindow(20, 1, 5), Window(0, 4));
    EXPECT_EQ(PreviewWindow(20, 10, 5), Window(8, 12));
    EXPECT_EQ(PreviewWindow(20, 10, 4), Window(9, 12));
    EXPECT_EQ(PreviewWindow(20, 19, 5), Window(15, 19));
    EXPECT_EQ(PreviewWindow(3, 1, 5), Window(0, 2));
    auto [first, last] = PreviewWindow(20, 10, 0);
    EXPECT_GT(first, last);
}

// "b" is the opened book, so its pack and the next two, "c" and "d", stay. The packs of "a", "e"
// and "f" go, and so does "truck", as no deliveries are wanted ahead. Three previews stay around
// "b": a, b and c.
TEST_F(Loaders, UnneededPacksAreDeleted) {
    ::test::Settings settings{
        {"BackConfig",
         R"({"PreDownloadLevelsCount": 2, "PreDownloadDeliveryLevelsCount": 0, "MaxPreviewCount": 3})"}};
    for (const auto& id : catalogue.GetIds(IdsKey::CoreAll)) bundles.OnDevice.insert({id, id + "_preview"});
    bundles.OnDevice.insert({"truck", "skin", "shared"});
    catalogue.GetRepository("a").SilentSetStickerBookComplete();
    catalogue.GetRepository("b").SetStickerBookOpened();

    MemoryFreeUpWrapper memory(bundles, catalogue, previews);
    // "shared" is kept first and marked later, and it survives: Keep wins over a mark whatever the
    // order.
    memory.AddRule([](BundleDecisions& decisions) {
        decisions.Keep("shared");
        decisions.MarkForDeletion("skin");
        decisions.MarkForDeletion("shared");
    });
    // No list or rule knows this pack. It stays in the first clean-up and goes when the second
    // argument is true.
    bundles.OnDevice.insert("withdrawn");
    memory.DeleteCompletedStickerBookLevelBundles(false, false);
    EXPECT_THAT(bundles.OnDevice,
                ElementsAre("a_preview", "b", "b_preview", "c", "c_preview", "d", "shared", "withdrawn"));
    memory.DeleteCompletedStickerBookLevelBundles(false, true);
    EXPECT_THAT(bundles.OnDevice,
                ElementsAre("a_preview", "b", "b_preview", "c", "c_preview", "d", "shared"));
}

}  // namespace
}  // namespace content
