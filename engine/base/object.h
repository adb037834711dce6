#pragma once
#include <cstdint>
#include <type_traits>
#include <utility>

/// An element of a circular linked list. Leaves the list when destroyed.
struct Link {
    Link* before = this;
    Link* after = this;

    Link() = default;
    Link(const Link&) = delete;
    Link& operator=(const Link&) = delete;
    ~Link() { unlink(); }

    bool is_linked() const { return after != this; }

    void unlink()
    {
        before->after = after;
        after->before = before;
        before = after = this;
    }

    /// Moves this element to the end of `ring`.
    void join(Link& ring)
    {
        unlink();
        before = ring.before;
        after = &ring;
        before->after = this;
        ring.before = this;
    }
};

/// Base class for everything that can be referenced weakly, receive signals and own tasks. Its destruction clears the
/// references and ends the connections and tasks.
class Object {
public:
    Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

    /// A number that no other object has during this run, not even a later one.
    std::uint64_t id() const;

protected:
    /// Ends every connection to this object, every task that it owns and every weak handle to it. For destructors that
    /// take the object apart step by step, so that nothing calls it when only half of it is left.
    void cut_ties();

private:
    template <class T> friend class Weak;
    friend class SlotBase;
    friend class TaskFrame;

    /// Shared by an object and its Weak handles. The last of them deletes it.
    struct Anchor {
        Object* target; ///< null once the object is destroyed
        int holders;
    };
    static void _let_go(Anchor* anchor);
    Anchor* _hold();

    Anchor* _anchor = nullptr;
    mutable std::uint64_t _id = 0;
    Link _slots;
    Link _tasks;
};

/// A handle that doesn't keep its object alive. It becomes null when the object is destroyed.
template <class T> class Weak {
public:
    Weak() = default;
    Weak(T* object) : _object(object), _anchor(object ? static_cast<Object*>(object)->_hold() : nullptr) { }
    Weak(T& object) : Weak(&object) { }
    Weak(const Weak& other) : Weak(other.get()) { }
    Weak(Weak&& other) noexcept
        : _object(std::exchange(other._object, nullptr)),
          _anchor(std::exchange(other._anchor, nullptr))
    {
    }
    Weak& operator=(Weak other) noexcept
    {
        std::swap(_object, other._object);
        std::swap(_anchor, other._anchor);
        return *this;
    }
    ~Weak()
    {
        if (_anchor)
            Object::_let_go(_anchor);
    }

    T* get() const { return _anchor && _anchor->target ? _object : nullptr; }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }
    friend bool operator==(const Weak& handle, const T* object) { return handle.get() == object; }

private:
    T* _object = nullptr;
    Object::Anchor* _anchor = nullptr;
};
