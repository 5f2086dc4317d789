#pragma once

namespace frame {

/// While one exists, a name that an enumeration doesn't have reads as UnknownName instead of making the text
/// unreadable. It is for texts from servers, which may be written for a newer version of the game: what can't
/// be known costs its item, as an unknown number does, and the rest of the record counts.
class NewNamesAllowed {
  public:
    NewNamesAllowed();
    ~NewNamesAllowed();
    NewNamesAllowed(const NewNamesAllowed&) = delete;

  private:
    bool _before;
};
inline constexpr int UnknownName = -1;

}  // namespace frame
