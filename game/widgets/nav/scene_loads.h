#pragma once
#include "engine/scene/node.h"
#include <map>

/// A scene that can be built at once: keeps what was prepared for it.
class LoadedScene {
public:
    LoadedScene() = default;
    LoadedScene(std::string path, std::shared_ptr<void> prepared)
        : _path(std::move(path)),
          _prepared(std::move(prepared))
    {
    }

    explicit operator bool() const { return !_path.empty(); }
    /// A fresh instance; nothing when there is no such scene.
    std::unique_ptr<Node> instantiate() const;

private:
    std::string _path;
    std::shared_ptr<void> _prepared;
};

/// Loads scenes beside the main thread.
///
/// A scene that needs much (meshes, pictures, records) has a preparation that makes it; the scene finds it there when
/// it is built. Every other scene is ready at once. What is no scene but slow to make can be loaded the same way: as
/// long as somebody keeps it, its first use is quick.
class SceneLoads : public Node {
public:
    enum class Status { IN_PROGRESS, LOADED, FAILED, INVALID };
    /// Runs on another thread; gives what it made, or nothing when it failed.
    using Preparation = std::function<std::shared_ptr<void>()>;

    static void prepare_with(std::string path, Preparation preparation);
    /// There is a scene or a preparation of that name.
    static bool exists(std::string_view path);

    /// Begins to load, unless it has begun; tries again what has failed. False when there is nothing of that name.
    bool request(const std::string& path);
    /// INVALID: never requested, or taken already.
    Status status(const std::string& path) const;
    /// Takes a finished load out; empty unless it is LOADED.
    LoadedScene take(const std::string& path);

private:
    struct Load {
        Status status = Status::IN_PROGRESS;
        std::shared_ptr<void> prepared;
    };
    Task<> _load(std::string path, Preparation preparation);
    void _finish(const std::string& path, std::shared_ptr<void> prepared);

    std::map<std::string, Load> _loads;
};
