#include "board/emitters/emitters_handler.h"
#include "book/completion_pop_ups.h"
#include "book/stickers_map.h"
#include "content/catalogue/level_configs_container.h"
#include "core/core_entry_point.h"
#include "debug/debug_controls.h"
#include "debug/scene_search.h"
#include "frame/game_states.h"
#include "frame/popups/pop_up_service.h"

namespace debug {

using content::IdsKey;
using frame::GameStateMachine;
using frame::StateName;

namespace {

void Finish(const std::string& book) {
    auto repository = content::Catalogue().GetRepository(book);
    repository.SetStickerBookOpened();
    repository.SetStickerBookComplete();
}

/// Finishes all books before the one with this number.
void GoTo(IdsKey list, const DebugArguments& to) {
    const int number = to.Number().value_or(0);
    if (number <= 0) return;
    const std::vector<std::string> ids = content::Catalogue().GetIds(list);
    for (size_t i = 0; i + 1 < size_t(number) && i < ids.size(); ++i) {
        if (content::Catalogue().GetRepository(ids[i]).IsStickerBookComplete()) continue;
        Finish(ids[i]);
        content::Catalogue().TryIncreaseLevelConfiguration(3);
    }
    GameStateMachine::Instance().Enter(StateName::core);
}

/// Works only on the main board, which then shows the new progress.
void SkipOnBoard(const std::function<void()>& skip) {
    WithFirst<core::CoreEntryPoint>([&](core::CoreEntryPoint&) {
        skip();
        GameStateMachine::Instance().Enter(StateName::core);
    });
}

engine::Routine PasteAll(engine::Ref<book::StickersMap> map) {
    while (map && map->TryDoAutoPaste()) co_await engine::NextFrame();
}

/// Shows the first book's rewards when there is no book of that name.
void ShowRewards(const std::string& book) {
    auto info = content::Catalogue().GetInfo(book);
    if (!info) info = content::Catalogue().GetInfo(content::Catalogue().GetFirstRepository().Id());
    frame::Service<frame::IPopUpService>().GetPopUp<book::StickerBookRewardsPopUp>().ShowPopUp(
        info->RewardsForComplete, info->Id, [] {});
}

}  // namespace

DebugGroup BookControls() {
    return {
        "Books",
        {{"Go to book number", [](auto& to) { GoTo(IdsKey::CoreAll, to); }, {{"Number"}}},
         {"Go to delivery number", [](auto& to) { GoTo(IdsKey::Delivery, to); }, {{"Number"}}},
         {"Finish the first open book",
          [](auto&) {
              SkipOnBoard([] {
                  WithFirst<board::EmittersHandler>([](board::EmittersHandler& row) {
                      const auto opened = row.GetOpenedEmitters();
                      if (!opened.empty()) Finish(opened.front()->EmitterId());
                  });
              });
          }},
         {"Finish all books",
          [](auto&) {
              SkipOnBoard([] {
                  const std::vector<std::string> ids = content::Catalogue().GetIds(IdsKey::CoreAll);
                  for (const auto& id : ids)
                      if (!content::Catalogue().GetRepository(id).IsStickerBookComplete()) Finish(id);
              });
          }},
         {"Open all books",
          [](auto&) {
              for (const auto& id : content::Catalogue().GetIds(IdsKey::CoreAll))
                  content::Catalogue().GetRepository(id).SetStickerBookOpened();
          }},
         {"Finish the delivery's book",
          [](auto&) {
              for (const auto& id : content::Catalogue().GetIds(IdsKey::Delivery))
                  if (!content::Catalogue().GetRepository(id).IsStickerBookComplete()) return Finish(id);
          }},
         {"Finish all big books",
          [](auto&) {
              for (const auto& id : content::Catalogue().GetIds(IdsKey::BigStickerBook)) Finish(id);
          }},
         {"Paste one sticker",
          [](auto&) { WithFirst<book::StickersMap>([](auto& map) { map.TryDoAutoPaste(); }); }},
         {"Paste all stickers",
          [](auto&) { WithFirst<book::StickersMap>([](auto& map) { engine::RunGlobal(PasteAll(map)); }); }},
         {"Show the book's finale",
          [](auto&) { WithFirst<book::StickersMap>([](auto& map) { map.ShowFinishAnimation(); }); }},
         {"Show the win window",
          [](auto&) {
              auto& window = frame::Service<frame::IPopUpService>().GetPopUp<book::WinPopUp>();
              if (!window.OnNextButtonClicked.HasSubscribers())
                  window.OnNextButtonClicked.SubscribeForever([&window] { window.HidePopUp(); });
              window.ShowPopUp();
          }},
         {"Show a book's rewards", [](auto& of) { ShowRewards(of.Text()); }, {{"Book id"}}},
         {"Free memory", [](auto&) { DebugLinks::FreeMemory(); }}},
        {}};
}

}  // namespace debug
