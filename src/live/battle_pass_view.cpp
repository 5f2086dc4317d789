#include "live/battle_pass_view.h"

#include <algorithm>

#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards_service.h"
#include "engine/canvas.h"
#include "engine/scroll_to.h"
#include "engine/tween.h"
#include "frame/popups/pop_up_service.h"
#include "live/battle_pass_offer.h"
#include "live/pass_settlement.h"
#include "ui/idle.h"
#include "ui/price.h"
#include "ui/turns.h"

namespace live {

using namespace engine;
using frame::Service;
namespace Theme = ui::Theme;

namespace {

// How far both columns are from the middle, and the height of a level's row.
constexpr float Column = 303, RowHeight = 240;
constexpr float BarWidth = 30;
constexpr float HeaderHeight = 478, BottomHeight = 262;
constexpr float ScrollDuration = 1;

/// A part as wide as the window, which is equally wide on every screen.
Placement Page(float bottom, float top) {
    return {.anchorMin = {0.5f, 0},
            .anchorMax = {0.5f, 1},
            .position = {0, (bottom - top) / 2},
            .size = {1080, -bottom - top}};
}

/// A picture that fills its parent, once it has a sprite.
Picture& AddGround(Node& parent, std::string_view name) {
    return parent.AddChild(name, Place::Fill()).Add<Picture>(Sprite()).SetKeepShape(false);
}

}  // namespace

void BattlePassLevelView::OnCreated() {
    Keep(_window->Redrawn.Subscribe([this] { Refresh(); }));
    Refresh();
}

void BattlePassLevelView::Refresh() {
    const int level = _window->Level(), max = _window->MaxLevel();
    GetNode().Get<Label>()->SetText(
        std::to_string(_shown == Shown::Current ? level : std::min(level + 1, max)));
}

BattlePassView& BattlePassView::Create(Node& scene) {
    Node& canvas = Canvas::Create(scene, "BattlePass", Layer::PopUps);
    auto& window = canvas.AddChild("BattlePassView", Place::Fill(), false).Add<BattlePassView>();
    window.Build();
    return window;
}

void BattlePassView::Build() {
    Node& node = GetNode();
    ui::AddPanel(node, Place::Fill(-200, -200, -200, -200),
                 {.top = Theme::MintLight, .bottom = Theme::MintDark, .radius = 0});
    _secondBackground = AddGround(node, "SecondBackground");

    Node& page = node.AddChild("Page", Page(0, 0));
    Node& free =
        ui::AddPanel(page, Place::Fill(37, -100, 643, 345),
                     {.top = Color::Hex(0xf4fdfb), .bottom = Color::Hex(0xd5eeea), .radius = 52, .rim = 9})
            .GetNode();
    _freeColumn = free;
    _freeText = ui::AddText(free, "Free", Place::TopStrip(110, 16), Theme::Text(Theme::Large));
    Node& paid =
        ui::AddPanel(page, Place::Fill(643, -100, 37, 345),
                     {.top = Color::Hex(0xffe9ae), .bottom = Color::Hex(0xffca6a), .radius = 52, .rim = 9})
            .GetNode();
    ui::AddPicture(paid.AddChild("Header", Place::TopStrip(110, 16)), "battle_pass_sticker", {0, 0},
                   Vec2(124))
        .GetNode()
        .Add<ui::IdleMotion>(ui::Swing(5, 1.4f));

    _scroll = node.AddChild("Levels", Page(BottomHeight, HeaderHeight)).Add<Scroll>(Axis::Vertical);

    Node& ribbon =
        ui::AddPanel(page, Place::At({0.5f, 1}, {20, -172}, {640, 116}), Theme::Ribbon(Theme::Purple))
            .GetNode();
    _title = ui::AddText(ribbon, "", Place::Fill(110, 10, 36, 0), Theme::OnCandy(Theme::Title));
    _badge = ui::AddPicture(ribbon, "scallop", {-300, 0}, Vec2(164)).GetNode();
    _badgeText = ui::AddText(*_badge, "", Place::Fill(20, 10, 20, 0), Theme::OnCandy(Theme::Title));
    _badgeText->GetNode().Add<BattlePassLevelView>(*this);

    _bottom =
        ui::AddPanel(
            node, Place::BottomStrip(BottomHeight + 60, -60),
            {.top = Theme::Cream, .bottom = Theme::Paper, .radius = 60, .rim = 9, .edge = 0, .shadow = 20})
            .GetNode();
    Node& paper = _bottom->AddChild("Paper", Place::Fill(9, 0, 9, 9));
    paper.Add<Mask>(51);
    _bottomBackground = AddGround(paper, "Background");
    _bottomPattern = AddGround(paper, "Pattern");
    _bottomPattern->SetSprite(Sprites::Get("dots"));
    _bottomPattern->SetColor(Color::Hex(0xffeacb));
    _bottomPattern->SetTiled(_bottomPattern->GetSprite()->pixels);
    _buyButton = ui::Priced(ui::AddButton(
                                *_bottom, Place::Center({0, 34}, {600, 134}), Theme::Purple, "Unlock all",
                                [this] { Buy(); }, "battle_pass_sticker"))
                     .GetNode();

    ui::AddIconButton(page, Place::At({1, 1}, {-38, -42}, {100, 100}), Theme::Coral, "cross",
                      [this] { HidePopUp(); });
    popUpAnimatorShow.Add(frame::CanvasGroupAnimation(node, 0, 1, 0.2f));
    popUpAnimatorHide.Add(frame::CanvasGroupAnimation(node, 1, 0, 0.16f));
}

void BattlePassView::Initialize(std::shared_ptr<UniqueEventWrapper> event) {
    _event = std::move(event);
    Initialize(*_event->Pass());
    GrantCollected(_event->UniqueEventType());
}

void BattlePassView::Initialize(const BattlePassConfig& config) {
    _model = std::make_unique<BattlePassModel>(config);
    _title->SetText(config.Name);
    _scroll->Content().SetSize({0, float(_model->MaxLevel()) * RowHeight + 60});
    for (int i = 0; i < _model->MaxLevel(); ++i) AddSection(i);
    UpdateViewFast();
    UpdateBuyPart();
    _isInitialized = true;
    _scroll->SetNormalizedPosition(0);

    if (config.SkinBundle.BundleName.empty()) return;
    Service<content::ISmartBundleLoader>().Request<BattlePassSkinBundle>(
        config.SkinBundle,
        [self = Ref<BattlePassView>(this)](const std::shared_ptr<BattlePassSkinBundle>& skin) {
            if (self && skin) self->ApplySkin(*skin);
        });
}

void BattlePassView::AddSection(int index) {
    const auto& level = _model->Config().Levels[size_t(index)];
    Node& row = _scroll->Content().AddChild(
        "Level", Place::At({0.5f, 1}, {0, -30 - float(index) * RowHeight}, {1080, RowHeight}));
    Section section;
    if (index + 1 < _model->MaxLevel()) {
        const Placement way = Place::Center({0, -RowHeight / 2}, {BarWidth + 10, RowHeight});
        ui::AddPanel(row, way,
                     {.top = Color::Hex(0xe3d6c3), .bottom = Color::Hex(0xe3d6c3), .radius = 0, .rim = 5});
        Placement inside = way;
        inside.size.x = BarWidth;
        // The bar hangs from this level and grows down to the next.
        inside.pivot.y = 1, inside.position.y = 0;
        section.bar = ui::AddPanel(
            row, inside, {.top = Theme::Green.light, .bottom = Theme::Green.deep, .radius = BarWidth / 2});
    }
    Node& circle = ui::AddPanel(row, Place::Center({0, 0}, {92, 92}), Theme::Pill()).GetNode();
    section.reached = ui::AddPanel(circle, Place::Fill(), Theme::Badge(Theme::Green)).GetNode();
    section.level = ui::AddPicture(circle, "scallop", {0, 0}, Vec2(150)).GetNode();
    section.levelText =
        ui::AddText(circle, std::to_string(index + 1), Place::Fill(6, 6, 6, 0), Theme::Text(Theme::Body));

    auto cell = [&](float x, bool isFree, const BattlePassCellInfo& info) {
        auto& made =
            BattlePassCell::Create(row, {x, 0}, BattlePassModel::GetCellId(index, isFree), info.Payout);
        made.CollectButtonClicked.SubscribeForever([this](BattlePassCell& tapped) { Collect(tapped); });
        return &made;
    };
    section.free = cell(-Column, true, level.Free);
    section.paid = cell(Column, false, level.Paid);
    _sections.push_back(section);
}

void BattlePassView::UpdateViewFast() {
    const int level = Level();
    for (int i = 0; i < int(_sections.size()); ++i) {
        Section& section = _sections[size_t(i)];
        const bool isCurrent = i + 1 == level;
        section.level->SetActive(isCurrent);
        section.reached->SetActive(i + 1 < level);
        section.levelText->SetStyle(isCurrent   ? LevelStyle(Theme::Title)
                                    : i < level ? Theme::OnCandy(Theme::Body)
                                                : Theme::Text(Theme::Body));
        if (section.bar) {
            const float progress = i + 1 == _partialLevel ? _partialProgress : i + 1 < level ? 1 : 0;
            section.bar->GetNode().SetSize({BarWidth, RowHeight * progress});
        }
        section.free->UpdateView(_model->CalculateCellState(i, true));
        section.paid->UpdateView(_model->CalculateCellState(i, false));
    }
    Redrawn.Raise();
}

void BattlePassView::UpdateBuyPart() {
    const bool isOnSale = _event && IsTicketOnSale(*_event);
    _buyButton->SetActive(isOnSale);
    // Without a ticket to buy, the levels reach down to the window's edge.
    _bottom->SetActive(isOnSale);
    _scroll->GetNode().SetPlacement(Page(isOnSale ? BottomHeight : 0, HeaderHeight));
}

void BattlePassView::GrantCollected(UniqueEventType type) {
    auto grant = [type](const char* track) {
        return [type, track](BattlePassCell& cell, const BattlePassCellInfo& info) {
            economy::Rewards().HandlePayouts({info.Payout}, RewardPlacement(type, track));
            economy::RewardsPopUp().Show(info.Payout, cell.GetNode().WorldPosition());
        };
    };
    RewardCollectedFree.SubscribeForever(grant("free"));
    RewardCollectedPaid.SubscribeForever(grant("paid"));
}

void BattlePassView::ShowCount(int count) {
    UpdateBattlePassLevelBacked(count);
    const PassProgress progress = _model->CalculateProgress(count);
    UpdateBattlePassLevelFront(progress.Level, progress.Fraction);
}

void BattlePassView::UpdateBattlePassLevelBacked(int count) {
    if (_model->UpdateBattlePassLevelBacked(count)) LevelChanged.Raise();
}

void BattlePassView::UpdateBattlePassLevelFront(int levelForShow, float localProgress) {
    _partialLevel = levelForShow;
    _partialProgress = localProgress;
    UpdateViewFast();
}

void BattlePassView::IncrementLevel() {
    _model->IncrementLevel();
    LevelChanged.Raise();
    UpdateViewFast();
}

Node* BattlePassView::FetchUncollectedCellTransform() const {
    for (const Section& section : _sections)
        for (BattlePassCell* cell : {section.free, section.paid})
            if (cell->State() == BattlePassCellState::CanCollect) return &cell->GetNode();
    return nullptr;
}

void BattlePassView::ShowPopUp() {
    PopUp::ShowPopUp();
    if (!_model) return;
    UpdateBuyPart();
    SmoothAutoscroll(1);
}

void BattlePassView::ShowByItself() {
    _isUnasked = true;
    ShowPopUp();
}

void BattlePassView::PopUpClose() {
    PopUp::PopUpClose();
    if (std::exchange(_isUnasked, false) || ui::IsAnythingUrgent()) return;
    // Ask before the other conditions: a yes restarts the gap, also for players who have the ticket.
    const bool isDue = Service<frame::IPopUpService>().GetPopUp<BattlePassOfferPopUp>().IsCanShowPopUp();
    if (!isDue || !_event || !IsTicketOnSale(*_event)) return;
    ui::EndTurns();
    TryOpenTicketOffer();
}

void BattlePassView::SmoothAutoscroll(float speed) {
    for (int i = 0; i < int(_sections.size()); ++i)
        for (BattlePassCell* cell : {_sections[size_t(i)].free, _sections[size_t(i)].paid})
            if (cell->State() == BattlePassCellState::CanCollect) return ScrollToLevel(i, speed);
    ScrollToLevel(Level() - 1, 1);
}

void BattlePassView::ScrollToLevel(int level, float speed) {
    const int last = MaxLevel() - 1;
    const float wanted = last > 0 ? float(std::clamp(level, 0, last)) / float(last) : 0;
    ScrollTo(*_scroll, wanted, ScrollDuration * speed);
}

void BattlePassView::Collect(BattlePassCell& cell) {
    if (cell.State() == BattlePassCellState::Closed) return TryOpenTicketOffer();
    if (cell.State() != BattlePassCellState::CanCollect) return;
    // Another model may have collected it meanwhile.
    for (int i = 0; i < int(_sections.size()); ++i) {
        const bool isFree = _sections[size_t(i)].free == &cell;
        if (!isFree && _sections[size_t(i)].paid != &cell) continue;
        if (_model->CalculateCellState(i, isFree) == BattlePassCellState::CanCollect) {
            _model->SetRewardCollect(cell.CellId());
            const auto& level = _model->Config().Levels[size_t(i)];
            isFree ? RewardCollectedFree.Raise(cell, level.Free)
                   : RewardCollectedPaid.Raise(cell, level.Paid);
        }
        break;
    }
    UpdateViewFast();
    SmoothAutoscroll(1);
    RewardCollected.Raise();
}

void BattlePassView::Buy() {
    BuyBattlePassButtonClicked.Raise();
    TryOpenTicketOffer();
}

void BattlePassView::TryOpenTicketOffer() {
    UpdateBuyPart();
    if (!_event || !IsTicketOnSale(*_event)) return;
    // The offer may outlive the scene: what was paid for is stored by a model of its own.
    auto bought = [config = _model->Config()] { BattlePassModel(config).Purchase(); };
    auto show = [self = Ref<BattlePassView>(this)] {
        if (!self) return;
        if (!self->IsOpen()) self->ShowPopUp();
        self->UpdateViewFast();
        self->UpdateBuyPart();
    };
    Service<frame::IPopUpService>().GetPopUp<BattlePassOfferPopUp>().ShowPopUp(
        economy::Rewards().MergePayouts(_model->CalculateRewardsLeft()), _model->Config().ProductId,
        [event = _event] { return IsTicketOnSale(*event); }, std::move(bought), std::move(show));
}

void BattlePassView::ApplySkin(const BattlePassSkinBundle& skin) {
    auto tile = [](Picture& picture, const Sprite& pattern) {
        if (!pattern) return;
        picture.SetSprite(pattern);
        picture.SetColor(White);
        picture.SetTiled(pattern->pixels);
    };
    tile(*_secondBackground, skin.SecondBackground);
    tile(*_bottomPattern, skin.BottomPattern);
    if (skin.BottomBackground) _bottomBackground->SetSprite(skin.BottomBackground);
    if (skin.FreeIcon) {
        ui::AddPicture(*_freeColumn, skin.FreeIcon, {0, 0}, Vec2(104))
            .GetNode()
            .SetPlacement(Place::At({0.5f, 1}, {-84, -18}, Vec2(104)));
        _freeText->GetNode().SetAnchoredPosition(_freeText->GetNode().AnchoredPosition() + Vec2(44, 0));
    }
    if (skin.SkinConfig.FreeTextColor.a > 0) {
        TextStyle style = _freeText->Style();
        style.color = skin.SkinConfig.FreeTextColor;
        _freeText->SetStyle(style);
    }
    _levelTextColor = skin.SkinConfig.PassLevelTextColor;
    if (skin.PassLevelBadge) _badge->Get<Picture>()->SetSprite(skin.PassLevelBadge);
    for (Section& section : _sections) {
        if (skin.PassLevelBadge) section.level->Get<Picture>()->SetSprite(skin.PassLevelBadge);
        section.free->SetIcon(skin.FreeCell);
        section.paid->SetIcon(skin.PaidCell);
    }
    _badgeText->SetStyle(LevelStyle(Theme::Title));
    UpdateViewFast();
}

TextStyle BattlePassView::LevelStyle(float size) const {
    TextStyle style = Theme::OnCandy(size);
    if (_levelTextColor.a > 0) style.color = _levelTextColor;
    return style;
}

OpenBattlePassButton& OpenBattlePassButton::Create(Node& parent, const Placement& placement,
                                                   BattlePassView& window) {
    Node& node = parent.AddChild("OpenBattlePass", placement);
    auto& button = node.Add<OpenBattlePassButton>();
    button._window = &window;
    const float size = placement.size.y;
    node.Add<Panel>(Theme::SquareButton(Theme::Purple));
    ui::AddPicture(node, "battle_pass_sticker", {0, 6}, Vec2(size * 0.82f));
    Node& badge =
        ui::AddPicture(node, "scallop", Vec2(-size * 0.4f, -size * 0.4f), Vec2(size * 0.5f)).GetNode();
    ui::AddText(badge, "", Place::Fill(4, 4, 4, 0), Theme::OnCandy(size * 0.26f))
        .GetNode()
        .Add<BattlePassLevelView>(window);
    button._notification =
        ui::AddPanel(node, Place::At({1, 1}, {10, 10}, {46, 46}), Theme::Badge(Theme::Coral)).GetNode();
    ui::AddText(*button._notification, "!", Place::Fill(0, 2), Theme::OnCandy(Theme::Tiny));
    node.Add<ui::ScaleButton>([ref = Ref(window)] {
        if (ref) ref->ShowPopUp();
    });
    button.Keep(window.Redrawn.Subscribe([&button] { button.Refresh(); }));
    button.Refresh();
    return button;
}

void OpenBattlePassButton::Refresh() {
    _notification->SetActive(_window->HasUncollectedRewards());
}

}  // namespace live
