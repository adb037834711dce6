#include "engine/scene/scenes.h"
#include "engine/base/log.h"
#include <map>

static std::map<std::string, scenes::Factory, std::less<>>& _factories()
{
    static std::map<std::string, scenes::Factory, std::less<>> all;
    return all;
}

void scenes::add(std::string_view path, Factory factory)
{
    _factories()[std::string(path)] = std::move(factory);
}

bool scenes::exists(std::string_view path)
{
    return _factories().contains(path);
}

std::unique_ptr<Node> scenes::build(std::string_view path)
{
    const auto found = _factories().find(path);
    if (found == _factories().end())
        return nullptr;
    auto scene = found->second();
    if (scene)
        scene->set_mark("scene_path", std::string(path));
    return scene;
}

std::string scenes::path_of(const Node& node)
{
    const auto* path = node.mark<std::string>("scene_path");
    return path ? *path : "";
}

std::vector<std::string> scenes::all()
{
    std::vector<std::string> paths;
    for (const auto& [path, factory] : _factories())
        paths.push_back(path);
    return paths;
}
