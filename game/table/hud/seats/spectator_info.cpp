/*
 * Shows one small panel with two uses: a count for players, and a text with a quit button for
 * spectators. The visible quit button marks the second use, and the layout depends on it, so
 * `watch` has to come before `stand_below` for the panel to be placed for a spectator. New counts
 * and language changes both set the text through `language_change`, which reads the current setup.
 * The owner passes in the upper limit and listens to `quit_requested`.
 */
#include "game/table/hud/seats/spectator_info.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/match/match_people.h"
#include "game/table/hud/rail/match_chat.h"

static constexpr float SIDE_MARGIN = 14, SMALL_MARGIN = 5;

SpectatorInfo::SpectatorInfo()
    : PanelBox("Surface2"),
      _row(add<Margin>(Sides::both(SIDE_MARGIN, 4)).add<Row>(12)),
      _label(_row.add<Label>("", "Caption")),
      _quit(_row.add<Button>("Arrêter de regarder", "FlatButton"))
{
    set_pointer_mode(PointerMode::IGNORE);
    _label.set_vertical(Align::CENTER);
    _label.set_horizontal(Align::FILL, 1);
    _quit.set_focus_mode(FocusMode::NONE);
    _quit.pressed.connect(this, [this] { quit_requested.emit(); });
    _quit.hide();
    hide();
}

void SpectatorInfo::ready()
{
    // Both services are optional; without them, the panel gets no counts or doesn't react to the
    // chat.
    if (auto* people = find_service<MatchPeople>())
        people->spectator_count_changed.connect(this, &SpectatorInfo::_show_count);
    if (auto* chat = find_service<MatchChat>())
        chat->panel_visibility_changed.connect(this, &SpectatorInfo::_hide_behind_chat);
}

/// In landscape, the open chat is at the same place.
void SpectatorInfo::_hide_behind_chat()
{
    const auto* chat = find_service<MatchChat>();
    // Changes the opacity and not the visibility, which `_show_count` and `watch` control and
    // `line_height` reads.
    set_opacity(chat && chat->is_panel_open() && Responsive::is_landscape() ? 0.f : 1.f);
}

bool SpectatorInfo::_has_own_line() const
{
    constexpr float NARROW = 385;
    // Applies to players only, since the quit button is hidden for them: at a width of 360 in
    // portrait the panel has its own line, at 385 it doesn't.
    return !Responsive::is_landscape() && !_quit.is_visible() && interface().size().x < NARROW;
}

float SpectatorInfo::line_height() const
{
    return is_visible() && _has_own_line() ? minimum_size().y : 0;
}

void SpectatorInfo::stand_below(float top)
{
    const Sides insets = Responsive::safe_insets();
    const bool is_wide = Responsive::is_landscape();
    const bool is_low = is_wide && Responsive::height_class() == DisplayMetrics::COMPACT;
    // In low landscape, a player's panel starts one button's width and 6 more to the right; a
    // spectator's starts at the margin.
    const float beside_buttons = is_low && !_quit.is_visible() ? IconButton::TOUCH + 6 : 0;
    const float left = insets.left + Responsive::bar_margin() + beside_buttons;
    const float right = interface().size().x - insets.right - Responsive::bar_margin();
    const bool fills_line = Responsive::is_compact() && _quit.is_visible();
    // On the smallest phones in landscape, the player's buttons are at the upper left.
    const bool is_left = is_wide && (!Responsive::is_compact() || fills_line);
    const bool has_own_line = _has_own_line();
    const float y = top + (has_own_line ? 2 : 6);
    // Beside the board of a phone in landscape, there is little more room than for the button, so the text wraps.
    const bool is_slim = is_low && _quit.is_visible() && !Responsive::is_compact();
    // Has to come before the width is measured, because it changes the button's text size. The
    // width then adds the small margin of 5 on both sides.
    _set_small(has_own_line || is_slim || (fills_line && Responsive::is_narrow()));
    const float width = is_slim ? _quit.natural_width() + 2 * SMALL_MARGIN : 0;
    if (Responsive::is_squarish() && _quit.is_visible()) { // above, it would make the board smaller
        // Offsets count from the lower edge here: an inset of 20 and a margin of 10 give -30, and
        // the panel grows upwards from there.
        const float bottom = -insets.bottom - Responsive::bar_margin();
        place(anchors::BOTTOM_LEFT, {left, bottom, left, bottom});
        set_grow(Grow::END, Grow::START);
    } else {
        // There are three cases. On the left, the panel starts at `left` and grows to the right.
        // If it fills the line, it reaches from `left` to `right`. Otherwise it starts without
        // width at `right`, such as from 380 to 380, and grows to the left with its text.
        place(anchors::TOP_LEFT, {is_left || fills_line ? left : right, y, is_left ? left + width : right, y});
        set_grow(is_left ? Grow::END : Grow::START, Grow::END);
    }
    _row.set_direction(is_wide ? Box::COLUMN : Box::ROW);
    _hide_behind_chat();
}

void SpectatorInfo::_set_small(bool is_small)
{
    // The cast relies on the constructor, which puts the row straight into a `Margin`.
    static_cast<Margin&>(*_row.parent())
        .set_margins(is_small ? Sides::both(SMALL_MARGIN, 2) : Sides::both(SIDE_MARGIN, 4));
    _label.override_theme("text_size", is_small ? 12.f : 13.f);
    _quit.override_theme("text_size", is_small ? 16.f : 18.f);
}

void SpectatorInfo::watch()
{
    _label.set_wrap(true);
    _quit.show();
    language_change();
    show();
}

void SpectatorInfo::_show_count(int count)
{
    // For a spectator, the count must neither replace the text nor hide the panel when it is 0.
    if (service<GameSetup>().spectating)
        return;
    // Stored first, because `language_change` builds the text from it.
    _count = count;
    language_change();
    set_visible(count > 0);
}

void SpectatorInfo::language_change()
{
    const auto& setup = service<GameSetup>();
    const auto* people = find_service<MatchPeople>();
    if (!setup.spectating)
        _label.set_text(tr(_count == 1 ? "%d spectateur" : "%d spectateurs", _count));
    else if (setup.spectate_target_user_id.empty() || !people)
        _label.set_text("Tu regardes cette partie");
    else
        _label.set_text(tr("Tu regardes la partie de %s", people->name_of_user(setup.spectate_target_user_id)));
}
