#pragma once

#include "frame/all_services.h"
#include "frame/popups/pop_up.h"
#include "ui/hints/universal_hint_system.h"

namespace ui {

/// Owns the one overlay of hints that lies over every scene.
class IUniversalHintService : public frame::IService {
  public:
    /// None until Initialize.
    virtual ui::UniversalHintSystem* UniversalHintSystem() const = 0;
    virtual void Initialize() = 0;
};

/// Holds the hints in the pop-ups' canvas. No finger ever touches it.
class UniversalHintSystemPopUp : public frame::PopUp {
  public:
    void Build() override;
    engine::Ref<ui::UniversalHintSystem> UniversalHintSystem;
};

class UniversalHintService : public IUniversalHintService {
  public:
    ui::UniversalHintSystem* UniversalHintSystem() const override { return _universalHintSystem.Get(); }
    void Initialize() override;

  private:
    engine::Ref<ui::UniversalHintSystem> _universalHintSystem;
};

/// The registered service's hints, or null while there are none.
UniversalHintSystem* UniversalHints();

}  // namespace ui
