/*
 * Paints the aiming marks over the board from the state kept in ArsenalTargetOverlay.
 * _draw_marks() is the entry point and fixes the stacking, from the reverse path at the bottom to
 * the snapped cell on top. Cells are looked up by ring index in _cells, where an entry may be
 * empty, so the functions that draw a cell rely on _draw_marks() having tested it. Movement comes
 * from _clock alone, and with reduced motion the marks take fixed values instead.
 */
#include "engine/ui/draw/canvas.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/arsenal/hud/target_colors.h"
#include "game/table/arsenal/hud/target_overlay.h"
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>

// Draws the marks of the overlay: tiles on the board's cells, and rings around pawns.

using namespace target_colors;

static constexpr double LIFT_TIME = 0.12;

// The shift is added after scaling and isn't scaled itself, so a factor of 1 only moves the quad.
static Quad _scaled(Quad quad, float by, Vec2 moved = Vec2(0))
{
    const Vec2 middle = center_of(quad);
    for (Vec2& corner : quad)
        corner = middle + (corner - middle) * by + moved;
    return quad;
}

/// Returns the outline of a cell, slightly smaller and with rounded corners.
static std::vector<Vec2> _tile(const Quad& cell)
{
    const Quad quad = _scaled(cell, 0.92f);
    std::vector<Vec2> shape;
    for (std::size_t i = 0; i < 4; i++) {
        const Vec2 corner = quad[i];
        const Vec2 before = glm::mix(corner, quad[(i + 3) % 4], 0.24f),
                   after = glm::mix(corner, quad[(i + 1) % 4], 0.24f);
        // Each corner becomes three points, twelve in all. With sides of 100 and a corner at (0,
        // 0), the outer two lie 24 along the edges, and the middle one is at (5.4, 5.4), outside
        // the straight cut through (12, 12), which makes the corner look round.
        shape.insert(shape.end(), {before, glm::mix(corner, (before + after) * 0.5f, 0.45f), after});
    }
    return shape;
}

static void _draw_tile(Canvas& canvas, const Quad& cell, Color fill, Color edge, float width)
{
    const auto shape = _tile(cell);
    canvas.polygon(shape, fill);
    canvas.polyline(shape, width, edge, true);
}

/// Draws a light line on a dark one, which is visible on any colour.
static void _draw_edged_line(Canvas& canvas, Vec2 from, Vec2 to, float dark, float light)
{
    canvas.line(from, to, dark, ink::DARK);
    canvas.line(from, to, light, ink::WHITE);
}

/// Oscillates between 0 and 1.
float ArsenalTargetOverlay::_wave(float speed, float phase) const
{
    // Reduced motion gives the middle value, so whatever uses the wave rests halfway between its
    // extremes.
    return Motion::reduced() ? 0.5f : 0.5f + 0.5f * std::sin(speed * float(_clock) + phase);
}

/// Returns how far a target has appeared, from 0 to 1. Targets appear in the order in which they were given.
float ArsenalTargetOverlay::_appearance(std::size_t rank) const
{
    constexpr double WAVE_STEP = 0.009, WAVE_MAX = 0.5, APPEAR_TIME = 0.25;
    // Each rank starts 0.009 later than the one before: rank 10 at 0.09. From rank 56 on the delay
    // stays at 0.5, so a long list is still complete by 0.75. A target whose turn hasn't come gets
    // 0 through the clamp.
    const double begun = _clock - std::min(double(rank) * WAVE_STEP, WAVE_MAX);
    return Motion::reduced() ? 1 : float(shape(std::clamp(begun / APPEAR_TIME, 0.0, 1.0), CUBIC_OUT));
}

/// True if a pawn in front of the cell hides it. Marks are drawn over the 3D picture and would cover the pawn.
bool ArsenalTargetOverlay::_is_behind_pawn(const Quad& cell) const
{
    return std::ranges::any_of(_pawns, [&](const SeenPawn& pawn) {
        const Vec2 offset = center_of(cell) - (pawn.foot + pawn.head) * 0.5f;
        const Vec2 reach(0.4f * pawn.extent(), std::abs(pawn.foot.y - pawn.head.y) * 0.75f);
        // Tests whether the cell's centre lies in an ellipse around the middle of the pawn. With
        // the foot at y = 100 and the head at 60, it reaches from 50 to 110. The lower limit of 1
        // avoids a division by zero when foot and head coincide.
        return glm::length(offset / glm::max(reach, Vec2(1))) < 1;
    });
}

void ArsenalTargetOverlay::_draw_target_cell(Canvas& canvas, int cell, float appearance) const
{
    // The tile grows from 40% to its full size as it appears.
    const Quad quad = _scaled(*_cells[std::size_t(cell)], 0.4f + 0.6f * appearance);
    const bool is_hot = std::ranges::find(_hot, cell) != _hot.end();
    // Comes before the hot case, so a hidden hot cell gets only the faint tile, without ring and
    // dot over the pawn.
    if (_is_behind_pawn(quad))
        return _draw_tile(
            canvas, quad, _accent.with_alpha(0.2f * appearance), _accent.with_alpha(0.5f * appearance), 2);
    if (!is_hot)
        return _draw_tile(
            canvas, quad, _accent.with_alpha(0.35f * appearance), _accent.with_alpha(0.95f * appearance), 2);
    // Varies between 0.76 and 1. The cell number serves as the phase, so neighbouring hot cells
    // don't pulse in step.
    const float breath = 0.76f + 0.24f * _wave(3.9f, float(cell));
    _draw_tile(canvas, quad, _accent.with_alpha(0.7f * appearance * breath), ink::WHITE.with_alpha(appearance), 1.6f);
    std::vector<Vec2> ring, dot;
    for (int i = 0; i < 20; i++) {
        const float angle = glm::two_pi<float>() * float(i) / 20;
        // The radius follows the width and height of the cell's bounding box separately, so the
        // ring flattens along with the cell.
        const Vec2 offset = Vec2(std::cos(angle), std::sin(angle)) * size_of(quad) * 0.2f;
        ring.push_back(center_of(quad) + offset);
        dot.push_back(center_of(quad) + offset * 0.35f);
    }
    canvas.polyline(ring, 1.8f, ink::WHITE.with_alpha(appearance), true);
    canvas.polygon(dot, ink::WHITE.with_alpha(appearance));
}

/// Draws the ring around a pawn's foot, without the part that the pawn hides.
static void _draw_ground_ring(
    Canvas& canvas, const std::vector<Vec2>& ring, Vec2 foot, float body, float width, Color color)
{
    for (std::size_t i = 0; i < ring.size(); i++) {
        const Vec2 from = ring[i], to = ring[(i + 1) % ring.size()], middle = (from + to) * 0.5f - foot;
        // Keeps the segments below the foot, as y grows downwards, and those that stick out beside
        // the body. What is left out lies behind the pawn.
        if (middle.y > 0 || std::abs(middle.x) > body)
            canvas.line(from, to, width, color);
    }
}

void ArsenalTargetOverlay::_draw_target_pawn(Canvas& canvas, const SeenPawn& pawn, float appearance) const
{
    const bool is_snapped = pawn.id == _snap;
    // A snapped pawn has a steady ring at 1.1, while the others pulse between 0.92 and 1.08. Both
    // grow from 40% as they appear.
    const float scale = (0.4f + 0.6f * appearance) * (is_snapped ? 1.1f : 0.92f + 0.16f * _wave(5.7f));
    const float body = 0.3f * pawn.extent();
    std::vector<Vec2> ring;
    for (const Vec2 point : pawn.ring)
        ring.push_back(glm::mix(pawn.foot, point, scale));
    canvas.polygon(ring, _accent.with_alpha(is_snapped ? 0.3f : 0.2f * appearance));
    if (!is_snapped)
        return _draw_ground_ring(canvas, ring, pawn.foot, body, 3, _accent.with_alpha(appearance));
    // The narrower white line on top leaves 2.25 of the accent colour visible on either side.
    _draw_ground_ring(canvas, ring, pawn.foot, body, 8, _accent);
    _draw_ground_ring(canvas, ring, pawn.foot, body, 3.5f, ink::WHITE);
}

void ArsenalTargetOverlay::_draw_anchor(Canvas& canvas) const
{
    constexpr float DASH = 7;
    const Quad& anchor = *_cells[std::size_t(_anchor)];
    const auto shape = _tile(anchor);
    const bool has_pawn = std::ranges::any_of(_pawns,
        [&](const SeenPawn& pawn) { return glm::distance(pawn.foot, center_of(anchor)) < 0.5f * size_of(anchor).y; });
    // A pawn standing on the anchor would be covered by the filled tile, so the tile is left out
    // and the dashes start one cell height away.
    if (!has_pawn) {
        canvas.polygon(shape, _accent);
        canvas.polyline(shape, 5, ink::DARK, true);
        canvas.polyline(shape, 2.4f, ink::WHITE, true);
    }
    // The kind is tested first because for pawns _snap is a pawn's id, not an index into _cells.
    if (_kind != CELL || _snap < 0 || !_cells[std::size_t(_snap)])
        return;
    const Vec2 from = center_of(anchor), to = center_of(*_cells[std::size_t(_snap)]);
    const float length = glm::distance(from, to);
    // Dashes of 7 start every 13.3, and the last is cut off at the target. If both centres
    // coincide, the loop doesn't run, so nothing is divided by a length of zero.
    for (float at = has_pawn ? size_of(anchor).y : 0; at < length; at += 1.9f * DASH)
        _draw_edged_line(
            canvas, glm::mix(from, to, at / length), glm::mix(from, to, std::min(at + DASH, length) / length), 5, 2.6f);
}

void ArsenalTargetOverlay::_draw_bad_cell(Canvas& canvas) const
{
    const Quad& quad = *_cells[std::size_t(_bad)];
    _draw_tile(canvas, quad, BAD_RED.with_alpha(0.85f), BAD_RED, 1.6f);
    const Quad inner = _scaled(quad, 0.5f);
    // Corners 0 and 1 are joined to the opposite corners 2 and 3, which gives a cross.
    for (const std::size_t corner : {0, 1})
        _draw_edged_line(canvas, inner[corner], inner[corner + 2], 5, 2.4f);
}

/// Draws a raised tile with a frame.
void ArsenalTargetOverlay::_draw_snapped_cell(Canvas& canvas) const
{
    const Quad& quad = *_cells[std::size_t(_snap)];
    const double risen = Motion::reduced() ? 1 : std::clamp((_clock - _snapped_at) / LIFT_TIME, 0.0, 1.0);
    // Rises by up to a fifth of the cell's height, so a cell 40 high ends at -8. With a 3D preview
    // the tile stays flat and unfilled, so that it doesn't cover the preview.
    const Vec2 lift(0, _has_ghost_3d ? 0 : -0.2f * size_of(quad).y * float(risen));
    if (_has_ghost_3d) {
        canvas.polyline(_tile(quad), 5, _accent.with_alpha(0.9f), true);
        canvas.polyline(_tile(quad), 2, ink::WHITE, true);
    } else {
        canvas.polygon(_tile(quad), ink::DARK);
        _draw_tile(canvas, _scaled(quad, 1, lift), _accent, ink::WHITE, 2);
    }
    // Pulses between 1.27 and 1.43 times the cell, and moves up with the tile.
    const Quad frame = _scaled(quad, 1.35f + (Motion::reduced() ? 0 : 0.16f * (_wave(7) - 0.5f)), lift);
    for (std::size_t i = 0; i < 4; i++) {
        // An angle at one corner of the frame, running a quarter of the way along both edges.
        std::vector<Vec2> bracket{
            glm::mix(frame[i], frame[(i + 3) % 4], 0.25f), frame[i], glm::mix(frame[i], frame[(i + 1) % 4], 0.25f)};
        std::vector<Vec2> shadow = bracket;
        for (Vec2& point : shadow)
            point.y += 1.5f;
        canvas.polyline(shadow, 3.5f, ink::DARK);
        canvas.polyline(bracket, 2.5f, ink::WHITE);
    }
}

void ArsenalTargetOverlay::_draw_marks(Canvas& canvas) const
{
    if (!_is_active)
        return;
    // Guards the lookups in _cells: it rejects -1, indices outside the ring and cells without a
    // quad. Test a cell with it before passing it to a drawing function.
    const auto is_seen = [&](int cell) {
        return cell >= 0 && cell < BoardConfig::RING_SIZE && _cells[std::size_t(cell)].has_value();
    };
    for (const int cell : _path)
        if (is_seen(cell))
            _draw_tile(canvas, *_cells[std::size_t(cell)], REV_VIOLET.with_alpha(0.35f),
                REV_VIOLET.lightened(0.3f).with_alpha(0.8f), 1.2f);
    for (std::size_t rank = 0; rank < _targets.size(); rank++) {
        const int target = _targets[rank];
        const float appearance = _appearance(rank);
        if (appearance <= 0)
            continue;
        if (const SeenPawn* pawn = _kind == PAWN ? _pawn(target) : nullptr)
            _draw_target_pawn(canvas, *pawn, appearance);
        // The snapped and the refused cell are left out here because they get their own marks
        // further down.
        if (_kind == CELL && target != _snap && target != _bad && is_seen(target))
            _draw_target_cell(canvas, target, appearance);
    }
    for (const Landing& landing : _landings)
        if (is_seen(landing.ring_index))
            _draw_tile(canvas, *_cells[std::size_t(landing.ring_index)], landing.capture ? CAPTURE_PINK : REV_VIOLET,
                ink::WHITE, 2);
    for (const int id : _frozen)
        if (const SeenPawn* pawn = _pawn(id)) {
            canvas.polygon(pawn->ring, FROST.with_alpha(0.35f));
            // Skips every second segment, which makes the ring dashed.
            for (std::size_t i = 0; i + 1 < pawn->ring.size(); i += 2)
                canvas.line(pawn->ring[i], pawn->ring[i + 1], 3, ink::WHITE);
        }
    if (is_seen(_anchor))
        _draw_anchor(canvas);
    if (is_seen(_bad))
        _draw_bad_cell(canvas);
    // Comes last so that no other mark covers the raised tile and its frame. A snapped pawn was
    // already drawn with the targets.
    if (_kind == CELL && is_seen(_snap))
        _draw_snapped_cell(canvas);
}
