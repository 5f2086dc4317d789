#include "minigame/destroy_boosters.h"

#include <algorithm>

#include "frame/math_utils.h"
#include "ui/idle.h"

namespace minigame {

using namespace engine;

// --- The bomb's marks ---

void DestroyBoosterHandler::OnCreated() {
    _pool = ObjectPool<Picture>({0, GetNode(), [](Node& parent) -> Picture& {
                                     Node& mark = parent.AddChild("Mark", false);
                                     mark.Add<ui::IdleMotion>(ui::Breathe(1.15f, 0.45f));
                                     return mark.Add<Picture>(Sprites::Get("target"));
                                 }});
}

void DestroyBoosterHandler::Activate(const std::vector<board::Sticker*>& fruits) {
    constexpr float PartOfFruit = 0.5f;
    for (board::Sticker* fruit : fruits) {
        Picture& view = *_pool.GetElement();
        Node& node = view.GetNode();
        node.SetScale(
            frame::MathUtils::CalculateScale(*view.GetSprite(), fruit->TargetWorldSize() * PartOfFruit));
        node.SetActive(true);
        _activeViews.push_back({view, fruit});
    }
    OnLateFrame();
}

void DestroyBoosterHandler::OnLateFrame() {
    if (_activeViews.empty()) return;
    bool isAnyLeft = false;
    for (const Mark& mark : _activeViews) {
        const bool isThere = mark.target && mark.target->GetNode().IsActive();
        mark.view->GetNode().SetActive(isThere);
        if (isThere) mark.view->GetNode().SetWorldPosition(mark.target->GetNode().WorldPosition());
        isAnyLeft = isAnyLeft || isThere;
    }
    if (!isAnyLeft) NothingLeft.Raise();
}

void DestroyBoosterHandler::Deactivate() {
    for (const Mark& mark : std::exchange(_activeViews, {})) {
        mark.view->GetNode().SetActive(false);
        _pool.ReturnElementToPool(*mark.view);
    }
}

// --- Clearing ---

void DestroyFallStickersAnimation::OnCreated() {
    _objectPoolSquareParticle = ObjectPool<board::PoollableParticleSystem>(
        {4, GetNode(), [](Node& parent) -> board::PoollableParticleSystem& {
             Node& node = parent.AddChild("Squares", false);
             node.Add<Particles>(ParticleStyle{.sprites = {Sprites::Get("white")},
                                               .lifetimeMin = 0.35f,
                                               .lifetimeMax = 0.7f,
                                               .gravity = {0, -6},
                                               .drag = 2});
             return node.Add<board::PoollableParticleSystem>(12);
         }});
}

void DestroyFallStickersAnimation::DestroyStickers(std::vector<board::Sticker*> fruits,
                                                   std::function<void()> callback) {
    std::ranges::stable_sort(fruits, std::greater(),
                             [](const board::Sticker* fruit) { return fruit->GetNode().WorldPosition().y; });
    Run(Destroy({fruits.begin(), fruits.end()}, std::move(callback)));
}

Routine DestroyFallStickersAnimation::Destroy(std::vector<Ref<board::Sticker>> fruits,
                                              std::function<void()> callback) {
    constexpr float DelayDestroyStickers = 0.01f;
    for (const Ref<board::Sticker>& fruit : fruits) {
        if (!fruit || !fruit->IsInitialized()) continue;
        Burst(fruit->GetNode().WorldPosition(), fruit->TargetWorldSize(),
              {CollisionMergeSticker::Of(*fruit)->Color()});
        fruit->DestroySticker();
        co_await Seconds(DelayDestroyStickers);
    }
    callback();
}

void DestroyFallStickersAnimation::Burst(Vec2 place, float size, std::vector<Color> colors) {
    auto* effect = _objectPoolSquareParticle.GetElement();
    ParticleStyle style = effect->Particles().Style();
    style.lifeColors = colors.size() > 1 ? colors : std::vector<Color>();
    style.colors = std::move(colors);
    style.radius = size * 0.3f;
    style.speedMin = 1;
    style.speedMax = 2 + size * 2;
    style.sizeMin = 0.08f;
    style.sizeMax = 0.12f + size * 0.07f;
    effect->Particles().SetStyle(std::move(style));
    effect->GetNode().SetWorldPosition(place);
    effect->GetNode().SetActive(true);
    effect->Play([this, effect] {
        effect->GetNode().SetActive(false);
        _objectPoolSquareParticle.ReturnElementToPool(*effect);
    });
}

}  // namespace minigame
