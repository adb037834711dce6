#pragma once
#include "engine/ui/draw/style_box.h"
#include "engine/ui/text/text_layout.h"
#include <map>
#include <variant>

/// A named value of a theme.
using ThemeItem = std::variant<Color, float, Font, StyleBox>;

/// Colours, numbers, fonts and boxes by name. Items of different kinds may have the same name.
class ThemeItems {
public:
    void set(std::string_view name, ThemeItem item);
    template <class T> const T* find(std::string_view name) const
    {
        for (const auto& [known, item] : _items)
            if (known == name)
                if (const T* value = std::get_if<T>(&item))
                    return value;
        return nullptr;
    }
    /// Returns false if there was no such item.
    template <class T> bool clear(std::string_view name)
    {
        return std::erase_if(
            _items, [&](const auto& entry) { return entry.first == name && std::holds_alternative<T>(entry.second); });
    }
    bool is_empty() const { return _items.empty(); }
    bool has(std::string_view name) const
    {
        return std::ranges::any_of(_items, [&](const auto& entry) { return entry.first == name; });
    }

private:
    std::vector<std::pair<std::string, ThemeItem>> _items;
};

/// How widgets look, by type and name: the colour "text" of a "Button", its box "hover", its number "text_size". A type
/// may be a variation of another type, from which it takes the items that it lacks.
///
///     theme.type("Button").box("normal", StyleBox::flat(GREEN, 12)).color("text", WHITE).number("text_size", 20);
///     theme.type("CtaPrimary", "Button").box("normal", StyleBox::flat(GOLD, 12));
///     theme.type("Tokens").color("accent_primary", GOLD);
class Theme {
public:
    class Type {
    public:
        Type& color(std::string_view name, Color color) { return _set(name, color); }
        Type& number(std::string_view name, float number) { return _set(name, number); }
        Type& font(std::string_view name, Font font) { return _set(name, std::move(font)); }
        Type& box(std::string_view name, StyleBox box) { return _set(name, std::move(box)); }

    private:
        friend class Theme;
        template <class T> Type& _set(std::string_view name, T value)
        {
            _items.set(name, std::move(value));
            return *this;
        }

        std::string _base;
        ThemeItems _items;
    };

    /// Returns a type to add items to and creates it if necessary. `base`, if given, makes it a variation of that type.
    Type& type(std::string_view name, std::string_view base = "");
    bool has_type(std::string_view name) const { return _types.contains(name); }
    /// True if any type has an item of that name.
    bool has_item(std::string_view name) const;
    /// Returns the item of that type or of the types that it varies. Null if there is none of kind T.
    template <class T> const T* find(std::string_view type, std::string_view name) const
    {
        for (int depth = 0; depth < 8 && !type.empty(); depth++) {
            const auto found = _types.find(type);
            if (found == _types.end())
                return nullptr;
            if (const T* value = found->second._items.find<T>(name))
                return value;
            type = found->second._base;
        }
        return nullptr;
    }

    /// A plain look for all widgets, used for items that other themes lack.
    static const Theme& standard();

private:
    std::map<std::string, Type, std::less<>> _types;
};
