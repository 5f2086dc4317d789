/*
 * Tweens the color or the fill of the Visual found on a node. Both functions go through
 * VisualTowards, which looks up the visual and its present value only when the step begins.
 */
#include "engine/tween.h"
#include "engine/visuals.h"

namespace engine {

namespace {

template <class Value>
Tween VisualTowards(Ref<Node> node, Value goal, float duration, Value (Visual::*get)() const,
                    void (Visual::*set)(Value)) {
    return MakeTween(std::move(node), duration, [=](Node& begun) -> std::function<void(float)> {
        Ref<Visual> visual = begun.Get<Visual>();
        // Without a visual there is nothing to set, so an empty function goes back to MakeTween.
        if (!visual) return nullptr;
        return [=, from = (visual.Get()->*get)()](float factor) {
            if (visual) (visual.Get()->*set)(Lerp(from, goal, factor));
        };
    });
}

}  // namespace

Tween ColorTo(Ref<Node> node, Color color, float duration) {
    return VisualTowards(std::move(node), color, duration, &Visual::GetColor, &Visual::SetColor);
}

Tween FillTo(Ref<Node> node, float fill, float duration) {
    return VisualTowards(std::move(node), fill, duration, &Visual::Fill, &Visual::SetFill);
}

}  // namespace engine
