#pragma once

#include <memory>
#include <optional>
#include <string>

#include "board/emitters/emit_cycle.h"
#include "board/emitters/unit_pool.h"
#include "content/catalogue/sticker_book_repository.h"
#include "economy/currency/energy_service.h"

namespace content {
class IStickerBooksInformer;
}

namespace board {

class ICanEmitInformer;
class IEmitCalculator;
class IStickersHandler;

/// What all emitters of a board share.
struct EmitterContext {
    content::IStickerBooksInformer& Informer;
    economy::EnergyService& Energy;
    IEmitCalculator& EmitCalculator;
    ICanEmitInformer& CanEmitInformer;
    IStickersHandler& StickersHandler;
    economy::EnergyType EnergyType = economy::EnergyType::Base;
};

/// The outcome of a tap on an emitter.
enum class EmitterAnswer {
    Nothing,
    Emitted,
    OpenStickerBook,
    NotEnoughEnergy,
    EmitterReload,
    EmitterClosed,
    EmitterEmpty
};

/// The rules of one book's emitter: what a tap does, what it costs, and how long the player then waits. A tap
/// that brings no sticker costs nothing. An emitter whose book is not open, or not on the device, is closed.
class EmitterModel {
  public:
    EmitterModel(const EmitterContext& context, std::string stickerBookId);
    static bool IsPlayable(content::IStickerBooksInformer& informer, const std::string& stickerBookId);

    const std::string& StickerBookId() const { return _stickerBookId; }
    int ElementsCount() const { return _stickersCount; }
    int OpenedStickersCount() const { return _stickerBookRepository.OpenedStickersCount(); }
    bool IsClosed() const { return _isClosed; }
    /// All stickers of the book are collected.
    bool IsComplete() const { return !_isClosed && OpenedStickersCount() >= _stickersCount; }
    bool IsEmpty() const;
    bool IsReload() const { return _cycle.IsReload(); }
    const EmitCycle& Cycle() const { return _cycle; }

    /// Tells the player when the board is full.
    bool CalculateIsAvailableForEmit() const;
    EmitterAnswer HandleClickForEmit();
    /// Hands out a sticker without asking whether there is room, without energy, and without counting it for
    /// the next wait.
    std::optional<IdData> Emit();

    void Tick(float seconds);
    /// Ends the wait, and stores that at once, since the player has paid for it.
    void ResetCooldown();
    void DeactivateTimer() { _cycle.DeactivateTimer(); }

    void Save() const;
    /// The game goes to the background and returns.
    void Pause();
    void UnPause();

  private:
    void RestoreSavedData();
    EmitterAnswer Refusal() const;
    int RequireEnergyForEmit() const;
    bool TrySpawn(const IdData& unit) const;

    EmitterContext _context;
    std::string _stickerBookId;
    content::StickerBookRepository _stickerBookRepository;
    bool _isClosed;
    int _stickersCount;
    frame::SavedStringWrapper _saved;
    EmitCycle _cycle;
    double _pausedAt = 0;
    /// Null for a closed emitter.
    std::shared_ptr<content::StickerBookAnalyticRepository> _analytics;
};

}  // namespace board
