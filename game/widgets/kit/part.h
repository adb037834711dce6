#pragma once
#include "engine/scene/node.h"

/// Adds a child that others find by name.
template <std::derived_from<Node> T> T& add_part(Node& parent, std::string name, auto&&... arguments)
{
    T& part = parent.add<T>(std::forward<decltype(arguments)>(arguments)...);
    part.set_name(std::move(name));
    return part;
}
