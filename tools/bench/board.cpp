/*
 * Measures matches inside this process: frames per second, triangles, CPU use and memory. A bench
 * match sets up the tree, the services and the players, then opens the scene and skips its intro.
 * Helpers may dress the seats or fill the board before frames are stepped and drawn. Triangles,
 * CPU time and memory growth are differences between two readings, so what came before doesn't
 * count.
 */
#include "engine/gpu/device.h"
#include "engine/scene/tree.h"
#include "engine/world/world_view.h"
#include "game/belongings/looks/arena_skin_manager.h"
#include "game/belongings/looks/pawn_skins.h"
#include "game/belongings/looks/yard_toy.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/open.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/arsenal/open.h"
#include "game/table/board/board_manager.h"
#include "game/table/board/gestures/seat_gestures.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/open.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/board/render_quality.h"
#include "tools/bench/bench.h"
#include "tools/bench/process.h"
#include <ctime>

namespace {

/// A match on its board, drawn off-screen at 1280 × 720.
struct BenchMatch {
    // Has to stay above `view`, whose initializer already uses it.
    Tree tree;
    WorldView& view = tree.start_service<WorldView>();

    // The first `people` seats belong to humans and the rest to the computer: 1 makes only seat 0
    // human. Nobody plays for a human here, so such a match comes to wait.
    explicit BenchMatch(SettingsManager::GraphicsQuality quality, int people = 0, std::string_view variant = {})
    {
        gpu::start_off_screen();
        view.set_size({1280, 720});
        tree.start_service<SettingsManager>().graphics_quality = quality;
        tree.start_service<RenderQuality>();
        open_match(tree);
        open_board(tree);
        open_arsenal(tree);
        auto& setup = service<GameSetup>();
        setup.mode = GameSetup::VS_COMPUTER;
        setup.player_types.fill(GameSetup::AI);
        std::fill_n(setup.player_types.begin(), people, GameSetup::HUMAN);
        setup.freestyle_variant = variant;
        open();
    }
    // Also called to start another match in the same tree, with the setup as it was.
    void open()
    {
        tree.change_scene(MatchScene::SCENE);
        // Steps of zero seconds let the new scene get ready without any time passing. The cast
        // below needs it to be the current scene.
        tree.step(0);
        tree.step(0);
        static_cast<MatchScene*>(tree.current_scene())->intro().skip();
    }
    void frame()
    {
        tree.step(1.0 / 60);
        view.draw();
        // Without this wait, a frame would count as done while the GPU is still drawing it.
        gpu::wait();
    }
    // Plays without drawing, in steps of a tenth of a second. All seats have to belong to the
    // computer, because a human's turn would keep the loop from ending.
    void play_to_the_end()
    {
        bool is_over = false;
        // The handler writes to a local variable, so the listener that it is tied to lives just as
        // long.
        Object listener;
        service<GameEvents>().game_over.connect(&listener, [&] { is_over = true; });
        while (!is_over)
            tree.step(0.1);
    }
};

}

/// Measures with computer players, so that something is always moving.
static double _frames_per_second(SettingsManager::GraphicsQuality quality)
{
    BenchMatch match(quality);
    return frames_per_second([&] { match.frame(); });
}

MEASURE(match_fps_low, "frames a second of a match at 1280 × 720, low tier")
{
    return _frames_per_second(SettingsManager::LOW);
}
MEASURE(match_fps_high, "frames a second of a match at 1280 × 720, high tier")
{
    return _frames_per_second(SettingsManager::HIGH);
}

// `dress` runs once the match is open, since it looks for the current scene.
static double _triangles(SettingsManager::GraphicsQuality quality, const std::function<void()>& dress = [] { })
{
    BenchMatch match(quality);
    dress();
    // The first frames may differ from later ones, so ten pass before one is counted.
    for (int i = 0; i < 10; i++)
        match.frame();
    // The counter keeps adding up, so one frame is the difference between two readings.
    const auto before = gpu::counters().triangles;
    match.frame();
    return double(gpu::counters().triangles - before);
}

/// Gives every seat the most expensive looks to draw, and adds an arena.
static void _dress()
{
    // Indexed by seat, like the yards below, so both need an entry for each player.
    constexpr const char* SKINS[] = {"skin_lanterne", "skin_chapiteau", "skin_lievre", "skin_chouette"};
    constexpr const char* YARDS[] = {"yard_train", "yard_manege", "yard_guinguette", "yard_cabane"};
    const auto& match = static_cast<MatchScene&>(*Tree::current().current_scene());
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        match.pawns().get_gestures().set_player_skin_mesh(seat, drawn_pawn_skin(SKINS[seat], seat));
        match.board_manager().set_yard_overlay(seat, drawn_yard(YARDS[seat], seat));
    }
    match.board_manager().set_arena_overlay(ArenaSkinManager::get_overlay_for_id("arena_gradins"));
}
MEASURE(dressed_fps_low, "frames a second of a match in which everybody wears the richest looks, low tier")
{
    BenchMatch match(SettingsManager::LOW);
    _dress();
    return frames_per_second([&] { match.frame(); });
}
MEASURE(dressed_triangles_low, "triangles in a frame of a match in which everybody wears the richest looks, low tier")
{
    return _triangles(SettingsManager::LOW, _dress);
}

/// Places two devices for each seat, a mine and boxes, and gives half of the pawns an effect.
static void _lay_all_items()
{
    // Throws if the match has another kind of session, so the match has to be opened with the
    // ARSENAL variant.
    auto& session = dynamic_cast<ArsenalSession&>(*service<TurnManager>().arsenal());
    constexpr ItemId KINDS[] = {ItemId::RESSORT, ItemId::TREMPLIN, ItemId::GLACE};
    // So many turns that nothing runs out during a measurement.
    constexpr int TURNS = 1'000'000;
    session.objects.add_mine(0, 2, TURNS);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        const int start = BoardConfig::get_player_offset(seat);
        // The second portal wraps around the ring: from a start at RING_SIZE - 13, it lies on
        // field 2.
        session.objects.add_device(ItemId::PORTAILS, seat, {start + 3, (start + 15) % BoardConfig::RING_SIZE}, TURNS);
        // There are three kinds, so seat 3 gets the first one again.
        session.objects.add_device(KINDS[seat % 3], seat, {start + 5}, TURNS);
        // Pawns are numbered through all seats, four to each: seat 2 has its shield on pawn 8 and
        // its frozen pawn is 9.
        session.pawn_effects.add_shield(seat * 4, seat, 0);
        session.pawn_effects.freeze(seat * 4 + 1, seat, seat);
    }
    // The items were placed directly in the session, so this signal has to announce them.
    service<GameEvents>().freestyle_state_changed.emit();
}

static double _arsenal_frames_per_second(SettingsManager::GraphicsQuality quality)
{
    BenchMatch match(quality, 1, FreestyleVariant::ARSENAL);
    match.tree.step(0.1);
    _lay_all_items();
    return frames_per_second([&] {
        match.tree.input().push({.kind = InputEvent::Kind::KEY_DOWN}); // keeps everything moving
        match.frame();
    });
}
MEASURE(arsenal_fps_low, "frames a second with the board full of items, all of them moving, low tier")
{
    return _arsenal_frames_per_second(SettingsManager::LOW);
}
MEASURE(arsenal_fps_high, "frames a second with the board full of items, all of them moving, high tier")
{
    return _arsenal_frames_per_second(SettingsManager::HIGH);
}
MEASURE(arsenal_triangles_low, "triangles in a frame with the board full of items, low tier")
{
    BenchMatch match(SettingsManager::LOW, 1, FreestyleVariant::ARSENAL);
    match.tree.step(0.1);
    _lay_all_items();
    // Ten seconds pass undrawn and one frame is drawn before the counter is read. The key press
    // comes after that, so the counted frame shows the items in motion.
    for (int i = 0; i < 600; i++)
        match.tree.step(1.0 / 60);
    match.frame();
    const auto before = gpu::counters().triangles;
    match.tree.input().push({.kind = InputEvent::Kind::KEY_DOWN});
    match.frame();
    return double(gpu::counters().triangles - before);
}

MEASURE(match_triangles_low, "triangles in a frame of a match, low tier")
{
    return _triangles(SettingsManager::LOW);
}
MEASURE(match_triangles_high, "triangles in a frame of a match, high tier, shadows included")
{
    return _triangles(SettingsManager::HIGH);
}

/// Returns the CPU use in percent of one core while nobody does anything for `length` seconds.
static double _percent_over(BenchMatch& match, double length)
{
    // Like the window's main loop: no frame runs before something is due.
    const std::clock_t start = std::clock();
    // The time is simulated: nothing sleeps, and only the computing is measured. `length` must be
    // at least 1/60, or the limits of the clamp would be reversed.
    for (double now = 0; now < length;) {
        // A tree with nothing due passes the whole length in one step, while a moving one takes up
        // to 60 steps a second.
        const double rest = std::clamp(match.tree.idle_time(), 1.0 / 60, length);
        match.tree.step(rest);
        match.view.draw();
        now += rest;
    }
    // Drawing that is still under way belongs to the measured time too.
    gpu::wait();
    // 0.3 seconds of CPU time for 60 simulated seconds are 0.5 percent.
    return double(std::clock() - start) / CLOCKS_PER_SEC / length * 100;
}

/// Measures a match that has been waiting for its player for a while.
static double _percent_at_rest(bool drifts)
{
    BenchMatch match(SettingsManager::LOW, 1);
    service<SettingsManager>().idle_drift_setting_enabled = drifts;
    match.tree.input().push({.kind = InputEvent::Kind::KEY_DOWN});
    // Twenty seconds without input, so that the match has come to rest.
    for (int i = 0; i < 60 * 20; i++)
        match.tree.step(1.0 / 60);
    match.frame();
    // A still match needs few frames, so a long span costs little. A drifting one keeps drawing,
    // and 3 seconds already give many frames.
    return _percent_over(match, drifts ? 3 : 60);
}
MEASURE(still_cpu_percent, "percent of one core used by a match that waits for its player")
{
    return _percent_at_rest(false);
}
MEASURE(drift_cpu_percent, "percent of one core used by a waiting match whose view drifts, which players can switch on")
{
    return _percent_at_rest(true);
}

MEASURE(yard_cpu_percent, "percent of one core used by a waiting match while the richest yard moves")
{
    BenchMatch match(SettingsManager::LOW, 1);
    for (int i = 0; i < 60 * 20; i++)
        match.tree.step(1.0 / 60);
    match.frame();
    // The yard is placed after the wait and before the search below, which therefore finds its
    // toys.
    match.tree.current_scene()->find<BoardManager>("BoardManager")->set_yard_overlay(0, drawn_yard("yard_train", 0));
    for (WoundToy* yard : match.tree.current_scene()->all<WoundToy>())
        yard->wind_up();
    return _percent_over(match, 12);
}

MEASURE(match_rss_growth_mb, "memory that 20 further matches leave behind, drawn now and then")
{
    BenchMatch match(SettingsManager::LOW);
    // Each round ends by opening the next match, so both memory readings are taken with a fresh
    // match on the board.
    const auto play = [&](int matches) {
        for (int i = 0; i < matches; i++) {
            match.frame();
            match.play_to_the_end();
            match.frame();
            match.open();
        }
    };
    // The first matches load what later ones use again. Only growth beyond that is of interest.
    play(3);
    const double before = megabytes_of("self");
    play(20);
    return megabytes_of("self") - before;
}
MEASURE(match_rss_mb, "memory in use with a match on the board")
{
    BenchMatch match(SettingsManager::LOW);
    // One drawn frame, so that the memory for drawing is counted too.
    match.frame();
    return megabytes_of("self");
}
