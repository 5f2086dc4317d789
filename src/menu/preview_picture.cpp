#include "menu/preview_picture.h"

#include "engine/tween.h"
#include "frame/math_utils.h"
#include "menu/zoom_input.h"

namespace menu {

using namespace engine;
using namespace ui;

namespace {

constexpr float Rim = 16;
constexpr float Side = 40, Below = 60, Above = 260;  // Around the picture.
constexpr Vec2 PlayButton{480, 138};

}  // namespace

PreviewPicture& PreviewPicture::Create(Node& parent) {
    Node& node = parent.AddChild("PreviewPicture", Place::Fill(), false);
    node.SetLayer(Layer::PopUps);
    auto& preview = node.Add<PreviewPicture>();
    preview.Build();
    return preview;
}

void PreviewPicture::Build() {
    AddShade(GetNode());
    _rect = AddPanel(GetNode(), Place::Center({}, Vec2(100)), Theme::Card()).GetNode();
    auto& scroll = _rect->AddChild("Frame", Place::Fill(Rim, Rim, Rim, Rim)).Add<Scroll>(Axis::Both);
    scroll.GetNode().Add<Mask>(24.0f);
    _image = scroll.Content().Add<Picture>(Sprite());
    _zoomInput = scroll.Content().Add<ZoomInput>(scroll);

    Node& ribbon =
        AddPanel(GetNode(), Place::At({0.5f, 1}, {0, -150}, {720, 120}), Theme::Ribbon(Theme::Purple))
            .GetNode();
    TextStyle style = Theme::OnCandy(Theme::Large);
    style.wrap = false;
    _levelName = AddText(ribbon, "", Place::Fill(30, 8, 30, 0), style);
    AddIconButton(GetNode(), Place::At({0, 1}, {36, -160}, Vec2(100)), Theme::Coral, "cross",
                  [this] { GetNode().SetActive(false); });
    _playButton =
        AddButton(GetNode(), Place::At({0.5f, 0}, {0, Below}, PlayButton), Theme::Green, "Play", [this] {
            GetNode().SetActive(false);
            if (_play) _play();
        }).GetNode();
}

void PreviewPicture::Show(const Sprite& sprite, std::string_view levelName, std::function<void()> play) {
    if (!sprite) return;
    _play = std::move(play);
    _playButton->SetActive(_play != nullptr);
    _levelName->SetText(levelName);
    _image->SetSprite(sprite);
    GetNode().SetActive(true);
    Fit();
    _rect->SetScale(0.7f);
    KillTweens(_rect.Get());
    ScaleTo(_rect, 1, 0.28f).SetEase(EaseKind::OutBack).Play();
}

void PreviewPicture::Fit() {
    const Sprite& sprite = _image->GetSprite();
    if (!sprite) return;
    const Vec2 rim(2 * Rim);
    const float below = _playButton->IsActiveSelf() ? Below + PlayButton.y + Rim : Below;
    const Vec2 room = GetNode().Rect().Size() - Vec2(2 * Side, below + Above);
    const Vec2 size = frame::MathUtils::CalculateRectForInsertAnotherRect(room - rim, sprite->pixels);
    _rect->SetSize(size + rim);
    _rect->SetAnchoredPosition({0, (below - Above) / 2});
    _image->GetNode().SetSize(size);
    _zoomInput->Reset();
}

}  // namespace menu
