#include "events/story/story_line_config.h"

#include <algorithm>

#include "content/catalogue/changed_catalogue.h"
#include "content/catalogue/level_configs_container.h"

namespace events {

using engine::Vec2;

void StoryGrid::Arrange(const HeightOf& heightOf) {
    constexpr float Gap = 66, TextGap = 30, Beside = 40;
    constexpr Vec2 Book{420, 496};
    float bottom = Gap - Top;
    bool isBookLeft = false;
    // The place of the next passage: below the last one, in the column beside the last book.
    Vec2 corner{0, -Top};
    float width = Width;
    for (StoryGridSection& section : Sections) {
        if (section.Size != Vec2(0)) {
            bottom = std::min(bottom, section.Position.y - section.Size.y);
            corner = {0, bottom - Gap};
            width = Width;
        } else if (section.Type == StoryGridSectionType::stickerbook) {
            isBookLeft = !isBookLeft;
            section.Position = {isBookLeft ? 0 : Width - Book.x, bottom - Gap};
            section.Size = Book;
            width = Width - Book.x - Beside;
            corner = {isBookLeft ? Width - width : 0, section.Position.y};
        } else {
            section.Position = corner;
            section.Size = {width, heightOf(section.AdditionalData, width)};
            corner.y -= section.Size.y + TextGap;
        }
        bottom = std::min(bottom, section.Position.y - section.Size.y);
    }
}

float StoryGrid::Height() const {
    float lowest = 0;
    for (const auto& section : Sections) lowest = std::min(lowest, section.Position.y - section.Size.y);
    return -lowest;
}

int StoryLineConfig::CountCompletedStickerBooks() const {
    return int(std::ranges::count_if(StoryIds, [](const std::string& id) {
        return content::Catalogue().IsContains(id) &&
               content::Catalogue().GetRepository(id).IsStickerBookComplete();
    }));
}

bool StoryLineConfig::IsComplete() const {
    const auto withdrawn = std::ranges::count_if(
        StoryIds, [](const auto& id) { return content::IsWithdrawn(content::Catalogue(), id); });
    const int completed = CountCompletedStickerBooks();
    return completed > 0 && completed + withdrawn == int(StoryIds.size());
}

bool StoryLineConfig::CalculateIsStarted() const {
    return std::ranges::any_of(StoryIds, [](const std::string& id) {
        return content::Catalogue().GetRepository(id).IsStickerBookOpened();
    });
}

const StoryLineConfig* StoriesConfig::TryGetConfig(const std::string& id) const {
    const auto found = std::ranges::find(_configs, id, &StoryLineConfig::Id);
    return found == _configs.end() ? nullptr : &*found;
}

}  // namespace events
