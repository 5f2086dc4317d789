#pragma once

#include <utility>
#include <vector>

namespace frame {

/// The wishes of several owners about a thing that they share, such as the banner. The newest wish counts. An
/// owner can take back its wish at any time, also when newer wishes are open.
class Wishes {
  public:
    /// Each owner has one wish: a new one replaces it and is the newest.
    void Add(const void* owner, bool value) {
        TakeBack(owner);
        _open.emplace_back(owner, value);
    }
    /// Returns whether the owner had a wish.
    bool TakeBack(const void* owner) {
        return std::erase_if(_open, [owner](const auto& wish) { return wish.first == owner; }) > 0;
    }
    bool IsEmpty() const { return _open.empty(); }
    bool Newest(bool withoutAny) const { return _open.empty() ? withoutAny : _open.back().second; }

  private:
    std::vector<std::pair<const void*, bool>> _open;
};

}  // namespace frame
