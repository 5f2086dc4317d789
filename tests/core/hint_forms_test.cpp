#include "core/tutorials/finger_animator.h"
#include "core/tutorials/maskable_tutor_test_entry_point.h"
#include "core/tutorials/show_mask_handler.h"
#include "ui/screen.h"

namespace core {
namespace {

class HintForms : public Screen {
  protected:
    engine::Node& scene = engine::Stage::Scene();
    MaskableTutorTestEntryPoint& hints = MaskableTutorTestEntryPoint::Of(scene);
    bool IsFingerShown() { return scene.GetInChildren<TutorFingerAnimator>()->IsShown(); }
    bool IsMaskShown() { return scene.GetInChildren<ShowMaskHandler>()->IsMaskShown(); }
};

TEST_F(HintForms, PointAtThingsOfTheBoardAndOfTheInterface) {
    constexpr std::pair<const char*, void (MaskableTutorTestEntryPoint::*)(bool)> forms[] = {
        {"click", &MaskableTutorTestEntryPoint::Click},
        {"merge", &MaskableTutorTestEntryPoint::Merge},
        {"drag", &MaskableTutorTestEntryPoint::DragDrop}};
    for (const auto& [name, show] : forms)
        for (bool isUI : {false, true}) {
            hints.ShowMask = true;
            (hints.*show)(isUI);
            Pass(1);
            Show(std::string("hint_") + name + (isUI ? "_interface" : "_board"));
            EXPECT_TRUE(IsFingerShown() && IsMaskShown()) << name;
            hints.ShowMask = false;
            (hints.*show)(isUI);
            Pass(0.1f);
            EXPECT_TRUE(IsFingerShown() && !IsMaskShown()) << name;
        }
    hints.Stop();
    EXPECT_FALSE(IsFingerShown());
}

}  // namespace
}  // namespace core
