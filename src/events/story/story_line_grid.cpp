/*
 * Keeps the saved place of a run among the sections of the story's page, with the section count
 * standing for a finished story. Text is stepped over on the way from book to book, and
 * GetUnlocked walks back over it to find what is new.
 */
#include "events/story/story_line_grid.h"

#include <algorithm>

#include "frame/data_extensions.h"

namespace events {

StoryLineGridWrapper::StoryLineGridWrapper(StoryGrid grid, const std::string& eventId)
    : _grid(std::move(grid)),
      _indexSection("story_current_index_section_" + eventId),
      _isShowedOpenAnimation("is_showed_open_animation_" + eventId) {
    if (IsText(_indexSection)) IncrementIndexSection();
}

bool StoryLineGridWrapper::IsText(int index) const {
    const StoryGridSection* section = frame::GetOrNull(_grid.Sections, index);
    return section && section->Type == StoryGridSectionType::text;
}

// With text, book, text, book it goes from 1 to 3, then to 4, the end, and stays there.
void StoryLineGridWrapper::IncrementIndexSection() {
    if (_indexSection >= Count()) return;
    int next = _indexSection + 1;
    while (IsText(next)) ++next;
    _indexSection = next;
    _isShowedOpenAnimation = false;
}

void StoryLineGridWrapper::GoTo(const std::string& stickerBookId) {
    const auto& sections = _grid.Sections;
    const auto found = std::ranges::find_if(sections, [&](const StoryGridSection& section) {
        return section.Type == StoryGridSectionType::stickerbook && section.AdditionalData == stickerBookId;
    });
    const int index = int(found - sections.begin());
    // Staying on the same section must not reset the flag, or its animation would play again.
    if (found == sections.end() || index == _indexSection) return;
    _indexSection = index;
    _isShowedOpenAnimation = false;
}

// In the same example, section 3 gives {2, 3}: the text and the book after it.
std::pair<int, int> StoryLineGridWrapper::GetUnlocked() const {
    const int current = _indexSection;
    int first = current;
    while (IsText(first - 1)) --first;
    // A finished story without a last text has nothing left to unlock.
    const int last = current < Count() ? current : current - 1;
    return {first, last};
}

}  // namespace events
