/*
 * Keeps one entry per requested path, which request() creates and take() removes. Preparations sit
 * in a table shared by all instances. A path that has one is handed to the worker and finished
 * when the result comes back; a path without one is finished within the request itself.
 */
#include "game/widgets/nav/scene_loads.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"

static std::map<std::string, SceneLoads::Preparation, std::less<>>& _preparations()
{
    static std::map<std::string, SceneLoads::Preparation, std::less<>> all;
    return all;
}

std::unique_ptr<Node> LoadedScene::instantiate() const
{
    return scenes::build(_path);
}

void SceneLoads::prepare_with(std::string path, Preparation preparation)
{
    _preparations()[std::move(path)] = std::move(preparation);
}

bool SceneLoads::exists(std::string_view path)
{
    return scenes::exists(path) || _preparations().contains(path);
}

bool SceneLoads::request(const std::string& path)
{
    const Status now = status(path);
    if (now == Status::IN_PROGRESS || now == Status::LOADED)
        return true;
    if (!exists(path))
        return false;
    // Sets the entry to IN_PROGRESS before any work begins, so that a second request returns
    // early, and replaces a FAILED entry on a retry.
    _loads[path] = {};
    const auto preparation = _preparations().find(path);
    // A path without a preparation gets a dummy pointer, as _finish takes null for a failure.
    if (preparation == _preparations().end())
        _finish(path, std::make_shared<bool>());
    else
        _load(path, preparation->second);
    return true;
}

// Takes its arguments by value, since the coroutine can outlive the references that request() was
// given.
Task<> SceneLoads::_load(std::string path, Preparation preparation)
{
    _finish(path, co_await service<Worker>().run(std::move(preparation)));
}

void SceneLoads::_finish(const std::string& path, std::shared_ptr<void> prepared)
{
    // Braces evaluate from left to right, so `prepared` is tested before it is moved away.
    _loads[path] = {prepared ? Status::LOADED : Status::FAILED, std::move(prepared)};
}

SceneLoads::Status SceneLoads::status(const std::string& path) const
{
    const auto load = _loads.find(path);
    return load == _loads.end() ? Status::INVALID : load->second.status;
}

LoadedScene SceneLoads::take(const std::string& path)
{
    const Status now = status(path);
    if (now == Status::IN_PROGRESS || now == Status::INVALID)
        return {};
    // A FAILED entry is removed too, after which status() says INVALID.
    const auto load = _loads.extract(path);
    return now == Status::LOADED ? LoadedScene(path, load.mapped().prepared) : LoadedScene();
}
