/*
 * Tests the hints that guide a player: a finger that points at a target and a mask that locks the
 * rest of the screen. Hints are shown through the test entry point or a tutor, then time passes so
 * that they can follow their target before the finger, the mask and the lock are checked. Windows
 * opened over the target and two tutors at once show when a hint has to give way.
 */
#include "core/tutorials/finger_animator.h"
#include "core/tutorials/maskable_tutor.h"
#include "core/tutorials/maskable_tutor_test_entry_point.h"
#include "core/tutorials/show_mask_handler.h"
#include "ui/screen.h"

namespace core {
namespace {

class HintForms : public Screen {
  protected:
    engine::Node& scene = engine::Stage::Scene();
    // Built from the scene reference, which therefore must stay declared above it: members are
    // initialised in the order of their declaration.
    MaskableTutorTestEntryPoint& hints = MaskableTutorTestEntryPoint::Of(scene);
    bool IsFingerShown() { return scene.GetInChildren<TutorFingerAnimator>()->IsShown(); }
    bool IsMaskShown() { return scene.GetInChildren<ShowMaskHandler>()->IsMaskShown(); }
};

TEST_F(HintForms, PointAtThingsOfTheBoardAndOfTheInterface) {
    // Member pointers let the same checks run for each form, on the board and in the interface,
    // with and without a mask: 3 x 2 x 2 = 12 hints.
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
            // The same hint again, now without a mask: the one from the previous call has to go
            // while the finger stays.
            hints.ShowMask = false;
            (hints.*show)(isUI);
            Pass(0.1f);
            EXPECT_TRUE(IsFingerShown() && !IsMaskShown()) << name;
        }
    hints.Stop();
    EXPECT_FALSE(IsFingerShown());
}

TEST_F(HintForms, AHandGoesWhenAWindowOpensOverItsTarget) {
    engine::Node& finger = scene.GetInChildren<TutorFingerAnimator>()->GetNode();
    // The hand must fade out on either layer. Being covered isn't enough, as a finger on the hint
    // layer would be drawn over the window.
    for (auto layer : {engine::Layer::Interface, engine::Layer::Hints}) {
        finger.SetLayer(layer);
        hints.ShowMask = false;
        hints.Click(true);
        Pass(0.3f);
        EXPECT_EQ(finger.Find("Hand")->Alpha(), 1);
        engine::Node& window = engine::Canvas::Create(scene, "Window", engine::Layer::PopUps);
        ui::AddPanel(window, engine::Place::Fill(), ui::Theme::Window());
        Pass(0.3f);
        EXPECT_EQ(finger.Find("Hand")->Alpha(), 0) << "it would shine over the window";
        // The target has to be free again before the next round shows its hint.
        window.Destroy();
    }
}

TEST_F(HintForms, ALessonLocksOnlyWhileItsTargetCanBeTouched) {
    hints.ShowMask = true;
    for (auto layer : {engine::Layer::Interface, engine::Layer::Hints}) {
        scene.GetInChildren<ShowMaskHandler>()->GetNode().SetLayer(layer);
        hints.Click(true);
        Pass(0.2f);
        EXPECT_TRUE(IsMaskShown() && MaskableTutor::IsLocking());

        engine::Node& window = engine::Canvas::Create(scene, "Window", engine::Layer::PopUps);
        ui::AddShade(window);
        // The button keeps a reference to this variable, which is fine because the window and its
        // button are destroyed before the round ends.
        bool isTapped = false;
        auto& button = ui::AddButton(window, engine::Place::Center({0, -700}, {200, 100}), ui::Theme::Green,
                                     "Tap", [&isTapped] { isTapped = true; });
        Pass(0.2f);
        // The lock has to give way together with the mask, or the window's own button would never
        // get the tap below.
        EXPECT_FALSE(IsMaskShown() || MaskableTutor::IsLocking());
        Tap(button.GetNode());
        EXPECT_TRUE(isTapped) << "no way out of the window";

        window.Destroy();
        // Checked before any time passes: the lock is back at once, while the mask and the finger
        // may need the next moments to appear.
        EXPECT_TRUE(MaskableTutor::IsLocking()) << "nothing else may open in between";
        Pass(0.2f);
        EXPECT_TRUE(IsMaskShown() && IsFingerShown());
    }
}

TEST_F(HintForms, TwoTutorialsLockTheScreenOneAfterTheOther) {
    engine::Node& canvas = engine::Canvas::Create(scene, "Buttons");
    int taps[2] = {};
    MaskableTutor* tutors[2] = {};
    engine::Node* buttons[2] = {};
    for (int i : {0, 1}) {
        // The centres are 400 apart, so the opening of 220 by 120 round one button doesn't reach
        // the other.
        buttons[i] = &ui::AddButton(canvas, engine::Place::Center({0, i * 400.0f}, {200, 100}),
                                    ui::Theme::Green, "Tap", [&taps, i] { ++taps[i]; })
                          .GetNode();
        tutors[i] = &MaskableTutor::Create(scene);
        tutors[i]->ShowSmartClickHint(*buttons[i]);
        tutors[i]->ShowSmartMask(*buttons[i], {220, 120}, false);
    }
    Pass(0.2f);
    // Both tutors have asked for the screen, but the first one holds it. This tap goes first to
    // show that the second button is really shut.
    Tap(*buttons[1]);
    Tap(*buttons[0]);
    EXPECT_EQ(taps[0], 1) << "the first one's button must be free";
    EXPECT_EQ(taps[1], 0);
    // Stopping the first tutor hands the lock on. Its button is now outside the opening, so the
    // count of its taps stays at 1.
    tutors[0]->StopShowHint();
    Pass(0.2f);
    Tap(*buttons[0]);
    Tap(*buttons[1]);
    EXPECT_EQ(taps[0], 1);
    EXPECT_EQ(taps[1], 1) << "then it is the second one's turn";
}

}  // namespace
}  // namespace core
