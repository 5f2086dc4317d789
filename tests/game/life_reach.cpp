#include "game/life_reach.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/input.h"
#include "engine/layout.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "engine/view.h"
#include "engine/visuals.h"
#include "frame/popups/pop_up.h"
#include "frame/type_name.h"
#include "game/life_diary.h"

namespace test {

using namespace engine;

namespace {

constexpr double Patience = 0.5;
constexpr int Across = 4;
constexpr float Enough = 0.75f;

std::string NameOf(const Node& node) {
    std::string name = node.Name();
    for (const Node* parent = node.Parent(); parent && parent->Parent(); parent = parent->Parent()) {
        if (const auto* popUp = parent->Get<frame::PopUp>())
            return frame::ShortTypeName(typeid(*popUp)) + "/" + name;
        name = parent->Name() + "/" + name;
    }
    return name;
}

std::string TextOn(const Node& button) {
    const auto* label = button.GetInChildren<Label>();
    const bool isNumber = label && label->Text().find_first_of("0123456789") != std::string::npos;
    return label && !isNumber ? fmt::format(" \"{}\"", label->Text()) : "";
}

/// Whether the node covers the whole screen, such as a scene's shade or the area beside a window.
bool IsScreenWide(const Node& node) {
    const Vec2 size = node.HasRect() ? node.WorldRect().Size() : Vec2(0), screen = View::World().Size();
    return size.x * size.y > screen.x * screen.y / 2;
}

bool IsOffered(const Touch& touch) {
    const Node& button = touch.GetNode();
    if (!touch.IsRunning() || !button.HasRect() || IsScreenWide(button)) return false;
    if (button.WorldRect().Size() == Vec2(0)) return false;  // It will grow when its time has come.
    for (const Node* node = &button; node; node = node->Parent())
        if (!node->IsInteractable() || !node->BlocksInput() || node->Alpha() < 0.5f) return false;
    return true;
}

/// The list around it ends there.
bool IsCutOff(const Node& button, Vec2 world) {
    for (const Node* node = button.Parent(); node; node = node->Parent())
        if (node->HasRect() && node->Get<Mask>() && !node->Rect().Contains(node->ToLocal(world))) return true;
    return false;
}

bool CatchesEverywhere(const Node& node) {
    const auto* visual = node.Get<Visual>();
    return node.IsActive() && visual && visual->CatchesInput() && IsScreenWide(node);
}

/// A window, a loading screen, a lesson or an ad has the screen to itself, and a list can be pulled out from
/// under what lies over its end.
bool MayCover(const Node& cover, const Node& button) {
    for (const Node* node = &cover; node && !button.IsUnder(*node); node = node->Parent()) {
        if (CatchesEverywhere(*node)) return true;
        for (size_t i = 0; i < node->ChildCount(); ++i)
            if (CatchesEverywhere(node->Child(i))) return true;
    }
    const auto* list = button.GetInParents<Scroll>();
    return list && !cover.IsUnder(list->GetNode());
}

/// A window that lies over the button may itself have a bar over it.
Node* UnderTheBars(Node& hit, Vec2 screen) {
    for (Node* node = &hit; node; node = node->Parent())
        if (node->Name() == "TestBanner" || node->Name() == "CurrencyBar") {
            node->SetBlocksInput(false);
            Node* under = InterfaceAt(screen);
            node->SetBlocksInput(true);
            return under;
        }
    return &hit;
}

/// The nodes that cover too much of the button; empty when all is well.
std::string FindCover(const Touch& touch) {
    const Node& button = touch.GetNode();
    const Box rect = button.Rect();
    int free = 0, all = 0;
    std::string covers;
    for (int i = 0; i < Across * Across; ++i) {
        const Vec2 part = (Vec2(float(i % Across), float(i / Across)) + 0.5f) / float(Across);
        const Vec2 world = button.ToWorld(rect.min + rect.Size() * part);
        if (IsCutOff(button, world)) continue;
        const bool isOnScreen = View::World().Contains(world);
        Node* hit = isOnScreen ? InterfaceAt(View::WorldToScreen(world)) : nullptr;
        // A button's picture may leave its corners free, and a smaller button may lie on it.
        const Touch* answers = hit ? hit->GetInParents<Touch>() : nullptr;
        if (isOnScreen && (!hit || (hit->IsUnder(button) && answers != &touch))) continue;
        ++all;
        if (answers == &touch) {
            ++free;
            continue;
        }
        const Node* window = hit ? UnderTheBars(*hit, View::WorldToScreen(world)) : nullptr;
        if (window && !window->IsUnder(button) && MayCover(*window, button)) return "";
        const std::string cover = hit ? NameOf(*hit) : "the screen's edge";
        if (covers.find(cover) == std::string::npos)
            covers += fmt::format("{} at {:.2f}, {:.2f}; ", cover, part.x, part.y);
    }
    // A button that is completely outside will scroll or fly in.
    if (free == 0 && covers.starts_with("the screen's edge") && covers.find("; ") + 2 == covers.size())
        return "";
    return float(free) < Enough * float(all) ? fmt::format("{} of {} free, {}", free, all, covers) : "";
}

}  // namespace

bool IsInReach(const Touch& touch) {
    const Node& button = touch.GetNode();
    if (!touch.IsRunning() || !button.HasRect()) return false;
    for (const Node* node = &button; node; node = node->Parent())
        if (!node->IsInteractable()) return false;
    const Vec2 place = button.WorldRect().Center();
    Node* hit = View::World().Contains(place) ? InterfaceAt(View::WorldToScreen(place)) : nullptr;
    return hit && hit->GetInParents<Touch>() == &touch;
}

void Reach::Look() {
    if (Time::RealNow() - _lastLook < Patience) return;
    _lastLook = Time::RealNow();
    std::vector<Touch*> touches;
    Stage::Root().CollectInChildren(touches);
    const auto before = std::exchange(_covered, {});
    for (const Touch* touch : touches) {
        if (!IsOffered(*touch)) continue;
        const std::string cover = FindCover(*touch);
        if (cover.empty()) continue;
        _covered[touch] = cover;
        if (before.contains(touch)) Complain(*touch, cover);
    }
}

void Reach::Complain(const Touch& button, const std::string& cover) {
    const Node& node = button.GetNode();
    const std::string complaint = fmt::format("hard to tap: {}{}: ", NameOf(node), TextOn(node));
    const bool isKnown = std::ranges::any_of(
        _diary.errors, [&](const auto& error) { return error.find(complaint) != std::string::npos; });
    if (!isKnown) _diary.Fail(complaint + cover);
}

}  // namespace test
