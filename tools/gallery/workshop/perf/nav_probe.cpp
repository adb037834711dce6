/*
 * Measures in real time how long screens take to build, appear and settle, and prints each result
 * as a line of JSON. `ready` connects handlers that note moments, then starts `_run`, which
 * measures the start, runs the part that `mode=` picks and ends the program through `_finish`.
 * `_navigate` and `_measure_match` first clear the old moments and frames, then act, wait frame by
 * frame and compare what was noted with their own start. `_emit` also keeps the records for the
 * summary and for the file named by `out=`.
 */
#include "tools/gallery/workshop/perf/nav_probe.h"
#include "engine/base/text.h"
#include "engine/files/assets.h"
#include "engine/gpu/device.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/interface/display/transition_manager.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/scene_loader.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/sound/audio_manager.h"
#include "game/table/tutorial/guided_tutorial_flow.h"
#include "tools/gallery/workshop/errands/errand.h"
#include <cxxabi.h>
#include <fstream>
#include <unistd.h>

static constexpr double STABLE_FRAME_MS = 25, PAUSE_SECONDS = 0.8;
static constexpr int STABLE_RUN = 6; // a screen has settled after so many fast frames in a row
// Limits in real time. A screen that doesn't settle or a match that doesn't start is reported as
// it stands when they run out.
static constexpr std::int64_t SETTLE_TIMEOUT_USEC = 8'000'000, MATCH_TIMEOUT_USEC = 60'000'000;
static constexpr char VS_COMPUTER[] = "scenes/ui/mode_select/mode_select_vs_computer";

// `way` decides how a target is opened and left again, see `_go` and `_go_back`. The labels are
// what "only=" is compared with.
static constexpr NavProbe::Target TARGETS[] = {
    {"Accueil", "scenes/ui/main_menu", NavProbe::Target::HOME},
    {"Profil", "scenes/ui/social/profile_screen", NavProbe::Target::PUSH},
    {"Boutique", "scenes/ui/shop/shop_screen", NavProbe::Target::PUSH},
    {"Roue", "scenes/ui/fortune_wheel/fortune_wheel_screen", NavProbe::Target::PUSH},
    {"Tutoriel", "scenes/ui/rules/rulebook_screen", NavProbe::Target::PUSH},
    {"Missions", "scenes/ui/missions/missions_screen", NavProbe::Target::PUSH},
    {"BattlePass", "scenes/ui/battle_pass/battle_pass_screen", NavProbe::Target::PUSH},
    {"Classement", "scenes/ui/leaderboard/leaderboard_screen", NavProbe::Target::PUSH},
    {"Parametres", "scenes/ui/settings/settings_menu", NavProbe::Target::PUSH},
    {"Notifications", "scenes/ui/notifications/notification_center_screen", NavProbe::Target::PUSH},
    {"Evenements", "scenes/ui/events/events_screen", NavProbe::Target::PUSH},
    {"ModeLocal", "scenes/ui/mode_select/mode_select_local", NavProbe::Target::PUSH},
    {"ModeIA", VS_COMPUTER, NavProbe::Target::PUSH},
    {"ModeEnLigne", "scenes/ui/mode_select/mode_select_online", NavProbe::Target::PUSH},
    {"Inventaire", "scenes/ui/inventory/inventory_screen", NavProbe::Target::TAB},
    {"Social", "scenes/ui/social/social_hub_screen", NavProbe::Target::TAB},
    {"Stickers", "scenes/ui/stickers/sticker_screen", NavProbe::Target::PUSH},
    {"Personnalisation", "scenes/ui/customization/customization_screen", NavProbe::Target::PUSH},
};

// `parts` is the number of steps per unit: with 10, 16.666 becomes 167 / 10 = 16.7.
static double _rounded(double value, int parts)
{
    return std::round(value * parts) / parts;
}

/// Returns the milliseconds since `start`, or -1 if `moment` never came.
static double _since(std::int64_t start, std::int64_t moment)
{
    // Callers use 0 or -1 for "never", which lie before any start taken during the run. A start of
    // 2000 and a moment of 5500 give 3.5.
    return moment < start ? -1.0 : double(moment - start) / 1000;
}

static int _repetitions(int usual)
{
    return int(errand::number("reps=", usual));
}

// ---------------------------------------------------------------------------------------------------------------------
// The run

void NavProbe::ready()
{
    _booted_at = wall_time();
    _log = std::make_unique<FrameLog>(tree());
    // The handlers note the time themselves, because the coroutines look only once per frame and
    // would be late by up to a frame.
    tree().scene_changed.connect(
        this, [this] { _changes.emplace_back(wall_time(), scenes::path_of(*tree().current_scene())); });
    service<GameEvents>().game_started.connect(this, [this] { _game_started_at = wall_time(); });
    service<TransitionManager>().transition_finished.connect(this, [this] { _revealed_at = wall_time(); });
    if (errand::has("noprefetch"))
        service<NavStack>().hold_prefetch(true);
    service<GuidedTutorialFlow>().debug_complete_for_tests();
    // Not awaited, so `ready` returns while the run is spread over later frames.
    _run();
}

Task<> NavProbe::_run()
{
    co_await next_frame();
    co_await _measure_start();
    // The start is measured in every mode. A mode that matches none of the names below adds
    // nothing to it.
    const std::string mode = errand::text("mode=", "real");
    if (mode == "real")
        co_await _measure_transitions();
    if (mode == "lab")
        co_await _measure_building();
    if (mode == "match")
        co_await _measure_match();
    if (mode == "micro")
        co_await _measure_one();
    if (mode == "cachemem")
        co_await _measure_cache();
    _finish();
}

void NavProbe::_finish()
{
    if (const std::string file = errand::text("out="); !file.empty()) {
        std::ofstream out(file);
        // Goes through text to get from the engine's `Json` to a type that can be indented.
        out << nlohmann::json::parse(to_text(Json(_records))).dump(2) << '\n';
        // Flushing forces the write now, so that a file that can't be opened or written still
        // turns the exit code into 1.
        _has_failed |= !out.flush();
    }
    fmt::print("NAVPERF_DONE\n");
    errand::end(_has_failed);
}

/// Waits in real time, while the game continues.
Task<> NavProbe::_wait(double length)
{
    // Seconds become microseconds: 0.8 gives 800,000. The wait ends with the first frame after
    // that, so it may last slightly longer.
    const std::int64_t end = wall_time() + std::int64_t(length * 1e6);
    while (wall_time() < end)
        co_await next_frame();
}

// Keeps the order of `TARGETS`, whatever the order in "only=". Unknown labels there match nothing,
// and an empty list means no restriction.
std::vector<NavProbe::Target> NavProbe::_targets(bool with_home)
{
    const auto wanted = errand::list("only=");
    std::vector<Target> targets;
    for (const Target& target : TARGETS)
        if ((with_home || target.way != Target::HOME)
            && (wanted.empty() || std::ranges::find(wanted, target.label) != wanted.end()))
            targets.push_back(target);
    return targets;
}

// ---------------------------------------------------------------------------------------------------------------------
// Records

static double _megabytes()
{
    double all = 0, resident = 0;
    // The first two numbers are the total and the resident size in pages. With pages of 4096
    // bytes, 25,600 resident pages are 100 MB. If the file can't be read, the result is 0.
    std::ifstream("/proc/self/statm") >> all >> resident;
    return resident * double(sysconf(_SC_PAGESIZE)) / (1024 * 1024);
}

/// Values that can't be counted here are -1.
Json NavProbe::_snap() const
{
    constexpr int UNKNOWN = -1;
    // The added 1 is the root itself, which `all` doesn't include.
    return {{"nodes", tree().root().all<Node>().size() + 1}, {"orphans", UNKNOWN}, {"objects", UNKNOWN},
        {"resources", UNKNOWN}, {"mem_mb", _rounded(_megabytes(), 10)}, {"tex_mb", UNKNOWN}, {"vmem_mb", UNKNOWN}};
}

void NavProbe::_list_cached(std::string_view tag) const
{
    // The map sorts by name, so the lists printed under two tags can be compared line by line.
    std::map<std::string, bool> resources; // by name: whether they are in memory
    // Scenes without a `prepare` step have nothing to hold and are left out of the total too.
    for (const std::string& scene : scenes::all())
        if (scenes::about(scene).prepare)
            resources[scene] = service<SceneLoader>().is_prepared(scene);
    for (const std::string& name : assets::list("sounds"))
        resources["sounds/" + name] = service<AudioManager>().holds("sounds/" + name);
    for (const auto& [key, is_held] : known_meshes())
        resources["mesh " + key] = is_held;
    // Known icons count as held without a check.
    for (const std::string& name : IconCatalog::known())
        resources["icon " + name] = true;
    for (const auto& [name, is_cached] : resources)
        if (is_cached)
            fmt::print("CACHED {} {}\n", tag, name);
    const auto count = std::ranges::count_if(resources, [](const auto& resource) { return resource.second; });
    fmt::print("CACHED_COUNT {} {} / {}\n", tag, count, resources.size());
}

// Prints each record at once and flushes it, so that finished measurements are already out if a
// later one hangs or crashes. The record is moved into `_records` last, because printing still
// needs it.
void NavProbe::_emit(Json record)
{
    fmt::print("NAVPERF {}\n", nlohmann::json::parse(to_text(record)).dump()); // parsing sorts the keys
    std::fflush(stdout);
    _records.push_back(std::move(record));
}

// Takes a copy in order to sort it. `values` must not be empty. With an even count the upper of
// the two middle values is returned: 10 and 20 give 20.
static double _median(std::vector<double> values)
{
    std::ranges::sort(values);
    return values[values.size() / 2];
}

void NavProbe::_print_summary() const
{
    // A vector instead of a map keeps the labels in the order in which they were measured. The
    // pointers stay valid because nothing is added to `_records` here.
    std::vector<std::pair<std::string, std::vector<const Json*>>> transitions;
    for (const Json& record : _records) {
        const std::string label = text_in(record, "label");
        // Records with a "kind", such as the one for the start, lack the columns of this table.
        if (label.empty() || record.contains("kind"))
            continue;
        auto transition = std::ranges::find(transitions, label, [](const auto& group) { return group.first; });
        if (transition == transitions.end())
            transition = transitions.insert(transition, {label, {}});
        transition->second.push_back(&record);
    }
    fmt::print("\n{:<28} {:>14} {:>14} {:>12}\n", "navigation", "1re image (1re)", "1re image (suiv.)", "gel max");
    for (const auto& [label, records] : transitions) {
        const auto median = [&](const char* key) {
            std::vector<double> values;
            // The first repetition is left out if there are others, since it has a column of its
            // own. With three repetitions the median is therefore the larger value of the last
            // two.
            for (std::size_t i = records.size() > 1 ? 1 : 0; i < records.size(); i++)
                values.push_back(real_in(*records[i], key));
            return _median(values);
        };
        fmt::print("{:<28} {:>11.0f} ms {:>11.0f} ms {:>9.0f} ms\n", label, real_in(*records[0], "first_draw_ms"),
            median("first_draw_ms"), median("max_frame_ms"));
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// The start, and transitions between screens

Task<> NavProbe::_go_home()
{
    // Waits for one more entry in `_changes`, which the handler from `ready` adds. Nothing may
    // clear that list in the meantime, and there is no time limit.
    const std::size_t before = _changes.size();
    tree().change_scene(NavStack::MAIN_MENU_SCENE);
    while (_changes.size() == before)
        co_await next_frame();
}

Task<> NavProbe::_measure_start()
{
    constexpr double IDLE_SECONDS = 8;
    _log->record(true);
    const std::int64_t start = wall_time();
    co_await _go_home();
    const std::int64_t ready = _changes.back().first;
    // The scene is ready before it is visible, so this waits for the first frame drawn after the
    // change.
    while (_log->last_drawn() < ready)
        co_await next_frame();
    const std::int64_t drawn = _log->last_drawn();
    // `wall_time` counts from the beginning of the program, so `_booted_at` and `drawn` are
    // durations already. The other two values count from the request for the menu.
    _emit({{"kind", "boot"}, {"engine_services_ms", double(_booted_at) / 1000}, {"menu_ready_ms", _since(start, ready)},
        {"first_menu_frame_ms", _since(start, drawn)}, {"process_to_first_menu_frame_ms", double(drawn) / 1000}});

    // Drops the frames of the start, so that the idle values cover only the seconds that follow.
    _log->clear();
    co_await _wait(IDLE_SECONDS);
    _log->record(false);
    // Using the first frame's own time as the start makes its interval 0, so the gap before it
    // can't count as a hitch.
    const std::int64_t first = _log->frames().empty() ? 0 : _log->frames().front().at;
    _emit(
        {{"kind", "idle_menu"}, {"idle_frames", _log->frames().size()}, {"idle_max_frame_ms", _log->longest_ms(first)},
            {"idle_hitches", _log->hitches(first)}, {"snap", _snap()}, {"pipelines", gpu::counters().shaders}});
}

// Performs one navigation and returns its timings; the callers add the label. It waits in three
// stages that share one deadline: until the scene has changed, until a frame of it has been drawn,
// and until the transition is over and the frames are even. A stage that runs out of time leaves
// its moment at 0 or at an older value, and `_since` turns whatever lies before the start into -1.
Task<Json> NavProbe::_navigate(std::function<void()> action, std::string scene)
{
    co_await _wait(PAUSE_SECONDS);
    const auto shaders = gpu::counters().shaders;
    // Weak, because the old scene may be destroyed before `has_come` compares it with the new one.
    const Weak<Node> before = tree().current_scene();
    _changes.clear();
    _log->clear();
    _log->record(true);
    const std::int64_t start = wall_time(), deadline = start + SETTLE_TIMEOUT_USEC;
    action();
    // The time up to here is what the call itself blocked, reported as "sync_ms". Work that is put
    // off to later frames isn't in it.
    const std::int64_t returned = wall_time();
    const auto has_come = [&] {
        Node* now = tree().current_scene();
        // The path alone isn't enough: when the target has the same path as the old scene, only a
        // different node shows that the change took place.
        return now && now != before.get() && scenes::path_of(*now) == scene && !_changes.empty();
    };
    while (!has_come() && wall_time() < deadline)
        co_await next_frame();
    // Without a change this is 0, and the next loop ends at once.
    const std::int64_t ready = _changes.empty() ? 0 : _changes.back().first;
    while (_log->last_drawn() < ready && wall_time() < deadline)
        co_await next_frame();
    const std::int64_t first = _log->last_drawn();

    std::int64_t uncovered = 0, last_rough = 0;
    int smooth = 0;
    // `frame` lives outside the waiting, so each recorded frame is judged once, even if several
    // arrive between two looks.
    for (std::size_t frame = 0; wall_time() < deadline;) {
        co_await next_frame();
        const bool is_busy = service<TransitionManager>().is_busy() || service<NavStack>().is_loading();
        if (!is_busy && uncovered == 0)
            uncovered = wall_time();
        for (; frame < _log->frames().size(); frame++)
            if (frame == 0 || _log->interval_ms(frame, start) < STABLE_FRAME_MS)
                smooth++;
            else {
                smooth = 0;
                last_rough = _log->frames()[frame].at;
            }
        // Fast frames also count while the transition runs, so the wait can end as soon as it is
        // over.
        if (!is_busy && smooth >= STABLE_RUN)
            break;
    }
    _log->record(false);
    double render = 0;
    // Begins at 1, so the first frame doesn't count. With a single frame the value is 0.
    for (std::size_t i = 1; i < _log->frames().size(); i++)
        render = std::max(render, _log->frames()[i].render_ms);
    // "settled_ms" ends at the latest of the three moments and not at the end of the loop, so the
    // run of fast frames that proved the calm isn't part of it. An `uncovered` or `last_rough`
    // that is still 0 loses to `first`.
    co_return Json{{"sync_ms", _since(start, returned)}, {"ready_ms", _since(start, ready)},
        {"first_draw_ms", _since(start, first)}, {"photo_end_ms", _since(start, uncovered)},
        {"settled_ms", _since(start, std::max({first, uncovered, last_rough}))},
        {"max_frame_ms", _rounded(_log->longest_ms(start), 10)}, {"hitches", _log->hitches(start)},
        {"frames", _log->frames().size()}, {"max_render_cpu_ms", _rounded(render, 100)},
        {"pipelines", gpu::counters().shaders - shaders}, {"snap", _snap()}};
}

void NavProbe::_go(const Target& target)
{
    if (target.way == Target::PUSH)
        service<NavStack>().push(target.scene);
    else
        service<NavStack>().reset(target.scene);
}

// Must mirror `_go`: what was pushed is taken off again, and what replaced the stack is replaced
// by the home screen. Each repetition relies on starting from there.
void NavProbe::_go_back(const Target& target)
{
    if (target.way == Target::PUSH)
        service<NavStack>().back();
    else
        service<NavStack>().reset(std::string(NavStack::MAIN_MENU_SCENE));
}

Task<> NavProbe::_measure_transitions()
{
    // Without options this makes 17 targets * 3 repetitions * 2 directions = 102 records.
    for (const Target target : _targets(false))
        for (int repetition = 0; repetition < _repetitions(3); repetition++) {
            Json forward = co_await _navigate([this, target] { _go(target); }, target.scene);
            forward["label"] = fmt::format("Accueil->{}", target.label);
            forward["rep"] = repetition;
            _emit(std::move(forward));
            Json back =
                co_await _navigate([this, target] { _go_back(target); }, std::string(NavStack::MAIN_MENU_SCENE));
            back["label"] = fmt::format("{}->Accueil", target.label);
            back["rep"] = repetition;
            _emit(std::move(back));
        }
    _print_summary();
}

// ---------------------------------------------------------------------------------------------------------------------
// The cost of a single scene

void NavProbe::Costs::note(const std::string& key)
{
    const std::int64_t now = wall_time();
    by_node[key] += double(now - last) / 1000;
    last = now;
}

// Must be called before the scene enters the tree, or the signals are missed. The handlers hold a
// bare pointer to this object, so it has to outlive the entering of the nodes.
void NavProbe::Costs::listen(Node& scene)
{
    const auto hear = [this](Node& node) {
        int status = 0;
        char* type = abi::__cxa_demangle(typeid(node).name(), nullptr, nullptr, &status);
        const std::string key = fmt::format("E {}[{}]", node.name(), type ? type : "?");
        // The demangled name was allocated with `malloc`. It is null if demangling failed, which
        // `free` accepts.
        std::free(type);
        node.entered.connect(&node, [this, key] {
            // `note` moves `last` on, so the difference afterwards is the cost of this one node.
            const std::int64_t before = last;
            note(key);
            enter_ms += double(last - before) / 1000;
            events++;
        });
    };
    // `all` doesn't include the scene itself.
    hear(scene);
    for (Node* node : scene.all<Node>())
        hear(*node);
}

Json NavProbe::Costs::top(std::size_t most) const
{
    std::vector<std::pair<double, std::string>> costs;
    for (const auto& [key, cost] : by_node)
        costs.emplace_back(cost, key);
    // The cost comes first in each pair, so the greatest cost leads and equal ones are ordered by
    // name.
    std::ranges::sort(costs, std::greater());
    Json lines = Json::array();
    for (std::size_t i = 0; i < std::min(most, costs.size()); i++)
        lines.push_back(fmt::format("{:.2f} ms  {}", costs[i].first, costs[i].second));
    return lines;
}

/// Nodes only report when they enter the tree. The time from there until the scene is complete is spent in their
/// `ready` functions, and reported as one value.
Task<> NavProbe::_measure_building()
{
    constexpr std::size_t FRAMES_AFTER = 12;
    for (const Target target : _targets(true))
        for (int repetition = 0; repetition < _repetitions(2); repetition++) {
            co_await _wait(PAUSE_SECONDS);
            const auto shaders = gpu::counters().shaders;
            const auto& about = scenes::about(target.scene);
            const std::int64_t start = wall_time();
            // Kept in a variable until the end of the repetition, so that what was prepared isn't
            // released before the scene is built from it.
            const auto prepared = about.prepare ? about.prepare() : nullptr;
            const std::int64_t loaded = wall_time();
            auto scene = scenes::build(target.scene);
            const std::int64_t built = wall_time();
            // A scene that can't be built is skipped without a record.
            if (!scene)
                continue;
            const auto costs = std::make_shared<Costs>();
            costs->listen(*scene);
            _log->clear();
            _log->record(true);
            // Set after `listen`, so that the first node isn't charged for connecting the
            // handlers.
            const std::int64_t swapped = costs->last = wall_time();
            tree().change_scene(std::move(scene));
            // `last` now holds the moment when the last node reported. The note below therefore
            // books only the remainder, the `ready` functions, under "R".
            const std::int64_t entered = costs->last;
            costs->note("R " + std::string(target.scene));
            const std::int64_t changed = costs->last;
            while (_log->frames().size() < FRAMES_AFTER)
                co_await next_frame();
            _log->record(false);
            Json frames = Json::array();
            // The first interval begins at `changed`, so it shows how long the finished scene took
            // to reach the screen.
            for (std::size_t i = 0; i < _log->frames().size(); i++)
                frames.push_back({_rounded(_log->interval_ms(i, changed), 10),
                    _rounded(_log->frames()[i].process_ms, 100), _rounded(_log->frames()[i].render_ms, 100)});
            // "was_cached" only says that the scene was measured before in this run.
            _emit({{"kind", "lab"}, {"label", target.label}, {"rep", repetition}, {"path", target.scene},
                {"was_cached", repetition > 0}, {"load_ms", _since(start, loaded)},
                {"instantiate_ms", _since(loaded, built)}, {"tree_add_ms", _since(swapped, changed)},
                {"enter_ms", _rounded(costs->enter_ms, 100)}, {"ready_ms", _rounded(_since(entered, changed), 100)},
                {"events", costs->events}, {"post_frames_dt_proc_render", frames},
                {"pipelines", gpu::counters().shaders - shaders},
                {"top", costs->top(std::size_t(errand::number("top=", 12)))}, {"snap", _snap()}});
            co_await _go_home();
            co_await _wait(PAUSE_SECONDS);
        }
}

// Builds the scene named by "scene=" `n` times and adds each copy to a row in the current scene,
// or in the screen that "host=" names. The copies stay, so later ones join a fuller row. The times
// are sums and not averages: 12 copies of 2 ms each are reported as 24.
Task<> NavProbe::_measure_one()
{
    constexpr std::size_t MOST_LINES = 25;
    if (const std::string host = errand::text("host="); !host.empty()) {
        service<NavStack>().push(host);
        co_await _wait(2);
    }
    const std::string scene = errand::text("scene=");
    const int count = int(errand::number("n=", 12));
    auto& box = tree().current_scene()->add<Row>();
    const auto costs = std::make_shared<Costs>();
    double building = 0, adding = 0;
    for (int i = 0; i < count; i++) {
        const std::int64_t start = wall_time();
        auto built = scenes::build(scene);
        if (!built) {
            // The run still goes on to `_finish`, which turns this into exit code 1. No record is
            // written for this part.
            _has_failed = true;
            co_return fmt::print(stderr, "there is no scene {}\n", scene);
        }
        const std::int64_t done = wall_time();
        costs->listen(*built);
        const std::int64_t before = costs->last = wall_time();
        box.add_child(std::move(built));
        // Collects what passes between the last node's report and the return of `add_child`.
        costs->note("END <end>");
        building += _since(start, done);
        adding += _since(before, costs->last);
        co_await next_frame();
    }
    _emit({{"kind", "micro"}, {"scene", scene}, {"n", count}, {"instantiate_ms", building}, {"add_ms", adding},
        {"top", costs->top(MOST_LINES)}});
    co_await next_frame();
}

Task<> NavProbe::_measure_cache()
{
    co_await _wait(1);
    _emit({{"kind", "cachemem"}, {"step", "before"}, {"snap", _snap()}});
    // Both lists hold on to everything until the end, so memory adds up from step to step and the
    // difference between two records belongs to one target. The scenes don't enter the tree, so
    // "nodes" doesn't count them.
    std::vector<std::shared_ptr<void>> prepared;
    std::vector<std::unique_ptr<Node>> built;
    for (const Target target : _targets(false)) {
        constexpr double PAUSE_AFTER = 0.3; // in seconds
        const std::int64_t start = wall_time();
        if (const auto& about = scenes::about(target.scene); about.prepare)
            prepared.push_back(about.prepare());
        built.push_back(scenes::build(target.scene));
        const double took = _since(start, wall_time());
        co_await _wait(PAUSE_AFTER);
        _emit({{"kind", "cachemem"}, {"step", target.label}, {"load_ms", took}, {"snap", _snap()}});
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// The start of a match

Task<> NavProbe::_measure_match()
{
    if (errand::has("dump"))
        _list_cached("before");
    for (int repetition = 0; repetition < _repetitions(2); repetition++) {
        Json forward = co_await _navigate([] { service<NavStack>().push(VS_COMPUTER); }, VS_COMPUTER);
        forward["label"] = "Accueil->ModeIA";
        _emit(std::move(forward));
        co_await _wait(PAUSE_SECONDS);
        // Forgets the moments of the repetition before. Otherwise the loop below would take the
        // old game for the new one.
        _game_started_at = _revealed_at = -1;
        _changes.clear();
        _log->clear();
        _log->record(true);
        const auto shaders = gpu::counters().shaders;
        const std::int64_t start = wall_time();
        // Needs the screen from `_navigate` to be the current one, since the button is looked up
        // there and used without a check.
        tree().current_scene()->find<Button>("PlayButton")->press();
        std::int64_t can_roll = -1;
        while (can_roll < 0 && wall_time() < start + MATCH_TIMEOUT_USEC) {
            co_await next_frame();
            // The turn manager is asked only after this match has started, so an answer about an
            // earlier state can't end the wait.
            if (_game_started_at >= 0 && service<TurnManager>().can_local_player_roll())
                can_roll = wall_time();
        }
        _log->record(false);
        const auto came = [&](std::string_view scene) {
            // Takes the first change to that scene. If there was none, -1 is passed on and comes
            // out as -1.
            const auto change = std::ranges::find(_changes, scene, [](const auto& one) { return one.second; });
            return _since(start, change == _changes.end() ? -1 : change->first);
        };
        Json hitches = Json::array();
        for (std::size_t i = 0; i < _log->frames().size(); i++)
            if (const double interval = _log->interval_ms(i, start); interval >= FrameLog::HITCH_MS)
                hitches.push_back({std::round(_since(start, _log->frames()[i].at)), _rounded(interval, 10)});
        _emit({{"kind", "match"}, {"label", "ModeIA->Partie"}, {"rep", repetition},
            {"loading_screen_ms", came(NavStack::LOADING_SCENE)}, {"main_ready_ms", came(NavStack::MATCH_SCENE)},
            {"reveal_done_ms", _since(start, _revealed_at)}, {"game_started_ms", _since(start, _game_started_at)},
            {"can_roll_ms", _since(start, can_roll)}, {"max_frame_ms", _rounded(_log->longest_ms(start), 10)},
            {"hitches", _log->hitches(start)}, {"hitch_list", hitches},
            {"pipelines", gpu::counters().shaders - shaders}, {"snap", _snap()}});
        co_await _wait(1);
        const std::string home(NavStack::MAIN_MENU_SCENE);
        Json back = co_await _navigate([home] { service<NavStack>().reset(home); }, home);
        back["label"] = "Partie->Accueil";
        back["rep"] = repetition;
        _emit(std::move(back));
        if (errand::has("dump")) {
            co_await _wait(2);
            // The tags "after0", "after1" and so on show what stays in memory after each match,
            // next to the "before" list.
            _list_cached(fmt::format("after{}", repetition));
        }
    }
}
