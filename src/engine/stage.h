#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/signal.h"

namespace engine {

class Component;
class Node;

enum class LoadMode { Single, Additive };

/// The scenes and the tree they live in. A scene is a function that builds its nodes under a root. Loading
/// happens at the frame boundary, never inside the call: the old scene's nodes are destroyed, the new ones
/// created, then the loaded notification, then the first frame.
class Stage {
  public:
    using Builder = std::function<void(Node& root)>;
    static void Define(std::string_view scene, Builder builder);
    static bool IsDefined(std::string_view scene);
    /// A later request replaces an earlier one of the same frame, unless either is additive.
    static void Load(std::string_view scene, LoadMode mode = LoadMode::Single);
    static Signal<const std::string&, LoadMode>& Loaded();
    /// Whether the scene will be loaded at the next frame boundary.
    static bool IsRequested(std::string_view scene);
    static const std::string& Current();

    /// The root of the loaded scene, and the root of everything that survives scene changes. Both are
    /// children of Root(), as are the roots of scenes loaded additively.
    static Node& Scene();
    static Node& Persistent();
    static Node& Root();
    /// Moves a node under the persistent root.
    static void KeepForever(Node& node);

    /// Objects that are built by name, such as "PopUps/ShopPopUp". Build makes one under the parent. For an
    /// undefined name it returns null and logs that.
    static void DefineTemplate(std::string_view path, Builder builder);
    static bool HasTemplate(std::string_view path);
    static Node* Build(std::string_view path, Node& parent, bool active = true);

    /// TreeVersion changes each time a node comes, goes, is switched on or off or gets another place among
    /// its siblings. PlaceVersion changes each time a node moves, turns, or changes its size or alpha.
    static uint32_t TreeVersion() { return _treeVersion; }
    static uint32_t PlaceVersion() { return _placeVersion; }

    /// The engine's loop calls these: they load pending scenes, call the frame hooks and the after-frame
    /// hooks, and free what was destroyed. Open comes before everything else, Close destroys everything.
    static void ApplyLoads();
    static void RunFrame();
    static void RunLateFrame();
    static void Sweep();
    static void Open();
    static void Close();

  private:
    friend class Component;
    friend class Node;
    enum Turn { Start, Frame, LateFrame };
    static void Enlist(Component& component, Turn turn);
    static void Delist(Component& component);
    static void Visit(Turn turn);
    static void Bury(Node* node);
    static void Bury(std::unique_ptr<Component> component);

    inline static uint32_t _treeVersion = 0, _placeVersion = 0;
};

}  // namespace engine
