#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/signal.h"

namespace engine {

class Node;

enum class LoadMode { Single, Additive };

/// The scenes and the tree they live in. A scene is a function that builds its nodes under a root. Loading happens
/// at the frame boundary, never inside the call: the old scene's nodes are destroyed, the new ones created, then
/// the loaded notification, then the first frame.
class Stage {
  public:
    using Builder = std::function<void(Node& root)>;
    static void Define(std::string_view scene, Builder builder);
    static bool IsDefined(std::string_view scene);
    /// A later request replaces an earlier one of the same frame, unless either is additive.
    static void Load(std::string_view scene, LoadMode mode = LoadMode::Single);
    static Signal<const std::string&, LoadMode>& Loaded();
    static const std::string& Current();

    /// The root of the loaded scene, and that of everything that survives scene changes.
    static Node& Scene();
    static Node& Persistent();
    /// Moves a node under the persistent root.
    static void KeepForever(Node& node);

    /// Objects built by name: "PopUps/ShopPopUp". Build makes a copy under the parent, inactive when asked so, and
    /// answers null, with a line in the log, for a name nobody defined.
    static void DefineTemplate(std::string_view path, Builder builder);
    static bool HasTemplate(std::string_view path);
    static Node* Build(std::string_view path, Node& parent, bool active = true);

    /// The engine's loop calls these: pending loads; start, frame and after-frame hooks; memory of the destroyed.
    static void ApplyLoads();
    static void RunFrame();
    static void RunLateFrame();
    static void Sweep();
    static void Open();
    static void Close();
};

}  // namespace engine
