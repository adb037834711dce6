#pragma once
#include "engine/base/flow.h"
#include "engine/scene/node.h"
#include <map>

/// Makes scenes ready to open, and takes the player into a match: the board behind the menus glides there, or else the
/// loading screen brings it.
class SceneLoader : public Node {
public:
    static constexpr std::string_view LOADING_SCENE = "scenes/ui/loading_screen";

    /// Does a scene's slow work on another thread, once; its result is kept. False when there is no such scene or its
    /// preparation failed, which is tried again the next time.
    Task<bool> prepare(std::string scene_path);
    /// Building it costs no slow work any more.
    bool is_prepared(const std::string& scene_path) const;
    void forget_prepared() { _prepared.clear(); }

    /// False when the player stays where he was.
    Task<bool> goto_scene(std::string scene_path);
    bool has_pending() const { return !_pending.empty(); }
    /// The scene that the loading screen shall load, told once.
    std::string consume() { return std::exchange(_pending, {}); }

private:
    void ready() override;
    Task<bool> _prepare(std::string scene_path);

    std::map<std::string, std::shared_ptr<void>> _prepared;
    std::map<std::string, OneFlight<bool>> _flights;
    std::string _pending;
};
