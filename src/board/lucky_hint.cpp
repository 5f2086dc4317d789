#include "board/lucky_hint.h"

#include <algorithm>

#include "board/sticker.h"
#include "engine/tween.h"
#include "ui/hints/universal_hint_service.h"

namespace board {

using namespace engine;

namespace {

const std::string* Draw(const LuckyHintData& data, Random& random) {
    if (data.Templates.empty() || data.ChanceForShowPercent <= float(random.Range(0, 100))) return nullptr;
    return &random.Pick(data.Templates);
}

void Show(const std::string* text, Sticker& sticker) {
    auto* hints = text ? ui::UniversalHints() : nullptr;
    if (hints) LuckyHint::Create(hints->GetNode(), *text, sticker);
}

const LuckyHintConfig Config;

}  // namespace

const std::string* LuckyHintConfig::GetTemplate(int stageIndex, Random& random) const {
    auto data = std::ranges::find(LuckyHintDatas, stageIndex, &LuckyHintData::StageIndex);
    return data == LuckyHintDatas.end() ? nullptr : Draw(*data, random);
}

const std::string* LuckyHintConfig::GetTemplateForAdditionalSticker(Random& random) const {
    return Draw(LuckyAdditionStickerData, random);
}

LuckyHint& LuckyHint::Create(Node& parent, const std::string& text, Sticker& target) {
    Node& node = parent.AddChild("LuckyHint", Place::Center({}, {0, 0}));
    auto& hint = node.Add<LuckyHint>();
    hint._hintText = ui::AddText(node, text, Place::Center({}, {500, 100}), ui::HintText(ui::Theme::Title));
    hint.Initialize(target);
    return hint;
}

void LuckyHint::Initialize(Sticker& target) {
    _target = target;
    for (auto* gone :
         {&target.OnStickerDestroyedByMerge, &target.OnStickerDestroyed, &target.OnStickerLastStageComplete})
        Keep(gone->Subscribe([this](Sticker&) { GetNode().Destroy(); }));
    Animate();
}

void LuckyHint::Animate() {
    constexpr float Wag = 8, WagDuration = 0.14f, ScaleDuration = 0.3f;
    Node& text = _hintText->GetNode();
    text.SetScale(0);
    text.SetRotation(-20);
    Sequence animation;
    animation.AppendInterval(0.5f)
        .Append(std::move(ScaleTo(text, 1, ScaleDuration).SetEase(EaseKind::OutBack)))
        .Join(std::move(AnchoredMoveTo(text, {0, 130}, ScaleDuration).SetEase(EaseKind::OutQuad)))
        .Join(std::move(RotateTo(text, 0, ScaleDuration).SetEase(EaseKind::OutQuad)));
    for (float angle : {Wag, -Wag, Wag, -Wag})
        animation.Append(std::move(RotateTo(text, angle, WagDuration).SetEase(EaseKind::InOutSine)));
    animation.Append(std::move(ScaleTo(text, 0, ScaleDuration / 2).SetEase(EaseKind::InBack)))
        .OnComplete([this] { GetNode().Destroy(); })
        .Play();
}

void LuckyHint::OnLateFrame() {
    if (_target)
        GetNode().SetWorldPosition(_target->MainSpriteView().WorldPosition());
    else
        GetNode().Destroy();
}

void ShowLuckyHint(Sticker& sticker, int stageIndex) {
    if (stageIndex > 0) Show(Config.GetTemplate(stageIndex), sticker);
}

void ShowLuckyHintForAdditionalSticker(Sticker& sticker) {
    Show(Config.GetTemplateForAdditionalSticker(), sticker);
}

}  // namespace board
