#pragma once
#include "engine/scene/node.h"

// For widgets that are put together from parts.

/// Adds a child that others find by name.
template <std::derived_from<Node> T> T& add_part(Node& parent, std::string name, auto&&... arguments)
{
    T& part = parent.add<T>(std::forward<decltype(arguments)>(arguments)...);
    part.set_name(std::move(name));
    return part;
}

/// Gives a part its text; without one it takes no room.
void set_optional_text(auto& part, std::string text)
{
    part.set_visible(!text.empty());
    part.set_text(std::move(text));
}
