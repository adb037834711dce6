/*
 * Draws a ring of dice around a point and turns pointer input into a choice among them. Events of
 * the match keep a ledger of dice, the active pawn and its playable dice up to date even while the
 * menu is hidden; the branches and die faces exist only while it is visible. A request opens the
 * menu, input picks a branch by its direction, and the choice goes to the turn manager after the
 * menu has closed.
 */
#include "game/table/hud/dice/dice_pie_menu.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/widgets/dice/die_face.h"
#include "game/table/board/input_order.h"
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>

static constexpr float TURN = glm::two_pi<float>();

// Screen y grows downwards, hence the negated cosine. Branch 1 of 4 with radius 80 has an angle of
// a quarter turn and lies at (80, 0), to the right.
Vec2 DicePieMenu::branch_offset(int index, int branch_count, float radius)
{
    if (branch_count <= 0)
        return {};
    const float angle = TURN * float(index) / float(branch_count);
    return Vec2(std::sin(angle), -std::cos(angle)) * radius;
}

// The inverse of branch_offset(): swapping the arguments of atan2 measures the angle clockwise
// from the top. Each branch owns the sector around it, whatever the distance beyond the dead zone.
int DicePieMenu::branch_index_at(Vec2 delta, int branch_count, float dead_zone)
{
    if (branch_count <= 0 || glm::length(delta) < dead_zone)
        return -1;
    const float turns = std::atan2(delta.x, -delta.y) / TURN;
    const int nearest = int(std::round((turns < 0 ? turns + 1 : turns) * float(branch_count)));
    // Directions just left of the top round up to `branch_count` and belong to branch 0: for (-10,
    // -100) and 4 branches, 0.984 * 4 rounds to 4, which becomes 0.
    return nearest % branch_count;
}

// A shorter side of 400 gives 84. Below about 362 the minimum of 76 applies, above about 457 the
// maximum of 96.
float DicePieMenu::radius_for_viewport(Vec2 size)
{
    return std::clamp(std::min(size.x, size.y) * RADIUS_FRACTION, RADIUS_MIN_DP, RADIUS_MAX_DP);
}

// ---------------------------------------------------------------------------------------------------------------------

DicePieMenu::DicePieMenu()
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    join_group(NavStack::SHEET_GROUP);
    hide();
}

void DicePieMenu::ready()
{
    auto& events = service<GameEvents>();
    events.pawn_pie_requested.connect(this, &DicePieMenu::_open);
    events.dice_pool_changed.connect(this, [this](int, const DicePool& pool) {
        _ledger.note_pool(pool);
        _rebuild();
    });
    events.turn_state_changed.connect(this, [this](TurnState, TurnState state) {
        // The wait for a roll begins a new turn, so played dice of the last one are forgotten.
        if (state == TurnState::WAITING_FOR_ROLL)
            _ledger.reset();
        if (state != TurnState::WAITING_FOR_SELECTION)
            close();
    });
    events.presentation_busy_changed.connect(this, &DicePieMenu::_rebuild);
    events.active_pawn_changed.connect(this, [this](int, int pawn_id, const Ids& playable) {
        // A different pawn makes the ring's position wrong, so the menu closes. For the same pawn
        // only the playable dice are refreshed.
        if (std::exchange(_active_pawn_id, pawn_id) != pawn_id)
            close();
        _playable_ids = playable;
        _rebuild();
    });
    if (auto* settings = find_service<SettingsManager>())
        settings->pie_menu_changed.connect(this, [this](bool is_enabled) {
            if (!is_enabled)
                close();
        });
    // Ends the red ring around a refused die.
    _flash.timeout.connect(this, [this] {
        _refused = -1;
        queue_redraw();
    });
    // Handle input before the board does: the pointer that opened the menu also presses a pawn there.
    constexpr int BEFORE_BOARD = input_order::DRAG + 10;
    // The listener stays registered while the menu is hidden, and is_shown() keeps it from taking
    // input then.
    tree().input().listen(
        *this, Input::FIRST, [this](const InputEvent& event) { return is_shown() && _on_input(event); }, BEFORE_BOARD);
}

float DicePieMenu::_radius() const
{
    return radius_for_viewport(interface().size());
}

void DicePieMenu::_open(int pawn_id, Vec2 point, bool is_held)
{
    const auto* settings = find_service<SettingsManager>();
    // Requests for a pawn that is not the active one are dropped, because `_playable_ids` belongs
    // to the active pawn.
    if (!settings || !settings->pie_menu_enabled || pawn_id != _active_pawn_id)
        return;
    // Reaches from the middle to the outer edge of a branch, plus 8: with radius 84 it is 84 *
    // 1.25 + 8 = 113.
    const float margin = _radius() * (1 + BRANCH_DIAMETER_RATIO / 2) + 8;
    // The menu has no size of its own before it is shown.
    const Vec2 room = interface().size();
    const bool fits = room.x > 2 * margin || room.y > 2 * margin;
    // The inner max keeps the upper bound from falling below the lower one when only one direction
    // has enough room. If neither has, the ring is centred on the screen.
    _center = fits ? glm::clamp(point, Vec2(margin), glm::max(room - margin, Vec2(margin))) : room * 0.5f;
    _is_continuous = is_held;
    _hovered = _refused = -1;
    // Has to come before _rebuild(), which does nothing while the menu is hidden.
    show();
    _rebuild();
    if (_branches.empty())
        close();
}

// Several events call this whether or not the menu is open, so a hidden menu returns at once.
void DicePieMenu::close()
{
    if (!is_visible())
        return;
    hide();
    _flash.stop();
    _hovered = _refused = -1;
    _is_continuous = false;
    _branches.clear();
    free_children();
}

void DicePieMenu::_rebuild()
{
    if (!is_visible())
        return;
    free_children();
    _branches.clear();
    // Asking the ledger also marks the returned dice as revealed. Dice of a roll still being
    // presented are left out and join the ring when presentation_busy_changed rebuilds it.
    const auto entries = _ledger.renderable(service<TurnManager>().is_presenting());
    const int count = int(entries.size());
    const float side = _radius() * BRANCH_DIAMETER_RATIO * 0.72f;
    for (int i = 0; i < count; i++) {
        const auto& die = entries[std::size_t(i)];
        const Vec2 place = _center + branch_offset(i, count, _radius());
        auto& face = add<DieFace>(die.value, side);
        face.set_position(place - side / 2);
        face.set_opacity(die.used ? 0.35f : 1);
        // A used die stays in the ring, faded, but can't be playable even if its id is still
        // listed.
        _branches.push_back({die.id, die.used, !die.used && _playable_ids.contains(die.id), place});
    }
    queue_redraw();
}

// Input ---------------------------------------------------------------------------------------------------------------

bool DicePieMenu::_on_input(const InputEvent& event)
{
    if (event.kind == InputEvent::Kind::KEY_DOWN && event.key == Key::ESCAPE) {
        close();
        return true;
    }
    if (!event.is_pointer())
        return false;
    const Vec2 delta = event.position - _center;
    const int branch = branch_index_at(delta, int(_branches.size()), _radius() * DEAD_ZONE_RATIO);
    if (event.kind == InputEvent::Kind::MOVE) {
        // Redraws only when the pointer enters another sector.
        if (std::exchange(_hovered, branch) != branch)
            queue_redraw();
        // Moves are swallowed only while the opening pointer is held; otherwise they pass on to
        // the board.
        return _is_continuous;
    }
    // The first release ends the sliding mode, so later ones choose nothing. Released near the
    // middle or cancelled, the pointer leaves the menu open for a tap.
    if (event.is_tap_up() && std::exchange(_is_continuous, false)) {
        _hovered = event.is_cancelled ? -1 : branch;
        if (_hovered >= 0)
            _choose(_hovered);
        queue_redraw();
    }
    if (event.is_tap_down()) {
        // With radius 84, a tap closes the menu within about 28 of the middle or beyond about 155.
        if (branch < 0 || glm::length(delta) > _radius() * OUTER_LIMIT_RATIO)
            close();
        else
            _choose(branch);
    }
    return event.kind != InputEvent::Kind::RELEASE; // the board may have received the press, and needs its release too
}

void DicePieMenu::_choose(int branch)
{
    // A copy, because close() clears `_branches` before the id is used.
    const Branch chosen = _branches[std::size_t(branch)];
    if (!chosen.playable) {
        _refused = branch;
        _flash.start(REJECT_FLASH_SECONDS);
        return queue_redraw();
    }
    close();
    service<TurnManager>().apply_die_to_active_pawn(chosen.id);
}

void DicePieMenu::draw(Canvas& canvas)
{
    constexpr Color BACKDROP_COLOR{0.04f, 0.05f, 0.08f, 0.55f}, DEAD_ZONE_COLOR{0.04f, 0.05f, 0.08f, 0.85f};
    constexpr Color BRANCH_PLAYABLE_COLOR{0.16f, 0.19f, 0.27f, 0.98f}, BRANCH_BLOCKED_COLOR{0.1f, 0.11f, 0.15f, 0.85f};
    constexpr Color HOVER_COLOR{1, 0.84f, 0.35f}, REJECT_COLOR{0.9f, 0.29f, 0.29f}, SPENT_COLOR{1, 1, 1, 0.55f};
    const float disc = _radius() * BRANCH_DIAMETER_RATIO / 2;
    canvas.disc(_center, _radius() + disc + 6, BACKDROP_COLOR);
    for (int i = 0; i < int(_branches.size()); i++) {
        const Branch& branch = _branches[std::size_t(i)];
        canvas.disc(branch.position, disc, branch.playable ? BRANCH_PLAYABLE_COLOR : BRANCH_BLOCKED_COLOR);
        // Refusal takes precedence over hovering, and a blocked die gets no hover ring.
        if (i == _refused || (i == _hovered && branch.playable))
            canvas.ring(branch.position, disc + 2, 3, i == _refused ? REJECT_COLOR : HOVER_COLOR);
        // Both axes are shifted by 0.62 of the disc's radius, so the diagonal stroke ends at about
        // 0.88 of it, inside the disc.
        if (branch.used)
            canvas.line(branch.position - disc * 0.62f, branch.position + disc * 0.62f, 2, SPENT_COLOR);
    }
    canvas.disc(_center, _radius() * DEAD_ZONE_RATIO, DEAD_ZONE_COLOR);
}
