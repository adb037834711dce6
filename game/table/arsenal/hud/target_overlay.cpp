/*
 * Keeps a dimming layer, markers, item icons and landing labels aligned with the cells and pawns
 * of the 3D board while the player aims an item. begin() starts a round of aiming, and the setters
 * store their input and go through _changed(), which projects the board onto the screen, cuts the
 * lit areas and places the parts, in that order. After that, _follow_board() repeats the work when
 * a projected position has moved, while process() advances the animation clock. The hit tests read
 * the same projections from _cells and _pawns, with -1 standing for no target or cell.
 */
#include "game/table/arsenal/hud/target_overlay.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/world/world_view.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/arsenal/hud/target_colors.h"
#include "game/table/board/pawns/pawn_controller.h"
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>

using Layout = LudoBoardLayout;

// Both scale with Layout::CELL_PITCH. The ring is 1.1 cells wide, which SeenPawn::extent() divides
// out again to get the width of one cell.
static constexpr float PAWN_RING_RADIUS = 0.55f, PAWN_HEIGHT = 1; ///< in cells
static constexpr double VEIL_FADE = 0.2;

static bool _has(const std::vector<int>& list, int item)
{
    return std::ranges::find(list, item) != list.end();
}

// The parts are created in the order in which the header declares these members, whatever the
// order written here, so moving a declaration there changes the order of the children.
ArsenalTargetOverlay::ArsenalTargetOverlay()
    : _veil(add_part<Veil>(*this, "Veil")),
      _marks(add_part<Drawn>(*this, "Marks", [this](Canvas& canvas) { _draw_marks(canvas); })),
      _ghost(add_part<ItemGlyph>(*this, "Ghost")),
      _anchor_glyph(add_part<ItemGlyph>(*this, "AnchorGlyph"))
{
    set_name("TargetOverlay");
    place(anchors::FULL);
    _marks.place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    clear();
}

void ArsenalTargetOverlay::begin(
    Kind kind, std::vector<int> targets, Color accent, std::vector<int> hot, std::vector<int> lit_pawns)
{
    clear();
    _kind = kind;
    _targets = std::move(targets);
    _accent = accent;
    _hot = std::move(hot);
    _lit_pawns = std::move(lit_pawns);
    _is_active = true;
    _clock = _snapped_at = 0;
    // The fade starts from 0 and process() raises it with the clock. With reduced motion the veil
    // is there at once.
    _veil.set_opacity(Motion::reduced() ? 1 : 0);
    _veil.show();
    _changed();
}

void ArsenalTargetOverlay::clear()
{
    // Must come first: clear_preview() below ends in _changed(), which returns at once while
    // inactive instead of projecting and lighting a half-cleared state.
    _is_active = false;
    for (auto* list : {&_targets, &_hot, &_lit_pawns, &_frozen})
        list->clear();
    _snap = _bad = _anchor = -1;
    _has_ghost = _has_ghost_3d = _has_anchor_glyph = false;
    _bright.clear();
    clear_preview();
    _cells.fill({});
    _pawns.clear();
    for (Control* part : std::initializer_list<Control*>{&_veil, &_ghost, &_anchor_glyph})
        part->hide();
    set_process(false);
    _marks.queue_redraw();
}

void ArsenalTargetOverlay::_changed()
{
    if (!_is_active)
        return;
    // Restarts the period during which process() keeps animating, so each change makes the marks
    // move again.
    _changed_at = _clock;
    set_process(true);
    // Lighting and placing read _cells and _pawns, so both projections have to be up to date
    // before them.
    _project_cells();
    _project_pawns();
    _light();
    _place_parts();
    _marks.queue_redraw();
}

void ArsenalTargetOverlay::set_snap(int target)
{
    target = _has(_targets, target) ? target : -1;
    // Aiming at the same target again leaves _snapped_at alone, so an animation timed from it
    // isn't restarted by repeated calls.
    if (std::exchange(_snap, target) == target)
        return;
    _snapped_at = _clock;
    _changed();
}

void ArsenalTargetOverlay::set_bad_cell(int ring_index)
{
    _bad = _kind == CELL && ring_index >= 0 ? ring_index : -1;
    _changed();
}

void ArsenalTargetOverlay::set_preview(std::vector<int> path, std::vector<Landing> landings)
{
    _path = std::move(path);
    _landings = std::move(landings);
    // The labels are rebuilt in the order of _landings, because _place_parts() pairs the two lists
    // by index. They must be complete before _changed() runs.
    for (Control* label : std::exchange(_labels, {}))
        label->queue_free();
    for (const Landing& landing : _landings) {
        auto& label = add_part<PanelBox>(*this, fmt::format("Landing{}", landing.ring_index));
        StyleBox box = StyleBox::flat(landing.capture ? target_colors::CAPTURE_PINK : ink::DARK, 12);
        box.border = Sides::all(2);
        box.border_color = {};
        box.margin = {8, 1, 8, 2};
        label.override_theme("panel", box);
        label.set_pointer_mode(PointerMode::IGNORE);
        auto& text = label.add<Label>(landing.label, "BodyM");
        text.override_theme("text_size", 14.f);
        text.set_translated(false);
        text.set_pointer_mode(PointerMode::IGNORE);
        _labels.push_back(&label);
    }
    _changed();
}

void ArsenalTargetOverlay::set_ghost(ItemId item)
{
    _has_ghost = item != ItemId::NONE;
    _ghost.set_item(item);
    _changed();
}

void ArsenalTargetOverlay::set_ghost_3d(bool on)
{
    if (std::exchange(_has_ghost_3d, on) != on)
        _changed();
}

void ArsenalTargetOverlay::set_anchor_cell(int ring_index, ItemId item)
{
    _anchor = ring_index;
    _has_anchor_glyph = item != ItemId::NONE;
    _anchor_glyph.set_item(item);
    _changed();
}

void ArsenalTargetOverlay::set_frozen(std::vector<int> pawn_ids)
{
    _frozen = std::move(pawn_ids);
    _changed();
}

void ArsenalTargetOverlay::set_bright(std::vector<Rect> places)
{
    // Without this test, repeated calls with the same panels would keep restarting the animation
    // period in _changed().
    if (_bright == places)
        return;
    _bright = std::move(places);
    _changed();
}

// Positions on the screen ---------------------------------------------------------------------------------------------

const Camera* ArsenalTargetOverlay::_eye() const
{
    return is_in_tree() ? WorldView::camera_on(*this) : nullptr;
}

// Starts from an empty array, so that without a camera, or for a cell that is skipped, the entry
// stays empty and counts as not visible.
bool ArsenalTargetOverlay::_project_cells()
{
    const Camera* eye = _eye();
    auto cells = std::exchange(_cells, {});
    for (int cell = 0; eye && cell < BoardConfig::RING_SIZE; cell++) {
        const Vec3 middle = Layout::center_of(Layout::ring_cell(cell));
        constexpr float HALF = Layout::CELL_PITCH / 2;
        // The corners go around the cell, since _side(), _contains() and the veil treat
        // neighbouring entries as the ends of an edge.
        const Vec3 corners[]{{-HALF, 0, -HALF}, {HALF, 0, -HALF}, {HALF, 0, HALF}, {-HALF, 0, HALF}};
        // A point behind the camera has no meaningful place on the screen, so one such corner is
        // enough to drop the whole cell.
        if (std::ranges::any_of(corners, [&](Vec3 corner) { return eye->is_behind(middle + corner); }))
            continue;
        Quad quad;
        for (std::size_t i = 0; i < 4; i++)
            quad[i] = eye->project(middle + corners[i]);
        _cells[std::size_t(cell)] = quad;
    }
    return cells != _cells;
}

bool ArsenalTargetOverlay::_project_pawns()
{
    constexpr int POINTS = 24;
    const Camera* eye = _eye();
    // Collects lit pawns, frozen pawns and, when pawns are the targets, those too. A pawn that is
    // both frozen and a target is added once, so it gets a single entry in _pawns.
    std::vector<int> ids = _lit_pawns;
    for (const auto* more : {&_frozen, _kind == PAWN ? &_targets : nullptr})
        for (std::size_t i = 0; more && i < more->size(); i++)
            if (!_has(ids, (*more)[i]))
                ids.push_back((*more)[i]);
    std::vector<SeenPawn> visible;
    for (const int id : ids) {
        const PawnFigure* figure = eye && pawns ? pawns->get_pawn_body(id) : nullptr;
        if (!figure)
            continue;
        const Vec3 foot = figure->ground.global_position(), head = foot + UP * (PAWN_HEIGHT * Layout::CELL_PITCH);
        if (eye->is_behind(foot) || eye->is_behind(head))
            continue;
        // The ring is 24 points on the ground, 15 degrees apart, each projected on its own so that
        // it follows the perspective.
        SeenPawn pawn{id, eye->project(foot), eye->project(head), {}};
        for (int i = 0; i < POINTS; i++) {
            const float angle = glm::two_pi<float>() * float(i) / POINTS;
            pawn.ring.push_back(eye->project(
                foot + Vec3(std::cos(angle), 0, std::sin(angle)) * (PAWN_RING_RADIUS * Layout::CELL_PITCH)));
        }
        visible.push_back(std::move(pawn));
    }
    const bool has_moved = visible != _pawns;
    _pawns = std::move(visible);
    return has_moved;
}

// The pointer goes into _pawns and is valid only until the next _project_pawns() or clear().
const ArsenalTargetOverlay::SeenPawn* ArsenalTargetOverlay::_pawn(int id) const
{
    const auto found = std::ranges::find(_pawns, id, &SeenPawn::id);
    return found != _pawns.end() ? &*found : nullptr;
}

/// The width of a cell at the pawn's position.
float ArsenalTargetOverlay::SeenPawn::extent() const
{
    // Needs a ring that isn't empty, which _project_pawns() guarantees. A ring 110 units wide on
    // the screen gives 110 / 1.1 = 100.
    const auto [left, right] = std::ranges::minmax(ring, {}, &Vec2::x);
    return (right.x - left.x) / (2 * PAWN_RING_RADIUS);
}

static float _side(const Quad& quad)
{
    float sum = 0;
    for (std::size_t i = 0; i < 4; i++)
        sum += glm::distance(quad[i], quad[(i + 1) % 4]);
    return sum / 4;
}

// Works for whatever has been projected, not just for members of _targets. The infinite result
// makes every distance to an unseen target infinite, so nearest_target() can't choose it.
Vec2 ArsenalTargetOverlay::target_center(int target) const
{
    const SeenPawn* pawn = _kind == PAWN ? _pawn(target) : nullptr;
    if (pawn)
        return (pawn->foot + pawn->head) * 0.5f;
    if (_kind == CELL && target >= 0 && target < BoardConfig::RING_SIZE && _cells[std::size_t(target)])
        return center_of(*_cells[std::size_t(target)]);
    return Vec2(-std::numeric_limits<float>::infinity());
}

float ArsenalTargetOverlay::target_extent(int target) const
{
    const SeenPawn* pawn = _kind == PAWN ? _pawn(target) : nullptr;
    if (pawn)
        return pawn->extent();
    const bool is_cell = _kind == CELL && target >= 0 && target < BoardConfig::RING_SIZE;
    return is_cell && _cells[std::size_t(target)] ? _side(*_cells[std::size_t(target)]) : 0;
}

int ArsenalTargetOverlay::nearest_target(Vec2 point, float factor) const
{
    int nearest = -1;
    float least = std::numeric_limits<float>::infinity();
    for (const int target : _targets) {
        // Pawns get a larger reach than cells: with an extent of 50 and a factor of 1, a pawn is
        // caught within 70 units and a cell within 50. An unseen target has a reach of 0. Of two
        // targets at the same distance, the earlier one in _targets wins.
        const float reach = factor * target_extent(target) * (_kind == PAWN ? 1.4f : 1);
        const float distance = glm::distance(target_center(target), point);
        if (distance < reach && distance < least) {
            least = distance;
            nearest = target;
        }
    }
    return nearest;
}

// Counts the edges that have the point on their non-negative side. Inside a convex quad the count
// is 4 or 0, depending on the direction of the corners. For the square from (0, 0) to (10, 10),
// the point (5, 5) gives 4, and (15, 5) gives 3 because it is beyond the right edge.
static bool _contains(const Quad& quad, Vec2 point)
{
    int left = 0;
    for (std::size_t i = 0; i < 4; i++) {
        const Vec2 edge = quad[(i + 1) % 4] - quad[i], to = point - quad[i];
        left += edge.x * to.y - edge.y * to.x >= 0;
    }
    return left == 0 || left == 4;
}

int ArsenalTargetOverlay::cell_at(Vec2 point)
{
    // Projects anew because clear() empties _cells, so a cell can be found even while no targets
    // are shown.
    _project_cells();
    for (int cell = 0; cell < BoardConfig::RING_SIZE; cell++)
        if (const auto& quad = _cells[std::size_t(cell)]; quad && _contains(*quad, point))
            return cell;
    return -1;
}

// Following the board -------------------------------------------------------------------------------------------------

/// Dims everything except the targets, their previews and the pawns that matter.
void ArsenalTargetOverlay::_light()
{
    // Only cell targets belong in this list, as pawn targets are ids and are lit by the ellipses
    // below. Entries such as an _anchor of -1 are dropped by the range check.
    std::vector<int> lit = _kind == CELL ? _targets : std::vector<int>();
    lit.push_back(_anchor);
    lit.insert(lit.end(), _path.begin(), _path.end());
    for (const Landing& landing : _landings)
        lit.push_back(landing.ring_index);
    std::vector<Quad> quads;
    for (const int cell : lit)
        if (cell >= 0 && cell < BoardConfig::RING_SIZE && _cells[std::size_t(cell)])
            quads.push_back(*_cells[std::size_t(cell)]);
    std::vector<Veil::Ellipse> ellipses;
    // Each ellipse is centred halfway up the pawn and reaches beyond its foot and head. With an
    // extent of 50 and 60 units from foot to head, the radii are 31 and 30 + 20 = 50.
    for (const SeenPawn& pawn : _pawns)
        ellipses.push_back({(pawn.foot + pawn.head) * 0.5f,
            {0.62f * pawn.extent(), std::abs(pawn.foot.y - pawn.head.y) / 2 + 0.4f * pawn.extent()}});
    // Leaves room for a 3D preview that stands on the cell: for a quad of size 60 by 40, the
    // ellipse is 14 units above the middle, with radii of 36 and 38.
    if (_has_ghost_3d && _kind == CELL && _snap >= 0 && _cells[std::size_t(_snap)]) {
        const Vec2 quad = size_of(*_cells[std::size_t(_snap)]);
        const Vec2 middle = target_center(_snap) - Vec2(0, 0.35f * quad.y);
        ellipses.push_back({middle, {0.6f * quad.x, 0.95f * quad.y}});
    }
    _veil.light(std::move(quads), std::move(ellipses), _bright);
}

/// Moves a label up until it covers none of the previous ones, as cells can be close to each other.
void ArsenalTargetOverlay::_raise_above_others(std::size_t label)
{
    constexpr float GAP = 2;
    Control& raised = *_labels[label];
    const auto covers = [&raised](const Control* other) {
        const Rect place{other->position(), other->size()};
        return other->is_visible() && !place.intersection({raised.position(), raised.size()}).is_empty();
    };
    const auto before = std::span(_labels).first(label);
    // Searches from the start after each move, because the new place may cover another label.
    // Every move goes further up, so the loop ends. A label 24 high that covers one at y = 100
    // goes to y = 74, which leaves the gap of 2 below it.
    for (auto other = before.begin(); (other = std::ranges::find_if(before, covers)) != before.end();)
        raised.set_position({raised.position().x, (*other)->position().y - raised.size().y - GAP});
}

void ArsenalTargetOverlay::_place_parts()
{
    for (std::size_t i = 0; i < _labels.size(); i++) {
        // The clamp only keeps the index within the array. A label whose cell isn't visible is
        // hidden, and hidden labels don't push others up.
        const auto& quad = _cells[std::size_t(std::clamp(_landings[i].ring_index, 0, BoardConfig::RING_SIZE - 1))];
        _labels[i]->set_visible(quad.has_value());
        if (!quad)
            continue;
        const Vec2 needed = _labels[i]->minimum_size();
        _labels[i]->set_size(needed);
        _labels[i]->set_position(center_of(*quad) - Vec2(needed.x / 2, 0.9f * size_of(*quad).y + needed.y));
        // Compares with the labels before this one only, so they must already have their final
        // places.
        _raise_above_others(i);
    }

    // Is 0 when nothing is snapped or the target is out of view, which hides the ghost.
    const float extent = target_extent(_snap);
    _ghost.set_visible(_has_ghost && extent > 0);
    if (_ghost.is_visible()) {
        const SeenPawn* pawn = _kind == PAWN ? _pawn(_snap) : nullptr;
        // Grows with the target but stays readable on a distant board: an extent of 50 gives 65,
        // and below 20 the minimum of 26 applies.
        const float side = std::max(1.3f * extent, 26.f);
        const float over_board = _has_ghost_3d && !pawn ? 0.8f * extent : 0; // keeps the 3D preview visible
        _ghost.set_minimum_size({});
        _ghost.set_size(Vec2(side));
        _ghost.set_position((pawn ? pawn->head : target_center(_snap)) - Vec2(side / 2, 0.95f * side + over_board));
    }

    const auto* anchor = _anchor >= 0 && _cells[std::size_t(_anchor)] ? &*_cells[std::size_t(_anchor)] : nullptr;
    _anchor_glyph.set_visible(_has_anchor_glyph && anchor);
    if (_anchor_glyph.is_visible()) {
        const float side = std::max(1.15f * _side(*anchor), 24.f);
        _anchor_glyph.set_minimum_size({});
        _anchor_glyph.set_size(Vec2(side));
        _anchor_glyph.set_position(center_of(*anchor) - Vec2(side / 2, 0.9f * side + 0.15f * size_of(*anchor).y));
    }
}

void ArsenalTargetOverlay::ready()
{
    tree().frame_started.connect(this, &ArsenalTargetOverlay::_follow_board);
}

void ArsenalTargetOverlay::_follow_board()
{
    // The sum makes both projections run in every frame. With ||, a moved cell would skip the
    // pawns and leave them at their old places.
    if (!_is_active || int(_project_cells()) + int(_project_pawns()) == 0)
        return;
    _light();
    _place_parts();
    _marks.queue_redraw();
}

/// The marks move for a while after each change, then rest, so that waiting for the player costs nothing.
void ArsenalTargetOverlay::process(double seconds)
{
    constexpr double LIVELY = 8;
    _clock += seconds;
    _veil.set_opacity(Motion::reduced() ? 1 : float(std::min(_clock / VEIL_FADE, 1.0)));
    _ghost.set_visual_offset({0, -0.12f * target_extent(_snap) * _wave(4)});
    _marks.queue_redraw();
    // Stops only the animation. _follow_board() is connected to the frame signal, so the overlay
    // still follows the camera and the pawns. _changed() switches processing on again.
    if (Motion::reduced() || _clock - _changed_at > LIVELY)
        set_process(false);
}
