/*
 * Draws a flat map of the board, finds the zone under a tap and moves a pawn along the whole way
 * of seat 0. Shapes are given in cells; resize() derives `_unit` and `_origin`, which drawing and
 * taps share. select() only stores a zone and queues a redraw, which darkens the map and draws
 * that zone again on top. A journey counts steps from -1, the yard, to FINISH_PROGRESS + 1, the
 * sanctuary, and journey_place_at() names the places both for it and for _cells_of().
 */
#include "game/table/rulebook/views/board_overview_view.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/rulebook/views/flat_board.h"
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>

using B = BoardConfig;

static constexpr float MARGIN_CELLS = 0.4f; ///< around the board
static constexpr float SIDE = float(LudoBoardLayout::SIZE);
static constexpr int MIDDLE = LudoBoardLayout::SIZE / 2;
static constexpr float PAWN = 0.5f;

namespace {

/// A pawn that moves over the board, so that the board needn't be redrawn.
class Traveller : public Control {
protected:
    void draw(Canvas& canvas) override { flat_board::pawn(canvas, size() * 0.5f, size().x / 2, 0); }
};

}

static Cell _start(int seat)
{
    return LudoBoardLayout::cell_of(seat, 0);
}

/// Returns the cells that the seat's pawns pass in that place.
static std::vector<Cell> _cells_of(std::string_view place, int seat)
{
    std::vector<Cell> cells;
    // Stops before the finish, so only the start, the way, the entry and the lane have cells here;
    // other names give an empty list.
    for (int steps = 0; steps < B::FINISH_PROGRESS; steps++)
        if (BoardOverviewView::journey_place_at(steps) == place)
            cells.push_back(LudoBoardLayout::cell_of(seat, steps));
    return cells;
}

BoardOverviewView::BoardOverviewView() : _traveller(add<Traveller>())
{
    _traveller.hide();
    _traveller.set_pointer_mode(PointerMode::IGNORE);
}

void BoardOverviewView::resize()
{
    const float side = std::min(size().x, _most_side);
    // The board is centred in the width and starts at the top. With 15 cells, a width of 400 and a
    // limit of 320, the unit is 320 / 15.8 = 20.25, and the first cell begins at x = 40 + 8.1 and
    // y = 8.1.
    _unit = side / (SIDE + 2 * MARGIN_CELLS);
    _origin = Vec2((size().x - side) / 2, 0) + MARGIN_CELLS * _unit;
    _traveller.set_size(Vec2(2 * PAWN * _unit));
    queue_redraw();
}

void BoardOverviewView::set_most_side(float side)
{
    side = std::min(side, MAX_SIDE);
    // A new size can make the scroll view report its range again, and returning here ends that
    // cycle.
    if (std::exchange(_most_side, side) == side)
        return;
    content_changed();
    resize();
}

void BoardOverviewView::select(std::string place, int seat)
{
    _selected = {std::move(place), seat};
    queue_redraw();
}

/// Returns a square whose centre is `distance` cells from the middle of the board, towards the seat's corner. `reach`
/// is half its side.
static Rect _towards_corner(int seat, float distance, float reach)
{
    // Each axis gets -1 or 1, so `distance` counts along each axis and not along the diagonal. For
    // an upper left seat on 15 cells, the yard's 4.5 gives the centre (3, 3), and its reach of 3 a
    // square from 0 to 6.
    const Cell start = _start(seat);
    const Vec2 corner(start.x < MIDDLE ? -1 : 1, start.y < MIDDLE ? -1 : 1);
    return Rect{SIDE / 2 + distance * corner, {}}.grown(reach);
}

Rect BoardOverviewView::_yard(int seat)
{
    return _towards_corner(seat, 4.5f, 3);
}

// Lies nearer to the middle than the yard's centre, which leaves the outer corner to the prison.
// The two squares overlap by 0.45, but the disc of radius 2 stays clear: the prison's near corner
// is 1.55 away on each axis, so 2.19 from the centre of the dish.
Rect BoardOverviewView::_dish(int seat)
{
    return _towards_corner(seat, 3.95f, 2);
}

Rect BoardOverviewView::_prison(int seat)
{
    return _towards_corner(seat, 6.5f, 1);
}

Rect BoardOverviewView::_sanctuary(int seat)
{
    return _towards_corner(seat, 0.74f, 0.7f);
}

// ---------------------------------------------------------------------------------------------------------------------
// Taps

BoardOverviewView::Zone BoardOverviewView::zone_at(Vec2 point) const
{
    const Vec2 place = (point - _origin) / _unit;
    const Cell cell = glm::floor(place);
    const auto any_seat = [](auto is_there) {
        for (int seat = 0; seat < B::PLAYER_COUNT; seat++)
            if (is_there(seat))
                return seat;
        return -1;
    };
    // The sanctuaries fill the middle. The finish, where they meet, belongs to all.
    if (glm::distance(place, Vec2(SIDE / 2)) <= 0.7f)
        return {"centre", _selected.seat};
    // Grown by 0.1 to cover the gaps between the sanctuaries; where two overlap, the lower seat
    // wins.
    if (const int seat = any_seat([&](int seat) { return _sanctuary(seat).grown(0.1f).contains(place); }); seat >= 0)
        return {"sanctuaire", seat};
    // Asked before is_on_way(), because a start or an entry on the ring would otherwise count as
    // plain way.
    for (const char* zone : {"depart", "entree", "couloir"})
        if (const int seat = any_seat([&](int seat) { return std::ranges::count(_cells_of(zone, seat), cell) > 0; });
            seat >= 0)
            return {zone, seat};
    if (LudoBoardLayout::is_on_way(cell))
        return {"parcours", _selected.seat};
    // The prison lies within the yard, so the yard finds the seat and the prison only decides the
    // name.
    if (const int seat = any_seat([&](int seat) { return _yard(seat).contains(place); }); seat >= 0)
        return {_prison(seat).contains(place) ? "capture" : "maison", seat};
    return {};
}

bool BoardOverviewView::pointer_event(const InputEvent& event)
{
    constexpr float TAP_TOLERANCE = 14;
    if (event.is_tap_down()) {
        _pressed_at = event.position;
        return true;
    }
    if (!event.is_tap_up() || !_pressed_at)
        return false;
    // A longer move isn't a tap. From (100, 100), lifting at (108, 106) is 10 away and counts,
    // while (100, 120) is 20 away and doesn't.
    const bool is_tap = !event.is_cancelled && glm::distance(*_pressed_at, event.position) <= TAP_TOLERANCE;
    _pressed_at.reset();
    if (const Zone zone = is_tap ? zone_at(event.position) : Zone(); !zone.place.empty()) {
        select(zone.place, zone.seat);
        zone_selected.emit(zone.place, zone.seat);
    }
    return true;
}

// ---------------------------------------------------------------------------------------------------------------------
// Drawing

void BoardOverviewView::draw(Canvas& canvas)
{
    // Painted from back to front, with the selection last, as it darkens all before it. The plate
    // reaches 0.25 cells beyond the board, within the 0.4 that `MARGIN_CELLS` keeps free.
    canvas.rounded(_at(Rect{{}, Vec2(SIDE)}.grown(0.25f)), std::round(0.5f * _unit), flat_board::PLATE);
    for (int seat = 0; seat < B::PLAYER_COUNT; seat++)
        _draw_yard(canvas, seat);
    _draw_ring(canvas, false);
    for (int seat = 0; seat < B::PLAYER_COUNT; seat++)
        for (int steps = B::HOME_ENTRY_PROGRESS; steps < B::FINISH_PROGRESS; steps++)
            _draw_cell(canvas, LudoBoardLayout::cell_of(seat, steps), PlayerPalette::shared().main(seat));
    _draw_middle(canvas);
    if (!_selected.place.empty())
        _draw_selection(canvas);
}

void BoardOverviewView::_draw_cell(Canvas& canvas, Cell cell, Color fill, bool is_lit) const
{
    const Rect rect = _at(Rect{Vec2(cell), Vec2(1)}).grown(-std::max(0.05f * _unit, 0.8f));
    flat_board::box(canvas, rect, 0.16f * _unit, fill, is_lit ? flat_board::GOLD : flat_board::CELL_LINE,
        is_lit ? _light_width() : 1);
}

void BoardOverviewView::_draw_ring(Canvas& canvas, bool is_lit) const
{
    for (int index = 0; index < B::RING_SIZE; index++) {
        const bool is_start = B::is_start_ring_index(index);
        const Color fill = is_start ? PlayerPalette::shared().main(index / B::SEGMENT) : flat_board::CELL_FILL;
        _draw_cell(canvas, LudoBoardLayout::ring_cell(index), fill, is_lit);
    }
}

void BoardOverviewView::_draw_yard(Canvas& canvas, int seat) const
{
    const Color line{1, 1, 1, 0.95f};
    const PlayerPalette& palette = PlayerPalette::shared();
    const Rect dish = _at(_dish(seat));
    flat_board::box(canvas, _at(_yard(seat).grown(-0.08f)), 0.35f * _unit, palette.main(seat), palette.dark(seat));
    canvas.disc(dish.center(), 2 * _unit, {1, 1, 1, 0.2f});
    canvas.ring(dish.center(), 2 * _unit, std::max(std::floor(0.12f * _unit), 1.f), line);
    for (int slot = 0; slot < B::PAWNS_PER_PLAYER; slot++) {
        const Vec2 socket = flat_board::socket(dish, slot);
        canvas.ring(socket, 0.62f * _unit, std::max(0.1f * _unit, 1.f), line);
        // While the journey plays, the traveller stands for this pawn, so its socket is left
        // empty.
        const bool is_away = seat == 0 && slot == 0 && _traveller.is_visible();
        if (!is_away)
            flat_board::pawn(canvas, socket, PAWN * _unit, seat);
    }
    _draw_prison(canvas, seat, false);
}

void BoardOverviewView::_draw_prison(Canvas& canvas, int seat, bool has_captive) const
{
    constexpr int BARS = 3;
    const Rect cage = _at(_prison(seat).grown(-0.15f));
    const float iron = std::max(0.12f * _unit, 1.5f);
    flat_board::box(canvas, cage, 0.2f * _unit, flat_board::PLATE, flat_board::INK, iron);
    // The captive belongs to another seat: with four players, the prison of seat 3 holds a pawn of
    // seat 1. It's drawn before the bars, so that they cross it.
    if (has_captive)
        flat_board::pawn(canvas, cage.center(), PAWN * _unit, (seat + 2) % B::PLAYER_COUNT);
    for (int bar = 1; bar <= BARS; bar++) {
        const float x = cage.position.x + cage.size.x * float(bar) / float(BARS + 1);
        canvas.line({x, cage.position.y}, {x, cage.end().y}, iron, flat_board::INK);
    }
}

void BoardOverviewView::_draw_sanctuary(Canvas& canvas, int seat) const
{
    const Rect rect = _at(_sanctuary(seat));
    const PlayerPalette& palette = PlayerPalette::shared();
    flat_board::box(canvas, rect, 0.2f * _unit, palette.main(seat), palette.dark(seat));
    for (int slot = 0; slot < B::PAWNS_PER_PLAYER; slot++)
        canvas.disc(flat_board::socket(rect, slot), 0.22f * _unit, palette.dark(seat));
}

void BoardOverviewView::_draw_middle(Canvas& canvas) const
{
    canvas.rounded(_at(Rect{Vec2(SIDE / 2), {}}.grown(1.5f)), std::round(0.25f * _unit), flat_board::GOLD);
    for (int seat = 0; seat < B::PLAYER_COUNT; seat++)
        _draw_sanctuary(canvas, seat);
}

void BoardOverviewView::_light(Canvas& canvas, const Rect& rect, float radius) const
{
    canvas.rounded_outline(rect, std::round(radius * _unit), _light_width(), flat_board::GOLD);
}

/// Darkens everything except the selected zone.
void BoardOverviewView::_draw_selection(Canvas& canvas) const
{
    const auto& [place, seat] = _selected;
    const Color color = PlayerPalette::shared().main(seat);
    // Covers the same area as the plate. The selected zone is then drawn a second time above it,
    // in full brightness.
    canvas.rounded(_at(Rect{{}, Vec2(SIDE)}.grown(0.25f)), std::round(0.5f * _unit), {0.02f, 0.03f, 0.08f, 0.5f});
    if (place == "maison") {
        _draw_yard(canvas, seat);
        _light(canvas, _at(_yard(seat)), 0.35f);
    } else if (place == "capture") {
        _draw_prison(canvas, seat, true);
        _light(canvas, _at(_prison(seat)).grown(1), 0.3f);
    } else if (place == "sanctuaire") {
        _draw_sanctuary(canvas, seat);
        _light(canvas, _at(_sanctuary(seat)).grown(2), 0.3f);
    } else if (place == "centre") {
        _draw_middle(canvas);
        _light(canvas, _at(Rect{Vec2(SIDE / 2), {}}.grown(1.6f)), 0.3f);
    } else if (place == "parcours")
        _draw_ring(canvas, true);
    else
        for (const Cell cell : _cells_of(place, seat))
            _draw_cell(canvas, cell, place == "entree" ? flat_board::CELL_FILL : color, true);
}

// ---------------------------------------------------------------------------------------------------------------------
// The journey

std::string_view BoardOverviewView::journey_place_at(double steps)
{
    // Rounds to the nearest cell, so the place changes halfway between two cells. The floor
    // matters below zero: -0.7 gives -1 and still the yard, while a plain cast would make it 0,
    // the start.
    const int cell = int(std::floor(steps + 0.5));
    if (cell < 0)
        return "maison";
    if (cell == 0)
        return "depart";
    if (cell < B::HOME_ENTRY_PROGRESS - 1)
        return "parcours";
    if (cell < B::HOME_ENTRY_PROGRESS)
        return "entree";
    if (cell < B::FINISH_PROGRESS)
        return "couloir";
    return cell == B::FINISH_PROGRESS ? "centre" : "sanctuaire";
}

Vec2 BoardOverviewView::_traveller_place(double steps) const
{
    const double last = B::FINISH_PROGRESS;
    const Vec2 home = flat_board::socket(_at(_dish(0)), 0);
    const Vec2 goal = flat_board::socket(_at(_sanctuary(0)), 0);
    const auto cell = [&](double place) { return point_of(LudoBoardLayout::cell_of(0, int(place))); };
    // -1 is the socket in the yard and 0 the start, so -0.25 is three quarters of the way. The
    // limit holds the pawn in its socket for anything below -1.
    if (steps < 0)
        return glm::mix(home, cell(0), std::max(float(steps) + 1, 0.f));
    if (steps >= last)
        return glm::mix(cell(last), goal, std::min(float(steps - last), 1.f));
    const double whole = std::floor(steps);
    // The pawn hops from cell to cell: the sine is 0 on whole steps and 1 halfway, so at 3.5 it's
    // lifted by 0.25 cells.
    const float lift = std::abs(std::sin(float(steps) * glm::pi<float>())) * 0.25f * _unit;
    return glm::mix(cell(whole), cell(whole + 1), float(steps - whole)) - Vec2(0, lift);
}

void BoardOverviewView::_travel_to(double steps)
{
    _traveller.set_position(_traveller_place(steps) - _traveller.size() * 0.5f);
    // Tells listeners only when the place changes, not on each frame. stop_journey() clears the
    // name, so each journey starts by announcing the yard.
    if (const std::string_view place = journey_place_at(steps); place != _journey_place) {
        _journey_place = place;
        journey_place_changed.emit(_journey_place);
    }
}

void BoardOverviewView::play_journey()
{
    // From -1 to FINISH_PROGRESS + 1 there are FINISH_PROGRESS + 2 steps. If the duration comes
    // out as 0, the pause at the end is left out too.
    const double length = Motion::dur((B::FINISH_PROGRESS + 2) * JOURNEY_STEP_SECONDS);
    // Ends a running journey first, as two would move the same pawn. The redraw that it queues
    // then finds the traveller visible and leaves the socket in the yard empty.
    stop_journey();
    _traveller.show();
    _travel_to(-1);
    _journey = tween(this)
                   .value(-1, B::FINISH_PROGRESS + 1, [this](double steps) { _travel_to(steps); })
                   .over(length)
                   .pause(length > 0 ? 0.6 : 0)
                   .call([this] { stop_journey(); });
}

/// Also puts the pawn back into its yard.
void BoardOverviewView::stop_journey()
{
    _journey.kill();
    _journey_place.clear();
    _traveller.hide();
    queue_redraw();
}
