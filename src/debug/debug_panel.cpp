/*
 * Shows the table from DebugGroups as tabs above a scrolling list of rows. Opening a tab builds
 * one Row per control; it holds the texts that the fields and choice buttons write and that Use
 * hands to the action. Rows point at controls inside _groups, so _groups may be replaced only
 * while _rows is empty. Callbacks carry row and input indexes, which hold until Open builds the
 * list anew.
 */
#include "debug/debug_panel.h"

#include <algorithm>

#include "engine/text_field.h"
#include "engine/time.h"

namespace debug {

using namespace engine;
namespace Theme = ui::Theme;

namespace {

constexpr float Width = 1000, RowHeight = 96;

}  // namespace

void DebugPanel::Build() {
    Node& page = GetNode();
    page.Add<Panel>(PanelStyle{.top = Theme::Cream, .bottom = Theme::Paper, .radius = 0});
    page.Add<Touch>();
    _page = page;
    ui::AddIconButton(page, Place::At({0, 1}, {40, -40}, {100, 100}), Theme::Purple, "chevron_left",
                      [this] { HidePopUp(); });
    _title = ui::AddText(page, "Testers' tools", Place::TopStrip(100, 40), Theme::Text(Theme::Title));

    _groups = DebugGroups();
    auto& tabs = page.AddChild("Groups", Place::TopStrip(110, 160)).Add<Scroll>(Axis::Horizontal);
    tabs.Content().Add<Layout>(
        Layout::Options{.axis = Axis::Horizontal, .spacing = 16, .padding = 24, .fitContent = true});
    // Just the buttons' panels are kept, for Open to recolour. ShowPopUp doesn't rebuild the tabs,
    // so DebugGroups must give the same groups in the same order at each call.
    for (size_t i = 0; i < _groups.size(); ++i)
        _tabs.push_back(ui::AddButton(tabs.Content(), Place::Center({}, {250, 80}), Theme::Blue,
                                      _groups[i].Name, [this, i] { Open(i); })
                            .GetNode()
                            .Get<Panel>());

    _list = ui::AddList(page, Place::Fill(20, 40, 20, 290), 14).GetNode();
    _choiceList = page.AddChild("Choices", Place::Fill(), false);
}

void DebugPanel::ShowPopUp() {
    PopUp::ShowPopUp();
    // The rows point into the old _groups, so they go before it is replaced.
    _rows.clear();
    _groups = DebugGroups();
    Open(_open);
}

void DebugPanel::OnEnabled() {
    Run(Watch());
}

// Rebuilds the list for one group. An open list of choices is put away first, because its buttons
// refer to rows that are about to go.
void DebugPanel::Open(size_t group) {
    _open = group;
    _choiceList->SetActive(false);
    _title->SetText(_groups[group].Name);
    for (size_t i = 0; i < _tabs.size(); ++i)
        _tabs[i]->SetStyle(Theme::Button(i == group ? Theme::Yellow : Theme::Blue));
    Node& content = _list->Get<Scroll>()->Content();
    content.DestroyChildren();
    _rows.clear();
    // The old label went with the content. Null also tells ShowStatus that a group has no status.
    _status = nullptr;
    for (const DebugControl& control : _groups[group].Controls) AddRow(control);
    if (_groups[group].Status) {
        TextStyle small = Theme::Text(Theme::Tiny);
        small.align = Align::Left;
        small.smallest = 0;
        small.marks = false;
        _status = ui::AddText(content, "", Place::Center({}, {Width, 100}), small);
        _status->GetNode().MoveToTop();
    }
    ShowSwitches();
    ShowStatus();
    _list->Get<Scroll>()->SetNormalizedPosition(0);
}

void DebugPanel::AddRow(const DebugControl& control) {
    // The callbacks keep the row's index and not a reference, since _rows may move its elements as
    // it grows.
    const size_t index = _rows.size(), inputs = control.Inputs.size();
    Row& row = _rows.emplace_back(Row{&control, std::vector<std::string>(inputs)});
    row.fields.resize(inputs);
    row.choices.resize(inputs);
    Node& node = _list->Get<Scroll>()->Content().AddChild("Row", Place::Center({}, {Width, RowHeight}));
    // The button takes the right end and the inputs share the rest. Two inputs get (1000 - 280) /
    // 2 = 360 each, so the second starts at 360 and is 346 wide.
    const float button = inputs == 0   ? Width
                         : inputs == 1 ? 380
                                       : 280,
                field = inputs == 0 ? 0 : (Width - button) / float(inputs);
    // In order, since the choices of a later input may depend on the texts of the earlier ones.
    for (size_t i = 0; i < inputs; ++i) {
        const Placement place = Place::At({0, 0.5f}, {float(i) * field, 0}, {field - 14, RowHeight - 8});
        control.Inputs[i].Choices ? AddChoice(index, i, place) : AddField(index, i, place);
    }
    ShowStarts(row);
    auto& use = ui::AddButton(node, Place::At({1, 0.5f}, {0, 0}, {button, RowHeight - 6}),
                              control.IsOn ? Theme::Yellow : Theme::Green, control.Label,
                              [this, index] { Use(index); });
    if (!control.IsOn) return;
    auto& toggle = ui::AddToggle(use.GetNode(), Place::At({1, 0.5f}, {-30, 2}, {100, 54}), control.IsOn());
    // The toggle only shows the state. The tap is meant for the button beneath, whose action
    // changes it.
    toggle.GetNode().SetBlocksInput(false);
    _rows[index].toggle = toggle;
}

void DebugPanel::AddField(size_t row, size_t input, const Placement& place) {
    const DebugInput& about = _rows[row].control->Inputs[input];
    Node& content = _list->Get<Scroll>()->Content();
    // The row's node is the last child at this point, because AddRow has just added it. AddChoice
    // relies on the same.
    Node& node = content.Child(content.ChildCount() - 1).AddChild(about.Name, place);
    node.Add<Panel>(Theme::Card());
    auto& field = node.Add<TextField>(
        TextField::Options{.style = Theme::Text(Theme::Small), .placeholder = about.Name});
    _rows[row].fields[input] = field;
    field.Changed.SubscribeForever(
        [this, row, input](const std::string& text) { _rows[row].texts[input] = text; });
}

void DebugPanel::AddChoice(size_t row, size_t input, const Placement& place) {
    Node& content = _list->Get<Scroll>()->Content();
    Node& line = content.Child(content.ChildCount() - 1);
    auto& button = ui::AddButton(line, place, Theme::Lilac, " ", [this, row, input] { Choose(row, input); });
    auto* label = button.GetNode().GetInChildren<Label>();
    // Names of events are long.
    TextStyle style = Theme::OnCandy(Theme::Small);
    style.smallest = 10;
    label->SetStyle(style);
    _rows[row].choices[input] = label;
    const DebugInput& about = _rows[row].control->Inputs[input];
    const auto choices = about.Choices(_rows[row].texts);
    // Start wins over the first choice. Set writes to the label, so it had to be stored in the row
    // before this call.
    Set(row, input, about.Start ? about.Start() : choices.empty() ? "" : choices.front());
}

void DebugPanel::Choose(size_t row, size_t input) {
    Node& page = *_choiceList;
    page.DestroyChildren();
    ui::AddShade(page).Get<Touch>()->Clicked.SubscribeForever([this] { _choiceList->SetActive(false); });
    auto& list = ui::AddList(page, Place::Fill(140, 200, 140, 300), 12);
    for (const std::string& choice : _rows[row].control->Inputs[input].Choices(_rows[row].texts))
        ui::AddButton(list.Content(), Place::Center({}, {760, 90}), Theme::Purple, choice,
                      [this, row, input, choice] {
                          _choiceList->SetActive(false);
                          Set(row, input, choice);
                      });
    page.SetActive(true);
    page.MoveToTop();
}

// Stores a text and shows it, with the input's name standing in for an empty one. The later
// choices then fall back to their first entry, even if their old text would still be on offer.
void DebugPanel::Set(size_t row, size_t input, std::string text) {
    Row& chosen = _rows[row];
    chosen.choices[input]->SetText(text.empty() ? chosen.control->Inputs[input].Name : text);
    chosen.texts[input] = std::move(text);
    // The later choices may depend on this one.
    for (size_t i = input + 1; i < chosen.texts.size(); ++i) {
        // Null for a free text field, and for a choice that AddRow has yet to build.
        if (!chosen.choices[i]) continue;
        const auto choices = chosen.control->Inputs[i].Choices(chosen.texts);
        chosen.texts[i] = choices.empty() ? "" : choices.front();
        chosen.choices[i]->SetText(choices.empty() ? chosen.control->Inputs[i].Name : choices.front());
    }
}

void DebugPanel::Use(size_t row) {
    const DebugControl& control = *_rows[row].control;
    control.Action(_rows[row].texts);
    ShowSwitches();
    // What the other fields begin with may have changed.
    for (size_t other = 0; other < _rows.size(); ++other)
        if (other != row) ShowStarts(_rows[other]);
}

// Fills the text fields that have a Start, replacing what was typed there. Use leaves out the row
// just used, so that one keeps its texts.
void DebugPanel::ShowStarts(const Row& row) {
    for (size_t i = 0; i < row.fields.size(); ++i)
        if (const auto& start = row.control->Inputs[i].Start; start && row.fields[i])
            row.fields[i]->SetText(start());
}

void DebugPanel::ShowSwitches() {
    for (const Row& row : _rows)
        if (row.toggle) row.toggle->Set(row.control->IsOn());
}

void DebugPanel::ShowStatus() {
    if (!_status) return;
    _status->SetText(_groups[_open].Status());
    // The text may grow or shrink between readings, so its height is measured anew, with 20 to
    // spare.
    _status->GetNode().SetSize({Width, _status->PreferredSize(Width).y + 20});
}

// Has no end of its own. ShowStatus checks for the label each time, so the loop runs on through
// groups without a status.
Routine DebugPanel::Watch() {
    while (true) {
        ShowStatus();
        co_await RealSeconds(1);
    }
}

}  // namespace debug
