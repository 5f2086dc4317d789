#pragma once

#include <cstddef>
#include <utility>

namespace engine {

namespace detail {

struct Life {
    int holders = 0;
    bool alive = true;
};

/// Never inlined: GCC 12 can't count the holders, and would warn that the next Ref uses what this one freed.
[[gnu::noinline]] inline void Free(Life* life) {
    delete life;
}

}  // namespace detail

/// The base of everything that a Ref can point to: nodes and components.
class Object {
  public:
    Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

  protected:
    virtual ~Object() { Expire(); }
    /// From now on every Ref to this object reads null, though its memory may still be in use.
    void Expire() {
        _expired = true;
        if (!_life) return;
        _life->alive = false;
        if (_life->holders == 0) delete _life;
        _life = nullptr;
    }

  private:
    template <class T>
    friend class Ref;
    detail::Life* TakeLife() const {
        if (_expired) return nullptr;
        if (!_life) _life = new detail::Life;
        return _life;
    }
    mutable detail::Life* _life = nullptr;
    bool _expired = false;
};

/// A reference that reads null once its object is destroyed. Keep one of these, not a pointer, for longer
/// than one call.
template <class T>
class Ref {
  public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : _object(object), _life(object ? object->Object::TakeLife() : nullptr) { Hold(); }
    Ref(T& object) : Ref(&object) {}
    Ref(const Ref& other) : _object(other._object), _life(other._life) { Hold(); }
    Ref(Ref&& other) noexcept
        : _object(std::exchange(other._object, nullptr)), _life(std::exchange(other._life, nullptr)) {}
    Ref& operator=(Ref other) noexcept {
        std::swap(_object, other._object);
        std::swap(_life, other._life);
        return *this;
    }
    ~Ref() {
        if (_life && --_life->holders == 0 && !_life->alive) detail::Free(_life);
    }

    T* Get() const { return _life && _life->alive ? _object : nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return Get() != nullptr; }
    bool operator==(const Ref& other) const { return Get() == other.Get(); }
    bool operator==(const T* other) const { return Get() == other; }
    bool operator==(std::nullptr_t) const { return Get() == nullptr; }

  private:
    void Hold() {
        if (_life) ++_life->holders;
    }
    T* _object = nullptr;
    detail::Life* _life = nullptr;
};

}  // namespace engine
