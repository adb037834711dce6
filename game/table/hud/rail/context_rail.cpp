/*
 * Runs the rail of buttons over the board and the history and missions panels that they open. The
 * HUD's layout passes a vertical range to stand_between, which stores it and places buttons and
 * panels; a change in a column's minimum size places both again from the stored range. ready()
 * connects each feature, then _refresh decides which buttons the current match offers. Chat and
 * panels close each other, and whatever is in use adds a condition to holders, which keeps the
 * rail from hiding.
 */
#include "game/table/hud/rail/context_rail.h"
#include "engine/scene/tree.h"
#include "game/interface/display/responsive.h"
#include "game/interface/settings/settings_manager.h"
#include "game/table/board/board_roll_trigger.h"
#include "game/table/hud/rail/match_chat.h"
#include "game/table/hud/rail/wardrobe.h"
#include "game/table/hud/seats/seat_anchor_layer.h"

ContextRail::ContextRail(Button& history_button) : _history_button(history_button)
{
    // The rail spans the whole screen, so it has to ignore the pointer, or it would catch presses
    // meant for the board.
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    for (Control* side : std::initializer_list<Control*>{&column, &online_column}) {
        side->set_pointer_mode(PointerMode::IGNORE);
        side->join_group(MatchChat::AVOID_GROUP);
    }
    // The handle is flush with the screen's edge.
    for (const char* state : {"normal", "hover", "pressed"}) {
        StyleBox box = handle.theme_box(state);
        box.radii = {0, 24, 24, 0};
        handle.override_theme(state, box);
    }
    history_button.set_tooltip("Historique");
    _missions_button.set_tooltip("Missions");
    _wardrobe_button.set_tooltip("Mon look");
    _chat_button.set_tooltip("Discussion");
    handle.set_tooltip("Plus");
}

// _refresh comes last, when all buttons are connected, and runs again on events that can change
// what is on offer.
void ContextRail::ready()
{
    // Buttons that appear or vanish change a column's size. Panels depend on it too, as a wide one
    // starts below the buttons.
    for (Control* side : {&column, &online_column})
        side->minimum_size_changed.connect(this, [this] {
            _place_buttons(_top);
            _place_panels();
        });
    _panels.add_panel(_history, &_history_button);
    _panels.add_panel(_missions, &_missions_button);
    auto& events = service<GameEvents>();
    events.game_over.connect(this, [this] { _panels.close_all(); });
    events.game_started.connect(this, &ContextRail::_refresh);
    events.net_connection_lost.connect(this, &ContextRail::_refresh);
    _begin_history();
    _missions_button.pressed.connect(this, [this] { _missions.set_visible(!_missions.is_visible()); });
    _begin_wardrobe();
    _begin_chat();
    _begin_voice();
    // Goes through holders at each call, so conditions that are added later count as well.
    auto_hide.hold_open = [this] {
        return _panels.open_count() > 0 || std::ranges::any_of(holders, [](const auto& holds) { return holds(); });
    };
    _refresh();
}

// Each service may be absent, which hides its button. Spectators get none of these three, and the
// wardrobe also needs a seat, so a negative one hides it.
void ContextRail::_refresh()
{
    const bool plays = !service<GameSetup>().spectating;
    const auto* wardrobe = find_service<Wardrobe>();
    const auto* chat = find_service<MatchChat>();
    _missions_button.set_visible(plays && find_service<MatchMissions>());
    _wardrobe_button.set_visible(plays && wardrobe && wardrobe->seat() >= 0);
    _chat_button.set_visible(plays && chat && chat->is_available());
}

// Position ------------------------------------------------------------------------------------------------------------

void ContextRail::stand_between(float top, float bottom)
{
    // A range from 100 to 600 becomes 108 to 592.
    constexpr float GAP = 8;
    _top = top + GAP;
    _bottom = bottom - GAP;
    _place_buttons(_top);
    _place_panels();
}

// Keeps panels away from the side where the dice lie. The buttons stay, so only the panels are
// placed again, and only if the side has changed.
void ContextRail::leave_free(SeatSide side)
{
    if (std::exchange(_dice_side, side) != side)
        _place_panels();
}

// Portrait has a row below the seats, landscape a column. On low landscape screens, chat and
// microphone move to a second column.
void ContextRail::_place_buttons(float top)
{
    const bool is_wide = Responsive::is_landscape();
    const bool is_low = is_wide && Responsive::height_class() == DisplayMetrics::COMPACT;
    const bool hangs = !is_wide || Responsive::is_compact(); // below the seats
    const Sides anchors = hangs ? anchors::TOP_LEFT : anchors::LEFT;
    const float y = hangs ? top : 0;
    const auto stand = [&](Control& side, float x) {
        side.place(anchors, {x, y, x, y});
        side.set_grow(Grow::END, hangs ? Grow::END : Grow::BOTH);
    };
    const float left = Responsive::safe_insets().left;
    stand(handle, left);
    column.set_direction(is_wide ? Box::COLUMN : Box::ROW);
    // Above a chat that fills the lower half, the board needs all the room.
    const auto* chat = find_service<MatchChat>();
    column.set_visible(is_wide || !chat || !chat->is_panel_open());
    // Has to come before the columns are measured below, because the move changes their heights.
    _chat_button.move_to(is_low ? online_column : column);
    if (_microphone)
        _microphone->move_to(is_low ? online_column : column);
    online_column.set_visible(is_low);

    const float from = left + Responsive::bar_margin();
    const float height = column.minimum_size().y + column.gap();
    const float room = size().y - Responsive::safe_insets().bottom - Responsive::bar_margin() - _top;
    stand(column, from);
    // Side by side is the default, and it remains if both columns together are too high for the
    // room.
    stand(online_column, from + IconButton::TOUCH + column.gap());
    if (!is_low || height + online_column.minimum_size().y > room)
        return;
    // One below the other, the columns leave room for the dice beside the board.
    const float middle = _top + (room - height - online_column.minimum_size().y) / 2;
    // Centres the pair in the room. With _top at 100, a room of 500, a first column of 200
    // including its gap and a second one of 100, they start at 200 and 400, which leaves 100 above
    // and below.
    column.place(anchors::TOP_LEFT, {from, middle, from, middle});
    online_column.place(anchors::TOP_LEFT, {from, middle + height, from, middle + height});
    for (Control* side : {&column, &online_column})
        side->set_grow(Grow::END, Grow::END);
}

// Both panels share one place. Landscape gives them a fixed width and the full stored range,
// portrait a share of the screen's height.
void ContextRail::_place_panels()
{
    constexpr float LEAST = 248, MOST_ON_PHONE = 400;
    // Of the height, so that the game goes on below. On tablets, the panel is wide instead. On a shared table, where
    // the board doesn't make room, a wide panel would hide two yards.
    const bool is_narrow = Responsive::is_compact() || SeatAnchorLayer::applies_to_current_match();
    const float over_board = is_narrow ? 0.36f : 0.28f;
    const Sides insets = Responsive::safe_insets();
    const float margin = Responsive::bar_margin();
    const bool is_wide = Responsive::is_landscape();
    const float room = size().x - insets.total().x - 2 * margin;
    const float most = is_narrow ? MOST_ON_PHONE : room;
    // In portrait, a room of 500 gives 400 on a phone, while a room of 700 on a tablet is used in
    // full.
    const float width = is_wide ? LEAST : std::clamp(room, LEAST, most);
    const bool is_left = is_wide && _dice_side == SeatSide::RIGHT;
    const float left = is_left ? insets.left + margin : size().x - insets.right - margin - width;
    const float height = is_wide ? _bottom - _top : over_board * size().y;
    // A panel that is as wide as the screen stands below the buttons.
    const float buttons = column.minimum_size().y > 0 ? column.minimum_size().y + column.gap() : 0;
    const float below_buttons = is_wide || is_narrow ? _top : _top + buttons;
    // With the dice at the top in portrait, the panel stands on the lower limit instead.
    const float top = !is_wide && _dice_side == SeatSide::TOP ? _bottom - height : below_buttons;
    const Sides place{left, top, left + width, top + height};
    for (Control* panel : std::initializer_list<Control*>{&_history, &_missions})
        panel->place(anchors::TOP_LEFT, place);
}

// History -------------------------------------------------------------------------------------------------------------

/// Opens the history if the player has left it open, except in portrait, where it would hide the board at the start.
void ContextRail::_begin_history()
{
    const auto* settings = find_service<SettingsManager>();
    _history.set_visible(settings && settings->history_panel_open && Responsive::is_landscape());
    _history_button.pressed.connect(this, &ContextRail::_toggle_history);
    tree().input().listen(*this, Input::REST, [this](const InputEvent& event) {
        // The shortcut does nothing while something covers the board.
        const bool is_asked = tree().input().starts("toggle_history_panel", event) && !is_board_covered(tree());
        if (is_asked)
            _toggle_history();
        return is_asked;
    });
}

// Hiding the button also disables the shortcut, because _toggle_history checks the button first.
// Before ready(), this wouldn't last for the panel, as _begin_history sets its visibility.
void ContextRail::leave_out_history()
{
    _history.hide();
    _history_button.hide();
}

void ContextRail::_toggle_history()
{
    if (!_history_button.is_visible())
        return;
    _history.set_visible(!_history.is_visible());
    // Stored after the switch, so that _begin_history finds the new state.
    if (auto* settings = find_service<SettingsManager>())
        settings->history_panel_open = _history.is_visible();
}

// Wardrobe ------------------------------------------------------------------------------------------------------------

void ContextRail::_begin_wardrobe()
{
    _wardrobe_button.pressed.connect(this, [this] {
        auto& wardrobe = service<Wardrobe>();
        wardrobe.is_open() ? wardrobe.close() : open_wardrobe();
    });
}

void ContextRail::open_wardrobe()
{
    // Callers needn't check anything: without a wardrobe or a seat, nothing happens.
    if (auto* wardrobe = find_service<Wardrobe>(); wardrobe && wardrobe->seat() >= 0)
        wardrobe->open();
}

// Chat ----------------------------------------------------------------------------------------------------------------

void ContextRail::_begin_chat()
{
    auto* chat = find_service<MatchChat>();
    if (!chat)
        return;
    _chat_button.pressed.connect(this, [chat] { chat->set_panel_open(!chat->is_panel_open()); });
    chat->unread_changed.connect(this, &ContextRail::_show_unread);
    _show_unread(chat->get_unread_count());
    // Opening the chat closes the panels, and an opened panel closes the chat. That runs this
    // again with the chat closed, which closes no panel, so the two don't chase each other.
    const auto follow = [this, chat] {
        if (chat->is_panel_open())
            _panels.close_all();
        _panels.paint_toggle(&_chat_button, chat->is_panel_open());
        _place_buttons(_top);
    };
    chat->panel_visibility_changed.connect(this, follow);
    // The chat may be open already, before any signal arrives.
    follow();
    _panels.panel_opened.connect(this, [chat] { chat->set_panel_open(false); });
    holders.push_back([chat] { return chat->is_panel_open(); });
}

/// Spectators have no microphone.
void ContextRail::_begin_voice()
{
    if (!service<GameSetup>().spectating)
        _microphone = VoiceControls::add_microphone(*_chat_button.parent(), -1);
    // _microphone stays null for spectators, so every use has to check it. A microphone in use
    // keeps the rail open only while it is shown.
    if (_microphone)
        holders.push_back([this] { return _microphone->is_shown() && _microphone->is_in_use(); });
}

void ContextRail::_show_unread(int count)
{
    _chat_badge.set_count(count);
    _handle_badge.set_count(count);
}
