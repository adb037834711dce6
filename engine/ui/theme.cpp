#include "engine/ui/theme.h"

void ThemeItems::set(std::string_view name, ThemeItem item)
{
    for (auto& [key, old] : _items)
        if (key == name && old.index() == item.index()) {
            old = std::move(item);
            return;
        }
    _items.emplace_back(name, std::move(item));
}

bool Theme::has_item(std::string_view name) const
{
    return std::ranges::any_of(_types, [&](const auto& type) { return type.second._items.has(name); });
}

Theme::Type& Theme::type(std::string_view name, std::string_view base)
{
    auto found = _types.find(name);
    if (found == _types.end())
        found = _types.emplace(name, Type()).first;
    if (!base.empty())
        found->second._base = base;
    return found->second;
}
