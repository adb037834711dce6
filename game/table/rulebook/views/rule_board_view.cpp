/*
 * Draws an example of the rules as a small board and animates the change from one frame to the
 * next. The constructor simulates the frames; `show_frame` chooses one and lets a tween run
 * `_set_progress` from 0 to 1. What appears follows from `_index` and `_progress`, so a frame can
 * be shown without playing the earlier ones. `draw` paints the board and pawns, `_arrange_dice`
 * places the dice as child controls, and `draw_over` puts marks on top of them. Positions come
 * from `_layout`, which `resize` must have fitted to the width.
 */
#include "game/table/rulebook/views/rule_board_view.h"
#include "engine/base/curve.h"
#include "engine/base/translation.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/dice/die_face.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/rulebook/views/flat_board.h"
#include <glm/gtc/constants.hpp>

using B = BoardConfig;

static const Color BAD = Color::hex("#FF3B4E");
static const Color SELECT_RING = Color::hex("#FFD659"); ///< around pawns that can be chosen
static const Font BOLD{.bold = true};

// Callers pass shifted or stretched times to delay or hasten an effect. Below 0 it hasn't begun,
// above 1 it is over.
static float _share(double value)
{
    return float(std::clamp(value, 0., 1.));
}

// Starts and ends at rest: 0.25 gives about 0.16, 0.5 gives 0.5. The input must already lie
// between 0 and 1.
static float _smooth(float x)
{
    return x * x * (3 - 2 * x);
}

/// A jump of the given height from one place to another.
static Vec2 _leap(Vec2 from, Vec2 to, float share, float height)
{
    // The height is subtracted because y grows downwards. The arc is highest at a share of 0.5 and
    // is zero at both ends, so hops join without a jump.
    return glm::mix(from, to, _smooth(share)) - Vec2(0, std::sin(share * glm::pi<float>()) * height);
}

// ---------------------------------------------------------------------------------------------------------------------

RuleBoardView::RuleBoardView(const RulebookExample& example)
    : _frames(RulebookSimulator::run(example)),
      _layout(example, _frames)
{
    set_pointer_mode(PointerMode::IGNORE);
    set_clip(true);
}

float RuleBoardView::content_height(float width) const
{
    // Fits a copy, because a parent may ask about a width that isn't the present one, and the
    // layout in use must not change.
    RuleBoardLayout layout = _layout;
    layout.fit(width);
    return layout.height;
}

// Applying the same progress again moves the dice to their new places and redraws, without
// disturbing a running movement.
void RuleBoardView::resize()
{
    _layout.fit(size().x);
    _set_progress(_progress);
}

// Shows a frame and returns how long its movement takes, with `slowness` included, so that the
// caller can time the next one. An index out of range is moved to the nearest frame; there must be
// at least one.
double RuleBoardView::show_frame(int index, bool animate, double slowness)
{
    _index = std::clamp(index, 0, int(_frames.size()) - 1);
    // An old tween would go on writing its progress into the new frame.
    _movement.kill();
    // The first frame has no predecessor to move from, so it appears finished.
    const double length = animate && _index > 0 ? Motion::dur(_duration_of(_anim()) * slowness) : 0;
    // Set at once, before the tween's first step, so that the new frame isn't seen at the old
    // progress.
    _set_progress(length > 0 ? 0 : 1);
    if (length > 0)
        _movement = tween(this).value(0, 1, [this](double progress) { _set_progress(progress); }).over(length);
    return length;
}

void RuleBoardView::_set_progress(double progress)
{
    // The dice are controls and must be updated here; the rest is worked out from `_progress` when
    // drawing.
    _progress = progress;
    _arrange_dice();
    queue_redraw();
}

// ---------------------------------------------------------------------------------------------------------------------
// Movement

double RuleBoardView::_hops_duration(const RulebookAnimation& anim)
{
    // An empty path means one flight straight to the destination.
    return anim.path.empty() ? FLIGHT_SECONDS : double(anim.path.size()) * HOP_SECONDS;
}

double RuleBoardView::_duration_of(const RulebookAnimation& anim)
{
    if (anim.type == RulebookAnimation::ROLL)
        return POP_SECONDS;
    if (anim.type != RulebookAnimation::MOVE)
        return FADE_SECONDS;
    if (!anim.legal)
        return BUMP_SECONDS;
    // Pawns displaced by the move fly after the hops, which adds one flight however many they are.
    // A path of 3 cells that displaces a pawn takes 3 hops and a flight.
    return _hops_duration(anim) + (anim.pawn_ids.empty() ? 0 : FLIGHT_SECONDS);
}

// The result is indexed by pawn id, not by position in the list, so two frames can be compared
// pawn by pawn.
RuleBoardView::Places RuleBoardView::_places_in(const RulebookFrame& frame) const
{
    Places places;
    for (const Pawn& pawn : frame.pawns)
        places[std::size_t(pawn.id)] = _layout.place_of(pawn, frame.pawns);
    return places;
}

/// The place of a pawn that hops along its path.
Vec2 RuleBoardView::_hopping(Vec2 from, Vec2 to) const
{
    const RulebookAnimation& anim = _anim();
    std::vector<Vec2> stops{from};
    // The last cell is left out, because the pawn must land on `to`, its own spot beside any pawns
    // sharing the cell. Cells outside the strip are skipped.
    for (std::size_t i = 0; i + 1 < anim.path.size(); i++)
        if (const int cell = _layout.cell_of(anim.mover.player, anim.path[i]); cell >= 0)
            stops.push_back(_layout.cell_rect(cell).center());
    stops.push_back(to);

    const bool flies = anim.path.empty();
    const double hops = _elapsed() / (flies ? FLIGHT_SECONDS : HOP_SECONDS);
    // The whole part chooses the hop and the fraction is the way through it. With 3 cells there
    // are 4 stops; 1.5 hops is halfway from stop 1 to stop 2, and from 3 on the pawn rests at
    // `to`.
    const auto hop = std::size_t(hops);
    if (hop + 1 >= stops.size())
        return to;
    return _leap(stops[hop], stops[hop + 1], float(hops - double(hop)), _layout.cell * (flies ? 0.9f : 0.35f));
}

/// The place of a pawn whose move is refused: it starts and comes back.
Vec2 RuleBoardView::_bumping(Vec2 from) const
{
    const RulebookAnimation& anim = _anim();
    const int cell = anim.path.empty() ? -1 : _layout.cell_of(anim.mover.player, anim.path[0]);
    // Without a visible first cell, the pawn nudges to the right instead.
    const Vec2 to = cell >= 0 ? _layout.cell_rect(cell).center() : from + Vec2(0.6f * _layout.cell, 0);
    // The sine is 0 at both ends of the progress, so the pawn returns exactly to its start, having
    // gone at most 40% of the way.
    return glm::mix(from, to, 0.4f * std::sin(float(_progress) * glm::pi<float>()));
}

// Blends the previous frame's places into the present ones. A pawn without a place in the present
// frame stays hidden, even if it was visible before.
RuleBoardView::Places RuleBoardView::_places_now() const
{
    const RulebookAnimation& anim = _anim();
    const bool is_move = anim.type == RulebookAnimation::MOVE;
    const Places before = _places_in(_frames[std::size_t(std::max(_index - 1, 0))]);
    Places places = _places_in(_frame());
    for (const Pawn& pawn : _frame().pawns) {
        auto& place = places[std::size_t(pawn.id)];
        if (!place)
            continue;
        // A pawn that wasn't visible before starts at its destination, so it doesn't fly in from
        // nowhere.
        const Vec2 from = before[std::size_t(pawn.id)].value_or(*place);
        // A refused mover starts from its place in the present frame. Pawns displaced by the move
        // wait where they were: until the hops are over, their share is clamped to 0.
        if (is_move && pawn.id == anim.mover.id)
            place = anim.legal ? _hopping(from, *place) : _bumping(*place);
        else if (is_move && anim.pawn_ids.contains(pawn.id))
            place =
                _leap(from, *place, _share((_elapsed() - _hops_duration(anim)) / FLIGHT_SECONDS), 0.9f * _layout.cell);
        else
            place = glm::mix(from, *place, _share(_elapsed() / 0.15));
    }
    return places;
}

void RuleBoardView::_arrange_dice()
{
    const RulebookAnimation& anim = _anim();
    const bool is_roll = anim.type == RulebookAnimation::ROLL;
    // A copy, since dice may be added for display that the frame's pool doesn't contain.
    auto dice = _frame().pool;
    // The dice of a lost turn are no longer in the pool. They are shown once more and crossed out.
    if (anim.bust)
        for (const int value : anim.values)
            dice.push_back({value, false});
    // Faces are reused from frame to frame. The list only grows, and surplus faces are hidden
    // below.
    while (_dice.size() < dice.size())
        _dice.push_back(&add<DieFace>(1, 0.f));

    for (std::size_t i = 0; i < _dice.size(); i++) {
        DieFace& face = *_dice[i];
        face.set_visible(i < dice.size());
        if (i >= dice.size())
            continue;
        const auto& [value, is_used] = dice[i];
        const Rect rect = _layout.die_rect(int(i));
        const bool is_asked = anim.type == RulebookAnimation::PAWN_DICE;
        // The dice just rolled are the last ones in the row. With 4 dice and 2 rolled values,
        // indices 2 and 3 are new.
        const bool is_new = is_roll && i + std::size_t(anim.values.size()) >= dice.size();
        face.set_value(value);
        face.set_position(rect.position);
        face.set_size(rect.size);
        // Used dice are dimmed first of all; when a pawn's dice are asked for, those with other
        // values fade as well.
        face.set_opacity(is_used ? 0.45f : is_asked && !anim.values.contains(value) ? 0.35f : 1);
        // On a lost turn the progress counts double, so the dice have appeared by halfway and can
        // then be crossed out.
        face.set_scale(is_new ? float(shape(_progress * (anim.bust ? 2 : 1), BACK_OUT)) : 1);
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Drawing

void RuleBoardView::draw(Canvas& canvas)
{
    canvas.push_clip({{}, size()});
    canvas.rounded(Rect{{}, size()}.grown(-4), 14, flat_board::PLATE);
    _draw_strip(canvas);
    if (_layout.has_yard)
        _draw_yard(canvas, _layout.yard, _layout.viewer);
    if (_layout.has_sanctuary)
        _draw_sanctuary(canvas);
    _draw_boxes(canvas);
    if (_anim().type == RulebookAnimation::MOVE) {
        _draw_path(canvas);
        if (!_anim().legal)
            _draw_refusal(canvas);
    }
    _draw_pawns(canvas);
    _draw_shields(canvas);
    canvas.pop();
}

// `corner` is the upper left corner of the text; adding the letter size brings it down to the line
// on which the letters stand.
void RuleBoardView::_draw_text(Canvas& canvas, const std::string& text, Vec2 corner) const
{
    canvas.text(text, corner + Vec2(0, _layout.letters), BOLD, _layout.letters, flat_board::INK);
}

void RuleBoardView::_draw_strip(Canvas& canvas) const
{
    for (int steps = _layout.strip_from; steps <= _layout.strip_to; steps++) {
        const Rect rect = _layout.cell_rect(steps);
        const int ring_index = B::ring_index_of(_layout.viewer, steps);
        Color fill = flat_board::CELL_FILL;
        // The home lane has the viewer's colour. On the ring, a start cell has the colour of its
        // owner, whose seat is the ring index divided by the segment length. The finish stays
        // plain and gets its quarters below.
        if (steps >= B::HOME_ENTRY_PROGRESS && steps < B::FINISH_PROGRESS)
            fill = PlayerPalette::shared().main(_layout.viewer);
        else if (steps < B::HOME_ENTRY_PROGRESS && B::is_start_ring_index(ring_index))
            fill = PlayerPalette::shared().main(ring_index / B::SEGMENT);
        flat_board::box(canvas, rect.grown(-1.5f), 0.14f * _layout.cell, fill, flat_board::CELL_LINE);
        if (steps == B::FINISH_PROGRESS)
            flat_board::finish(canvas, rect.center(), 0.44f * _layout.cell);
    }
}

void RuleBoardView::_draw_yard(Canvas& canvas, const Rect& rect, int seat) const
{
    const Color line{1, 1, 1, 0.9f};
    const float cell = _layout.cell;
    const PlayerPalette& palette = PlayerPalette::shared();
    flat_board::box(canvas, rect, 0.22f * cell, palette.main(seat), palette.dark(seat));
    flat_board::box(canvas, rect.grown(-rect.size.x / 10), 0.16f * cell, {1, 1, 1, 0.22f}, line, 2);
    for (int slot = 0; slot < B::PAWNS_PER_PLAYER; slot++)
        canvas.ring(flat_board::socket(rect, slot), 0.26f * cell, 1.5f, line);
    // The yards below the strip get their captions from `_draw_boxes`.
    if (seat == _layout.viewer)
        _draw_text(canvas, RuleBoardLayout::label_of({false, seat}), {rect.position.x, rect.end().y + 3});
}

void RuleBoardView::_draw_sanctuary(Canvas& canvas) const
{
    const Rect& rect = _layout.sanctuary;
    flat_board::box(canvas, rect, 0.22f * _layout.cell, flat_board::WOOD, flat_board::GOLD, 2);
    for (int slot = 0; slot < B::PAWNS_PER_PLAYER; slot++) {
        const Vec2 socket = flat_board::socket(rect, slot);
        canvas.disc(socket, 0.27f * _layout.cell, flat_board::SOCKET);
        canvas.ring(socket, 0.27f * _layout.cell, 1.5f, flat_board::GOLD.with_alpha(0.8f));
    }
    const std::string label = tr("Sanctuaire de %s", PlayerPalette::shared().player_name(_layout.viewer));
    // Aligned to the right edge of the sanctuary, so a long name grows towards the strip and not
    // out of the drawing.
    _draw_text(canvas, label, {rect.end().x - text_size(label, BOLD, _layout.letters).x, rect.end().y + 3});
}

void RuleBoardView::_draw_boxes(Canvas& canvas) const
{
    for (const RuleBoardLayout::Box& box : _layout.boxes) {
        const Color color = PlayerPalette::shared().main(box.seat);
        const Color line = PlayerPalette::shared().dark(box.seat);
        if (box.is_prison)
            flat_board::box(canvas, box.rect, 0.2f * _layout.cell, color.with_alpha(0.25f), line, 2);
        else
            _draw_yard(canvas, box.rect, box.seat);
        // Uses the space above the boxes that the layout keeps free for captions.
        _draw_text(canvas, RuleBoardLayout::label_of(box), box.rect.position - Vec2(0, _layout.letters + 5));
    }
}

/// The cells of the path light up with their numbers as the pawn reaches them, or all at once if the move is refused.
void RuleBoardView::_draw_path(Canvas& canvas) const
{
    const RulebookAnimation& anim = _anim();
    const Color color = anim.legal ? flat_board::GOLD : BAD;
    const float number_size = std::clamp(0.34f * _layout.cell, 10.f, 16.f);
    // The first cell is lit from the start. After 1.5 hops the result is 2, so the cell being
    // approached is already lit; the loop limits the count to the path.
    const auto reached = anim.legal ? std::size_t(_elapsed() / HOP_SECONDS) + 1 : anim.path.size();
    for (std::size_t i = 0; i < std::min(reached, anim.path.size()); i++) {
        const int cell = _layout.cell_of(anim.mover.player, anim.path[i]);
        if (cell < 0)
            continue;
        const Rect rect = _layout.cell_rect(cell);
        const Rect inside = rect.grown(-3);
        canvas.rounded(inside, std::round(0.12f * _layout.cell), color.with_alpha(0.42f));
        // Smaller cells have no room for a number. A number is the position in the path, so cells
        // outside the strip still count.
        if (_layout.cell >= 22)
            canvas.text(
                std::to_string(i + 1), inside.position + Vec2(1, number_size), BOLD, number_size, flat_board::INK);
        // The destination is outlined once the pawn has arrived. The comparison leaves a little
        // room for rounding of the progress.
        if (anim.legal && i + 1 == anim.path.size() && _progress >= 0.999)
            canvas.rounded_outline(rect.grown(-1), std::round(0.14f * _layout.cell), 3, color);
    }
}

void RuleBoardView::_draw_refusal(Canvas& canvas) const
{
    const RulebookAnimation& anim = _anim();
    const float cell = _layout.cell;
    // A refusal needs no blocked cell, and that cell may lie outside the strip; then there is no
    // cross.
    if (const int blocked = anim.blocked_progress >= 0 ? _layout.cell_of(anim.mover.player, anim.blocked_progress) : -1;
        blocked >= 0) {
        const Rect rect = _layout.cell_rect(blocked).grown(-0.18f * cell);
        // Fully visible by half of the movement, when the pawn is farthest out.
        const Color color = BAD.with_alpha(_share(2 * _progress));
        const float width = std::max(0.09f * cell, 2.f);
        canvas.line(rect.position, rect.end(), width, color);
        canvas.line({rect.position.x, rect.end().y}, {rect.end().x, rect.position.y}, width, color);
    }
    if (anim.overshoot) {
        // The number of steps too many: a pawn 2 steps before the finish with a 5 gets "+3". This
        // needs a value in the animation.
        const std::string too_far = filled("+%d", anim.mover.progress + anim.values[0] - B::FINISH_PROGRESS);
        const Rect last = _layout.cell_rect(_layout.strip_to);
        const float size = std::clamp(0.4f * cell, 13.f, 18.f);
        canvas.text(
            too_far, {last.center().x - text_size(too_far, BOLD, size).x / 2, last.position.y - 2}, BOLD, size, BAD);
    }
}

void RuleBoardView::_draw_pawns(Canvas& canvas) const
{
    const RulebookAnimation& anim = _anim();
    const Places places = _places_now();
    const bool is_move = anim.type == RulebookAnimation::MOVE;
    const float shown = _share(2 * _progress);
    const auto draw = [&](const Pawn& pawn) {
        const auto place = places[std::size_t(pawn.id)];
        if (!place)
            return;
        // Captives are drawn smaller than other pawns.
        const float radius = 0.3f * _layout.cell * (pawn.state == PawnState::CAPTURED ? 0.82f : 1);
        // Outside a move, `pawn_ids` are the pawns to highlight. During a move they are the
        // displaced ones and get no ring.
        if (!is_move && anim.pawn_ids.contains(pawn.id))
            canvas.ring(*place, radius + 4, 3, SELECT_RING.with_alpha(shown));
        flat_board::pawn(canvas, *place, radius, pawn.player);
        // The lock appears only when the movement is over, so it doesn't announce the result
        // early.
        if (_frame().locked.contains(pawn.id) && _progress >= 0.999) {
            const Vec2 badge = *place + radius * Vec2(0.8f, -0.8f);
            canvas.disc(badge, 0.62f * radius, {0.05f, 0.06f, 0.14f});
            const Vec2 side(1.3f * 0.62f * radius);
            IconCatalog::get_icon("lock").draw(canvas, {badge - side * 0.5f, side}, {});
        }
    };
    // A ring spreads from the mover as the displaced pawns take off, from 0.3 to 0.8 cells, and
    // fades out on the way. It is drawn before the pawns and so lies beneath them.
    if (is_move && anim.legal && !anim.pawn_ids.empty()) {
        const double flight = (_elapsed() - _hops_duration(anim)) / FLIGHT_SECONDS;
        if (const auto place = places[std::size_t(anim.mover.id)]; place && flight > 0 && _progress < 1)
            canvas.ring(*place, (0.3f + 0.5f * _share(flight)) * _layout.cell, 3, BAD.with_alpha(1 - _share(flight)));
    }
    // The mover is left for last so that it passes over the others. It must be in the frame's
    // list, because the result of `find` is used unchecked.
    for (const Pawn& pawn : _frame().pawns)
        if (!is_move || pawn.id != anim.mover.id)
            draw(pawn);
    if (is_move)
        draw(*_frame().pawns.find(anim.mover.id));
}

/// Marks each barrier with a shield.
void RuleBoardView::_draw_shields(Canvas& canvas) const
{
    // Counting uses the final places of the frame, so during a move the shields wait: they fade in
    // between 0.3 and 0.8 of the progress.
    const float shown = _anim().type == RulebookAnimation::MOVE ? _share(2 * _progress - 0.6) : 1;
    // The seat is part of the key because pawns of different seats in one cell don't form a
    // barrier together.
    std::map<std::pair<int, int>, int> pawns; // by cell and seat
    for (const Pawn& pawn : _frame().pawns)
        if (pawn.state == PawnState::RING || pawn.state == PawnState::HOME_LANE)
            if (const int cell = _layout.cell_of(pawn.player, pawn.progress); cell >= 0)
                pawns[{cell, pawn.player}]++;
    const float side = 0.42f * _layout.cell;
    for (const auto& [where, count] : pawns)
        if (count >= B::BARRIER_MIN_PAWNS) {
            const Vec2 middle = _layout.cell_rect(where.first).center();
            IconCatalog::get_icon("shield").draw(
                canvas, {middle - Vec2(side / 2, 0.72f * _layout.cell), Vec2(side)}, flat_board::INK.with_alpha(shown));
        }
}

/// Draws the marks on the dice, which are child controls.
void RuleBoardView::draw_over(Canvas& canvas)
{
    canvas.push_clip({{}, size()});
    _cross_out_used_dice(canvas);
    if (_anim().type == RulebookAnimation::ROLL)
        _mark_roll(canvas);
    canvas.pop();
}

void RuleBoardView::_cross_out_used_dice(Canvas& canvas) const
{
    const auto& pool = _frame().pool;
    // The indices match the dice on show, because `_arrange_dice` puts the pool first and adds
    // lost dice after it.
    for (std::size_t i = 0; i < pool.size(); i++)
        if (pool[i].is_used) {
            const Rect rect = _layout.die_rect(int(i));
            const auto at = [&](float x, float y) { return rect.position + rect.size * Vec2(x, y); };
            canvas.line(at(0.15f, 0.85f), at(0.85f, 0.15f), 2, flat_board::INK.with_alpha(0.7f));
        }
}

/// Crosses out the dice of a lost turn, and announces another roll after a double six.
void RuleBoardView::_mark_roll(Canvas& canvas) const
{
    const RulebookAnimation& anim = _anim();
    if (anim.bust) {
        // The line starts at die 0, which fits as long as the frame's pool is empty and the lost
        // dice are the only ones in the row.
        const Rect first = _layout.die_rect(0);
        const Rect last = _layout.die_rect(anim.values.size() - 1);
        const Vec2 from(first.position.x - 4, first.center().y);
        const Vec2 to(last.end().x + 6, from.y);
        // The stroke waits for the dice to appear: it starts at a progress of 0.25 and is complete
        // at 0.875.
        canvas.line(from, glm::mix(from, to, _share(1.6 * _progress - 0.4)), 3, BAD.with_alpha(0.95f));
    } else if (anim.double_six) {
        const float shown = _share(_progress);
        // The double six is the last pair in the pool, which must therefore hold at least two
        // dice.
        const int count = int(_frame().pool.size());
        const Rect first = _layout.die_rect(count - 2), last = _layout.die_rect(count - 1);
        canvas.rounded_outline(first.merged(last).grown(3), 8, 2, flat_board::GOLD.with_alpha(shown));
        canvas.text(tr("Relance !"), {last.end().x + 10, last.center().y + 0.35f * _layout.letters}, BOLD,
            _layout.letters, flat_board::INK.with_alpha(shown));
    }
}
