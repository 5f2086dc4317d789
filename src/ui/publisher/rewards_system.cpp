/*
 * Counts granted rewards in saved totals and shows them through one replaceable system.
 * GrantReward goes through Current, which creates the burst system if none is set, and on to that
 * system's GrantRewards, which adds each reward to the totals before showing it. The burst system
 * reports back for each reward, the window system once at closing. RewardDisplaySystem draws
 * reward sets without counting them; it shares AddRewards with the window.
 */
#include "ui/publisher/rewards_system.h"

#include <algorithm>
#include <map>
#include <typeinfo>

#include "engine/log.h"
#include "engine/random.h"
#include "engine/tween.h"
#include "engine/view.h"
#include "frame/audio_service.h"
#include "frame/popups/pop_up_service.h"
#include "frame/saved.h"
#include "frame/type_name.h"
#include "platform/vesk_log.h"
#include "ui/window_pop_up.h"

namespace ui {

namespace Place = engine::Place;
using engine::EaseKind;
using frame::KindOfSound;
using platform::VeskLog::Level;

namespace {

constexpr Vec2 RewardSize{150, 170};

std::map<std::string, engine::Sprite>& AddedIcons() {
    static std::map<std::string, engine::Sprite> icons;
    return icons;
}

// The prefix and the id form the key of the saved total, so changing either makes the count start
// anew.
frame::SavedIntWrapper Earned(const std::string& id) {
    return frame::SavedIntWrapper("VX_Economy_" + id);
}

/// A reward looks like the thing that it came out of.
void AddRewards(Node& parent, const std::vector<RewardData>& rewards) {
    // Centres the row on the parent: three rewards stand at -150, 0 and 150. An empty list draws
    // nothing.
    float x = -RewardSize.x * float(rewards.size() - 1) / 2;
    for (const auto& [reward, source] : rewards) {
        Node& view = parent.AddChild("Reward", Place::Center({x, 0}, RewardSize));
        AddPicture(view, source ? source->GetSprite() : reward.GetIcon(), {0, 22}, {116, 116}).SetKeepShape();
        AddText(view, Grouped(reward.amount), Place::Center({0, -58}, {140, 50}), Theme::Text(Theme::Small));
        x += RewardSize.x;
    }
}

void AddRewards(Node& parent, const std::vector<Reward>& rewards) {
    std::vector<RewardData> shown;
    for (const auto& reward : rewards) shown.push_back({reward, nullptr});
    AddRewards(parent, shown);
}

std::unique_ptr<VeskRewardsSystem> current;

}  // namespace

// --- Pictures and numbers ---

engine::Sprite RewardIconsManager::GetRewardIcon(const std::string& name) {
    if (auto found = AddedIcons().find(name); found != AddedIcons().end()) return found->second;
    return engine::Sprites::Has(name) ? engine::Sprites::Get(name) : nullptr;
}

void RewardIconsManager::AddRewardIcon(const std::string& name, engine::Sprite icon) {
    // An empty sprite is refused, so an icon added earlier under that name stays in use.
    if (!icon) return platform::VeskLog::LogError("Can't add empty icon as a reward icon.", Level::Minimal);
    AddedIcons()[name] = std::move(icon);
}

engine::Sprite Reward::GetIcon() const {
    auto icon = RewardIconsManager::GetRewardIcon(id);
    if (!icon)
        platform::VeskLog::LogError(
            "RewardIcon '" + id + "' is missing in assets/art/art.json. Please add an icon.", Level::Minimal);
    return icon;
}

void VeskEconomy::Earn(const std::string& id, int amount) {
    if (amount != 0) Earned(id) += amount;
}

int VeskEconomy::Total(const std::string& id) {
    return Earned(id);
}

// --- The way of showing in use ---

VeskRewardsSystem& VeskRewardsSystem::Current() {
    if (!current) {
        platform::VeskLog::Log("No rewards system. Creating default ExplosionAnimRewards instance.",
                               Level::Verbose);
        current = std::make_unique<ExplosionAnimRewards>();
    }
    return *current;
}

void VeskRewardsSystem::SetSystem(std::unique_ptr<VeskRewardsSystem> system) {
    // Taken before the move below empties the pointer. A null system is accepted and reported as
    // "none"; the next call of Current then creates the default.
    const std::string name = system ? frame::ShortTypeName(typeid(*system)) : "none";
    if (current) {
        const std::string old = frame::ShortTypeName(typeid(*current));
        platform::VeskLog::LogWarning(old == "ExplosionAnimRewards"
                                          ? "Rewards system has already been set. Make sure you call "
                                            "VeskRewardsSystem.SetSystem before any "
                                            "rewards are given from Vesk packages."
                                          : "Rewards system has already been set. "
                                            "VeskRewardsSystem.SetSystem should be called only once. "
                                            "Switching from a " +
                                                old + " to a " + name + " system.",
                                      Level::Minimal);
    }
    platform::VeskLog::Log("Rewards system set to " + name, Level::Verbose);
    // This destroys the former system, so a reference got from Current earlier must not be used
    // afterwards.
    current = std::move(system);
}

// --- A burst ---

namespace {

// Throws up to ten copies of the icon out of the source, then sends them one after another to the
// screen corner. The amount must be positive: with zero there is no copy and scattered is never
// called.
void Burst(engine::Picture& source, const Reward& reward, const std::function<void()>& scattered) {
    constexpr int MaxSpawns = 10;
    constexpr float SpawnArea = 200, ScaleAtTarget = 0.6f, ExplosionTime = 0.5f, FlightTime = 0.65f,
                    Delay = 0.07f;
    auto& random = engine::Random::Shared();
    // Gives 100 to 200 in either direction, so on both axes a copy moves clearly away from the
    // source.
    auto away = [&random] {
        return random.Range(SpawnArea / 2, SpawnArea) * (random.Range(0, 2) ? 1.0f : -1.0f);
    };

    frame::PlaySound(KindOfSound::ResourceExplosion);
    // Climbs through the parents for as long as they have rectangles; the last one reached becomes
    // the parent of the copies.
    Node* canvas = &source.GetNode();
    while (canvas->Parent() && canvas->Parent()->HasRect()) canvas = canvas->Parent();
    const engine::Box screen = engine::View::World();
    const Vec2 target{screen.min.x, screen.max.y};
    const int count = std::min(reward.amount, MaxSpawns);
    for (int i = 0; i < count; ++i) {
        Node& copy = AddPicture(*canvas, reward.GetIcon(), {0, 0}, source.GetNode().Rect().Size()).GetNode();
        copy.SetWorldPosition(source.GetNode().WorldPosition());
        engine::Sequence flight;
        flight.Append(engine::MoveTo(copy, copy.Position() + Vec2(away(), away()), ExplosionTime)
                          .SetEase(EaseKind::OutQuint));
        // Only the last copy carries the callback. It comes when the scatter ends after 0.5
        // seconds, before the flight to the corner.
        if (i + 1 == count && scattered) flight.AppendCallback(scattered);
        // Each copy waits 0.07 seconds longer than the one before: the tenth waits 0.63 and lands
        // 1.78 seconds after the start.
        flight.AppendInterval(Delay * float(i))
            .Append(engine::MoveWorldTo(copy, target, FlightTime).SetEase(EaseKind::InCubic))
            .Join(engine::ScaleTo(copy, ScaleAtTarget, FlightTime))
            .Link(copy)
            .OnComplete([ref = engine::Ref<Node>(copy)] {
                frame::PlaySound(KindOfSound::ResourceLanded);
                ref->Destroy();
            });
        flight.Play();
    }
}

/// The rewards of one moment.
class RewardListPopUp : public WindowPopUp {
  public:
    void Build() override {
        Window("Rewards", Theme::Yellow, {900, 760});
        _list = Sheet().AddChild("Rewards", Place::Center({0, 60}, {800, 300}));
        Row(-250, {{Theme::Green, "Great!", [this] { HidePopUp(); }, ""}});
    }
    void Show(const std::vector<RewardData>& rewards, std::function<void()> closed) {
        // Closing first runs the callback of the earlier rewards, which would otherwise be
        // overwritten below.
        if (IsOpen()) PopUpClose();
        _list->DestroyChildren();
        AddRewards(*_list, rewards);
        _closed = std::move(closed);
        ShowPopUp();
    }

  protected:
    void PopUpClose() override {
        WindowPopUp::PopUpClose();
        // Emptied before the call: it runs at most once for each Show, and one that grants rewards
        // again keeps its new callback.
        if (auto closed = std::exchange(_closed, nullptr)) closed();
    }

  private:
    engine::Ref<Node> _list;
    std::function<void()> _closed;
};

}  // namespace

void ExplosionAnimRewards::GrantRewards(const std::vector<RewardData>& rewards,
                                        std::function<void()> onCloseRewardScreen) {
    for (const auto& [reward, source] : rewards) {
        VeskEconomy::Earn(reward.id, reward.amount);
        // Burst needs a source and at least one copy to report back. Otherwise the callback is run
        // here at once, so each reward leads to one call; an empty list leads to none.
        if (source && reward.amount > 0)
            Burst(*source, reward, onCloseRewardScreen);
        else if (onCloseRewardScreen)
            onCloseRewardScreen();
    }
}

void PopupRewards::GrantRewards(const std::vector<RewardData>& rewards,
                                std::function<void()> onCloseRewardScreen) {
    // All totals are raised before the window opens, so they do not depend on when it is closed.
    for (const auto& [reward, source] : rewards) VeskEconomy::Earn(reward.id, reward.amount);
    frame::PlaySound(KindOfSound::ResourceExplosion);
    frame::Service<frame::IPopUpService>().GetPopUp<RewardListPopUp>().Show(rewards,
                                                                            std::move(onCloseRewardScreen));
}

// --- Lists and boxes ---

namespace {

/// Tells above a box what is in it, and goes by itself.
class RewardPreview : public engine::Component {
  public:
    explicit RewardPreview(std::vector<Reward> rewards) : _rewards(std::move(rewards)) {}
    void Show() {
        // A second tap replaces the bubble and restarts the time. If the old routine were not
        // stopped below, it would destroy the new bubble too early.
        if (_bubble) _bubble->Destroy();
        const float width = RewardSize.x * float(_rewards.size()) + 40;
        _bubble = AddPanel(GetNode(), Place::Center({0, GetNode().Rect().Size().y / 2 + 110}, {width, 200}),
                           Theme::Card())
                      .GetNode();
        AddRewards(*_bubble, _rewards);
        _closing.Stop();
        _closing = Run(CloseLater());
    }

  private:
    engine::Routine CloseLater() {
        constexpr float PopupDuration = 1.5f;
        co_await engine::Seconds(PopupDuration);
        if (_bubble) _bubble->Destroy();
    }
    std::vector<Reward> _rewards;
    engine::Ref<Node> _bubble;
    engine::RoutineHandle _closing;
};

}  // namespace

void RewardDisplaySystem::DisplayRewardList(const RewardSet& set, Node& parent) {
    AddRewards(parent, set.allRewards);
}

Node& RewardDisplaySystem::DisplayRewardBox(const RewardSet& set, Node& parent, RewardBoxMode mode) {
    Node& box = parent.AddChild("RewardBox", Place::Center({0, 0}, {200, 200}));
    if (!set.isBoxed || mode == RewardBoxMode::ForceOpen) {
        AddRewards(box, set.allRewards);
        return box;
    }
    AddPicture(box, set.closeBoxSprite, {0, 0}, box.Size()).SetKeepShape();
    // The preview keeps its own copy of the rewards, so the set may go away. The button can hold a
    // reference to the preview because both components belong to the same node.
    auto& preview = box.Add<RewardPreview>(set.allRewards);
    box.Add<ScaleButton>([&preview] { preview.Show(); });
    return box;
}

}  // namespace ui
