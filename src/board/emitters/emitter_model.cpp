#include "board/emitters/emitter_model.h"

#include "board/board.h"
#include "board/emitters/double_game_mode.h"
#include "board/emitters/emit_calculator.h"
#include "board/emitters/sticker_test_mode.h"
#include "board/sticker_template.h"
#include "content/catalogue/sticker_books_informer.h"
#include "engine/log.h"
#include "frame/constants.h"
#include "frame/time_utils.h"
#include "services/analytics/analytics_service.h"

namespace board {

EmitterModel::EmitterModel(const EmitterContext& context, std::string stickerBookId)
    : _context(context),
      _stickerBookId(std::move(stickerBookId)),
      _stickerBookRepository(context.Informer.GetRepository(_stickerBookId)),
      _isClosed(!IsPlayable(context.Informer, _stickerBookId)),
      _stickersCount(_isClosed ? 0 : context.Informer.GetStickersCount(_stickerBookId)),
      _saved(_stickerBookId + "_emitterModel"),
      _cycle({}) {
    if (_isClosed) return;
    _analytics = context.Informer.GetStickerBookAnalyticRepository(_stickerBookId);
    RestoreSavedData();
}

bool EmitterModel::IsPlayable(content::IStickerBooksInformer& informer, const std::string& stickerBookId) {
    return informer.GetRepository(stickerBookId).IsStickerBookOpened() &&
           informer.IsStickerBookDownloaded(stickerBookId);
}

bool EmitterModel::IsEmpty() const {
    return _context.EmitCalculator.IsEmpty(_stickerBookId);
}

int EmitterModel::RequireEnergyForEmit() const {
    return DoubleGameModeConstants::IsDoubleGameModeActive() ? 2 : 1;
}

EmitterAnswer EmitterModel::Refusal() const {
    if (IsComplete()) return EmitterAnswer::OpenStickerBook;
    // Ask this before energy and the wait: both are sold, and neither would bring a sticker.
    if (!_isClosed && IsEmpty()) return EmitterAnswer::EmitterEmpty;
    if (!_context.Energy.IsEnough(_context.EnergyType, RequireEnergyForEmit()))
        return _isClosed ? EmitterAnswer::Nothing : EmitterAnswer::NotEnoughEnergy;
    if (IsReload()) return _cycle.IsSkipped() ? EmitterAnswer::Nothing : EmitterAnswer::EmitterReload;
    if (_isClosed) return EmitterAnswer::EmitterClosed;
    return _context.CanEmitInformer.CanEmit() ? EmitterAnswer::Emitted : EmitterAnswer::Nothing;
}

bool EmitterModel::CalculateIsAvailableForEmit() const {
    return Refusal() == EmitterAnswer::Emitted;
}

EmitterAnswer EmitterModel::HandleClickForEmit() {
    if (!_isClosed) {
        if (StickerTestMode::IsEnabled) {
            _cycle.SkipWait();
            StickerTestMode::AutoMergeIfNeeded(_context.CanEmitInformer, _context.StickersHandler.Stickers(),
                                               IsEmpty());
        }
        _analytics->IncreaseDealCount(1);
        frame::Constants::LastActiveStickerBookId = _stickerBookId;
        frame::Constants::LastActiveLevelType = frame::LevelTypes::Merge;
    }
    const EmitterAnswer answer = Refusal();
    if (answer != EmitterAnswer::Emitted) return answer;
    const bool isDoubleMode = DoubleGameModeConstants::IsDoubleGameModeActive();
    const auto unit = Emit();
    if (!unit) return EmitterAnswer::Nothing;
    _context.Energy.Minus(_context.EnergyType, isDoubleMode && unit->StageIndex > 0 ? 2 : 1);
    if (!StickerTestMode::IsEnabled) _cycle.UpdateCounters();
    return EmitterAnswer::Emitted;
}

std::optional<IdData> EmitterModel::Emit() {
    try {
        auto unit = _context.EmitCalculator.CalculateEmitIdData(_stickerBookId);
        if (!unit) return {};
        if (!StickerTestMode::IsEnabled) return TrySpawn(*unit) ? unit : std::nullopt;
        // Two stickers of the first stage and one of each later stage make a whole sticker.
        unit->StageIndex = 0;
        if (!TrySpawn(*unit)) return {};
        const int stages = StickerTemplateIdConventions::GetStickerTemplateInfo(unit->TemplateId).StagesCount;
        for (int stage = 0; stage < stages; ++stage) TrySpawn({unit->IndexInPool, unit->TemplateId, stage});
        return unit;
    } catch (const std::exception& error) {
        engine::log::Error("Emitter {}: {}", _stickerBookId, error.what());
        if (auto* analytics = frame::AllServices::Container().Single<services::AnalyticsService>())
            analytics->SendError("emitter_model_emit", error.what());
        return {};
    }
}

bool EmitterModel::TrySpawn(const IdData& unit) const {
    return _context.StickersHandler.SpawnElementFromEmitter(_stickerBookId, unit.IndexInPool, unit.TemplateId,
                                                            unit.StageIndex);
}

void EmitterModel::ResetCooldown() {
    _cycle.ResetCooldown();
    Save();
}

void EmitterModel::Tick(float seconds) {
    if (_isClosed) return;
    _analytics->TickMerge();
    _cycle.Tick(seconds);
}

void EmitterModel::Save() const {
    if (_isClosed) return;
    EmitterModelData data = _cycle.DataToStore();
    data.LastTimeSave = frame::TimeUtils::NowTime();
    _saved = frame::ToJson(data);
    _analytics->Save();
}

void EmitterModel::Pause() {
    _pausedAt = frame::TimeUtils::Now();
}

void EmitterModel::UnPause() {
    _cycle.RestoreSavedData(frame::TimeUtils::Now() - _pausedAt);
}

void EmitterModel::RestoreSavedData() {
    constexpr double UnknownAbsence = 1000;
    const auto stored = frame::ReadKept<EmitterModelData>(_saved.Key(), _saved.Value());
    const EmitterModelData data =
        stored ? *stored : EmitterModelData::Default(_context.Informer.GetEmitterSettings(_stickerBookId));
    _cycle = EmitCycle(data);
    _cycle.RestoreSavedData(data.LastTimeSave ? data.LastTimeSave.SecondsToNow() : UnknownAbsence);
}

}  // namespace board
