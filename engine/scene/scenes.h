#pragma once
#include "engine/scene/node.h"
#include <functional>

/// Scenes are known by path, such as "scenes/ui/main_menu"; each has a factory that builds it anew.
namespace scenes {

using Factory = std::function<std::unique_ptr<Node>()>;

void add(std::string_view path, Factory factory);
template <std::derived_from<Node> T> void add(std::string_view path)
{
    add(path, [] { return std::make_unique<T>(); });
}
bool exists(std::string_view path);
/// A fresh instance that remembers its path; nothing when none is registered there.
std::unique_ptr<Node> build(std::string_view path);
/// The path that `node` was built from, or "".
std::string path_of(const Node& node);
std::vector<std::string> all();

}
