#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "engine/canvas.h"
#include "engine/game_loop.h"
#include "engine/input.h"
#include "engine/log.h"
#include "engine/stage.h"
#include "engine/view.h"
#include "frame/all_services.h"
#include "frame/popups/pop_up_service.h"
#include "ui/widgets.h"

/// A phone's screen with the game's ground and its pop-up service, drawn for real. With PICTURES set to a
/// folder, Show keeps a picture there of what is on the screen.
class Screen : public testing::Test {
  protected:
    // A small window is drawn fast; pictures are taken in full size.
    Screen() : loop({.headless = true, .fast = true, .width = 135, .height = 240, .silent = true}) {
        ui::AddBackground(
            engine::Canvas::Create(engine::Stage::Scene(), "Ground", engine::Layer::Background));
        auto& parent = engine::Canvas::Create(engine::Stage::Persistent(), "PopUps", engine::Layer::PopUps);
        popUps = &frame::AllServices::Container().RegisterSingle<frame::IPopUpService>(
            std::make_unique<frame::PopUpService>(frame::PopUpServiceData{.Parent = parent}));
    }
    ~Screen() override { frame::AllServices::Container().Clear(); }

    void Pass(float seconds) {
        for (int i = 0; i < int(seconds * 60) + 1; ++i) loop.RunFrame();
    }
    /// Taps the middle of the node with a finger.
    void Tap(engine::Node& node) {
        engine::Input::PointerDown(1, engine::View::WorldToScreen(node.WorldRect().Center()));
        loop.RunFrame();
        engine::Input::PointerUp(1);
        Pass(0.05f);
    }
    void Show(const std::string& name) {
        if (const char* folder = std::getenv("PICTURES"))
            loop.SaveScreenshot(std::filesystem::path(folder) / (name + ".png"));
    }

    engine::GameLoop loop;
    frame::PopUpService* popUps;
};
