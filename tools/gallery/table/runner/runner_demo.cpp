/*
 * Registers a race that starts at once and can save pictures of itself. _start() builds the match
 * from the command line and adds a shooter to the tree's root, whose task waits, carries out the
 * requested step and saves the picture. Steps use the display's own functions, simulated touches
 * or a signal. The errand then ends with a status that tells whether a picture failed. Without a
 * file or a list of times, the race simply goes on, except after a drag or drop.
 */
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "engine/world/world_view.h"
#include "game/interface/display/display_metrics.h"
#include "game/ludo/match/game_setup.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/runner/board/runner_board_view.h"
#include "game/table/runner/hud/runner_hud.h"
#include "tools/gallery/table/runner/open.h"
#include "tools/gallery/table/runner/stand_in.h"
#include "tools/gallery/workshop/errands/errand.h"
#include "tools/gallery/workshop/errands/hand.h"

namespace {

/// Saves pictures of the running race, after a step that the command line names.
class RunnerShooter final : public Node {
private:
    void ready() override { _shoot(); }
    Task<> _shoot();
    Task<> _shoot_at(std::vector<std::string> times);
    void _select_die();
    Task<> _show(std::string step);
    Task<> _drag(bool drops);
    void _take(const std::filesystem::path& file);
    std::filesystem::path _beside(const std::string& ending) const;

    // This lookup and the next two dereference their result at once, so they may be used only when
    // the match has built its parts, after the wait in _shoot().
    RunnerController& _race() const { return *tree().root().find<RunnerController>("RunnerController"); }
    RunnerHud& _hud() const { return *tree().root().find<RunnerHud>("RunnerHud"); }
    RunnerBoardView& _board() const { return *tree().root().find<RunnerBoardView>("RunnerBoardView"); }
    Vec2 _seen(Vec3 place) const { return WorldView::camera_on(_hud())->project(place); }
    Vec2 _seen_pawn(int id) const;

    const std::filesystem::path _file = errand::text("--shot=");
    // Stays true after one failure, so a later picture that succeeds doesn't hide it.
    bool _has_failed = false;
};

}

void RunnerShooter::_take(const std::filesystem::path& file)
{
    if (errand::take_picture(file))
        fmt::print("capture : {}\n", file.string());
    else
        _has_failed = true;
}

/// Returns "shots/race_2_5.png" for "_2_5".
std::filesystem::path RunnerShooter::_beside(const std::string& ending) const
{
    return _file.parent_path() / (_file.stem().string() + ending + ".png");
}

Vec2 RunnerShooter::_seen_pawn(int id) const
{
    const auto* pawns = tree().root().find<PawnController>("PawnController");
    return _seen(pawns->get_pawn_body(id)->global_position() + UP * 0.1f);
}

Task<> RunnerShooter::_shoot()
{
    // A list of times takes over completely: --delay, --select and --show are not read then.
    if (const auto times = errand::list("--times="); !times.empty())
        co_return co_await _shoot_at(times);
    co_await seconds(errand::number("--delay=", 12));
    if (errand::has("--select")) {
        _select_die();
        co_await seconds(0.6);
    }
    const std::string step = errand::text("--show=");
    // _drag() takes its own pictures and ends the errand, so nothing below may run after it.
    if (step == "drag" || step == "drop")
        co_return co_await _drag(step == "drop");
    if (!step.empty())
        co_await _show(step);
    if (_file.empty())
        co_return;
    _take(_file);
    errand::end(_has_failed);
}

Task<> RunnerShooter::_shoot_at(std::vector<std::string> times)
{
    double before = 0;
    for (const std::string& time : times) {
        const double at = std::strtod(time.c_str(), nullptr);
        // Times count from the start, so each wait is a difference: "1,2.5" waits 1 s and then 1.5
        // s, and the files end in _1 and _2_5. The times must ascend.
        co_await seconds(at - std::exchange(before, at));
        _take(_beside("_" + replaced(time, ".", "_")));
    }
    errand::end(_has_failed);
}

// Takes the first die that has a legal move; if none has, it selects nothing.
void RunnerShooter::_select_die()
{
    for (int die = 0; die < _race().dice().size(); die++)
        if (!_race().legal_moves_for(die).empty())
            return _hud().select_die(die);
}

Task<> RunnerShooter::_show(std::string step)
{
    RunnerController& race = _race();
    // A used die gives a reason too, but it is passed over; the first die with another reason is
    // selected.
    if (step == "blocked")
        for (int die = 0; die < race.dice().size(); die++)
            if (const auto reason = race.die_block_reason(die); !reason.empty() && reason != "used") {
                _hud().select_die(die);
                break;
            }
    if (const auto moves = race.legal_moves_for(); step == "pawn" && !moves.empty()) {
        const Vec2 pawn = _seen_pawn(moves[0].pawn);
        const Hand hand{tree()};
        hand.press(pawn);
        hand.release(pawn);
    }
    if (step == "boom" && !race.mines().empty()) {
        const int cell = (*race.mines().begin()).cell;
        // Only the signal is sent, to show the explosion; the list of mines isn't changed here.
        race.mine_exploded.emit(race.local_seat, cell, _board().ring_world_position(cell));
        co_await seconds(0.05);
    }
    // The explosion is caught early, 0.05 + 0.08 = 0.13 s after its signal; the other steps get
    // 0.35 s.
    co_await seconds(step == "boom" ? 0.08 : 0.35);
}

/// Carries out the move that leads farthest, with simulated touches.
Task<> RunnerShooter::_drag(bool drops)
{
    constexpr int MOST_LOOKS = 400; // enough for several cycles
    RunnerController& race = _race();
    // Looks every 0.05 s, so it gives up after about 400 × 0.05 = 20 s.
    for (int i = 0; i < MOST_LOOKS && race.legal_moves_for().empty(); i++)
        co_await seconds(0.05);
    const auto moves = race.legal_moves_for();
    const auto best = std::ranges::max_element(moves, {}, &RunnerMove::progress);
    // Reached when the waiting ran out: the list is empty, and the errand ends with 1 and without
    // a picture.
    if (best == moves.end()) {
        fmt::print("drag : aucun coup\n");
        co_return errand::end(1);
    }
    const RunnerMove move = *best;
    const Pawn pawn = *race.pawn_by_id(move.pawn);
    const Vec2 from = _seen_pawn(pawn.id), to = _seen(_board().progress_world_position(pawn.player, move.progress));
    fmt::print("drag : pion {} ({}/{}) vers {}/{}, dé {} (={}), ({:.0f}, {:.0f}) -> ({:.0f}, {:.0f})\n", pawn.id,
        int(pawn.state), pawn.progress, int(move.state), move.progress, move.die, move.value, from.x, from.y, to.x,
        to.y);
    const Hand hand{tree()};
    // The release comes only with a drop, so the first picture shows the pawn still in the hand,
    // and the moves printed are those offered meanwhile.
    co_await carry(hand, from, to, 14, 2);
    co_await seconds(0.35);
    std::vector<std::string> offered;
    for (const RunnerMove& other : race.legal_moves_for())
        if (other.pawn == pawn.id)
            offered.push_back(fmt::format("[{}, {}, {}, {}]", other.die, other.value, other.progress, other.mine));
    const std::vector<int> lit = _board().targets();
    fmt::print("portage : {} case(s) allumée(s) [{}] ; dés du pion : {}\n", lit.size(), fmt::join(lit, ", "),
        fmt::join(offered, " "));
    _take(_file);
    if (drops) {
        hand.release(to);
        co_await seconds(1.6);
        // Read again, since the earlier copy still holds the pawn's values from before the drop.
        const Pawn now = *race.pawn_by_id(pawn.id);
        fmt::print("drop : pion {} maintenant {}/{} ; dé {} joué : {}\n", now.id, int(now.state), now.progress,
            move.die, race.is_die_used(move.die));
        _take(_beside("_apres"));
    }
    errand::end(_has_failed);
}

// ---------------------------------------------------------------------------------------------------------------------

/// Scales the interface as if the window's short side were that of a phone.
static void _lay_out_as_on_a_phone()
{
    constexpr float SHORT_SIDE = 432;
    const Vec2 window = service<Device>().facts().window_size;
    // The stretch scale is divided out of the wanted factor: a 1920 × 1080 window wants 1080 / 432
    // = 2.5, which is then divided by what stretch_scale() returns.
    service<DisplayMetrics>().set_factor_override(
        std::min(window.x, window.y) / SHORT_SIDE / DisplayMetrics::stretch_scale(window, DisplayMetrics::BASE_SIZE));
}

static std::unique_ptr<Node> _start(Tree& tree)
{
    auto match = race_against_computers({}, false);
    auto& setup = service<GameSetup>();
    // The setup is shared, so it can still be changed here, before the match is returned and
    // shown. The count is kept from 2 to 4.
    setup.player_count = std::clamp(int(errand::number("--players=", 4)), 2, 4);
    setup.ai_difficulties.fill(AiDifficulty::HEURISTIC);
    if (errand::has("--phone"))
        _lay_out_as_on_a_phone();
    const double until = errand::number("--auto-until=");
    if (errand::has("--auto") || until > 0)
        match->game_root().add<StandIn>(until > 0 ? until : 1e9);
    tree.root().add<RunnerShooter>();
    return match;
}

void add_runner_demo(Tree& tree)
{
    errand::add("scenes/debug/runner_demo",
        "--players=4 --auto --auto-until=S --select --show=STEP --delay=12 --times=1,2.5 --phone --shot=FILE.png",
        "starts a race; with --shot, saves a picture and exits. Steps: blocked, pawn, drag, drop, boom; for "
        "drag and drop, --auto-until=20 --delay=22 first brings a pawn onto the ring",
        [&tree] { return _start(tree); });
}
