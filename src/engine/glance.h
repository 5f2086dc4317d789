#pragma once

#include "engine/node.h"

namespace engine {

struct Pointer;

/// For a Touch that costs the player something. Whoever taps quickly also hits what has only just come to lie
/// under the finger, so this answers only once it has been there for half a second without a tap on it. An
/// earlier tap is ignored, and the half second begins anew.
class AnswersWhenSeen : public Component {
  public:
    /// Whether the player can have seen what this finger went down on.
    bool IsSeenBy(const Pointer& pointer) const;
    /// Begins the half second. Call it when the node has come to lie elsewhere.
    void Begin();

  protected:
    void OnEnabled() override { Begin(); }

  private:
    double _thereSince = 0;
};

/// Whether another finger went down in this part of the world less than half a second before: then this one
/// may be meant for what was there at that time.
bool FollowsTap(const Pointer& pointer, const Box& world);

}  // namespace engine
