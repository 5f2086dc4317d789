#include "core/tutorials/maskable_tutor_test_entry_point.h"
#include "debug/debug_controls.h"
#include "engine/stage.h"

namespace debug {

namespace {

using core::MaskableTutorTestEntryPoint;

MaskableTutorTestEntryPoint& Hints() {
    return MaskableTutorTestEntryPoint::Of(engine::Stage::Scene());
}

constexpr char OnBoard[] = "Board", InInterface[] = "Interface";

DebugControl Hint(const char* label, void (MaskableTutorTestEntryPoint::*show)(bool isUI)) {
    return {label,
            [show](auto& where) { (Hints().*show)(where.Text() == InInterface); },
            {{"Where", [](auto&) {
                  return std::vector<std::string>{OnBoard, InInterface};
              }}}};
}

}  // namespace

DebugGroup HintControls() {
    return {"Hints",
            {Hint("Tap", &MaskableTutorTestEntryPoint::Click),
             Hint("Merge", &MaskableTutorTestEntryPoint::Merge),
             Hint("Drag and drop", &MaskableTutorTestEntryPoint::DragDrop),
             {"With a mask",
              [](auto&) { Hints().ShowMask = !Hints().ShowMask; },
              {},
              [] { return Hints().ShowMask; }},
             {"Stop", [](auto&) { Hints().Stop(); }}},
            {}};
}

}  // namespace debug
