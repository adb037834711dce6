/*
 * Provides the fixture for tests of a paused match: it opens the services that the menu needs and
 * offers short ways to press rows, answer dialogs and type keys. These helpers also run the frames
 * that follow an action, so tests can check the outcome at once.
 */
#pragma once
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/open.h"
#include "game/interface/settings_screen/open.h"
#include "game/ludo/match/save_manager.h"
#include "game/table/pause/match_menu.h"
#include "game/table/pause/open.h"
#include "tests/table/hud/table.h"

/// A match with its menu, on a phone in portrait.
struct PausedMatch : HudTable {
    PausedMatch()
    {
        open_navigation(tree);
        open_settings_screen(tree);
        open_pause(tree);
        // The service exists only after open_navigation().
        nav = &service<NavStack>();
        // Leaving a match leads to this path, so some scene must be registered there.
        scenes::add("scenes/ui/main_menu", [] { return std::make_unique<Control>(); });
    }
    PauseMenu& menu() const { return *match->interface_layer().find<PauseMenu>("PauseMenu"); }
    Button& row(std::string_view name) const { return *menu().find<Button>(name); }
    void choose(std::string_view row_name)
    {
        // Pressing the pause button is skipped if the menu is already open.
        if (!menu().is_open())
            hud->pause_button().press();
        row(row_name).press();
        step(20);
    }
    /// Returns the topmost dialog. The test fails and ends if there is none.
    ModalBase& dialog() const
    {
        ModalBase* found = nav->topmost_popup();
        if (!found)
            throw std::runtime_error("no dialog is open");
        return *found;
    }
    std::string question() const
    {
        // Gives an empty text when no dialog is open, where dialog() would throw.
        const ModalBase* found = nav->topmost_popup();
        return found ? found->find<Label>(ModalBase::TITLE_NODE)->text() : "";
    }
    // A "no" presses the tertiary button, not a secondary one.
    void answer(bool yes)
    {
        (yes ? dialog().primary_button() : dialog().tertiary_button())->press();
        step(20);
    }
    void key(Key key)
    {
        tree.input().push({.kind = InputEvent::Kind::KEY_DOWN, .key = key});
        tree.input().push({.kind = InputEvent::Kind::KEY_UP, .key = key});
        step(20);
    }

    NavStack* nav;
};
