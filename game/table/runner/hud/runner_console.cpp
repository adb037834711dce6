/*
 * Draws the race console and arranges its parts: strip, timer ring, dice, and a last slot that
 * shows either the standing or the extra die. `unit_in` finds the side of a die that fits into the
 * given room, and `set_form` uses that unit to place the parts in a row or a column. It returns
 * the size that the console needs, but doesn't set it.
 */
#include "game/table/runner/hud/runner_console.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/hud/rail/match_chat.h"

static constexpr float MARGIN = 12, RADIUS = 22, BORDER = 3;

RunnerConsole::RunnerConsole()
    : strip(add<RunnerRaceStrip>()),
      ring(add<RunnerTimerRing>()),
      standing(add<RunnerStanding>()),
      _alarm(add<Drawn>([this](Canvas& canvas) { canvas.rounded_outline({{}, size()}, RADIUS, BORDER, ink::ALERT); }))
{
    set_name("Console");
    set_pointer_mode(PointerMode::STOP);
    join_group(MatchChat::AVOID_GROUP); // the chat must not cover it, as the race goes on
    _alarm.place(anchors::FULL);
    _alarm.hide();
    for (int i = 0; i < TILE_COUNT; i++)
        tiles[std::size_t(i)] = &add_part<RunnerDieTile>(*this, "Die" + std::to_string(i), i);
    show_extra_die(false);
}

void RunnerConsole::set_seat(int seat)
{
    if (std::exchange(_seat, seat) != seat)
        queue_redraw();
}

void RunnerConsole::show_extra_die(bool shown)
{
    // The extra die and the standing share one slot in both layouts, so exactly one of them may be
    // visible.
    tiles.back()->set_visible(shown);
    standing.set_visible(!shown);
}

void RunnerConsole::set_urgent(bool urgent)
{
    // Repeated calls with the same value must not restart the pulse.
    if (std::exchange(_is_urgent, urgent) == urgent)
        return;
    _pulsing.kill();
    _alarm.set_visible(urgent);
    // The stopped pulse may have left the outline half transparent. If looping motion is off, the
    // outline stays steady at full opacity.
    _alarm.set_opacity(1);
    if (urgent && Motion::loops())
        _pulsing = MotionPresets::breathe(_alarm, 0.5f);
    _pulsing.set_speed(RunnerTimerRing::HASTE);
}

void RunnerConsole::draw(Canvas& canvas)
{
    const auto& palette = PlayerPalette::shared();
    StyleBox box = StyleBox::flat(palette.main(_seat).mixed(palette.dark(_seat), 0.25f).with_alpha(0.94f), RADIUS);
    box.border = Sides::all(BORDER);
    box.border_color = palette.light(_seat).with_alpha(0.95f);
    box.shadow_color = ink::DARK.with_alpha(0.45f);
    box.shadow_offset = {0, 5};
    canvas.box(box, {{}, size()});
}

// Layout --------------------------------------------------------------------------------------------------------------

// In units
static constexpr float GAP = 0.14f, STRIP = 0.36f, RING = 1.18f, SLOT = 1.25f, LOW_SLOT = 0.72f;

static void _put(Control& part, Vec2 position, Vec2 size)
{
    part.set_position(position);
    part.set_size(size);
}

float RunnerConsole::unit_in(float room, bool is_column)
{
    // All parts as multiples of a die's side. A row takes 1.18 + 4 + 0.84 + 1.25 = 7.27 units, so
    // a room of 751 gives (751 - 24) / 7.27 = 100. `room` is the width for a row and the height
    // for a column, where the lift of the dice takes space too.
    constexpr float ROW = RING + 4 + 6 * GAP + SLOT, COLUMN = STRIP + RING + 2 + 6 * GAP + LOW_SLOT;
    return (room - 2 * MARGIN - (is_column ? RunnerDieTile::LIFT : 0)) / (is_column ? COLUMN : ROW);
}

Vec2 RunnerConsole::set_form(float unit, bool is_column)
{
    _unit = unit;
    return is_column ? _arrange_column() : _arrange_row();
}

Vec2 RunnerConsole::_arrange_row()
{
    // Rounding each length can make the result differ slightly from the room that `unit_in` was
    // given.
    const float u = _unit, gap = std::round(GAP * u), side = std::round(RING * u), slot = std::round(SLOT * u);
    const float row = std::max(side, u + RunnerDieTile::LIFT);
    // The dice have one gap between them and one and a half on either side, six in all. With a
    // unit of 100, the gap is 14, `first` is 12 + 118 + 21 = 151, `after` is 151 + 400 + 63 = 614,
    // and the whole width is 614 + 125 + 12 = 751.
    const float first = MARGIN + side + 1.5f * gap, after = first + 4 * u + 4.5f * gap;
    const Vec2 whole(after + slot + MARGIN, MARGIN + std::round(STRIP * u) + gap + row + 0.6f * MARGIN);
    _put(strip, Vec2(MARGIN), {whole.x - 2 * MARGIN, std::round(STRIP * u)});
    // The strip must be placed before this, as its rectangle gives the top of the row.
    const float top = strip.rect().end().y + gap;
    _put(ring, {MARGIN, top + (row - side) / 2}, Vec2(side));
    // Centres the die together with the free space of `LIFT` above it, not the die alone.
    const float dice_top = top + (row - u + RunnerDieTile::LIFT) / 2;
    for (int i = 0; i < TILE_COUNT - 1; i++)
        _put(*tiles[std::size_t(i)], {first + float(i) * (u + gap), dice_top}, Vec2(u));
    _put(standing, {after, top}, {slot, row});
    _put(*tiles.back(), {after + (slot - u) / 2, dice_top}, Vec2(u));
    return whole;
}

Vec2 RunnerConsole::_arrange_column()
{
    const float u = _unit, gap = std::round(GAP * u), side = std::round(RING * u), low = std::round(LOW_SLOT * u);
    const float inner = 2 * u + gap;
    _put(strip, Vec2(MARGIN), {inner, std::round(STRIP * u)});
    _put(ring, {MARGIN + (inner - side) / 2, strip.rect().end().y + gap}, Vec2(side));
    const float dice_top = ring.rect().end().y + gap + RunnerDieTile::LIFT;
    // Fills two columns line by line: tile 1 goes to the right of tile 0, and tile 2 below tile 0.
    for (int i = 0; i < TILE_COUNT - 1; i++)
        _put(*tiles[std::size_t(i)], Vec2(MARGIN, dice_top) + Vec2(i % 2, i / 2) * (u + gap), Vec2(u));
    // The two lines of dice take two units and one gap, which leaves two of the three gaps above
    // the slot.
    const float slot_top = dice_top + 2 * u + 3 * gap;
    _put(standing, {MARGIN, slot_top}, {inner, low});
    // The slot is lower than a die here, so the extra die shrinks to its height: 72 instead of 100
    // for a unit of 100.
    _put(*tiles.back(), {MARGIN + (inner - low) / 2, slot_top}, Vec2(low));
    return {inner + 2 * MARGIN, slot_top + low + MARGIN};
}
