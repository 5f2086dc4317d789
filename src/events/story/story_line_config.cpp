#include "events/story/story_line_config.h"

#include <algorithm>
#include <cmath>

#include "content/catalogue/level_configs_container.h"

namespace events {

using engine::Vec2;

namespace {

content::ILevelConfigsContainer& Catalogue() {
    return frame::Service<content::ILevelConfigsContainer>();
}

}  // namespace

void StoryGrid::Arrange() {
    constexpr float Gap = 56;
    constexpr Vec2 Book{410, 500}, Beside{434, 500};
    // What a passage needs, by the letters that go into one line.
    constexpr float LettersInLine = 40, LineHeight = 62, Room = 30;
    float top = -30;
    bool isBookLeft = true;
    for (size_t i = 0; i < Sections.size(); ++i) {
        StoryGridSection& section = Sections[i];
        if (section.Size != Vec2(0)) {
            top = std::min(top, section.Position.y - section.Size.y - Gap);
            continue;
        }
        if (section.Type == StoryGridSectionType::text) {
            const float lines = std::ceil(float(section.AdditionalData.size()) / LettersInLine) + 1;
            section.Position = {0, top};
            section.Size = {Width, lines * LineHeight + Room};
        } else {
            section.Position = {isBookLeft ? 0 : Width - Book.x, top};
            section.Size = Book;
            if (i + 1 < Sections.size() && Sections[i + 1].Type == StoryGridSectionType::text &&
                Sections[i + 1].Size == Vec2(0)) {
                StoryGridSection& text = Sections[++i];
                text.Position = {isBookLeft ? Width - Beside.x : 0, top};
                text.Size = Beside;
            }
            isBookLeft = !isBookLeft;
        }
        top -= section.Size.y + Gap;
    }
}

float StoryGrid::Height() const {
    float lowest = 0;
    for (const auto& section : Sections) lowest = std::min(lowest, section.Position.y - section.Size.y);
    return -lowest;
}

int StoryLineConfig::CountCompletedStickerBooks() const {
    return int(std::ranges::count_if(StoryIds, [](const std::string& id) {
        return Catalogue().IsContains(id) && Catalogue().GetRepository(id).IsStickerBookComplete();
    }));
}

bool StoryLineConfig::CalculateIsStarted() const {
    return !StoryIds.empty() && Catalogue().GetRepository(StoryIds.front()).IsStickerBookOpened();
}

const StoryLineConfig* StoriesConfig::TryGetConfig(const std::string& id) const {
    const auto found = std::ranges::find(_configs, id, &StoryLineConfig::Id);
    return found == _configs.end() ? nullptr : &*found;
}

}  // namespace events
