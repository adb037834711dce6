/*
 * Fits the dice into the band beside a seat's yard and yields to whatever else needs that place.
 * Events set the flags for sharing the band with the buttons and for giving way to a roll; the
 * SeatFollower methods then turn these flags into limits, alignment and distance. `place_changed`
 * announces that the flags have changed and the answers have to be asked for again.
 */
#include "game/table/hud/dice/dice_pool_dock.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/hud/dice/dice_pool_view.h"
#include "game/table/hud/turn/turn_validation_bar.h"

DicePoolDock::DicePoolDock()
{
    set_pointer_mode(PointerMode::IGNORE);
    hide();
    _dress();
}

void DicePoolDock::ready()
{
    DiceTray::ready();
    auto& events = service<GameEvents>();
    // Only recorded here. The room for the buttons is reckoned in the next apply_seat_anchor().
    events.turn_validation_changed.connect(
        this, [this](int, const ValidationView& view) { _shares_band = view.active; });
    events.turn_state_changed.connect(this, &DicePoolDock::_make_way);
    events.presentation_busy_changed.connect(this, &DicePoolDock::_make_way);
    events.dice_rolled.connect(this, &DicePoolDock::_appear);
    // A rebuild can change whether the dock has dice, which decides if it is visible while a roll
    // is due.
    if (pool_view)
        pool_view->rebuilt.connect(this, &DicePoolDock::_make_way);
}

void DicePoolDock::_dress()
{
    constexpr float FILL_ALPHA = 0.62f, BORDER_ALPHA = 0.9f, GHOST_ALPHA = 0.35f;
    const auto& palette = PlayerPalette::shared();
    // Before the first anchor there is no seat, and the palette can't be asked.
    const Color dark = _seat < 0 ? Tokens::color("surface_2") : palette.dark(_seat);
    const Color light = _seat < 0 ? Color() : palette.light(_seat);
    StyleBox tray = StyleBox::flat(dark.with_alpha(FILL_ALPHA), Tokens::number("radius_l"));
    tray.border = Sides::all(2);
    tray.border_color = light.with_alpha(BORDER_ALPHA);
    tray.shadow_color = Tokens::color("elev_1_shadow");
    tray.shadow_size = Tokens::number("elev_1_size");
    tray.shadow_offset = {0, Tokens::number("elev_1_offset_y")};
    tray.margin = Sides::all(Tokens::number("space_2"));
    override_theme("panel", tray);
    _set_ghosts(light, GHOST_ALPHA);
}

// The length that the buttons take from the band when they stand in line with the dice.
static constexpr float BUTTONS = 2 * (TurnValidationBar::WIDTH + TurnValidationBar::GAP);

void DicePoolDock::apply_seat_anchor(const SeatAnchor& anchor)
{
    // The style has to be renewed first, since the panel's margin enters the room computed below.
    if (std::exchange(_seat, anchor.seat) != anchor.seat)
        _dress();
    _is_beside_buttons = _shares_band && TurnValidationBar::stands_beside_dice(anchor);
    Vec2 buttons(0);
    // The buttons cost width if they are beside the dice in a horizontal band, or not beside them
    // in a column. In the other two cases they cost height.
    if (_shares_band && _is_beside_buttons != anchor.is_column())
        buttons.x = BUTTONS;
    else if (_shares_band)
        buttons.y = TurnValidationBar::RESERVED_CROSS;
    const Vec2 room = anchor.local_limits() - theme_box("panel").margin.total() - buttons;
    // 0 means no limit. If there is no room at all, the dice have to be as small as possible.
    constexpr float NO_ROOM = 1;
    if (pool_view)
        pool_view->set_row_limits(std::max(room.x, NO_ROOM), std::max(room.y, NO_ROOM));
}

// Giving way comes first, even when the buttons share the band.
float DicePoolDock::seat_band_align(float default_align) const
{
    if (_gives_way)
        return 1;
    return _shares_band && !_is_beside_buttons ? 0 : default_align;
}

/// On a tilted board the yards are nearer to the middle, where the dice would reach below the buttons.
float DicePoolDock::distance_from_yard(const SeatAnchor& anchor) const
{
    if (_gives_way)
        return AT_OTHER_END;
    if (!_is_beside_buttons || anchor.is_column())
        return 0;
    const int along = anchor.runs_horizontally() ? 0 : 1;
    const float length = anchor.zone.size[along];
    const float yard = length / 2 - std::abs(anchor.focus[along] - anchor.zone.center()[along]); // from the band's end
    // Dice, centred on the yard, and the buttons after them may overrun the far end; the excess
    // moves the dice back. If the band is 400 long, the yard 120 from its end, the dice 160 wide
    // and the buttons take 240, that is 120 + 80 + 240 - 400 = 40. The cap keeps the dice's middle
    // within the band.
    return std::clamp(yard + minimum_size().x / 2 + BUTTONS - length, 0.f, std::max(yard, 0.f));
}

/// The dice that are to be rolled lie before the yard, with nothing over them. Until they are thrown, an empty dock is
/// invisible, and a dock with dice moves aside.
void DicePoolDock::_make_way()
{
    const auto& turns = service<TurnManager>();
    const bool is_roll_due =
        turns.state() == TurnState::WAITING_FOR_ROLL || turns.state() == TurnState::WAITING_FOR_REROLL;
    // The turn's state may be ahead of what is on the screen, so nothing changes until
    // presentation_busy_changed calls this again.
    if (turns.is_presenting())
        return;
    // Otherwise the fade begun in _appear() would overwrite the tint set next.
    _appearing.kill();
    set_tint({1, 1, 1, is_roll_due && !_has_dice() ? 0.f : 1.f});
    // Emits only on a real change, as this runs after every rebuild of the dice.
    if (std::exchange(_gives_way, is_roll_due) != is_roll_due)
        place_changed.emit();
}

void DicePoolDock::_appear()
{
    // Cleared here because _make_way() does nothing while the roll is being presented.
    _gives_way = false;
    _appearing = tween(*this).tint(Color()).over(Motion::dur(0.2));
    place_changed.emit();
}
