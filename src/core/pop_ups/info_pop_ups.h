#pragma once

#include "board/interactable.h"
#include "core/pop_ups/anchored_pop_up.h"
#include "ui/window_pop_up.h"

namespace core {

/// All stages of a sticker side by side.
class InfoStickerStagesPopUp : public ui::WindowPopUp {
  public:
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(std::string_view title, const std::vector<engine::Sprite>& stages);

  private:
    std::vector<engine::Ref<engine::Picture>> _stages;
};

/// Explains a special sticker on the board.
class InfoAboutPopUp : public AnchoredPopUp {
  public:
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(board::IInfoProvider& infoProvider);

  private:
    void ShowMore();
    engine::Ref<board::IInfoProvider> _target;
    engine::Ref<engine::Label> _title, _description;
};

}  // namespace core
