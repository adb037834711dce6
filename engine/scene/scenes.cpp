/*
 * Keeps one table for the whole program, from a scene's path to its factory and description.
 * `build` runs the factory found there and marks the new node with the path. `path_of` reads that
 * mark from the node, so it doesn't need the table.
 */
#include "engine/scene/scenes.h"
#include "engine/base/log.h"
#include <map>

namespace {
struct Scene {
    scenes::Factory factory;
    scenes::About about;
};
}

static std::map<std::string, Scene, std::less<>>& _scenes()
{
    // Created on first use, so scenes can be registered even while other static objects are being
    // initialised.
    static std::map<std::string, Scene, std::less<>> all;
    return all;
}

void scenes::add(std::string_view path, Factory factory, About about)
{
    // `try_emplace` leaves an existing entry untouched, so the check reads the former scene's
    // `gives_way`, not the new one's. The new scene replaces the former even after the error.
    const auto [place, is_new] = _scenes().try_emplace(std::string(path));
    if (!is_new && !place->second.about.gives_way)
        log_error("Scènes : « {} » est le chemin de deux scènes", path);
    place->second = {std::move(factory), std::move(about)};
}

void scenes::forget_all()
{
    _scenes().clear();
}

bool scenes::exists(std::string_view path)
{
    return _scenes().contains(path);
}

std::unique_ptr<Node> scenes::build(std::string_view path)
{
    const auto found = _scenes().find(path);
    if (found == _scenes().end())
        return nullptr;
    auto scene = found->second.factory();
    if (scene && path_of(*scene).empty()) // a factory can return a scene that it has built by another path
        scene->set_mark("scene_path", std::string(path));
    return scene;
}

const scenes::About& scenes::about(std::string_view path)
{
    static const About UNKNOWN;
    const auto found = _scenes().find(path);
    return found == _scenes().end() ? UNKNOWN : found->second.about;
}

std::string scenes::path_of(const Node& node)
{
    const auto* path = node.mark<std::string>("scene_path");
    return path ? *path : "";
}

std::vector<std::string> scenes::all()
{
    std::vector<std::string> paths;
    for (const auto& [path, scene] : _scenes())
        paths.push_back(path);
    return paths;
}
