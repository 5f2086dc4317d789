/*
 * Pages through ten items with a gallery that owns room for four sections, two under each of two
 * nodes. The gallery hands out parents until it is full, and from then on reuses those sections by
 * giving them new indices and reporting each through OnUpdate.
 */
#include "menu/gallery_container.h"

#include <deque>

#include "engine/world.h"

namespace menu {
namespace {

using testing::ElementsAre;

struct Section : ui::ILayoutItem {
    explicit Section(engine::Node& node) : node(node) {}
    engine::Node& RectTransform() const override { return node; }
    engine::Node& node;
};

TEST_F(World, AGalleryTurnsItsPages) {
    engine::Node &left = Scene().AddChild("left"), &right = Scene().AddChild("right");
    auto& gallery = Scene().Add<GalleryContainer>(std::vector<engine::Ref<engine::Node>>{left, right});
    // A deque keeps its elements in place as it grows, so the references given to the gallery stay
    // valid.
    std::deque<Section> sections;
    while (engine::Node* parent = gallery.GetParentForSection())
        gallery.AddSection(sections.emplace_back(parent->AddChild("section")));
    ASSERT_EQ(sections.size(), 4u);

    std::vector<int> shown;
    gallery.OnUpdate.SubscribeForever([&](ui::ILayoutItem& section) { shown.push_back(section.Index); });
    gallery.Initialize(10);
    gallery.AutoScrollToActualGroup(5);
    // Item 5 lies on the page 4 to 7, as pages begin at multiples of four. The exchange empties
    // the list for the next step.
    EXPECT_THAT(std::exchange(shown, {}), ElementsAre(4, 5, 6, 7));
    gallery.ChangePage(true);
    EXPECT_THAT(std::exchange(shown, {}), ElementsAre(8, 9));
    EXPECT_EQ(gallery.ElementsCount(), 2);
    gallery.ChangePage(true);
    EXPECT_TRUE(shown.empty()) << "it was the last one";
    gallery.ChangePage(false);
    EXPECT_EQ(gallery.ElementsCount(), 4);
}

}  // namespace
}  // namespace menu
