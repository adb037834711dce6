#pragma once
#include "engine/scene/node.h"

// For widgets that consist of several parts

/// Adds a child that can be found by its name.
template <std::derived_from<Node> T> T& add_part(Node& parent, std::string name, auto&&... arguments)
{
    T& part = parent.add<T>(std::forward<decltype(arguments)>(arguments)...);
    part.set_name(std::move(name));
    return part;
}

/// Sets the text of a part. Hides the part if the text is empty.
void set_optional_text(auto& part, std::string text)
{
    part.set_visible(!text.empty());
    part.set_text(std::move(text));
}
