/*
 * Plays whole matches by random presses and checks what each press does to the match. Effects
 * turns signals into short words, and Child picks an act that suits the state of the turn, empties
 * the record, presses and compares the words with the expected ones. Both are made anew after a
 * match is opened, because they connect to the pawns of that match. The last test stands apart and
 * checks that a tap on a rotating board only stops it.
 */
#include "engine/base/random.h"
#include "game/table/board/board_roll_trigger.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/hand/move_speed_boost.h"
#include "tests/table/board/hand/player.h"

namespace {

/// Records the effects of the player's presses.
struct Effects : Object {
    std::vector<std::string> effects;

    explicit Effects(const Player& player)
    {
        auto& events = service<GameEvents>();
        events.turn_state_changed.connect(this, [this, &player](TurnState, TurnState state) {
            if (state == TurnState::ROLLING && player.turns().active_player() == 0)
                _note("roll");
        });
        // A roll may be followed by moves that are played automatically. They are not recorded.
        events.move_played.connect(this, [this] {
            // A move is dropped only while "roll" is the latest entry, so callers must empty the
            // record before a press whose move should count.
            if (effects.empty() || effects.back() != "roll")
                _note("move");
        });
        events.move_speed_changed.connect(this, [this](double speed) {
            // The fall back to normal speed is also announced, but no press causes it.
            if (speed > 1)
                _note("hurry");
        });
        player.pawns().pawn_activated.connect(this, [this] { _note("choose"); });
        player.pawns().pawn_deactivated.connect(this, [this] { _note("let go"); });
        player.pawns().pawn_click_rejected.connect(this, [this] { _note("refuse"); });
    }
    std::string take()
    {
        // Joins the effects in order and leaves the record empty: "choose" and "move" become
        // "choose and move", and no effects give an empty string.
        std::string all;
        for (const std::string& effect : std::exchange(effects, {}))
            all += (all.empty() ? "" : " and ") + effect;
        return all;
    }

private:
    void _note(const char* effect)
    {
        // The same effect twice in a row is noted once, so a press that moves two pawns still
        // reads as "move".
        if (effects.empty() || effects.back() != effect)
            effects.push_back(effect);
    }
};

/// Plays at random, and checks that each press has exactly one effect.
class Child {
public:
    // The seed fixes the choices of the child, so a failing match can be played again.
    Child(Player& player, std::uint64_t seed) : _player(player), _effects(player), _random(seed) { }

    int presses = 0, drags = 0;

    void act()
    {
        // The order of the branches matters: a roll comes first, then hurrying, then waiting, and
        // only a player who may select gets further. Each chance applies to what the earlier ones
        // left. With a pawn chosen, 15% of the acts pinch, 8.5% let go and 76.5% move.
        TurnManager& turns = _player.turns();
        if (turns.can_local_player_roll()) {
            // The board ignores taps for a moment, as they may have been meant to hurry the other players.
            _player.tree.run_for(BoardRollTrigger::GRACE);
            _tap(_anywhere(), "roll");
        } else if (turns.is_presenting_motion() && !_is_hurrying() && _chance(10))
            _tap(_anywhere(), "hurry");
        else if (turns.is_presenting() || !turns.can_local_player_select())
            _player.tree.step(0.05);
        else if (_chance(15))
            _pinch();
        else if (_player.drag().get_destinations().empty())
            _choose();
        else if (_chance(10))
            _tap(_player.screen_of({1.5f, 0, 3.5f}), "let go");
        else
            _move();
    }

private:
    bool _chance(int percent) { return int(_random.below(100)) < percent; }
    // A running boost keeps act() from tapping again, since a tap at the speed limit announces
    // nothing and would fail the expectation.
    bool _is_hurrying() const { return _player.match->find<MoveSpeedBoost>("MoveSpeedBoost")->speed_scale() > 1; }
    Vec2 _anywhere()
    {
        return _player.screen_of({float(_random.between(0.2, 2.8)), 0, float(_random.between(0.2, 2.8))});
    }
    void _expect(const std::string& effect)
    {
        // Everything since the record was last emptied is charged to this press.
        presses++;
        EXPECT_EQ(_effects.take(), effect);
    }
    void _tap(Vec2 place, const std::string& effect)
    {
        // Drops what happened between the presses, such as moves played automatically.
        _effects.take();
        _player.tap(place);
        _expect(effect);
    }
    void _choose()
    {
        // Asks the rules for the pawns of seat 0 that may be selected, with the dice and locks of
        // the current turn. The list must not be empty, because an index below its size is drawn.
        const TurnManager& turns = _player.turns();
        const Ids pawns = RuleEngine::get_selectable_pawn_ids(0, _player.board().all_pawns, turns.dice_pool(),
            turns.locked_pawn_ids(), turns.double_six_active_this_turn(), turns.rules());
        _tap(_player.screen_of(pawns[int(_random.below(std::uint32_t(pawns.size())))]), "choose");
    }
    void _move()
    {
        // The landings are copied before the press, which may change them. act() comes here only
        // if there is at least one.
        const DragDestinations landings = _player.drag().get_destinations();
        const DragDestination landing = landings[_random.below(std::uint32_t(landings.size()))];
        const int pawn = _player.turns().get_active_pawn_id();
        const Vec2 place = _player.screen_of(landing.world);
        // A negative result means that no pawn is under that point.
        const int covering = _player.pawns().raycast_pawn_at(place);
        // If another pawn stands on the landing itself, a tap would select that one.
        const auto stands_there = [&] {
            return glm::distance(_player.figure(covering).position(), landing.world) < 0.1f;
        };
        // A tap is possible if nothing covers the landing, if the covering pawn belongs to another
        // seat, or if an own pawn only overlaps it on the screen. The test for a negative id must
        // come first, as the others look the pawn up. In the remaining cases the pawn is dragged.
        if (_chance(50) && (covering < 0 || _player.pawn(covering).player != 0 || !stands_there()))
            return _tap(place, "move");
        drags++;
        _effects.take();
        // If another pawn stands in front, that one is dragged.
        const int front_pawn = _player.pawns().raycast_pawn_at(_player.screen_of(pawn));
        _player.pull(_player.screen_of(pawn), _player.grip_for(landing.world));
        _player.touch(Player::Kind::RELEASE, _player.grip_for(landing.world));
        // Grabbing another own pawn selects it first, so two effects are right. A pawn of another
        // seat in front does not get in the way.
        _expect(front_pawn == pawn || _player.pawn(front_pawn).player != 0 ? "move" : "choose and move");
    }
    void _pinch()
    {
        _effects.take();
        const Vec2 middle = _player.view.size() * 0.5f;
        if (!_player.has_finger) {
            // The direction alternates, so that the zoom does not pile up at one end over a long
            // match.
            _zoom = -_zoom;
            // The event is only queued here; the frames run below deliver it.
            _player.tree.input().push({.kind = Player::Kind::WHEEL, .position = middle, .relative = {0, _zoom}});
        } else {
            _player.touch(Player::Kind::PRESS, middle - Vec2(60, 200));
            _player.touch(Player::Kind::PRESS, middle + Vec2(60, 200), 1);
            // The fingers start 120 units apart sideways and spread to 130 and 140, then end at
            // 150 or turn back to 90.
            for (const float by : {10.f, 20.f, _chance(50) ? 30.f : -30.f})
                _player.touch(Player::Kind::MOVE, middle + Vec2(60 + by, 200), 1);
            _player.touch(Player::Kind::RELEASE, middle + Vec2(60, 200), 1);
            _player.touch(Player::Kind::RELEASE, middle - Vec2(60, 200));
        }
        _player.tree.run_for(0.3);
        // A zoom must leave the match alone, also in the moments after the fingers are lifted.
        _expect("");
    }

    Player& _player;
    Effects _effects;
    Random _random;
    float _zoom = 1;
};

}

TEST(Hand, EachPressHasOneEffectInWholeMatches)
{
    // The size of the screen also selects the device: PHONE plays with fingers, DESKTOP with a
    // mouse.
    for (const Vec2 screen : {PHONE, DESKTOP}) {
        Player player(screen);
        player.setup->rules.win_format = WinFormat::FULL_RANKING;
        int presses = 0, drags = 0;
        for (std::uint64_t seed = 1; seed <= 10; seed++) {
            SCOPED_TRACE(fmt::format("{} wide, match {}", screen.x, seed));
            player.open(seed);
            player.wait();
            // Odd seeds play in perspective and even ones in the orthographic view, so projection
            // and picking are tried in both.
            player.pawns().camera_rig->set_base_mode(seed % 2 ? CameraRig::SOLO_PERSPECTIVE : CameraRig::MULTI_ORTHO);
            bool is_over = false;
            // Declared after the flag, so that it is destroyed before the flag its callback writes
            // to.
            Object listener;
            service<GameEvents>().game_over.connect(&listener, [&] { is_over = true; });
            Child child(player, seed);
            // The limit ends a match that gets stuck, which then fails the check below.
            for (int i = 0; i < 100'000 && !is_over; i++) {
                child.act();
                // After one wrong effect the later ones would mislead, so the test stops at the
                // first.
                if (::testing::Test::HasFailure())
                    return;
            }
            EXPECT_TRUE(is_over);
            presses += child.presses;
            drags += child.drags;
        }
        // Guards against matches that pass because the child hardly pressed or dragged. The sums
        // cover ten matches on one screen.
        EXPECT_GT(presses, 1000);
        EXPECT_GT(drags, 200);
    }
}

TEST(Hand, ATapStopsARotatingBoardWithoutRolling)
{
    Player player;
    player.open();
    player.wait();
    player.touch(Player::Kind::PRESS, {100, 400});
    // Four moves of 40 units, one per frame, and a release without a pause leave the board
    // spinning.
    for (const float x : {140.f, 180.f, 220.f, 260.f})
        player.touch(Player::Kind::MOVE, {x, 400});
    player.touch(Player::Kind::RELEASE, {260, 400});
    ASSERT_TRUE(player.pawns().camera_rig->is_spinning());
    player.tap({200, 400});
    EXPECT_FALSE(player.pawns().camera_rig->is_spinning());
    // The first tap is used up by stopping the board. The same tap on a resting board rolls.
    EXPECT_TRUE(player.turns().can_local_player_roll());
    player.tap({200, 400});
    EXPECT_FALSE(player.turns().can_local_player_roll());
}
