#pragma once

#include <algorithm>
#include <deque>
#include <functional>
#include <unordered_set>
#include <vector>

#include "engine/node.h"
#include "engine/tween.h"

namespace engine {

/// What a pool is made of: how many elements in advance, where they live, and how one is built.
template <class T>
struct PoolData {
    int size = 0;
    Ref<Node> container;
    std::function<T&(Node& parent)> build;
};

/// Short-lived scene objects, kept for the next use. An element comes out inactive. The caller activates it,
/// and deactivates it before returning it. Returned elements are handed out again first come, first served,
/// and as fresh as new ones: their tweens have ended and their node has the parent, place and alpha it was
/// built with.
template <class T>
class ObjectPool {
  public:
    ObjectPool() = default;
    explicit ObjectPool(PoolData<T> data) : _data(std::move(data)) {
        for (int i = 0; i < _data.size; ++i) Create();
    }

    T* GetElement() {
        while (!_pool.empty() && !_pool.front()) _pool.pop_front();
        T* element = nullptr;
        if (_pool.empty()) {
            // While the container is being destroyed, a new element is destroyed at once, too; the caller may
            // still use it in this frame.
            element = &Create();
            ++_data.size;
            _pool.pop_back();
        } else {
            element = _pool.front().Get();
            _pool.pop_front();
        }
        Refresh(element->GetNode());
        return element;
    }
    /// Returning an element that already waits here changes nothing.
    void ReturnElementToPool(T& element) {
        KillTweens(&element.GetNode());
        for (const auto& waiting : _pool)
            if (waiting == &element) return;
        _pool.push_back(&element);
    }
    /// Destroys the waiting elements; those in use are not touched.
    void DisposeImmediatePool() {
        for (const auto& element : _pool)
            if (element) element->GetNode().Destroy();
        _pool.clear();
    }
    int Count() const { return int(_pool.size()); }
    /// Elements made so far.
    int Size() const { return _data.size; }
    const std::deque<Ref<T>>& ListOfElements() const { return _pool; }

  private:
    T& Create() {
        T& element = _data.build(*_data.container);
        Node& node = element.GetNode();
        node.SetActive(false);
        _built = {node.Position(), node.Scale(), node.Rotation(), node.Alpha()};
        _pool.push_back(&element);
        return element;
    }
    void Refresh(Node& node) {
        node.SetParent(*_data.container);
        node.SetPosition(_built.position);
        node.SetScale(_built.scale);
        node.SetRotation(_built.rotation);
        node.SetAlpha(_built.alpha);
    }

    struct Built {
        Vec2 position{0}, scale{1};
        float rotation = 0, alpha = 1;
    };
    PoolData<T> _data;
    Built _built;
    std::deque<Ref<T>> _pool;
};

/// A set that remembers the order in which its items were added.
template <class T>
class CustomHashSet {
  public:
    explicit CustomHashSet(size_t capacity = 0) {
        _list.reserve(capacity);
        _hash.reserve(capacity);
    }
    bool TryAdd(const T& item) {
        if (!_hash.insert(item).second) return false;
        _list.push_back(item);
        return true;
    }
    void Remove(const T& item) {
        if (_hash.erase(item)) _list.erase(std::find(_list.begin(), _list.end(), item));
    }
    bool Contains(const T& item) const { return _hash.contains(item); }
    const std::vector<T>& ToList() const { return _list; }
    void Clear() {
        _list.clear();
        _hash.clear();
    }

  private:
    std::vector<T> _list;
    std::unordered_set<T> _hash;
};

}  // namespace engine
