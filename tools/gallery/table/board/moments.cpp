/*
 * Plays short scripted turns in real matches, so that a capture, a barrier or an undone move can
 * be watched without playing up to it. Each table entry holds a position and a list of steps.
 * _build() stages the position and adds a ShownMoment, whose coroutine skips the intro and then
 * performs the steps through the TurnManager service. It waits after each one until the match has
 * finished presenting it.
 */
#include "engine/scene/scenes.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "tools/gallery/table/board/open.h"
#include "tools/gallery/table/board/stage.h"

using enum PawnState;

namespace {

/// A position and the steps of a turn.
struct Moment {
    struct Step {
        enum Kind { ROLL, PLAY, LAND, UNDO, WAIT } kind;
        int a = 0, b = 0; ///< ROLL: the dice. PLAY: pawn and die. LAND: pawn and progress. WAIT: 0.1 s each
    };
    using enum Step::Kind;

    const char* name;
    std::vector<Pawn> pawns; ///< id, -, state, progress, captor
    std::vector<Step> steps;
    double emote = 0; ///< how long a captor's gesture before the strike takes, in seconds
};

}

using enum Moment::Step::Kind;

// PLAY names a die by its value, which must be among the dice rolled before it. In "sanctuary",
// pawn 0 goes from 51 to 51 + 5 = 56 with the 5. In "leap", LAND takes pawn 0 from 2 to 2 + 5 + 3
// = 10 in one go. An entry needs at least one step, because _build() looks at the last one.
static const std::vector<Moment> MOMENTS{
    {"capture",
        {{0, -1, RING, 2}, {1, -1, RING, 40}, {4, -1, RING, 44}, {9, -1, RING, 33}, {10, -1, RING, 35},
            {14, -1, RING, 22}},
        {{ROLL, 5, 3}, {PLAY, 0, 5}}},
    {"capture_emote", {{0, -1, RING, 2}, {1, -1, RING, 40}, {4, -1, RING, 45}, {9, -1, RING, 33}},
        {{ROLL, 5, 3}, {PLAY, 0, 5}}, 0.8},
    {"double_capture", {{1, -1, RING, 3}, {4, -1, RING, 41}, {9, -1, RING, 26}, {10, -1, RING, 26}, {14, -1, RING, 11}},
        {{ROLL, 6, 6}, {ROLL, 5, 2}, {PLAY, 0, 6}}},
    {"barrier", {{0, -1, RING, 2}, {1, -1, RING, 7}, {2, -1, RING, 30}, {5, -1, RING, 47}, {9, -1, RING, 20}},
        {{ROLL, 5, 3}, {PLAY, 0, 5}, {WAIT, 20}, {PLAY, 1, 3}}},
    {"escape",
        {{0, -1, CAPTURED, -1, 3}, {1, -1, CAPTURED, -1, 3}, {2, -1, RING, 30}, {9, -1, CAPTURED, -1, 3},
            {10, -1, CAPTURED, -1, 3}, {4, -1, CAPTURED, -1, 0}},
        {{ROLL, 6, 3}, {WAIT, 15}, {PLAY, 0, 6}}},
    {"leap", {{0, -1, RING, 2}, {1, -1, RING, 6}, {2, -1, RING, 30}, {9, -1, RING, 36}, {13, -1, RING, 18}},
        {{ROLL, 5, 3}, {LAND, 0, 10}}},
    {"locked_barrier", {{0, -1, RING, 2}, {1, -1, RING, 4}, {2, -1, RING, 30}, {9, -1, RING, 33}},
        {{ROLL, 5, 3}, {PLAY, 0, 5}, {PLAY, 1, 3}}},
    {"sanctuary", {{0, -1, HOME_LANE, 51}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, FINI, 56}, {5, -1, RING, 9}},
        {{ROLL, 5, 3}, {PLAY, 0, 5}}},
    {"undo", {{0, -1, RING, 2}, {1, -1, RING, 9}, {2, -1, RING, 40}, {9, -1, RING, 33}, {10, -1, RING, 37}},
        {{ROLL, 6, 6}, {ROLL, 5, 2}, {PLAY, 0, 5}, {PLAY, 1, 2}, {PLAY, 2, 6}, {WAIT, 8}, {UNDO}, {UNDO}, {UNDO}}},
};

namespace {

/// Plays the steps of a moment.
class ShownMoment : public Node {
public:
    explicit ShownMoment(const Moment& moment) : _moment(moment) { }

private:
    void ready() override { _play(); }
    Task<> _play();
    Task<> _show_off();
    void _do(Moment::Step step);

    // Refers to an entry of MOMENTS, which outlives the scene.
    const Moment& _moment;
};

}

Task<> ShownMoment::_show_off()
{
    co_await seconds(_moment.emote);
}

// Runs on as a coroutine after ready() has returned. The parent must be the MatchScene itself, as
// the cast is not checked.
Task<> ShownMoment::_play()
{
    co_await frames(2);
    static_cast<MatchScene*>(parent())->intro().skip();
    co_await seconds(0.3);
    // The hook is installed just for entries with a gesture time, such as the 0.8 s of
    // "capture_emote". Other entries leave the controller's hook as it is.
    if (_moment.emote > 0)
        parent()->find<PawnController>("PawnController")->capture_emote_hook =
            [this](const ShownPawn&, const CaptureInfo&, double) { return _show_off(); };
    for (const Moment::Step step : _moment.steps) {
        _do(step);
        // The short pause gives a presentation time to begin before is_presenting() is asked;
        // without it the next step could start too early. WAIT uses its own length instead: 15
        // means 1.5 s.
        co_await seconds(step.kind == WAIT ? step.a * 0.1 : 0.1);
        while (service<TurnManager>().is_presenting())
            co_await next_frame();
    }
}

void ShownMoment::_do(Moment::Step step)
{
    auto& turns = service<TurnManager>();
    switch (step.kind) {
    case ROLL:
        // The dice must be fixed before the roll is requested.
        parent()->find<DiceSystem>("DiceSystem")->set_forced_pair(step.a, step.b);
        return turns.request_roll();
    case PLAY:
        turns.set_active_pawn(step.a);
        // Goes through a copy of the pool, so tapping a die cannot disturb the loop. The first die
        // with the value is used, which settles the choice after a 6 and 6, and nothing happens if
        // no die has it.
        for (const Die& die : DicePool(turns.dice_pool()))
            if (die.value == step.b) {
                turns.tap_die(die.id);
                return;
            }
        return;
    case LAND:
        turns.play_pawn_to_landing(step.a, RING, step.b);
        return;
    case UNDO:
        turns.undo_last_move();
        return;
    case WAIT:
        return;
    }
}

static std::unique_ptr<Node> _build(const Moment& moment, bool is_from_above, bool reduces_motion)
{
    auto match = staged_match(moment.pawns, is_from_above, reduces_motion);
    // Turned on just for entries that end with UNDO, and written for every scene so that the value
    // from an earlier one does not remain.
    service<SettingsManager>().validate_moves_enabled = moment.steps.back().kind == UNDO;
    match->add<ShownMoment>(moment);
    return match;
}

void add_moment_gallery()
{
    for (const Moment& moment : MOMENTS) {
        const std::string path = std::string("scenes/test/moment_") + moment.name;
        scenes::add(path, [&] { return _build(moment, false, false); });
        scenes::add(path + "_top", [&] { return _build(moment, true, false); });
        scenes::add(path + "_quiet", [&] { return _build(moment, false, true); });
    }
}
