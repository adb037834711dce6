/*
 * Shows a gift box on a cell through three nodes: the pad carries the countdown, `_cube` floats
 * and turns, and `_gift` inside it pops in and out. `move` writes only to `_cube` and the tweens
 * scale only `_gift`, so both can run at once and their scales multiply. `open` bursts the gift
 * and starts the countdown, and `show_gift` brings back box and plain pad. Both keep their tween
 * in `_popping`, so that the next change can cancel it.
 */
#include "game/table/arsenal/board/item_box.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/board/effects/puff.h"

using namespace arsenal_shapes;

static constexpr float BOX_SIDE_CELLS = 0.58f;
static constexpr float BOX_HEADROOM_CELLS = 0.12f;
// Rises faster than it falls, to clear a pawn that arrives.
static constexpr double BOX_RISE_RATE = 16, BOX_FALL_RATE = 8;
static constexpr float HEIGHT = 0.42f, BOB = 0.05f;

ItemBox::ItemBox(int ring_index)
    : ring_index(ring_index),
      _pad(marks::add_part(*this, "Pad", box_pad())),
      _cube(add<Node3D>()),
      _gift(marks::add_part(_cube, "Gift", gift()))
{
    set_name(fmt::format("ItemBox{}", ring_index));
    set_position(marks::place_on_ring(ring_index) + UP * marks::HEIGHT_OFFSET);
    set_scale(marks::CELL_PITCH);
    _cube.set_name("Cube");
    _cube.set_position({0, HEIGHT, 0});
    _cube.set_rotation({0, 0.6f, 0});
    _gift.set_scale(BOX_SIDE_CELLS);
}

void ItemBox::show_gift(bool animated)
{
    // Must come first: a burst that still runs would hide the cube again when it ends.
    _popping.kill();
    _is_gift_shown = true;
    _cube.show();
    _pad.set_mesh(box_pad());
    _gift.set_scale(BOX_SIDE_CELLS);
    if (!animated || Motion::reduced())
        return;
    // Starts from almost nothing; the full size set above is what remains without animation.
    _gift.set_scale(0.05f * BOX_SIDE_CELLS);
    _popping = tween(_gift).scale(BOX_SIDE_CELLS).over(0.45).curve(BACK_OUT);
}

void ItemBox::hide_gift()
{
    _popping.kill();
    _is_gift_shown = false;
    _cube.hide();
}

void ItemBox::set_countdown(int total, int left)
{
    const int segments = std::clamp(total, 1, Gauge::MAX_SEGMENTS);
    // Counts up, unlike a device's gauge: the ring is empty when `left` equals `total` and full
    // when `left` is 0. Halfway through, half of the segments are filled.
    const double done = std::clamp(1 - double(left) / std::max(total, 1), 0.0, 1.0);
    _pad.set_mesh(spent_box_pad({segments, int(std::lround(done * segments))}));
}

static void _throw_confetti(Node& parent, Vec3 place)
{
    constexpr float P = marks::CELL_PITCH;
    static const auto paper = mesh([](MeshBuilder& b) { b.surface("paper", marks::flat()).sheet({1, 0.6f}); });
    start_puff(&parent, place,
        {.count = 36,
            .lifetime = 1.1f,
            .explosiveness = 0.95f,
            .spread = 55,
            .speed = {3.5f * P, 6.5f * P},
            .gravity = {0, -11 * P, 0},
            .damping = {1.5f * P, 3 * P},
            .angle = {0, 360},
            .spin = {-540, 540},
            .size = {0.1f * P, 0.17f * P},
            .size_curve = {{0, 1}, {0.8f, 1}, {1, 0}},
            .colors = {marks::MINE_ACCENT, {1, 0.541f, 0.122f}, REVERSE_COLOR, marks::SHIELD_COLOR, RIBBON_COLOR, {}},
            .own = {.mesh = paper}});
}

void ItemBox::open(int total, int left)
{
    set_countdown(total, left);
    if (Motion::reduced()) {
        hide_gift();
        return;
    }
    // Changes at once, although the cube stays visible for the 0.28 seconds of the burst.
    _is_gift_shown = false;
    // Added to the parent, so the confetti doesn't take on the box's scale.
    _throw_confetti(*parent(), _cube.global_position());
    _popping.kill();
    auto bursting = tween(_gift);
    bursting.scale(1.3f * BOX_SIDE_CELLS).over(0.12).curve(QUAD_OUT).then();
    _popping = bursting.scale(0.02f * BOX_SIDE_CELLS).over(0.16).curve(QUAD_IN).call([this] { _cube.hide(); });
}

void ItemBox::move(double time, double seconds, std::optional<float> pawn_top)
{
    // `_lift` keeps its last value while the cube is hidden.
    if (!_cube.is_visible())
        return;
    // The lowest point of a gift that floats over an empty cell
    constexpr float LOWEST = HEIGHT - BOX_SIDE_CELLS / 2 - BOB;
    const float top = pawn_top ? (*pawn_top - position().y) / marks::CELL_PITCH : 0;
    // Raises the box just enough to leave the headroom even at the lowest point of its bobbing. A
    // pawn that reaches 1 cell above the pad gives 1 + 0.12 - 0.08 = 1.04 cells; a very low one
    // gives 0.
    const float target = pawn_top ? std::max(0.f, top + BOX_HEADROOM_CELLS - LOWEST) : 0;
    _lift += (target - _lift) * approach(target > _lift ? BOX_RISE_RATE : BOX_FALL_RATE, seconds);
    const bool is_still = Motion::reduced();
    // The cell index shifts the phase, so boxes don't bob in unison.
    const float bob = is_still ? 0 : BOB * float(std::sin(2.4 * time + ring_index));
    _cube.set_position({0, HEIGHT + bob + _lift, 0});
    // A raised box is smaller, so that the pawn below it can be seen from above.
    _cube.set_scale(1 - 0.45f * std::min(_lift, 1.f));
    _cube.set_rotation({0, is_still ? 0.6f : float(1.2 * time), 0});
}
