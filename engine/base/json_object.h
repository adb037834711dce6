#pragma once
#include <algorithm>
#include <functional>
#include <map>
#include <utility>
#include <vector>

/// The type of a JSON object, which keeps its keys in the order in which they were added. A few keys, the usual case,
/// are searched one by one. With more than FEW there is an index, so that even a message of 100,000 keys is read
/// quickly.
template <class Key, class Value, class, class> class JsonObject : private std::vector<std::pair<Key, Value>> {
    using Items = std::vector<std::pair<Key, Value>>;

public:
    using key_type = Key;
    using mapped_type = Value;
    using key_compare = std::less<>;
    using Items::begin;
    using Items::cbegin;
    using Items::cend;
    using Items::empty;
    using Items::end;
    using Items::max_size;
    using Items::size;
    using typename Items::const_iterator;
    using typename Items::iterator;
    using typename Items::size_type;
    using typename Items::value_type;

    JsonObject() = default;
    template <class Iterator> JsonObject(Iterator first, Iterator last)
    {
        for (; first != last; ++first)
            emplace(first->first, first->second);
    }

    template <class Name> const_iterator find(const Name& key) const
    {
        if (_places.empty())
            return std::ranges::find(begin(), end(), key, &value_type::first);
        const auto found = _places.find(key);
        return found == _places.end() ? end() : begin() + found->second;
    }
    template <class Name> iterator find(const Name& key)
    {
        return begin() + (std::as_const(*this).find(key) - std::as_const(*this).begin());
    }
    template <class Name> size_type count(const Name& key) const { return find(key) != end(); }

    /// Returns the item with that key, and true if it is new.
    template <class Name> std::pair<iterator, bool> emplace(Name&& key, Value value)
    {
        if (const auto found = find(key); found != end())
            return {found, false};
        Items::emplace_back(std::forward<Name>(key), std::move(value));
        if (size() > FEW || !_places.empty())
            for (std::size_t i = _places.size(); i < size(); i++)
                _places.emplace(begin()[std::ptrdiff_t(i)].first, std::ptrdiff_t(i));
        return {end() - 1, true};
    }
    template <class Name> Value& operator[](Name&& key)
    {
        return emplace(std::forward<Name>(key), Value()).first->second;
    }
    std::pair<iterator, bool> insert(const value_type& item) { return emplace(item.first, item.second); }

    iterator erase(iterator first, iterator last)
    {
        const auto start = first - begin();
        const auto count = last - first;
        for (auto item = first; !_places.empty() && item != last; ++item)
            _places.erase(item->first);
        for (auto& [key, place] : _places)
            place -= place > start ? count : 0;
        return Items::erase(first, last);
    }
    iterator erase(iterator item) { return erase(item, item + 1); }
    void clear()
    {
        Items::clear();
        _places.clear();
    }

    bool operator==(const JsonObject& other) const { return std::ranges::equal(*this, other); }

private:
    static constexpr std::size_t FEW = 30;

    std::map<Key, std::ptrdiff_t, std::less<>> _places; ///< the index of all keys, once there are more than FEW
};
