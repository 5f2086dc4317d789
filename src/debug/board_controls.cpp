#include "board/board.h"
#include "board/board_space.h"
#include "board/drops/custom_emitter.h"
#include "board/emitters/double_game_mode.h"
#include "board/emitters/emitters_handler.h"
#include "board/emitters/sticker_test_mode.h"
#include "board/merge_input.h"
#include "board/sticker.h"
#include "debug/debug_controls.h"
#include "debug/scene_search.h"
#include "frame/constants.h"

namespace debug {

namespace {

using board::Board;

/// Calls the function with the first emitter of the board, if that is open.
void WithFirstEmitter(const std::function<void(board::Emitter&)>& use) {
    WithFirst<board::EmittersHandler>([&](auto& row) {
        const auto opened = row.GetOpenedEmitters();
        if (!opened.empty()) use(*opened.front());
    });
}

std::vector<std::string> StageChangers(const DebugArguments&) {
    using namespace board::StickerTemplateIdConventions;
    std::vector<std::string> ids;
    for (auto id :
         {DefaultTemplateId, PlusOneStageTemplateId, MinusOneStageTemplateId, MinusTwoStageTemplateId})
        ids.emplace_back(id);
    return ids;
}

}  // namespace

DebugGroup BoardControls() {
    using board::StickerTestMode;
    return {"Board",
            {{"Sticker Test Mode",
              [](auto&) { StickerTestMode::Toggle(); },
              {},
              [] { return StickerTestMode::IsEnabled; }},
             {"Merge one pair",
              [](auto&) {
                  WithFirst<Board>([](Board& board) {
                      auto [first, second] = board.Stickers().TryFindMerge();
                      if (first) first->TryMerge(*second);
                  });
              }},
             {"Merge all pairs",
              [](auto&) {
                  WithFirst<Board>([](Board& board) {
                      for (auto [first, second] = board.Stickers().TryFindMerge(); first;
                           std::tie(first, second) = board.Stickers().TryFindMerge())
                          first->TryMerge(*second);
                  });
              }},
             {"Drop 100 stickers",
              [](auto&) {
                  // The test mode would drop each with all its stages.
                  const bool isTestMode = std::exchange(StickerTestMode::IsEnabled, false);
                  WithFirstEmitter([](board::Emitter& emitter) {
                      for (int i = 0; i < 100; ++i) emitter.Model().Emit();
                  });
                  StickerTestMode::IsEnabled = isTestMode;
              }},
             {"Drop sticker number",
              [](auto& which) {
                  const auto index = which.Number();
                  if (!index) return;
                  WithFirstEmitter([&](board::Emitter& emitter) {
                      WithFirst<Board>([&](Board& board) {
                          board.SpawnElementFromEmitter(emitter.EmitterId(), *index, which.Text(1), 0);
                      });
                  });
              },
              {{"Number"}, {"Stages", StageChangers}}},
             {"Drop something else",
              [](auto& what) {
                  WithFirst<board::CustomEmitter>(
                      [&](auto& emitter) { emitter.TrySpawn(what.Text(), engine::Vec2(0)); });
              },
              {{"What", [](auto&) { return board::CustomEmitter::Ids(); }}}},
             {"Throw everything away",
              [](auto&) {
                  WithFirst<board::TrashZone>([](board::TrashZone& trash) {
                      WithFirst<Board>([&](Board& board) {
                          const auto all = board.Stickers().GetActiveStickers();
                          for (auto* sticker : all)
                              if (board.Stickers().Contains(*sticker)) trash.TryDelete(*sticker);
                      });
                  });
              }},
             {"No waiting for books",
              [](auto&) {
                  for (auto* emitter : InScene<board::Emitter>())
                      if (emitter->IsInitialized()) emitter->Model().DeactivateTimer();
              }},
             {"Offer the double mode",
              [](auto&) {
                  bool& isOffered = board::DoubleGameModeConstants::IsOfferedToAll;
                  isOffered = !isOffered;
                  // Boards are built for one mode or the other.
                  if (frame::Constants::CurrentGameState() == frame::StateName::core)
                      frame::GameStateMachine::Instance().Enter(frame::StateName::core);
              },
              {},
              [] { return board::DoubleGameModeConstants::IsOfferedToAll; }},
             {"Never full",
              [](auto&) {
                  WithFirst<Board>([](Board& board) { board::CoreCanEmitInformer::NeverFull = board; });
              }},
             {"A tap on a book opens it",
              [](auto&) {
                  for (auto* emitter : InScene<board::Emitter>())
                      emitter->SetClickOnEmitterForGoToStickerBook();
              }}},
            {}};
}

}  // namespace debug
