/*
 * Keeps scene and template builders by name, holds the node tree and decides when components get
 * their hooks. Load merely queues a request; ApplyLoads later takes the queue and runs the
 * builders. A component remembers its place in each turn list, so leaving a list is a write of
 * null, and Visit closes such gaps at its end. Nodes and components handed to Bury wait until
 * Sweep frees them. Open must run first, since the tree functions use the root without a check.
 */
#include "engine/stage.h"

#include <algorithm>
#include <map>

#include "engine/log.h"
#include "engine/node.h"
#include "engine/routine.h"
#include "engine/tween.h"

namespace engine {

namespace {

using Builders = std::map<std::string, Stage::Builder, std::less<>>;
Builders& Scenes() {
    static Builders scenes;
    return scenes;
}
Builders& Templates() {
    static Builders templates;
    return templates;
}

struct Request {
    std::string scene;
    LoadMode mode;
};

struct World {
    Node* root = nullptr;
    Ref<Node> scene, persistent;
    std::string current;
    std::vector<Request> requests;
    // Indexed by Turn. A null entry is a gap that a component left behind.
    std::vector<Component*> turns[3];
    std::vector<Node*> deadNodes;
    std::vector<std::unique_ptr<Component>> deadComponents;
};
World world;

}  // namespace

void Stage::Define(std::string_view scene, Builder builder) {
    Scenes().insert_or_assign(std::string(scene), std::move(builder));
}
bool Stage::IsDefined(std::string_view scene) {
    return Scenes().contains(scene);
}

void Stage::Load(std::string_view scene, LoadMode mode) {
    if (!IsDefined(scene)) {
        log::Error("No scene is called '{}'", scene);
        return;
    }
    bool replaces =
        mode == LoadMode::Single && !world.requests.empty() && world.requests.back().mode == LoadMode::Single;
    // Just the last request is compared: Single A, Additive B, Single C keeps all three in that
    // order.
    if (replaces) world.requests.pop_back();
    world.requests.push_back({std::string(scene), mode});
}

void Stage::ApplyLoads() {
    if (world.requests.empty()) return;
    // Loads that are asked for meanwhile wait for the next frame.
    for (const Request& request : std::exchange(world.requests, {})) {
        if (request.mode == LoadMode::Single) {
            // Counts down, so that a child leaving the list does not shift those still to come.
            // The roots of additive scenes go too.
            for (size_t i = world.root->ChildCount(); i-- > 0;)
                if (world.persistent != &world.root->Child(i)) world.root->Child(i).Destroy();
        }
        Node& scene = world.root->AddChild(request.scene, false);
        if (world.persistent) scene.SetSiblingIndex(world.persistent->SiblingIndex());
        if (request.mode == LoadMode::Single) {
            // Set before the builder runs, so that Scene() and Current() already answer with the
            // new scene inside it.
            world.scene = &scene;
            world.current = request.scene;
        }
        // The whole scene is built before the first hook runs, so that its objects find each other.
        log::Guard(request.scene.c_str(), [&] { Scenes().find(request.scene)->second(scene); });
        scene.SetActive(true);
        Loaded().Raise(request.scene, request.mode);
    }
}

bool Stage::IsRequested(std::string_view scene) {
    return std::any_of(world.requests.begin(), world.requests.end(),
                       [&](const Request& request) { return request.scene == scene; });
}

Signal<const std::string&, LoadMode>& Stage::Loaded() {
    static Signal<const std::string&, LoadMode> loaded;
    return loaded;
}
const std::string& Stage::Current() {
    return world.current;
}

Node& Stage::Root() {
    return *world.root;
}
Node& Stage::Scene() {
    if (Node* scene = world.scene.Get()) return *scene;
    Node& empty = world.root->AddChild("Scene");
    world.scene = &empty;
    return empty;
}
Node& Stage::Persistent() {
    if (Node* persistent = world.persistent.Get()) return *persistent;
    Node& empty = world.root->AddChild("Persistent");
    world.persistent = &empty;
    return empty;
}
void Stage::KeepForever(Node& node) {
    node.SetParent(Persistent());
}

void Stage::DefineTemplate(std::string_view path, Builder builder) {
    Templates().insert_or_assign(std::string(path), std::move(builder));
}
bool Stage::HasTemplate(std::string_view path) {
    return Templates().contains(path);
}

Node* Stage::Build(std::string_view path, Node& parent, bool active) {
    auto found = Templates().find(path);
    if (found == Templates().end()) {
        log::Error("No template is called '{}'", path);
        return nullptr;
    }
    // The copy stays inactive until its builder is done. It is named after the last part of the
    // path: "PopUps/ShopPopUp" gives "ShopPopUp". Without a slash rfind returns npos, which wraps
    // to 0 when 1 is added, so the whole path is the name.
    Node& copy = parent.AddChild(path.substr(path.rfind('/') + 1), false);
    if (!log::Guard(found->first.c_str(), [&] { found->second(copy); })) {
        copy.Destroy();
        return nullptr;
    }
    if (active) copy.SetActive(true);
    return &copy;
}

void Stage::Enlist(Component& component, Turn turn) {
    if (component._turns[turn] >= 0) return;
    component._turns[turn] = int(world.turns[turn].size());
    world.turns[turn].push_back(&component);
}

void Stage::Delist(Component& component) {
    for (Turn turn : {Start, Frame, LateFrame}) {
        int& place = component._turns[turn];
        // The gap is closed after the next visit, so that a visit under way keeps its place.
        if (place >= 0) world.turns[turn][size_t(place)] = nullptr;
        place = -1;
    }
}

void Stage::Visit(Turn turn) {
    auto& list = world.turns[turn];
    // Components that come in during this visit wait for the next.
    for (size_t i = 0, count = list.size(); i < count; ++i) {
        // Read by index each time, since a hook may enlist a component and make the vector move
        // its storage.
        Component* component = list[i];
        if (!component) continue;
        bool stays = true;
        if (turn == Start) {
            component->_started = true;
            component->Call(&Component::OnStart, "OnStart");
            stays = false;
        } else if (!component->_started) {
            continue;
        } else if (turn == Frame) {
            component->Call(&Component::OnFrame, "OnFrame");
            stays = component->_wantsFrames;
        } else {
            component->Call(&Component::OnLateFrame, "OnLateFrame");
            stays = component->_wantsLateFrames;
        }
        // A hook may delist its own component and enlist it again, say from place 2 to place 5.
        // Entry 2 is then null, and the new place must not be overwritten with -1.
        if (!stays && list[i] == component) {
            list[i] = nullptr;
            component->_turns[turn] = -1;
        }
    }
    // Closes the gaps in order: A, null, B, null, C becomes A, B, C, and the places of B and C
    // change from 2 and 4 to 1 and 2.
    size_t kept = 0;
    for (Component* component : list) {
        if (!component) continue;
        component->_turns[turn] = int(kept);
        list[kept++] = component;
    }
    list.resize(kept);
}

void Stage::RunFrame() {
    Visit(Start);
    Visit(Frame);
}

void Stage::RunLateFrame() {
    // Components enlisted by the frame hooks get OnStart here, before their first OnLateFrame in
    // the same frame.
    Visit(Start);
    Visit(LateFrame);
}

void Stage::Bury(Node* node) {
    world.deadNodes.push_back(node);
}
void Stage::Bury(std::unique_ptr<Component> component) {
    world.deadComponents.push_back(std::move(component));
}

void Stage::Sweep() {
    // Destructors may destroy more.
    while (!world.deadNodes.empty() || !world.deadComponents.empty()) {
        if (!world.deadComponents.empty()) {
            // Taken off the list before its destructor runs at the end of this block, as that may
            // bury more and change the vector.
            auto component = std::move(world.deadComponents.back());
            world.deadComponents.pop_back();
            continue;
        }
        Node* node = world.deadNodes.back();
        world.deadNodes.pop_back();
        delete node;
    }
}

void Stage::Open() {
    world.root = new Node("Stage");
    world.root->_active = true;
    Scene();
    Persistent();
}

void Stage::Close() {
    if (!world.root) return;
    // The last hooks may still create nodes; this keeps those from coming to life.
    world.root->_ending = true;
    world.root->Deactivate();
    world.root->End();
    Bury(std::exchange(world.root, nullptr));
    Sweep();
    // Drops pending requests and turn lists as well; the defined builders stay for another Open.
    world = {};
}

}  // namespace engine
