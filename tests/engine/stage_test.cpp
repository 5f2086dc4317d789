/*
 * Checks when scenes change, how templates are built and what closing the stage allows. Resident
 * components and the Loaded subscription write into one story, and the tests compare its order
 * with what they expect. Load leaves a request that the next Frame carries out, so the tests look
 * at the stage on both sides of a frame.
 */
#include "engine/world.h"

using namespace engine;
using testing::ElementsAre;

namespace {

class StageTest : public World {
  protected:
    struct Resident : Component {
        Resident(std::vector<std::string>& story, std::string name) : story(story), name(std::move(name)) {}
        void OnCreated() override { story.push_back(name + " created"); }
        void OnStart() override { story.push_back(name + " start"); }
        void OnDestroyed() override { story.push_back(name + " destroyed"); }
        std::vector<std::string>& story;
        std::string name;
    };
    // The name is captured by value because the builder runs later, inside a frame. It also marks
    // the story lines of this scene's resident.
    void Define(const std::string& scene) {
        Stage::Define(scene,
                      [this, scene](Node& root) { root.AddChild("resident").Add<Resident>(story, scene); });
    }
    // Empties the story as it hands it over, so each expectation sees just what happened since the
    // last one.
    std::vector<std::string> Told() { return std::exchange(story, {}); }
    Connection _loaded = Stage::Loaded().Subscribe(
        [this](const std::string& scene, LoadMode) { story.push_back(scene + " loaded"); });
};

}  // namespace

TEST_F(StageTest, ScenesChangeAtTheFrameBoundary) {
    Define("one");
    Define("two");
    Stage::Load("one");
    EXPECT_EQ(Stage::Current(), "");
    Frame();
    EXPECT_EQ(Stage::Current(), "one");
    EXPECT_THAT(Told(), ElementsAre("one created", "one loaded", "one start"));

    // The second request replaces the first. Nodes under the persistent root stay.
    Node& kept = Scene().AddChild("kept");
    Stage::Load("one");
    Stage::Load("two");
    Stage::KeepForever(kept);
    // The reference shows after the frame whether the node outlived the scene it was made in.
    Ref<Node> ref = kept;
    Frame();
    EXPECT_THAT(Told(), ElementsAre("one destroyed", "two created", "two loaded", "two start"));
    EXPECT_TRUE(ref);

    // An additive scene joins the running one: nothing is destroyed and the current name stays
    // "two".
    Stage::Load("one", LoadMode::Additive);
    Frame();
    EXPECT_THAT(Told(), ElementsAre("one created", "one loaded", "one start"));
    EXPECT_EQ(Stage::Current(), "two");
    EXPECT_NE(Scene().Find("resident"), nullptr);

    Stage::Load("nowhere");
    // An unknown scene is reported at the call, before any frame, and the running scene stays.
    EXPECT_EQ(Errors(), 1);
    Frame();
    EXPECT_EQ(Stage::Current(), "two");
}

TEST_F(StageTest, ALoadAskedForWhileLoadingWaitsForTheNextFrame) {
    Define("two");
    // The builder asks for "two" while it is still filling "one". The request waits, so "one"
    // becomes current first and a second frame is needed.
    Stage::Define("one", [](Node&) { Stage::Load("two"); });
    Stage::Load("one");
    Frame();
    EXPECT_EQ(Stage::Current(), "one");
    Frame();
    EXPECT_EQ(Stage::Current(), "two");
}

TEST_F(StageTest, TemplatesAreBuiltAsAWholeBeforeTheFirstHook) {
    Stage::DefineTemplate("PopUps/Shop", [this](Node& root) {
        root.Add<Resident>(story, "shop");
        root.AddChild("title").Add<Resident>(story, "title");
        story.push_back("built");
    });
    // With false the node is built inactive and its hooks wait for SetActive. The node is named
    // after the last part of the template's path.
    Node* shop = Stage::Build("PopUps/Shop", Scene(), false);
    EXPECT_EQ(shop->Name(), "Shop");
    EXPECT_THAT(Told(), ElementsAre("built"));
    shop->SetActive(true);
    EXPECT_THAT(Told(), ElementsAre("shop created", "title created"));
    Stage::Build("PopUps/Shop", Scene());
    EXPECT_THAT(Told(), ElementsAre("built", "shop created", "title created"));

    // A builder that throws gives null and one error, and the half-built node is taken out of the
    // scene again.
    Stage::DefineTemplate("Broken", [](Node&) { throw std::runtime_error("no picture"); });
    size_t children = Scene().ChildCount();
    EXPECT_EQ(Stage::Build("Broken", Scene()), nullptr);
    EXPECT_EQ(Stage::Build("Missing", Scene()), nullptr);
    EXPECT_EQ(Errors(), 2);
    EXPECT_EQ(Scene().ChildCount(), children);
}

TEST_F(StageTest, LastHooksCreateNothingThatLives) {
    struct Stubborn : Component {
        explicit Stubborn(int& lives) : lives(lives) {}
        void OnCreated() override { ++lives; }
        // Runs while the stage closes and adds one more of its kind. The count stays at 1 because
        // the newcomer never gets its OnCreated.
        void OnDisabled() override { Stage::Scene().AddChild("again").Add<Stubborn>(lives); }
        int& lives;
    };
    int lives = 0;
    Scene().AddChild("a").Add<Stubborn>(lives);
    Stage::Close();
    EXPECT_EQ(lives, 1);
}
