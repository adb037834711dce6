/*
 * Turns one press of "back" into a single action. An open menu is closed at once. Otherwise
 * `read_state` gathers the facts from the tree and the services, `resolve` picks an action by
 * fixed priority, and `_perform` carries it out, looking up the popup, sheet or screen again.
 * `resolve` sees nothing but its `BackState`, so the priority can be tested without a tree.
 */
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/popup_menu.h"
#include "game/interface/display/keyboard_avoider.h"
#include "game/interface/display/transition_manager.h"
#include "game/interface/navigation/draw_order.h"
#include "game/interface/navigation/match_launcher.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/dialogs/abilities.h"
#include "game/interface/widgets/dialogs/exit_confirm_modal.h"

void NavStack::back_requested()
{
    // An open menu lies above everything else.
    if (const auto menus = tree().root().all<PopupMenu>(); !menus.empty())
        return menus.back()->close();
    _perform(resolve(read_state()));
}

NavStack::BackState NavStack::read_state() const
{
    const std::string screen = current_scene_path();
    // Each of these services may be absent. Its part of the state is then false.
    const auto* transition = find_service<TransitionManager>();
    const auto* board = find_service<MatchLauncher>();
    const auto* keyboard = find_service<KeyboardAvoider>();
    const ModalBase* popup = topmost_popup();
    // Victory excludes `match` below. `resolve` checks `match` first, so with both set "back"
    // would ask to quit a match that is over.
    const bool has_victory = victory_is_shown();
    return {
        .busy = _is_loading || screen == LOADING_SCENE || (transition && transition->is_busy())
            || (board && board->is_launching()),
        .popup = popup != nullptr,
        .popup_holds = popup && !popup->can_dismiss_on_outside_click(),
        .sheet = topmost_sheet() != nullptr,
        .keyboard = keyboard && keyboard->is_keyboard_open(),
        .match = screen == MATCH_SCENE && !has_victory,
        .victory = has_victory,
        .confirm = confirming_screen() != nullptr,
        .depth = depth(),
        .home = screen == MAIN_MENU_SCENE,
    };
}

NavStack::Back NavStack::resolve(const BackState& state)
{
    // The order of the checks is the priority. With a sheet, an open keyboard and a depth of 2,
    // the first press closes the sheet, the next hides the keyboard, and the one after that pops.
    if (state.busy)
        return Back::BUSY;
    // A popup that holds still takes the press, so nothing beneath it reacts.
    if (state.popup)
        return state.popup_holds ? Back::HOLD_POPUP : Back::CLOSE_POPUP;
    if (state.sheet)
        return Back::CLOSE_SHEET;
    if (state.keyboard)
        return Back::HIDE_KEYBOARD;
    if (state.match)
        return Back::CONFIRM_QUIT_MATCH;
    if (state.victory)
        return Back::LEAVE_VICTORY;
    if (state.confirm)
        return Back::CONFIRM_LEAVE;
    if (state.depth > 0)
        return Back::POP;
    return state.home ? Back::CONFIRM_EXIT_APP : Back::HOME_TAB;
}

void NavStack::_perform(Back action)
{
    switch (action) {
    case Back::BUSY:
    case Back::HOLD_POPUP:
        break;
    case Back::CLOSE_POPUP:
        if (ModalBase* popup = topmost_popup())
            popup->dismiss();
        break;
    case Back::CLOSE_SHEET:
        _close_sheet();
        break;
    case Back::HIDE_KEYBOARD:
        service<Interface>().focus(nullptr);
        break;
    case Back::CONFIRM_QUIT_MATCH:
        quit_match_requested.emit();
        break;
    case Back::LEAVE_VICTORY:
        leave_victory_requested.emit();
        break;
    case Back::CONFIRM_LEAVE:
        // Membership in the group only selects this case. The cast finds the method to call, which
        // is why a screen needs both.
        if (auto* screen = dynamic_cast<ConfirmsLeaving*>(confirming_screen()))
            screen->confirm_leave();
        break;
    case Back::POP:
        back();
        break;
    case Back::HOME_TAB:
        // The history is empty here. Replacing keeps it so, and the next "back" at home asks
        // whether to quit.
        replace(std::string(MAIN_MENU_SCENE));
        break;
    case Back::CONFIRM_EXIT_APP:
        open_exit_confirm();
        break;
    }
}

ModalBase* NavStack::topmost_popup() const
{
    // A popup that is closing no longer counts, so another press reaches what lies beneath. A
    // `ModalBase` that is itself the current scene is a screen, not a popup.
    return topmost_shown<ModalBase>(
        tree(), [this](ModalBase& popup) { return !popup.is_closing() && &popup != tree().current_scene(); });
}

Control* NavStack::topmost_sheet() const
{
    return topmost_shown<Control>(tree(), [](Control& sheet) { return sheet.is_in_group(SHEET_GROUP); });
}

void NavStack::_close_sheet()
{
    Control* sheet = topmost_sheet();
    // Casting null gives null, so without a sheet neither branch runs.
    if (auto* closable = dynamic_cast<Closable*>(sheet))
        closable->close();
    else if (sheet)
        sheet->hide();
}

Node* NavStack::confirming_screen() const
{
    Node* screen = tree().current_scene();
    return screen && screen->is_in_group(CONFIRM_GROUP) ? screen : nullptr;
}

bool NavStack::victory_is_shown() const
{
    return std::ranges::any_of(tree().group(VICTORY_GROUP), &Node::is_shown);
}

void NavStack::open_exit_confirm()
{
    // Built on first use and again if it has been freed, since the pointer is weak.
    if (!_exit_confirm)
        _exit_confirm = _layer->add<ExitConfirmModal>();
    if (!_exit_confirm->is_visible())
        _exit_confirm->open();
}
