/*
 * Keeps a layered title and the things beside it within a given width. AddMultiText nests the
 * labels in a text place, that in a row with a layout, and the row in the outer node, and the
 * other methods find their way back up through the first label's parents. Changes to text or
 * structure only mark the size as pending; UIAutosizer measures late in the frame.
 */
#include "ui/multi_text.h"

#include <algorithm>
#include <cmath>

namespace ui {

namespace Place = engine::Place;

void MultiText::SetText(std::string_view text) {
    for (auto& label : _texts)
        if (label) label->SetText(text);
}

std::string_view MultiText::Text() const {
    return _texts.empty() || !_texts[0] ? std::string_view() : _texts[0]->Text();
}

void UIAutosizer::OnLateFrame() {
    if (!_isPending || !_content) return;
    _isPending = false;
    // The layout must be rebuilt before measuring, or the width would be that of the old content.
    // A row of 800 with a limit of 600 gets scale 0.75; one that fits goes back to 1.
    _content->Rebuild();
    float limit = _maxWidth > 0 ? _maxWidth : GetNode().Rect().Size().x;
    float width = _content->GetNode().Rect().Size().x;
    _content->GetNode().SetScale(limit < width ? limit / width : 1);
}

void MultiTextWithStructure::Initialize(const MultiTextStructure& structure) {
    Node& place = *_texts[0]->GetNode().Parent();
    Node& row = *place.Parent();
    // Clears all but the text place, going backwards so that a child leaving the row can't shift
    // those still to be visited. An empty structure leaves the text alone in the row.
    for (size_t i = row.ChildCount(); i-- > 0;)
        if (&row.Child(i) != &place) row.Child(i).Destroy();
    if (structure) structure(row, place);
    GetNode().Get<UIAutosizer>()->TriggerAutosize();
}

void MultiTextWithStructure::SetText(std::string_view text) {
    MultiText::SetText(text);
    float width = 0;
    // The place takes the width of the widest layer, rounded up so that a fraction can't leave the
    // text short of room.
    for (auto& label : _texts) width = std::max(width, std::ceil(label->PreferredSize().x));
    Node& place = *_texts[0]->GetNode().Parent();
    place.SetSize({width, place.Size().y});
    GetNode().Get<UIAutosizer>()->TriggerAutosize();
}

MultiTextWithStructure& AddMultiText(Node& parent, const Placement& placement,
                                     const std::vector<engine::TextStyle>& styles, float maxWidth) {
    Node& node = parent.AddChild("MultiText", placement);
    float height = node.Rect().Size().y;
    Node& row = node.AddChild("Row", Place::Center({}, {0, height}));
    Node& place = row.AddChild("TextPlace", Place::Center({}, {0, height}));
    std::vector<engine::Ref<engine::Label>> texts;
    for (engine::TextStyle style : styles) {
        style.wrap = false;
        texts.emplace_back(AddText(place, "", Place::Fill(), style));
    }
    auto& layout = row.Add<engine::Layout>(
        engine::Layout::Options{.axis = engine::Axis::Horizontal, .spacing = 16, .fitContent = true});
    node.Add<UIAutosizer>(layout, maxWidth);
    return node.Add<MultiTextWithStructure>(std::move(texts));
}

}  // namespace ui
