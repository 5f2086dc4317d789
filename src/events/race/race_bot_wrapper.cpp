#include "events/race/race_bot_wrapper.h"

#include <algorithm>

#include "events/race/race_bots.h"
#include "frame/counters.h"

namespace events {

RaceBotWrapper::Field RaceBotWrapper::GetBots(const RaceDataWrapper& raceData, bool isNewBotsCreate,
                                              std::shared_ptr<RacePlayer>& racePlayer) {
    const RaceOneTourConfig& tour = raceData.CurrentTour();
    // No two racers look alike as long as there are icons enough.
    std::vector<int> icons;
    auto icon = [this, &icons] {
        if (icons.empty()) {
            for (int i = 0; i < std::max(_playerIconsCount, 1); ++i) icons.push_back(i);
            _random.Shuffle(icons);
        }
        const int drawn = icons.back();
        icons.pop_back();
        return drawn;
    };
    int playerIcon = 0;
    auto isFree = [&] {
        if (isNewBotsCreate) return true;
        // The rivals keep their icons.
        for (int id = 1;; ++id) {
            const frame::SavedIntWrapper worn(RaceEntity::IconKey(id), -1);
            if (worn == -1 || worn == playerIcon) return worn == -1;
        }
    };
    frame::TryCounter::TryCount(std::max(_playerIconsCount, 1), isFree, [&] { playerIcon = icon(); });
    racePlayer = std::make_shared<RacePlayer>(playerIcon, tour.TargetScore);

    // Ids follow the settings, not the places in the field: a restored bot finds its own values.
    _allBots.clear();
    auto newcomer = [&] {
        const int id = int(_allBots.size()) + 1;
        return RaceEntity::Data{id, _names.GetRandomUniqueName(), icon(), tour.TargetScore};
    };
    const NormalBot::Tour normalTour{raceData.StartTour(), raceData.EndTour(), raceData.PointsToAdd,
                                     tour.AfkDurationSeconds};
    for (const auto& group : raceData.Rivals().NormalBotSettings)
        for (int i = 0; i < group.Count; ++i)
            _allBots.push_back(
                std::make_shared<NormalBot>(newcomer(), group, normalTour, racePlayer, _random));
    const TempBot::Tour tempTour{raceData.StartTour().AddSeconds(tour.AfkDurationSeconds),
                                 raceData.EndTour()};
    for (const auto& group : raceData.Rivals().TempBotSettings)
        for (int i = 0; i < group.Count; ++i)
            _allBots.push_back(std::make_shared<TempBot>(newcomer(), group, tempTour));
    _random.Shuffle(_allBots);

    Field field(_allBots.begin(), _allBots.end());
    field.insert(field.begin() + int(field.size() / 2), racePlayer);
    for (const auto& racer : field) isNewBotsCreate ? racer->CreateNewData() : racer->LoadData();
    return field;
}

void RaceBotWrapper::UpdateScores() {
    // A listener to a new score may have the field built anew.
    const auto bots = _allBots;
    for (const auto& bot : bots) bot->Process();
}

}  // namespace events
