/*
 * Defines the energy and gem balls as sticker kinds, both plain and in a bubble. A
 * CollectableFamily holds the numbers of each stage; Describe turns it into sticker data, and
 * Collectable makes the callbacks that add a CollectableSticker to the node and let it show the
 * current stage. Those callbacks and the bubble's terms refer to the family without copying it, so
 * a family must outlive its kinds.
 */
#include "board/drops/collectables.h"

#include <fmt/format.h>

#include "board/board.h"
#include "board/drops/bubble.h"
#include "board/effects_pool.h"
#include "board/sticker.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "frame/audio_service.h"

namespace board {

namespace {

// Families store this function and not its result, so the service is asked when a name is needed,
// not while the constants are being built.
std::string EnergyName() {
    return frame::Service<economy::IEnergyService>().GetName(economy::EnergyType::Base);
}
std::string GemsName() {
    return frame::Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard).Name();
}

}  // namespace

// A stage lists size, amount and gem price in that order: the third ball has size 0.74, holds 15
// and opens for 5. Each amount is more than twice the one before, 3, 7, 15, so merging two balls
// beats collecting both; the gem balls keep the same rule.
const CollectableFamily EnergyBalls{
    "energy_ball",
    "Energy ball",
    "energy",
    config::IAPPayoutType::energy,
    EnergyName,
    engine::Color::Hex(0xffab4a),
    {{0.6f, 3, 2}, {0.66f, 7, 3}, {0.74f, 15, 5}, {0.82f, 32, 9}, {0.92f, 70, 16}}};
const CollectableFamily HardBalls{
    "hard_ball",
    "Gem ball",
    "gems",
    config::IAPPayoutType::hard_curr,
    GemsName,
    engine::Color::Hex(0x58c4f7),
    {{0.6f, 1, 1}, {0.66f, 3, 1}, {0.74f, 7, 3}, {0.82f, 15, 7}, {0.92f, 32, 15}}};

content::StickerInitializeData CollectableFamily::Describe() const {
    content::StickerInitializeData data{.Id = Id, .TargetWorldSize = Stages.front().TargetWorldSize};
    // Picture names count from 1 while stage indices count from 0, so index 0 of energy_ball shows
    // energy_ball_1_sticker.
    for (size_t stage = 1; stage <= Stages.size(); ++stage)
        data.Stages.push_back(engine::Sprites::Get(fmt::format("{}_{}_sticker", Id, stage)));
    return data;
}

namespace {

// In seconds, and the same at every stage.
constexpr float BubbleTime = 300;

class CollectableSticker : public ICollectableSticker {
  public:
    CollectableSticker(Sticker& sticker, const CollectableFamily& family)
        : _sticker(sticker), _family(family) {}

    void ShowStage() {
        const size_t stage = size_t(_sticker.CurrentStageIndex());
        const auto& now = _family.Stages[stage];
        const bool isLast = stage + 1 == _family.Stages.size();
        std::string_view content = _family.Content;
        // Makes "1 gem" out of "gems"; a content without a final s, such as "energy", stays whole.
        // Only the view is shortened, not the family's text.
        if (now.Amount == 1 && content.ends_with('s')) content.remove_suffix(1);
        _sticker.SetTargetWorldSize(now.TargetWorldSize);
        _info = {.Title = _family.Title,
                 .Description = fmt::format("{} {} for you{}", now.Amount, content,
                                            isLast ? "!" : ",\nor merge two and get more!"),
                 .Level = int(stage) + 1,
                 .RewardPayout = {.Type = _family.Type, .Amount = now.Amount}};
        // What follows marks the last stage, which has nothing left to merge into; the splash also
        // waits for the ball to be out of a bubble.
        if (!isLast) return;
        engine::Picture& picture = _sticker.MainPicture();
        GetNode().GetInParents<Board>()->Effects().SpawnMaxStageIdleEffect({0, 0}, picture.GetNode());
        if (!IsInBubble(_sticker)) EffectsPool::AddSplash(picture);
    }
    const board::CollectableStickerInfo& CollectableStickerInfo() const override { return _info; }
    std::vector<engine::Sprite> Stages() const override { return _sticker.StickerInitializeData().Stages; }
    std::string ItemAnalyticName() const override {
        return fmt::format("{}_{}", _family.AnalyticName(), _sticker.CurrentStageIndex());
    }

  protected:
    /// The reward inside stands upright however the ball rolls.
    void OnFrame() override { _sticker.MainSpriteView().SetRotation(-GetNode().Rotation()); }

  private:
    Sticker& _sticker;
    const CollectableFamily& _family;
    board::CollectableStickerInfo _info;
};

// Only the first sticker is asked for a next stage, and neither kind nor stage is compared here.
bool IsCanMerge(const Sticker& sticker, const Sticker& other) {
    return sticker.IsNextStageAvailable() && !IsInBubble(sticker) && !IsInBubble(other);
}

// IsForReward is left out, so both gems and an ad can open these bubbles.
Bubble::Terms Terms(const CollectableFamily& family) {
    return {.Seconds = [](const Sticker&) { return BubbleTime; },
            .OpenPrice =
                [&family](const Sticker& sticker) {
                    return family.Stages[size_t(sticker.CurrentStageIndex())].OpenCurrencyPrice;
                },
            .AnalyticName = [&family](const Sticker&) { return family.AnalyticName(); }};
}

StickerKind Collectable(const char* name, const CollectableFamily& family) {
    return {
        .Name = name,
        .IsCustom = true,
        .IsRound = true,
        .Bounce = 0.45f,
        .AngularDamping = 1,
        .Density = 0.6f,
        .Build = [&family](Sticker& sticker) { sticker.GetNode().Add<CollectableSticker>(sticker, family); },
        .StageShown = [](Sticker& sticker) { sticker.GetNode().Get<CollectableSticker>()->ShowStage(); },
        .IsCanMerge = IsCanMerge,
        .SpawnParticle =
            [&family](Sticker& ball) {
                ball.GetNode().GetInParents<Board>()->Effects().SpawnNewMergeEffectInColor(
                    ball.TargetWorldSize(), family.Color, ball.MainPicture());
            },
        .Landed = [](Sticker&) { frame::PlaySound(frame::KindOfSound::BallLanded); }};
}

}  // namespace

// Constants in one file are built from top to bottom: the plain kinds must stand above the bubbled
// ones, since InBubble copies their callbacks.
const StickerKind EnergyBall = Collectable("EnergyBall", EnergyBalls);
const StickerKind HardBall = Collectable("HardBall", HardBalls);
const StickerKind EnergyBallInBubble = InBubble("EnergyBallInBubble", EnergyBall, Terms(EnergyBalls));
const StickerKind HardBallInBubble = InBubble("HardBallInBubble", HardBall, Terms(HardBalls));

}  // namespace board
