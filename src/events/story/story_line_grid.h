#pragma once

#include "events/story/story_line_config.h"
#include "frame/saved.h"

namespace events {

/// The player's progress on the page of one run of a story: the section of the present book. Past the end the
/// story is complete.
class StoryLineGridWrapper {
  public:
    StoryLineGridWrapper(StoryGrid grid, const std::string& eventId);

    const StoryGrid& Grid() const { return _grid; }
    int CurrentIndexSection() const { return _indexSection; }
    /// Goes on to the next book.
    void IncrementIndexSection();
    void Complete() { _indexSection = Count(); }
    /// Goes to the book being played, which an earlier run may have left unfinished.
    void GoTo(const std::string& stickerBookId);

    /// New sections are shown once with an animation: those from `first` to the current one, or none.
    bool IsShowedOpenAnimation() const { return _isShowedOpenAnimation; }
    void SetShowedOpenAnimation() { _isShowedOpenAnimation = true; }
    std::pair<int, int> GetUnlocked() const;

  private:
    int Count() const { return int(_grid.Sections.size()); }
    bool IsText(int index) const;

    StoryGrid _grid;
    frame::SavedIntWrapper _indexSection;
    frame::SavedBoolWrapper _isShowedOpenAnimation;
};

}  // namespace events
