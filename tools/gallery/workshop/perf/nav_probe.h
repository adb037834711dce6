#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"
#include "tools/gallery/workshop/perf/frame_log.h"

/// Goes from screen to screen as a player would, and measures each transition. Every record is one line of JSON after
/// "NAVPERF ". Figures can only be compared on the same machine.
class NavProbe : public Node {
public:
    struct Target {
        const char* label;
        const char* scene;
        enum Way { HOME, PUSH, TAB } way; ///< how a player gets there
    };

private:
    void ready() override;
    Task<> _run();
    Task<> _measure_start();
    Task<> _measure_transitions();
    Task<> _measure_building();
    Task<> _measure_match();
    Task<> _measure_one();
    Task<> _measure_cache();
    void _finish();

    /// Measures the time from `action` until `scene` is shown and runs smoothly.
    Task<Json> _navigate(std::function<void()> action, std::string scene);
    Task<> _wait(double seconds);
    Task<> _go_home();
    void _go(const Target& target);
    void _go_back(const Target& target);
    static std::vector<Target> _targets(bool with_home);

    Json _snap() const;
    /// Lists everything that the game keeps in memory by name: prepared screens, sounds, meshes and icons.
    void _list_cached(std::string_view tag) const;
    void _emit(Json record);
    void _print_summary() const;

    /// How long each node of a scene takes to enter the tree.
    struct Costs {
        std::int64_t last = 0;
        double enter_ms = 0;
        int events = 0;
        std::map<std::string, double> by_node;
        void listen(Node& scene);
        void note(const std::string& key);
        Json top(std::size_t most) const;
    };

    std::int64_t _booted_at = 0;
    std::unique_ptr<FrameLog> _log;
    std::vector<std::pair<std::int64_t, std::string>> _changes; ///< the time of each scene change, and the new scene
    std::int64_t _game_started_at = -1, _revealed_at = -1;
    std::vector<Json> _records;
    bool _has_failed = false;
};
