#include "game/table/board/dice/board_dice_3d.h"
#include "engine/scene/tree.h"
#include "engine/world/world_view.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/table/board_meshes.h"
#include "game/table/board/table/ludo_board_layout.h"
#include <glm/gtc/constants.hpp>

static constexpr float TURN = glm::two_pi<float>();
static constexpr float DIE_SIZE = 0.3f;

BoardDice3D::BoardDice3D()
{
    for (std::size_t i = 0; i < _dice.size(); i++) {
        _dice[i] = &add<Die3D>();
        _dice[i]->set_name(fmt::format("Die{}", i));
        _tumbles[i].end = Die3D::resting_basis(_random.between(1, 6), float(_random.between(-0.5, 0.5)));
    }
    hide();
}

BoardDice3D* BoardDice3D::find_active(const Tree& tree)
{
    const auto dice = tree.group(GROUP);
    return dice.empty() || !dice[0]->is_shown() ? nullptr : static_cast<BoardDice3D*>(dice[0]);
}

void BoardDice3D::ready()
{
    join_group(GROUP);
    auto& events = service<GameEvents>();
    events.game_started.connect(this, &BoardDice3D::_on_game_started);
    events.dice_rolled.connect(this, &BoardDice3D::_on_dice_rolled);
    events.dice_outcome.connect(this, [this](int seat, const DieValues& values) {
        if (!is_rolling()) // rolls that the player has missed are not animated
            _lay_down(seat, values);
    });
    events.turn_state_changed.connect(this, &BoardDice3D::_follow_turn);
    events.presentation_busy_changed.connect(this, &BoardDice3D::_follow_turn);
    // In a picture of another shape, the room for the dice is elsewhere.
    if (auto* view = WorldView::around(*this))
        view->resized.connect(this, [this] {
            if (is_rolling())
                _to = _landing_place();
            else
                _rest_at(_resting_place());
        });
    tree().frame_started.connect(this, &BoardDice3D::_move_to_place);
    _rest_at(_resting_place());
}

void BoardDice3D::apply_skin(const DiceSkinDefinition& skin)
{
    for (Die3D* die : _dice)
        die->apply_skin(skin);
}

// Shown values --------------------------------------------------------------------------------------------------------

DieValues BoardDice3D::shown_values() const
{
    DieValues values;
    for (int i = 0; i < _count; i++)
        values.add(Die3D::top_value(_dice[std::size_t(i)]->turn()));
    return values;
}

Vec2 BoardDice3D::screen_point(int die) const
{
    const auto* view = WorldView::around(*this);
    const Camera* eye = view ? view->camera() : nullptr;
    if (eye && die >= 0 && die < int(_dice.size()))
        return eye->project(_dice[std::size_t(die)]->middle());
    return view ? view->size() * 0.5f : Vec2(0);
}

void BoardDice3D::set_die_count(int count)
{
    _count = count <= 1 ? 1 : 2;
    _dice[1]->set_visible(_count == 2);
    if (!is_rolling())
        _rest_at(_resting_place());
}

// Positions -----------------------------------------------------------------------------------------------------------

/// Returns the side from which the board is seen. It changes only well past a corner, so that the dice don't jump to
/// and fro while the player turns the board there.
float BoardDice3D::_side()
{
    constexpr float QUARTER = TURN / 4;
    constexpr float PAST_CORNER = QUARTER * 0.6f;
    const float yaw = camera_rig ? camera_rig->yaw_at_rest() : 0;
    if (std::abs(std::remainder(yaw - _seen_from, TURN)) > PAST_CORNER)
        _seen_from = QUARTER * std::round(yaw / QUARTER);
    return _seen_from;
}

/// Returns the place before the yard of the player who is to roll or, once the dice are thrown, on the opposite side of
/// the board.
BoardDice3D::Pair BoardDice3D::_resting_place()
{
    constexpr float OUT = 1.95f; // from the middle of the board
    constexpr float BEFORE_YARD = 0.9f;
    const float yaw = _side();
    const Vec2 right(std::cos(yaw), -std::sin(yaw));
    const Vec2 near(std::sin(yaw), std::cos(yaw));
    const auto* view = WorldView::around(*this);
    const bool has_room_in_front = view && is_upright(view->size().x / std::max(view->size().y, 1.f));
    const Vec2 out = has_room_in_front ? near : right;
    const Vec2 along = has_room_in_front ? right : near;

    const Vec3 far_left = LudoBoardLayout::center_of({0, 0});
    const Vec3 corner = LudoBoardLayout::turned(_seat, far_left) - LudoBoardLayout::CENTER;
    const Vec2 own_side = out * std::copysign(OUT, glm::dot(out, {corner.x, corner.z}));
    const Vec2 own_end = along * std::copysign(1.f, glm::dot(along, {corner.x, corner.z}));
    // Beside the board, the nearer die covers a part of the other.
    const float reach = _count == 1 ? 0 : has_room_in_front ? 0.27f : 0.32f;
    const Pair wanted{_is_thrown ? -own_side : own_side + own_end * BEFORE_YARD, std::atan2(along.y, along.x), reach};
    if (!_free_place || _free_place->first != wanted)
        _free_place = {wanted, _nearest_free(wanted, along)};
    return _free_place->second;
}

void BoardDice3D::keep_clear_of(std::vector<Rect> panels)
{
    _panels = std::move(panels);
    _free_place.reset();
}

/// Returns the nearest place along the board's side where no panel covers the dice or, if there is none, the place
/// where they are covered the least.
BoardDice3D::Pair BoardDice3D::_nearest_free(const Pair& wanted, Vec2 along) const
{
    constexpr float STEP = 0.1f;
    constexpr float END = 1.2f; // of the side, from its middle
    constexpr float NEGLIGIBLE = 20; // a difference in area for which the dice don't move farther
    const auto covered_area = [&](const Pair& place) {
        const Rect rect = _seen_rect(place);
        float area = 0;
        for (const Rect& panel : _panels)
            if (const Rect covered = panel.intersection(rect); !covered.is_empty())
                area += covered.size.x * covered.size.y;
        return area;
    };
    Pair best = wanted;
    float least = covered_area(wanted);
    for (float distance = STEP; least > 0 && distance < 2 * END; distance += STEP)
        for (const float sign : {-1.f, 1.f}) {
            Pair place = wanted;
            place.middle += along * (distance * sign);
            if (std::abs(glm::dot(place.middle, along)) > END)
                continue;
            if (const float area = covered_area(place); area < least - NEGLIGIBLE || (area == 0 && least > 0)) {
                best = place;
                least = area;
            }
        }
    return best;
}

Rect BoardDice3D::_seen_rect(const Pair& pair) const
{
    const Vec2 offset = Vec2(std::cos(pair.angle), std::sin(pair.angle)) * pair.reach;
    std::optional<Rect> rect;
    for (const Vec2 place : {pair.middle - offset, pair.middle + offset})
        for (const float x : {-DIE_SIZE, DIE_SIZE})
            for (const float z : {-DIE_SIZE, DIE_SIZE})
                if (camera_rig) {
                    const Vec3 corner = global_position() + Vec3(place.x + x, 0, place.y + z);
                    const Rect point{camera_rig->project_at_rest(corner), {}};
                    rect = rect ? rect->merged(point) : point;
                }
    return rect.value_or(Rect());
}

/// Returns the resting place, with the angle that needs the shorter turn, so that the dice don't fly through each
/// other.
BoardDice3D::Pair BoardDice3D::_landing_place()
{
    Pair place = _resting_place();
    place.angle = _from.angle + std::remainder(place.angle - _from.angle, TURN);
    return place;
}

void BoardDice3D::_rest_at(const Pair& place)
{
    _clock = -1;
    _appearing.kill();
    _size = 1;
    set_process(false);
    _to = _pair = place;
    _light_up();
    for (int i = 0; i < 2; i++)
        _pose(i, TOTAL_SECONDS);
}

/// Makes the dice shrink, then appear at their new place.
void BoardDice3D::_move_to_place()
{
    constexpr double TAKE_UP = 0.12;
    const Pair place = _resting_place();
    if (is_rolling() || !is_visible() || place.middle == _to.middle)
        return;
    if (Motion::reduced())
        return _rest_at(place);
    _to = place;
    _appearing.kill();
    const auto shrink = [this](double size) { _grow(size); };
    _appearing = tween(static_cast<Node*>(this)).value(_size, 0, shrink).over(TAKE_UP).call([this] {
        _pair = _to;
        _appear();
    });
}

void BoardDice3D::_appear()
{
    constexpr double POP_IN = 0.3;
    const auto grow = [this](double size) { _grow(size); };
    _appearing = tween(static_cast<Node*>(this)).value(0, 1, grow).over(POP_IN).curve(BACK_OUT);
}

void BoardDice3D::_grow(double size)
{
    _size = size;
    _light_up();
    for (int i = 0; i < 2; i++)
        _place(i, _tumbles[std::size_t(i)].end, 0, 1, std::max(float(size), 0.01f));
}

void BoardDice3D::_on_game_started()
{
    _follow_turn();
    set_die_count(int(service<TurnManager>().rules().dice_count));
    if (is_visible())
        return;
    show();
    if (!Motion::reduced())
        _appear();
}

// Invitation to roll --------------------------------------------------------------------------------------------------

/// Gives the dice to the player who is to roll. If several players share the device, they stay where they are while the
/// player has so many dice to play that there would be no room beside them.
void BoardDice3D::_hand_over()
{
    const auto& turns = service<TurnManager>();
    const bool is_roll_due =
        turns.state() == TurnState::WAITING_FOR_ROLL || turns.state() == TurnState::WAITING_FOR_REROLL;
    if (!is_roll_due || turns.is_presenting()
        || (service<GameSetup>().is_same_device_multiplayer() && turns.dice_pool().size() > 2))
        return;
    _seat = turns.active_player();
    _is_thrown = false;
    _move_to_place();
}

void BoardDice3D::_follow_turn()
{
    constexpr double PAUSE = 1;
    constexpr int HOPS = 5; // then the dice rest; only the glow stays
    _hand_over();
    const bool invites = service<TurnManager>().can_local_player_roll();
    if (std::exchange(_invites, invites) == invites)
        return;
    _light_up();
    _hopping.kill();
    if (!invites && !is_rolling() && !_appearing.is_running())
        _rest_at(_pair);
    if (invites && Motion::loops())
        _hopping = tween(this).pause(PAUSE).value(0, 1, [this](double time) { _hop(time); }).over(0.7).loops(HOPS);
}

/// The dice don't glow while they are on their way to the player.
void BoardDice3D::_light_up()
{
    for (Die3D* die : _dice)
        die->set_lit(_invites && _pair.middle == _to.middle);
}

/// The dice hop one after the other, which looks like an invitation and not like a roll.
void BoardDice3D::_hop(double time)
{
    constexpr double LENGTH = 0.65;
    constexpr float HEIGHT = 0.13f;
    constexpr float STRETCH = 0.16f;
    if (is_rolling() || _appearing.is_running())
        return;
    for (int i = 0; i < _count; i++) {
        const double share = std::clamp((time - (1 - LENGTH) * i) / LENGTH, 0.0, 1.0);
        const float up = std::sin(glm::pi<float>() * float(share));
        // The die crouches, leaps and lands softly.
        const float stretch = STRETCH * std::sin(TURN * 1.5f * float(share)) * -(1 - float(share));
        _place(i, _tumbles[std::size_t(i)].end, HEIGHT * up * up, 1 + stretch, 1);
    }
}

// Rolling -------------------------------------------------------------------------------------------------------------

void BoardDice3D::_on_dice_rolled(int first, int second)
{
    _hopping.kill();
    _appearing.kill();
    _size = 1;
    show();
    _from = _pair;
    _clock = 0;
    _is_thrown = true;
    set_die_count(second > 0 ? 2 : 1);
    _to = _landing_place();
    _tumbles = {_tumble(0, first), _tumble(1, second)};
    if (Motion::reduced()) {
        _rest_at(_to);
        return tree().defer(*this, [this] { roll_landed.emit(); });
    }
    set_process(true);
}

void BoardDice3D::lie_as_thrown()
{
    const auto& turns = service<TurnManager>();
    const DieValues values = turns.dice_pool().values();
    if (values.empty())
        return;
    DieValues last;
    for (int i = std::max(values.size() - _count, 0); i < values.size(); i++)
        last.add(values[i]);
    _lay_down(turns.active_player(), last);
    _hand_over();
}

/// Places the dice where they lie after the seat's roll, without animation.
void BoardDice3D::_lay_down(int seat, const DieValues& values)
{
    _seat = seat;
    _is_thrown = true;
    for (int i = 0; i < std::min(_count, values.size()); i++)
        _tumbles[std::size_t(i)] = _tumble(i, values[i]);
    _rest_at(_resting_place());
}

BoardDice3D::Tumble BoardDice3D::_tumble(int die, int value)
{
    const float facing = camera_rig ? camera_rig->yaw_at_rest() : 0;
    Tumble tumble{.end = Die3D::resting_basis(value, facing + float(_random.between(-0.45, 0.45)))};
    // The die rolls in the direction of its flight, over whole edges. If it is thrown up on the spot, it rolls past the
    // other die.
    const Vec2 flight = _to.middle - _from.middle;
    const Vec3 across =
        flight == Vec2(0) ? Vec3(std::cos(_to.angle), 0, std::sin(_to.angle)) : Vec3(flight.y, 0, -flight.x);
    for (const Vec3 edge : {Vec3(1, 0, 0), {0, 1, 0}, {0, 0, 1}})
        for (const float sign : {-1.f, 1.f})
            if (const Vec3 axis = tumble.end * edge * sign; glm::dot(axis, across) > glm::dot(tumble.axis, across))
                tumble.axis = axis;
    tumble.spin = TURN * float(_random.between(1.6, 2.4));
    const Quat link =
        glm::inverse(glm::angleAxis(-tumble.spin, tumble.axis) * tumble.end) * _dice[std::size_t(die)]->turn();
    tumble.link = std::remainder(glm::angle(link), TURN);
    if (std::abs(tumble.link) > 0.001f)
        tumble.link_axis = glm::axis(link);
    return tumble;
}

void BoardDice3D::process(double delta)
{
    _clock += delta;
    if (_clock >= TOTAL_SECONDS) {
        _rest_at(_to);
        return roll_landed.emit();
    }
    _pair = _pair_at(_clock);
    for (int i = 0; i < _count; i++)
        _pose(i, std::max(_clock - SECOND_DIE_DELAY * i, 0.0));
}

/// The dice fly straight, touch down a little before their place, and roll onto it.
BoardDice3D::Pair BoardDice3D::_pair_at(double time) const
{
    constexpr float AIR_SPREAD = 0.11f; // keeps the dice apart while they turn
    constexpr float ROLL = 0.13f;
    const float air = float(std::clamp((time - SECOND_DIE_DELAY) / (AIR_SECONDS - SECOND_DIE_DELAY), 0.0, 1.0));
    const float ground = float(std::clamp((time - AIR_SECONDS) / (BOUNCE_SECONDS + SETTLE_SECONDS), 0.0, 1.0));
    const float roll = ROLL / std::max(glm::distance(_from.middle, _to.middle), 4 * ROLL);
    const float share = (1 - roll) * air + roll * ground * (2 - ground);
    const float spread = _count == 2 ? AIR_SPREAD * std::sin(glm::pi<float>() * share) : 0;
    return {glm::mix(_from.middle, _to.middle, share), std::lerp(_from.angle, _to.angle, share),
        std::lerp(_from.reach, _to.reach, share) + spread};
}

void BoardDice3D::_pose(int die, double time)
{
    constexpr float JUMP_HEIGHT = 1;
    constexpr float BOUNCE_HEIGHT = 0.1f;
    constexpr float EDGE = TURN * 0.375f; // the die lands on an edge, more than one face before its final one
    constexpr float ROCKING = 0.16f;
    const Tumble& tumble = _tumbles[std::size_t(die)];
    const auto share = [&](double length) { return float(std::clamp(time / length, 0.0, 1.0)); };
    const auto rolled = [&](float angle_left) { return glm::angleAxis(-angle_left, tumble.axis) * tumble.end; };

    if (time < AIR_SECONDS) {
        const float u = share(AIR_SECONDS);
        const Quat turn =
            rolled(std::lerp(tumble.spin, EDGE, u)) * glm::angleAxis(tumble.link * (1 - u), tumble.link_axis);
        return _place(die, turn, JUMP_HEIGHT * 4 * u * (1 - u), 1, 1);
    }
    time -= AIR_SECONDS;
    if (time < BOUNCE_SECONDS) {
        const float u = share(BOUNCE_SECONDS);
        return _place(die, rolled(EDGE * (1 - u)), BOUNCE_HEIGHT * 4 * u * (1 - u), 1, 1);
    }
    time -= BOUNCE_SECONDS;
    const float u = share(SETTLE_SECONDS);
    _place(die, rolled(-ROCKING * std::sin(glm::pi<float>() * u) * (1 - u)), 0, 1, 1);
}

void BoardDice3D::_place(int die, Quat turn, float lift, float height, float growth)
{
    const float side = die == 0 ? -_pair.reach : _pair.reach;
    const Vec2 place = _pair.middle + Vec2(std::cos(_pair.angle), std::sin(_pair.angle)) * side;
    Die3D& shown = *_dice[std::size_t(die)];
    shown.set_position({place.x, 0, place.y});
    shown.set_turn(turn);
    constexpr float BOARD = LudoBoardLayout::CENTER.x + board_meshes::FRAME;
    const bool is_over_board = std::max(std::abs(place.x), std::abs(place.y)) < BOARD;
    shown.set_shape(DIE_SIZE * growth, lift, height, is_over_board ? board_meshes::THICKNESS : 0);
}
