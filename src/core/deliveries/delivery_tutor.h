#pragma once

#include "engine/node.h"
#include "ui/window_pop_up.h"

namespace core {

class BoardScene;
class DeliveryEngine;
class MaskableTutor;

/// Explains deliveries, once.
class DeliveryInfoPopUp : public ui::WindowPopUp {
  public:
    void Build() override;
};

/// Teaches deliveries. During the first one only the card answers while there is something to do on it. Later
/// a finger points at an item that could be sent, until the player has sent a few.
class DeliveryTutor : public engine::Component {
  public:
    /// Call it once for each visit. False when there is nothing to teach.
    static bool TryStart(BoardScene& scene, DeliveryEngine& deliveries);
    DeliveryTutor(BoardScene& scene, DeliveryEngine& deliveries);

  protected:
    void OnCreated() override;

  private:
    static bool IsHardTutorComplete();
    void StartHardTutor();
    void Guide();
    engine::Routine GuideAfterAWhile();
    void EndCycle();
    engine::Routine ShowInfo();

    void StartSoftTutor();
    void PlanSoftHint();
    engine::Routine PointAfterAWhile();

    void PointAtCard();
    void StopHint();
    void Listen(engine::Connection connection) { _connections.push_back(std::move(connection)); }

    BoardScene& _scene;
    DeliveryEngine& _deliveries;
    engine::Ref<MaskableTutor> _maskableTutor;
    std::vector<engine::Connection> _connections;
    engine::RoutineHandle _hintRoutine;
};

}  // namespace core
