/*
 * Fills two information windows: a bubble with a title and description, and a grid of stages that
 * its info button can open. Both build their widgets once and only exchange the contents at each
 * showing.
 */
#include "core/pop_ups/info_pop_ups.h"

#include "frame/popups/pop_up_service.h"

namespace core {

using namespace engine;

void InfoStickerStagesPopUp::Build() {
    constexpr int Columns = 4, Count = 8;
    constexpr float Step = 205;
    Window(" ", ui::Theme::Purple, {940, 640});
    for (int i = 0; i < Count; ++i) {
        // Centres four columns around zero, in two rows. For i = 5 the column is 1, so x is (1 -
        // 1.5) * 205 = -102.5 and y is 90 - 205 = -115.
        const Vec2 place{(float(i % Columns) - 1.5f) * Step, i < Columns ? 90 : 90 - Step};
        _stages.push_back(Picture("white", place, 180));
    }
}

void InfoStickerStagesPopUp::ShowPopUp(std::string_view title, const std::vector<Sprite>& stages) {
    SetTitle(title);
    // Pictures without a stage are hidden, as an earlier sticker may have used them. Stages after
    // the eighth are not shown.
    for (size_t i = 0; i < _stages.size(); ++i) {
        _stages[i]->GetNode().SetActive(i < stages.size());
        if (i < stages.size()) _stages[i]->SetSprite(stages[i]);
    }
    ShowPopUp();
}

void InfoAboutPopUp::Build() {
    Node& bubble = Bubble({620, 270});
    _title = ui::AddText(bubble, "", Place::Center({-40, 70}, {440, 70}), ui::Theme::Text(46));
    // Texts mark their ordinary words with this style, so that the important ones stand out.
    DefineTextStyle("BalooDefault", ui::Theme::Ink);
    _description = ui::AddText(bubble, "", Place::Center({0, -36}, {540, 120}),
                               ui::Theme::Text(34, ui::Theme::Purple.deep));
    ui::AddIconButton(bubble, Place::Center({246, 70}, {80, 80}), ui::Theme::Blue, "info",
                      [this] { ShowMore(); });
}

void InfoAboutPopUp::ShowPopUp(board::IInfoProvider& infoProvider) {
    _target = infoProvider;
    _title->SetText(infoProvider.Title());
    _description->SetText(infoProvider.Description());
    Follow(infoProvider.GetNode());
    ShowPopUp();
}

void InfoAboutPopUp::ShowMore() {
    if (!_target) return;
    // A provider's own action replaces the grid of stages.
    if (auto interact = _target->CustomInfoButtonInteract()) return interact();
    frame::Service<frame::IPopUpService>().GetPopUp<InfoStickerStagesPopUp>().ShowPopUp(
        _target->Title(), _target->MergeStages());
}

}  // namespace core
