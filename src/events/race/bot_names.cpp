#include "events/race/bot_names.h"

#include "platform/player_names.h"

namespace events {

const std::string& BotNames::GetRandomUniqueName() {
    const auto& names = platform::PlayerNames();
    if (_currentIndex == _shuffledIndices.size()) {
        _shuffledIndices.resize(names.size());
        for (size_t i = 0; i < _shuffledIndices.size(); ++i) _shuffledIndices[i] = int(i);
        _random.Shuffle(_shuffledIndices);
        _currentIndex = 0;
    }
    return names[size_t(_shuffledIndices[_currentIndex++])];
}

}  // namespace events
