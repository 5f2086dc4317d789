#pragma once

#include <string_view>

#include "engine/stage.h"
#include "engine/view.h"
#include "engine/visuals.h"

namespace test {

/// The middle of a text on the screen, or a place outside when nobody sees it.
inline engine::Vec2 WhereIs(std::string_view text) {
    std::vector<engine::Label*> labels;
    engine::Stage::Root().CollectInChildren(labels);
    for (const auto* label : labels)
        if (label->GetNode().IsActive() && label->Text() == text)
            return engine::View::WorldToScreen(label->GetNode().WorldRect().Center());
    return engine::Vec2(-1000);
}

}  // namespace test
