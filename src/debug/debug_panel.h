#pragma once

#include "debug/debug_controls.h"
#include "frame/popups/pop_up.h"
#include "ui/toggle.h"

namespace engine {
class TextField;
}

namespace debug {

/// The testers' tools: everything in the game within three taps. The panel has no rules of its own, it shows
/// a table of controls, group by group.
class DebugPanel : public frame::PopUp {
  public:
    void Build() override;
    void ShowPopUp() override;

  protected:
    void OnEnabled() override;

  private:
    /// The present texts of a control's inputs.
    struct Row {
        const DebugControl* control;
        std::vector<std::string> texts;
        std::vector<engine::Ref<engine::TextField>> fields;
        std::vector<engine::Ref<engine::Label>> choices;
        engine::Ref<ui::Toggle> toggle;
    };
    void Open(size_t group);
    void AddRow(const DebugControl& control);
    void AddField(size_t row, size_t input, const engine::Placement& place);
    void AddChoice(size_t row, size_t input, const engine::Placement& place);
    void Choose(size_t row, size_t input);
    void Set(size_t row, size_t input, std::string text);
    void Use(size_t row);
    void ShowStarts(const Row& row);
    void ShowSwitches();
    void ShowStatus();
    engine::Routine Watch();

    std::vector<DebugGroup> _groups;
    size_t _open = 0;
    std::vector<engine::Ref<engine::Panel>> _tabs;
    std::vector<Row> _rows;
    engine::Ref<engine::Node> _page, _list, _choiceList;
    engine::Ref<engine::Label> _title, _status;
};

}  // namespace debug
