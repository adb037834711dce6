/*
 * Keeps the scene in step with the race by comparing the nodes it already holds with the
 * controller's state. Each state_changed runs refresh(), whose sync steps free what is gone and
 * add what is new, so nodes that stay aren't rebuilt or animated again. Targets and free mine
 * cells are marked on request instead, and the two screen lookups turn a touched point back into a
 * move or a cell. move() then swings the nodes found in the same containers, so a pointer has to
 * leave its container when its node is freed.
 */
#include "game/table/runner/board/runner_board_view.h"
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/board/board_manager.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/runner/board/runner_shapes.h"

using marks::add_part;
using marks::CELL_PITCH;
using marks::flat_ring;
using marks::HEIGHT_OFFSET;

static void _free_all(std::vector<Node3D*>& nodes)
{
    // The list is emptied before the nodes are freed, so move() can't reach a freed node through
    // it.
    for (Node3D* node : std::exchange(nodes, {}))
        node->queue_free();
}

/// Lets a node grow to its full size.
static void _pop_in(Node3D& node, double seconds)
{
    if (Motion::reduced())
        return;
    // The node's present scale is taken as its full size, so callers must set the scale before
    // calling this. A target scaled to CELL_PITCH starts at a fifth of that and grows back to it.
    const Vec3 full = node.scale();
    node.set_scale(full * 0.2f);
    tween(node).scale(full).over(seconds).curve(BACK_OUT);
}

void RunnerBoardView::ready()
{
    // Without a controller nothing is connected, and setting one later doesn't make up for it.
    if (!controller)
        return;
    controller->state_changed.connect(this, &RunnerBoardView::refresh);
    _connect_effects();
    // The race may already have mines or waves when the view enters the tree, so it is drawn now
    // rather than at the next signal.
    refresh();
}

void RunnerBoardView::refresh()
{
    if (!controller)
        return;
    _sync_mines();
    _sync_bonuses();
    _sync_waves();
    _sync_shields();
    wake();
}

Vec3 RunnerBoardView::progress_world_position(int seat, int progress) const
{
    // Falls back to the origin when there is no board.
    return board_manager ? board_manager->world_position_for_progress(seat, progress) : Vec3(0);
}

// Mines and bonuses ---------------------------------------------------------------------------------------------------

void RunnerBoardView::_sync_mines()
{
    // A mine is also stale if its cell now holds one of another owner. If seat 2's mine has
    // replaced seat 0's on cell 12, the old figure goes here and the loop below adds one in the
    // new colour. This has to run first, as that loop skips cells that are still in the map.
    std::erase_if(_mines, [&](const auto& shown) {
        const RunnerMine* mine = controller->session.mine_at(shown.first);
        const bool is_gone = !mine || mine->owner != shown.second.owner;
        if (is_gone)
            shown.second.figure->queue_free();
        return is_gone;
    });
    for (const RunnerMine& mine : controller->mines()) {
        if (_mines.contains(mine.cell))
            continue;
        auto& figure = add<MineFigure>(runner_shapes::mine_color(mine.owner));
        figure.set_name(fmt::format("Mine_{}", mine.cell));
        figure.set_position(ring_world_position(mine.cell) + UP * HEIGHT_OFFSET);
        figure.rest();
        figure.drop_in();
        _mines[mine.cell] = {&figure, mine.owner};
    }
}

bool RunnerBoardView::is_mine_shown_active(int cell) const
{
    const auto shown = _mines.find(cell);
    // With a viewer seat of its own, the view leaves out the viewer's mines, which therefore stay
    // still in move(). A cell without a shown figure is never active.
    return shown != _mines.end() && (viewer_seat < 0 || shown->second.owner != viewer_seat);
}

void RunnerBoardView::_sync_bonuses()
{
    // Works as for mines, with the bonus type in place of the owner.
    std::erase_if(_bonuses, [&](const auto& shown) {
        const RunnerBonus* bonus = controller->session.bonus_at(shown.first);
        const bool is_gone = !bonus || bonus->type != shown.second.type;
        if (is_gone)
            shown.second.root->queue_free();
        return is_gone;
    });
    for (const RunnerBonus& bonus : controller->bonuses()) {
        if (_bonuses.contains(bonus.cell))
            continue;
        const Color color = runner_shapes::color_of(bonus.type);
        auto& root = add<Node3D>();
        root.set_name(fmt::format("Bonus_{}", bonus.cell));
        root.set_position(ring_world_position(bonus.cell) + UP * HEIGHT_OFFSET);
        // The parts below are measured in cells, and the root's scale turns that into world size.
        // It must be set before _pop_in() reads it.
        root.set_scale(CELL_PITCH);
        add_part(root, "Base", flat_ring(0.3f, 0.42f), Vec3(0), color);
        add_part(root, "Fill", flat_ring(0, 0.32f), Vec3(0), color.with_alpha(0.3f));
        auto& icon = add_part(root, "Icon", runner_shapes::bonus_icon(bonus.type), {0, 0.45f, 0});
        _pop_in(root, 0.3);
        // The icon is kept apart from the root because move() animates only the icon. The root's
        // scale is left to _pop_in().
        _bonuses[bonus.cell] = {&root, &icon, bonus.type};
    }
}

// Waves ---------------------------------------------------------------------------------------------------------------

int RunnerBoardView::wave_node_count() const
{
    return int(std::ranges::count_if(_waves, [](const Node3D* wave) { return wave != nullptr; }));
}

void RunnerBoardView::_sync_waves()
{
    // The key holds all that the drawing takes from the controller. Speed 3 with fronts 5 and -1
    // for the first two seats begins "3 5 -1".
    std::string key = std::to_string(controller->wave_speed());
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        key += fmt::format(" {}", controller->wave_of(seat));
    // Most state changes, such as a placed mine, don't concern the waves. Leaving early keeps them
    // from restarting a slide or rebuilding the danger marks.
    if (std::exchange(_wave_key, key) == key)
        return;
    _free_all(_wave_marks);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        Node3D*& wave = _waves[std::size_t(seat)];
        const int front = controller->wave_of(seat);
        // A negative front means that the seat has no wave. The slot is cleared along with the
        // node, as move() and wave_node_count() rely on null for a missing wave.
        if (front < 0 && wave)
            std::exchange(wave, nullptr)->queue_free();
        if (front < 0 || controller->wave_speed() <= 0)
            continue;
        const Vec3 place = progress_world_position(seat, front);
        // At the last progress the next cell is clamped to the wave's own, which makes this vector
        // zero.
        const Vec3 ahead = progress_world_position(seat, std::min(front + 1, RunnerSession::WAVE_END_PROGRESS)) - place;
        const bool is_new = !wave;
        if (is_new) {
            wave = &add_part(*this, fmt::format("Wave_{}", seat), runner_shapes::wave_wall(seat));
            wave->set_scale(CELL_PITCH);
        }
        // A new wave is put straight on its cell, since a tween would make it slide in from the
        // origin.
        if (is_new || Motion::reduced())
            wave->set_position(place);
        else
            tween(*wave).position(place).over(0.6).curve(SINE_IN_OUT);
        // A zero vector has no direction, so a wave at its end keeps the heading it had.
        if (glm::length(ahead) > 0.001f)
            wave->set_rotation({0, PawnFigure::heading_from_direction(ahead), 0});
        if (_is_viewers(seat))
            _show_danger(seat, front);
    }
}

/// Marks the cells that the wave will reach next.
void RunnerBoardView::_show_danger(int seat, int front)
{
    // A front at 10 with speed 3 marks 11, 12 and 13. A wave already at its end marks nothing.
    const int last = std::min(front + controller->wave_speed(), RunnerSession::WAVE_END_PROGRESS);
    for (int progress = front + 1; progress <= last; progress++) {
        // The height lies between that of mines and bonuses (1) and that of targets (2), so that
        // overlapping flat rings don't share a plane.
        auto& mark = add_part(*this, "Danger", flat_ring(0.2f, 0.34f),
            progress_world_position(seat, progress) + UP * (1.5f * HEIGHT_OFFSET),
            runner_shapes::WAVE_DANGER.with_alpha(0.85f));
        mark.set_scale(CELL_PITCH);
        _wave_marks.push_back(&mark);
    }
}

// Shields -------------------------------------------------------------------------------------------------------------

/// Shields are attached to the pawn figures, so that they move with them.
void RunnerBoardView::_sync_shields()
{
    if (!pawn_controller || !board_manager)
        return;
    for (const Pawn& pawn : board_manager->all_pawns) {
        PawnFigure* figure = pawn_controller->get_pawn_body(pawn.id);
        if (!figure)
            continue;
        // The bubble is looked up by name on the figure instead of being listed here, so no
        // pointer is left behind when a figure goes, and a new figure simply gets a new bubble.
        auto* bubble = figure->socket.find("RunnerShield");
        // A shield that the session still holds for a pawn off the ring isn't drawn.
        const bool has_shield = controller->session.has_shield(pawn.id) && pawn.state == PawnState::RING;
        if (bubble && !has_shield)
            bubble->queue_free();
        // Only a shielded pawn without a bubble gets past this point.
        if (bubble || !has_shield)
            continue;
        auto& shield = add_part(figure->socket, "RunnerShield", marks::bubble(), UP * (0.45f * CELL_PITCH),
            runner_shapes::BONUS_SHIELD_COLOR);
        shield.set_scale(0.6f * CELL_PITCH);
        _pop_in(shield, 0.3);
    }
}

// Possible moves and mines --------------------------------------------------------------------------------------------

void RunnerBoardView::show_mine_cells(bool shown)
{
    // Old marks go first in either case, so showing the cells twice rebuilds them instead of
    // doubling them.
    _free_all(_mine_cells);
    if (!shown || !controller)
        return;
    for (const int cell : controller->free_mine_cells()) {
        auto& mark = add_part(*this, "FreeCell", flat_ring(0.2f, 0.28f),
            ring_world_position(cell) + UP * (2 * HEIGHT_OFFSET), ink::PINK.with_alpha(0.8f));
        mark.set_scale(CELL_PITCH);
        _mine_cells.push_back(&mark);
    }
}

void RunnerBoardView::show_targets(std::span<const RunnerMove> moves, int seat)
{
    for (const Target& target : std::exchange(_targets, {}))
        target.node->queue_free();
    _free_all(_path_dots);
    for (const RunnerMove& move : moves)
        _add_target(move, seat);
    wake();
}

std::vector<int> RunnerBoardView::targets() const
{
    // Follows the order of the moves that were shown. Two pawns with the same destination give the
    // same progress twice.
    std::vector<int> places;
    for (const Target& target : _targets)
        places.push_back(target.move.progress);
    return places;
}

void RunnerBoardView::_add_target(const RunnerMove& move, int seat)
{
    const bool is_finish = move.state == PawnState::FINI;
    // The mine is tested first, so its warning colour wins over the finish colour.
    const Color color = move.mine >= 0 ? runner_shapes::TARGET_DANGER
        : is_finish                    ? runner_shapes::TARGET_FINISH
                                       : runner_shapes::TARGET_COLOR;
    const Vec3 place = progress_world_position(seat, move.progress);
    auto& node = add<Node3D>();
    node.set_name(fmt::format("Target_{}", move.pawn));
    node.set_position(place + UP * (2 * HEIGHT_OFFSET));
    node.set_scale(CELL_PITCH);
    add_part(node, "Fill", flat_ring(0, 0.4f), Vec3(0), color.with_alpha(0.35f));
    auto& ring = add_part(node, "Ring", flat_ring(0.36f, 0.48f), {0, 0.01f, 0}, color);
    auto& chevron = add_part(node, "Chevron", runner_shapes::pointer(color, is_finish), {0, 0.7f, 0});
    _pop_in(node, 0.18);
    // The place on the board is stored without the lift of the node, because target_at_screen()
    // measures from there.
    _targets.push_back({move, place, &node, &chevron, &ring});
    _add_path(move, seat, color.with_alpha(0.85f));
}

void RunnerBoardView::_add_path(const RunnerMove& move, int seat, Color color)
{
    constexpr int LONGEST = 7;
    const Pawn* pawn = board_manager ? board_manager->get_pawn_by_id(move.pawn) : nullptr;
    // A pawn in MAISON has no cells to walk along, and a path of more than 7 steps gets no dots at
    // all.
    if (!pawn || pawn->state == PawnState::MAISON || move.progress - pawn->progress > LONGEST)
        return;
    // Both ends are left out: from 10 to 14 the dots are on 11, 12 and 13.
    for (int progress = pawn->progress + 1; progress < move.progress; progress++) {
        auto& dot = add_part(*this, "PathDot", flat_ring(0, 0.12f),
            progress_world_position(seat, progress) + UP * (2 * HEIGHT_OFFSET), color);
        dot.set_scale(CELL_PITCH);
        _path_dots.push_back(&dot);
    }
}

/// Returns how far a point of the screen is from a place on the board, or nothing if a finger there wouldn't touch it.
static std::optional<float> _reach(const Camera& camera, Vec3 place, Vec2 point)
{
    constexpr float LEAST = 22;
    // A place behind the camera has no meaningful projection and could otherwise seem to be under
    // the finger.
    if (camera.is_behind(place))
        return {};
    const float distance = glm::distance(camera.project(place), point);
    // The radius follows the zoom but stays large enough to hit. A cell 50 units wide on the
    // screen gives 40, while one of 20 units would give 16 and gets 22.
    const float radius = std::max(LEAST, 0.8f * CELL_PITCH * camera.units_at(place));
    return distance <= radius ? std::optional(distance) : std::nullopt;
}

std::optional<RunnerMove> RunnerBoardView::target_at_screen(Vec2 point, const Camera* camera) const
{
    std::optional<RunnerMove> nearest;
    float least = INFINITY;
    // The touch areas of neighbouring targets can overlap, so the nearest wins. On a tie the
    // earlier one stays.
    for (const Target& target : _targets)
        if (const auto distance = camera ? _reach(*camera, target.world, point) : std::nullopt;
            distance && *distance < least) {
            least = *distance;
            nearest = target.move;
        }
    return nearest;
}

int RunnerBoardView::free_cell_at_screen(Vec2 point, const Camera* camera) const
{
    int nearest = -1;
    float least = INFINITY;
    if (!camera || !controller)
        return nearest;
    // Asks the controller rather than the drawn rings, so it works whether or not
    // show_mine_cells() is on.
    for (const int cell : controller->free_mine_cells())
        if (const auto distance = _reach(*camera, ring_world_position(cell), point); distance && *distance < least) {
            least = *distance;
            nearest = cell;
        }
    return nearest;
}

// Animation -----------------------------------------------------------------------------------------------------------

void RunnerBoardView::move(double time, double)
{
    const auto swing = [time](double speed, double phase = 0) { return float(std::sin(speed * time + phase)); };
    if (!Motion::loops())
        return;
    // The cell number shifts the time, so that mines don't move in unison.
    for (const auto& [cell, mine] : _mines)
        if (is_mine_shown_active(cell))
            mine.figure->move(time + 0.13 * cell);
    for (const auto& [cell, bonus] : _bonuses) {
        // Set from the absolute time around the resting height of 0.45, between 0.37 and 0.53, so
        // no drift builds up over the frames.
        bonus.icon->set_position({0, 0.45f + 0.08f * swing(3, cell), 0});
        bonus.icon->set_rotation({0, float(1.6 * time), 0});
    }
    // Only the height swings, from 0.88 to 1.12 of a cell. The position belongs to the tween in
    // _sync_waves().
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        if (Node3D* wave = _waves[std::size_t(seat)])
            wave->set_scale(Vec3(1, 1 + 0.12f * swing(4, seat), 1) * CELL_PITCH);
    for (Node3D* mark : _wave_marks)
        mark->set_scale(Vec3(1 + 0.12f * swing(5)) * CELL_PITCH);
    for (const Target& target : _targets) {
        target.chevron->set_position({0, 0.7f + 0.14f * swing(6), 0});
        target.chevron->set_rotation({0, float(2 * time), 0});
        // Scales the ring, not the target's root, which _pop_in() may still be growing. The
        // thickness along y stays as it is.
        target.ring->set_scale(Vec3(1 + 0.06f * swing(6), 1, 1 + 0.06f * swing(6)));
    }
}
