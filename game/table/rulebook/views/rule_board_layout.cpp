/*
 * Computes where everything in an example's drawing belongs, without painting it. The constructor
 * decides once which yards and prisons are needed; `fit` then turns a width into a cell size,
 * rectangles and a height. The queries for cells, dice and pawns read those results, so `fit` must
 * run first and again after each change of width. Cells are counted in steps from the viewer's
 * start, and `cell_of` brings the other seats into that count.
 */
#include "game/table/rulebook/views/rule_board_layout.h"
#include "engine/base/translation.h"
#include "engine/ui/text/text_layout.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/rulebook/views/flat_board.h"

using B = BoardConfig;

static constexpr float PAD = 10;
/// The side of yard and sanctuary, and their distance from the strip.
static constexpr float SQUARE_CELLS = 1.6f, GAP_CELLS = 0.35f;

RuleBoardLayout::RuleBoardLayout(const RulebookExample& example, const std::vector<RulebookFrame>& frames)
    : viewer(example.viewer),
      strip_from(example.strip_from),
      strip_to(example.strip_to),
      has_yard(example.show_yard),
      has_sanctuary(example.strip_to >= B::FINISH_PROGRESS)
{
    // Boxes stand from left to right in the order they are added: extra yards, then yards with
    // waiting pawns, then prisons.
    for (const int seat : example.extra_yards)
        _add_box(false, seat);
    for (const RulebookFrame& frame : frames)
        for (const Pawn& pawn : frame.pawns)
            if (pawn.state == PawnState::MAISON && pawn.player != viewer)
                _add_box(false, pawn.player);
    for (const RulebookFrame& frame : frames)
        for (const Pawn& pawn : frame.pawns)
            if (pawn.state == PawnState::CAPTURED)
                _add_box(true, pawn.captor_id);
}

// Many frames ask for the same box, so a second request for the same kind and seat is ignored.
void RuleBoardLayout::_add_box(bool is_prison, int seat)
{
    const auto is_same = [&](const Box& box) { return box.is_prison == is_prison && box.seat == seat; };
    if (std::ranges::none_of(boxes, is_same))
        boxes.push_back({is_prison, seat});
}

std::string RuleBoardLayout::label_of(const Box& box)
{
    const std::string who = PlayerPalette::shared().player_name(box.seat);
    return box.is_prison ? tr("Capturés par %s", who) : tr("Maison de %s", who);
}

void RuleBoardLayout::fit(float width)
{
    // Both ends of the strip are shown, hence the 1. Steps 0 to 8 with a yard need 9 + 1.6 + 0.35
    // = 10.95 cells; a width of 400 leaves 380 after padding, and 380 / 10.95 gives a cell of 34.
    const int cells = strip_to - strip_from + 1;
    const float wide = float(cells) + (SQUARE_CELLS + GAP_CELLS) * float(has_yard + has_sanctuary);
    cell = std::clamp(std::floor(std::max(width - 2 * PAD, 120.f) / wide), MIN_CELL, MAX_CELL);
    letters = std::round(std::clamp(0.3f * cell, 11.f, 14.f));
    _die = std::clamp(0.7f * cell, 20.f, 34.f);
    _left = std::floor((width - wide * cell) / 2);

    const float label = letters + 4;
    const float top = PAD + _die + 10;
    const bool has_squares = has_yard || has_sanctuary;
    // The strip runs through the middle of the taller squares; without squares it starts right
    // below the dice.
    const float middle = top + cell * (has_squares ? SQUARE_CELLS / 2 : 0.5f);
    _strip = {_left + (has_yard ? (SQUARE_CELLS + GAP_CELLS) * cell : 0), middle - cell / 2};
    yard = {{_left, top}, Vec2(SQUARE_CELLS * cell)};
    sanctuary = {{_strip.x + (float(cells) + GAP_CELLS) * cell, top}, yard.size};
    const float bottom = top + (has_squares ? SQUARE_CELLS * cell + label : cell);
    height = std::ceil(bottom + PAD);
    // The extra distance leaves room for the captions, which stand above the boxes.
    if (!boxes.empty())
        _place_boxes(bottom + 12 + label);
}

void RuleBoardLayout::_place_boxes(float top)
{
    float left = _left;
    for (Box& box : boxes) {
        // The caption is measured at the current letter size, so a long name widens its box and
        // pushes the next one to the right.
        const float label = text_size(label_of(box), {.bold = true}, letters).x + 8;
        box.rect = {{left, top}, {std::max(label, 2.6f * cell), 1.2f * cell}};
        left = box.rect.end().x + 0.5f * cell;
    }
    // Replaces the height set by `fit`, which didn't include this row.
    height = std::ceil(top + 1.2f * cell + PAD);
}

int RuleBoardLayout::cell_of(int seat, int progress) const
{
    const bool is_own = seat == viewer;
    // The home lane on the strip is the viewer's. Pawns of other seats in their own lanes have no
    // cell here.
    if (!is_own && progress >= B::HOME_ENTRY_PROGRESS)
        return -1;
    const int steps = is_own ? progress : B::ring_index_of(seat - viewer, progress);
    // The last cell of the ring is behind the viewer's start, where the viewer's own pawns never come.
    if (!is_own && steps >= B::HOME_ENTRY_PROGRESS)
        return -1;
    // Beyond the ends of the strip counts as not shown, so callers must test for -1 before they
    // ask for a rectangle.
    return steps >= strip_from && steps <= strip_to ? steps : -1;
}

Rect RuleBoardLayout::cell_rect(int steps) const
{
    return {_strip + Vec2(float(steps - strip_from) * cell, 0), Vec2(cell)};
}

Rect RuleBoardLayout::die_rect(int index) const
{
    return {{_left + float(index) * (_die + 6), PAD}, Vec2(_die)};
}

/// In cells: how far each of `count` pawns stands from the middle of their cell.
static Vec2 _beside(int rank, int count)
{
    constexpr float D = 0.17f;
    static constexpr Vec2 TWO[] = {{-D, 0}, {D, 0}};
    static constexpr Vec2 THREE[] = {{-D, 0.7f * D}, {D, 0.7f * D}, {0, -0.8f * D}};
    static constexpr Vec2 FOUR[] = {{-D, -D}, {D, -D}, {-D, D}, {D, D}};
    return count < 2 ? Vec2(0) : count == 2 ? TWO[rank] : count == 3 ? THREE[rank] : FOUR[rank % 4];
}

// The state decides where to look: sanctuary, yard, box, then strip. The result is empty whenever
// the example doesn't show that part.
std::optional<Vec2> RuleBoardLayout::place_of(const Pawn& pawn, const PawnList& pawns) const
{
    const int slot = pawn.id % B::PAWNS_PER_PLAYER;
    const bool is_own = pawn.player == viewer;
    if (pawn.state == PawnState::FINI)
        return is_own && has_sanctuary ? std::optional(flat_board::socket(sanctuary, slot)) : std::nullopt;
    // If the viewer's yard isn't beside the strip, the pawn can still be found in a box below.
    if (pawn.state == PawnState::MAISON && is_own && has_yard)
        return flat_board::socket(yard, slot);

    // How many pawns with lower ids are in the same place.
    const auto rank_among = [&](auto shares) {
        return int(
            std::ranges::count_if(pawns, [&](const Pawn& other) { return other.id < pawn.id && shares(other); }));
    };
    if (pawn.state == PawnState::MAISON || pawn.state == PawnState::CAPTURED) {
        const bool is_held = pawn.state == PawnState::CAPTURED;
        const int keeper = is_held ? pawn.captor_id : pawn.player;
        const auto box =
            std::ranges::find_if(boxes, [&](const Box& box) { return box.is_prison == is_held && box.seat == keeper; });
        if (box == boxes.end())
            return std::nullopt;
        // At home each pawn has a fixed slot from its id, so it stays put when others leave.
        if (!is_held)
            return flat_board::socket(box->rect, slot);
        // Captives queue by id, at 0.45, 1.07, 1.69 and 2.31 cells from the left edge. The minimum
        // box width of 2.6 cells has room for these four.
        const int rank = rank_among(
            [&](const Pawn& other) { return other.state == PawnState::CAPTURED && other.captor_id == keeper; });
        return Vec2(box->rect.position.x + (0.45f + 0.62f * float(rank)) * cell, box->rect.center().y);
    }
    const auto cell_under = [this](const Pawn& other) {
        const bool is_on_way = other.state == PawnState::RING || other.state == PawnState::HOME_LANE;
        return is_on_way ? cell_of(other.player, other.progress) : -1;
    };
    // The cell is compared after conversion, because pawns of different seats share a cell with
    // different progress.
    const int own_cell = cell_under(pawn);
    if (own_cell < 0)
        return std::nullopt;
    const auto shares = [&](const Pawn& other) { return cell_under(other) == own_cell; };
    // The count includes the pawn itself: alone it gets 1 and stands in the middle, while the
    // second of two is moved 0.17 cells to the right.
    return cell_rect(own_cell).center() + cell * _beside(rank_among(shares), int(std::ranges::count_if(pawns, shares)));
}
