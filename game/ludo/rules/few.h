#pragma once
#include <algorithm>
#include <initializer_list>
#include <type_traits>

/// A list of at most N entries, stored in the object itself: it never allocates and is cheap to copy.
template <class T, int N> class Few {
    static_assert(std::is_trivially_copyable_v<T>);

public:
    static constexpr int CAPACITY = N;

    Few() { }
    Few(std::initializer_list<T> items)
    {
        for (const T& item : items)
            add(item);
    }

    /// Returns false and adds nothing if the list is full.
    bool add(const T& item)
    {
        if (_size == N)
            return false;
        _items[_size++] = item;
        return true;
    }
    /// Removes the first entry equal to `item` and keeps the order of the others. Returns false if there is none.
    bool remove(const T& item)
    {
        const T* found = std::find(begin(), end(), item);
        if (found == end())
            return false;
        remove_at(int(found - begin()));
        return true;
    }
    void remove_at(int index)
    {
        std::move(begin() + index + 1, end(), begin() + index);
        _size--;
    }
    void clear() { _size = 0; }

    int size() const { return _size; }
    bool empty() const { return _size == 0; }
    bool contains(const T& item) const
    {
        for (const T& other : *this)
            if (other == item)
                return true;
        return false;
    }

    T& operator[](int index) { return _items[index]; }
    const T& operator[](int index) const { return _items[index]; }
    T* begin() { return _items; }
    T* end() { return _items + _size; }
    const T* begin() const { return _items; }
    const T* end() const { return _items + _size; }

    bool operator==(const Few& other) const { return std::equal(begin(), end(), other.begin(), other.end()); }

private:
    int _size = 0;
    // In a union, so that creating a list doesn't initialise all N entries.
    union {
        T _items[N];
    };
};

/// A list of seats whose order matters.
using Seats = Few<int, 4>;
/// Ids of pawns or dice.
using Ids = Few<int, 16>;
using DieValues = Few<int, 16>;
