/*
 * Registers scenes that bring a race to a chosen moment and then act on it, mostly through
 * simulated touches. Each entry of MOMENTS gives pawns, dice and an action. Opening its scene
 * builds the race and adds a Staging node, which waits for the match to settle and for a cycle to
 * open, replaces the dice and runs the action. Stage hands that action the match, the race and the
 * display, and turns board positions into screen positions.
 */
#include "engine/base/task.h"
#include "engine/scene/scenes.h"
#include "engine/scene/timer.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "engine/world/camera.h"
#include "engine/world/world_view.h"
#include "game/table/board/hand/finger_aim.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/runner/hud/runner_hud.h"
#include "tools/gallery/table/runner/open.h"

using enum PawnState;

namespace {

/// A race with an open cycle, and simulated touches.
struct Stage {
    MatchScene& match;
    RunnerController& race;
    RunnerHud& hud;

    void touch(InputEvent::Kind kind, Vec2 place) const
    {
        // Every touch uses finger 0, so a press, its moves and a release form one gesture; only
        // moves are marked as held.
        match.tree().input().push({.kind = kind,
            .position = place,
            .finger = 0,
            .button = PointerButton::LEFT,
            .is_held = kind == InputEvent::Kind::MOVE});
    }
    void tap(Vec2 place) const
    {
        touch(InputEvent::Kind::PRESS, place);
        touch(InputEvent::Kind::RELEASE, place);
    }
    Vec2 seen(Vec3 place) const { return WorldView::camera_on(hud)->project(place); }
};

struct Moment {
    const char* name;
    std::vector<Pawn> pawns; ///< id, -, state, progress
    DieValues dice;
    std::function<void(const Stage&)> play;
};

/// Plays the moment once the first cycle is open. The computer players don't move.
class Staging : public Node {
public:
    explicit Staging(const Moment& moment) : _moment(moment) { }

private:
    void ready() override { service<MatchOpening>().settled.connect(this, &Staging::_play); }
    Task<> _play()
    {
        auto& match = *above<MatchScene>();
        match.intro().skip();
        auto& race = *match.game_root().find<RunnerController>("RunnerController");
        auto& hud = *match.interface_layer().find<RunnerHud>("RunnerHud");
        // The dice are set only once the cycle is open, so that they replace the ones it opened
        // with.
        co_await race.cycle_opened;
        race.session.dice = _moment.dice;
        // Seats 1 to 3 count as having used all four dice, indices 0 to 3, so the computer has
        // nothing left to play. Seat 0 keeps its dice.
        race.session.used[1] = race.session.used[2] = race.session.used[3] = {0, 1, 2, 3};
        race.state_changed.emit();
        co_await seconds(0.5);
        _moment.play({match, race, hud});
        // Sent again because some actions, such as "extra" and "late", write into the session
        // directly.
        race.state_changed.emit();
    }

    // Refers to an entry of MOMENTS, which lives as long as the program.
    const Moment& _moment;
};

}

static const std::vector<Pawn> ON_THE_WAY{{0, -1, RING, 20}, {1, -1, RING, 6}, {2, -1, HOME_LANE, 53}, {4, -1, RING, 3},
    {5, -1, RING, 31}, {8, -1, RING, 30}, {9, -1, RING, 4}, {11, -1, FINI, 56}, {12, -1, RING, 44}, {13, -1, RING, 12}};
// Pawn 3 is 3 steps from the end: "arrival" has a die of 3, and 53 + 3 = 56, where finished pawns
// stand.
static const std::vector<Pawn> NEARLY_HOME{{0, -1, FINI, 56}, {1, -1, FINI, 56}, {2, -1, FINI, 56},
    {3, -1, HOME_LANE, 53}, {4, -1, RING, 3}, {8, -1, RING, 30}, {12, -1, RING, 44}};

// Must stay below the pawn lists, which it copies while this file's statics are initialized from
// top to bottom.
static const std::vector<Moment> MOMENTS{
    {"die", ON_THE_WAY, {4, 6, 2, 3}, [](const Stage& stage) { stage.tap(stage.hud.tile(0).center()); }},
    {"pawn", ON_THE_WAY, {4, 6, 2, 3},
        [](const Stage& stage) {
            // Aims a little above the pawn's origin, so at its body and not at the cell under it.
            stage.tap(stage.seen(stage.match.pawns().get_pawn_body(1)->global_position() + UP * 0.1f));
        }},
    {"carry", ON_THE_WAY, {4, 6, 2, 3},
        [](const Stage& stage) {
            const Vec2 pawn = stage.seen(stage.match.pawns().get_pawn_body(1)->global_position() + UP * 0.1f);
            stage.touch(InputEvent::Kind::PRESS, pawn);
            // The finger moves by (-20, 10), (-50, 25) and (-60, 30) from the pawn and isn't
            // released, so the pawn stays in the hand.
            for (const float far : {20.f, 50.f, 60.f})
                stage.touch(InputEvent::Kind::MOVE, pawn + Vec2(-far, far / 2));
        }},
    {"mine", ON_THE_WAY, {4, 6, 2, 3},
        [](const Stage& stage) {
            // Needs at least 13 free cells, since index 12 is taken.
            const Vec2 cell = stage.seen(marks::place_on_ring(stage.race.free_mine_cells()[12]));
            stage.touch(InputEvent::Kind::PRESS, stage.hud.tile(2).center());
            // Goes 30%, 70% and then all of the way, ending TOUCH_LIFT away from the cell, and
            // doesn't release.
            for (const float share : {0.3f, 0.7f, 1.f})
                stage.touch(InputEvent::Kind::MOVE, glm::mix(stage.hud.tile(2).center(), cell + TOUCH_LIFT, share));
        }},
    {"extra", ON_THE_WAY, {4, 6, 2, 3}, [](const Stage& stage) { stage.race.session.extra_dice[0] = 5; }},
    {"stuck", {{4, -1, RING, 3}}, {4, 5, 2, 3}, [](const Stage& stage) { stage.tap(stage.hud.tile(1).center()); }},
    {"late", ON_THE_WAY, {4, 6, 2, 3},
        [](const Stage& stage) { stage.race.session.ends_at_ms = stage.race.clock() + 3200; }},
    {"loss", ON_THE_WAY, {3, 6, 2, 3}, [](const Stage& stage) { stage.race.request_move(0, 1); }},
    {"arrival", NEARLY_HOME, {3, 6, 2, 3}, [](const Stage& stage) { stage.race.request_move(0, 3); }},
};

void add_race_moments()
{
    for (const Moment& moment : MOMENTS)
        for (const bool is_from_above : {false, true})
            scenes::add(
                std::string("scenes/test/race_hand_") + moment.name + (is_from_above ? "_top" : ""), [=, &moment] {
                    auto match = race_against_computers(moment.pawns, is_from_above);
                    match->game_root().add<Staging>(moment);
                    return match;
                });
}
