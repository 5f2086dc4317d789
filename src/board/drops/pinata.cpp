/*
 * Builds the kinds for the piñata, its bat and a chest that can be tapped. The piñata holds the
 * rules of the pair: its MergeRule accepts a bat while ChestToOpen finds a chest, and OpenPinata
 * then uses both up and pays. What differs from sticker to sticker lives in components that Build
 * adds and the save callbacks write and read. DailyTasksLinks tells which chest belongs to the
 * running event.
 */
#include "board/drops/pinata.h"

#include "board/board.h"
#include "board/drops/droppable_items.h"
#include "board/effects_pool.h"
#include "board/interactable.h"
#include "board/sticker.h"
#include "config/remote_settings.h"
#include "economy/chests_config.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards_service.h"
#include "engine/tween.h"
#include "frame/audio_service.h"
#include "frame/remote_time.h"
#include "ui/idle.h"

namespace board {

namespace {

constexpr char OpenChestPlacement[] = "pinata_chest";

class Bat : public IInfoProvider {
  public:
    std::string Title() const override { return "Piñata Bat"; }
    std::string Description() const override {
        return "<style=BalooDefault>Merge </style>the Bat<style=BalooDefault> with </style>the Piñata!\n"
               "Complete all the tasks\nto get <style=BalooDefault>the Piñata!</style>";
    }
    std::vector<engine::Sprite> MergeStages() const override { return {}; }
    std::function<void()> CustomInfoButtonInteract() const override { return DailyTasksLinks::ShowInfo; }
};

struct PinataStickerSaveData {
    std::string ChestId;
    RECORD(ChestId)
};
class Pinata : public engine::Component {
  public:
    // A new piñata takes the chest of the event that runs while it is built. HandleUniquesSaves
    // puts the saved id in its place, so a restored one keeps its own chest after the event has
    // changed.
    PinataStickerSaveData Save{DailyTasksLinks::ActiveChestId()};
};
struct ChestSaveData {
    int DroppedCount = 0;
    RECORD(DroppedCount)
};
class TappedChest : public engine::Component {
  public:
    ChestSaveData Save;
};

/// The id of a chest that the player can have; empty: there is none.
std::string ChestToOpen(const Sticker& pinata) {
    const auto chests = config::GetConfig<economy::ChestsConfig>();
    // The piñata's own chest comes first; the running event's chest stands in when the config no
    // longer knows it.
    for (const std::string& id :
         {pinata.GetNode().Get<Pinata>()->Save.ChestId, DailyTasksLinks::ActiveChestId()})
        if (chests->TryGetChestConfig(id)) return id;
    return "";
}

void OpenPinata(Sticker& pinata, Sticker& bat) {
    // The chest is looked up before UseUp, because ChestToOpen reads the id from the piñata's
    // node.
    const economy::Payouts chest{{economy::IAPPayoutType::chest, 1, ChestToOpen(pinata)}};
    bat.UseUp();
    pinata.UseUp();
    economy::Rewards().HandlePayouts(chest, OpenChestPlacement);
    economy::RewardsPopUp().ShowPlacement(chest, OpenChestPlacement);
}

void SoundOfWood(Sticker&) {
    frame::PlaySound(frame::KindOfSound::WoodLanded);
}

void Jump(Sticker& sticker) {
    engine::Node& picture = sticker.MainSpriteView();
    // End the last jump first, or fast taps would change the picture's size.
    engine::KillTweens(&picture);
    picture.SetScale(1);
    engine::PunchScale(picture, engine::Vec2(0.12f), 0.35f, 5).Play();
}

/// A little jump now and then.
engine::Tween Prance(engine::Node& node) {
    constexpr float Step = 0.13f, Rest = 3.2f;
    auto sequence = engine::Sequence();
    // Five steps of 0.13 s and a rest of 3.2 s make a round of 3.85 s; the last angle, 0, lets
    // each round begin upright.
    for (float angle : {7.0f, -7.0f, 5.0f, -5.0f, 0.0f})
        sequence.Append(engine::RotateTo(node, angle, Step).SetEase(engine::EaseKind::InOutSine));
    return std::move(sequence.AppendInterval(Rest).SetLoops(-1));
}

bool Never(const Sticker&) {
    return false;
}
bool FitsNothing(const Sticker&, const Sticker&) {
    return false;
}

}  // namespace

// The bat accepts no partner by its own rule; that of OpenableChestSticker pairs the two.
const StickerKind PinataKeySticker{
    .Name = "PinataKeySticker",
    .IsCustom = true,
    .Bounce = 0.3f,
    .AngularDamping = 1,
    .Build = [](Sticker& sticker) { sticker.GetNode().Add<Bat>(); },
    .StageShown = [](Sticker& sticker) { EffectsPool::AddSplash(sticker.MainPicture()); },
    .IsCanDelete = Never,
    .MergeRule = FitsNothing,
    .Landed = SoundOfWood,
};

const StickerKind OpenableChestSticker{
    .Name = "OpenableChestSticker",
    .IsCustom = true,
    .Bounce = 0.2f,
    .Build =
        [](Sticker& sticker) {
            sticker.GetNode().Add<Pinata>();
            sticker.View().Add<ui::IdleMotion>(Prance);
        },
    .IsCanDragAndDrop = Never,
    .IsCanDelete = Never,
    .MergeRule =
        [](const Sticker& sticker, const Sticker& other) {
            // Kinds are compared by address, which works as each exists once. Without a chest to
            // pay the merge is refused, so the bat isn't used up for nothing.
            return &other.Kind() == &PinataKeySticker && !ChestToOpen(sticker).empty();
        },
    .Merge = OpenPinata,
    .Landed =
        [](Sticker& sticker) {
            frame::PlaySound(frame::KindOfSound::PinataLanded);
            sticker.GetNode().GetInParents<Board>()->Effects().SpawnMergeEffect(
                sticker.GetNode().WorldPosition());
        },
    .OnClick = Jump,
    .GetUniqueSavesJson =
        [](const Sticker& sticker) { return frame::ToJson(sticker.GetNode().Get<Pinata>()->Save); },
    .HandleUniquesSaves =
        [](Sticker& sticker, const std::string& json) {
            sticker.GetNode().Get<Pinata>()->Save = frame::FromJson<PinataStickerSaveData>(json);
        },
};

const StickerKind ChestSticker{
    .Name = "ChestSticker",
    .IsCustom = true,
    .Bounce = 0,
    .Density = 2,
    .Build = [](Sticker& sticker) { sticker.GetNode().Add<TappedChest>(); },
    .IsCanDragAndDrop = Never,
    .MergeRule = FitsNothing,
    .Landed = SoundOfWood,
    .OnClick =
        [](Sticker& sticker) {
            SoundOfWood(sticker);
            ++sticker.GetNode().Get<TappedChest>()->Save.DroppedCount;
            Jump(sticker);
        },
    .GetUniqueSavesJson =
        [](const Sticker& sticker) { return frame::ToJson(sticker.GetNode().Get<TappedChest>()->Save); },
    .HandleUniquesSaves =
        [](Sticker& sticker, const std::string& json) {
            // An empty save leaves the count at 0, but one that can't be read destroys the
            // sticker.
            if (json.empty()) return;
            const auto save = frame::TryFromJson<ChestSaveData>(json);
            if (!save) return sticker.DestroySticker();
            sticker.GetNode().Get<TappedChest>()->Save = *save;
        },
};

void CleanUpSurplusBats(Board& board) {
    if (!frame::IsTimeTrusted()) return;
    const bool isOneToCome = !DailyTasksLinks::ActiveChestId().empty();
    // One bat for each piñata on the board, for each that waits in storage and for the one the
    // running event can still bring. With one on the board, none waiting and an event running, two
    // bats stay and the third goes.
    const size_t allowed = board.Stickers().GetStickers(OpenableChestSticker).size() +
                           size_t(DroppableItemsStorage().GetCount("pinata_chest")) + (isOneToCome ? 1 : 0);
    // A list of its own, so taking bats off the board doesn't disturb the loop.
    const std::vector<Sticker*> bats = board.Stickers().GetStickers(PinataKeySticker);
    // The daily tasks may be missing by mistake, and back tomorrow.
    for (size_t i = allowed; i < bats.size(); ++i)
        isOneToCome ? bats[i]->DestroySticker() : board.SetAside(*bats[i]);
}

}  // namespace board
