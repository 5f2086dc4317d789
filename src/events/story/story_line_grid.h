#pragma once

#include "events/story/story_line_config.h"
#include "frame/saved.h"

namespace events {

/// How far the player has come on the page of one run of a story: which section is the one being played. It
/// never rests on a text; past the end the story is complete.
class StoryLineGridWrapper {
  public:
    StoryLineGridWrapper(StoryGrid grid, const std::string& eventId);

    const StoryGrid& Grid() const { return _grid; }
    int CurrentIndexSection() const { return _indexSection; }
    /// On to the next book.
    void IncrementIndexSection();
    void Complete() { _indexSection = Count(); }
    /// To the book that is played, which an earlier run may have left unfinished.
    void GoTo(const std::string& stickerBookId);

    /// What was unlocked last is shown with an animation once: the sections from `first` on up to the current
    /// one, or none.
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
