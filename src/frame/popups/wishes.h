#pragma once

#include <utility>
#include <vector>

namespace frame {

/// What several owners ask of one thing they share, such as the banner. The newest wish of those still open
/// holds; an owner takes back its own, whatever else is open by then.
class Wishes {
  public:
    /// An owner has one wish: another takes its place and is the newest.
    void Add(const void* owner, bool value) {
        TakeBack(owner);
        _open.emplace_back(owner, value);
    }
    /// Answers whether there was one.
    bool TakeBack(const void* owner) {
        return std::erase_if(_open, [owner](const auto& wish) { return wish.first == owner; }) > 0;
    }
    bool IsEmpty() const { return _open.empty(); }
    bool Newest(bool withoutAny) const { return _open.empty() ? withoutAny : _open.back().second; }

  private:
    std::vector<std::pair<const void*, bool>> _open;
};

}  // namespace frame
