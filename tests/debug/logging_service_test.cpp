/*
 * Tests the on-screen console: it collects errors only while switched on, keeps the newest ones
 * and lets go of the log when it is destroyed.
 */
#include "debug/logging_service.h"

#include <thread>

#include "ui/screen.h"

namespace debug {
namespace {

TEST_F(Screen, TheConsoleShowsErrorsAloneAndForgetsThemWhenSwitchedOff) {
    auto& canvas = engine::Canvas::Create(engine::Stage::Scene(), "Console", engine::Layer::Loading);
    auto& console = canvas.Add<LoggingService>();
    engine::log::Error("too early");
    console.SetEnable();
    engine::log::Warning("only a warning");
    engine::log::Error("first");
    // Errors may come from other threads; joining at once fixes the order of the two lines.
    std::thread([] { engine::log::Error("second"); }).join();
    Pass(0.1f);
    EXPECT_EQ(console.OutputText(), "first\nsecond\n");
    // Far more than the console may keep, so the oldest lines have to go and the last ones stay.
    for (int i = 0; i < 2000; ++i) engine::log::Error("error {}", i);
    Pass(0.1f);
    Show("console");
    EXPECT_LT(console.OutputText().size(), 10000u);
    EXPECT_TRUE(console.OutputText().ends_with("error 1998\nerror 1999\n"));

    console.SetDisable();
    engine::log::Error("too late");
    Pass(0.1f);
    EXPECT_EQ(console.OutputText(), "");

    console.SetEnable();
    canvas.Destroy();
    engine::log::Error("nobody listens");
}

}  // namespace
}  // namespace debug
