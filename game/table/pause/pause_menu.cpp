/*
 * Runs the sliding sheet of match options. open() and close() switch `_is_open` at once, while a
 * single tween moves the panel and the control is hidden only after it has slid out. Some rows
 * send a signal to the owner, some change a setting, and others ask a question in a modal and pass
 * the answer to the TurnManager. Texts that depend on the match, the setup or the settings are
 * rebuilt by _refresh() at each open(), and signals of the settings update the motion rows in
 * between.
 */
#include "game/table/pause/pause_menu.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/rule_help.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/pause/ai_handoff_modal.h"

PauseMenu::PauseMenu()
{
    set_name("PauseMenu");
    place(anchors::FULL);
    // The control fills the screen, not just the panel, so that pointer_event() also gets the taps
    // on the strip of board beside it.
    set_pointer_mode(PointerMode::STOP);
    _resume.set_horizontal(Align::FILL, 1);
    _close_button.set_vertical(Align::CENTER);
    _scroll.set_vertical(Align::FILL, 1);
    _scroll.set_bar(true, true);
    StyleBox surface = _panel.theme_box("panel"); // no round corners at the edge of the screen
    surface.radii = {0, surface.radii[1], surface.radii[2], 0};
    _panel.override_theme("panel", surface);
    // Stays hidden until the owner calls set_wardrobe_available(true); _refresh() doesn't touch
    // this row.
    _wardrobe.hide();
    _win_format.set_tooltip("Changer le format de victoire de cette partie");
    _hand_off.set_tooltip("Quitter la partie et laisser l'ordinateur jouer à ta place");
    _reclaim.set_tooltip("Rejouer à la place de l'IA qui a pris un siège");
    _drag_magnet.set_tooltip("Jusqu'où un pion lâché au glisser est attiré vers une case d'arrivée.");
    hide();
}

// Runs in the member initializers of the header, before the constructor body. `_rows` must
// therefore stay declared above the rows, and the order of those members is the order in which the
// rows are added.
Button& PauseMenu::_add_row(std::string name, std::string_view icon, std::string text)
{
    auto& row = add_part<Button>(_rows, std::move(name), "", "ListRowButton");
    IconCatalog::decorate_button(row, std::move(text), icon, IconButton::ICON);
    row.set_minimum_size({0, IconButton::TOUCH});
    row.set_text_align(HorizontalAlign::LEFT);
    row.set_wrap(true);
    row.override_theme("text_size", 16.f);
    // The margin is part of each state's box, so all three need the same one, or the text would
    // jump when the row is hovered or pressed.
    for (const char* state : {"normal", "hover", "pressed"}) {
        StyleBox box = row.theme_box(state);
        box.margin = Sides::both(12, 8);
        row.override_theme(state, box);
    }
    return row;
}

void PauseMenu::ready()
{
    for (Button* button : std::initializer_list<Button*>{&_close_button, &_resume})
        button->pressed.connect(this, &PauseMenu::close);
    // Closes the menu before the signal goes out, so whoever answers it finds `_is_open` already
    // false. The reference to the signal stays valid because the signals are members of this menu.
    const auto announce = [this](Button& row, Signal<>& request) {
        row.pressed.connect(this, [this, &request] {
            close();
            request.emit();
        });
    };
    announce(_settings, settings_requested);
    announce(_save, save_requested);
    announce(_quit, quit_requested);
    announce(_wardrobe, wardrobe_requested);
    // Decided once here. _refresh() later changes only the text of this row, not its visibility.
    _rules.set_visible(RuleHelp::is_available());
    _rules.pressed.connect(this, [this] {
        close();
        service<RuleHelp>().open("");
    });
    _win_format.pressed.connect(this, &PauseMenu::_ask_win_format);
    _hand_off.pressed.connect(this, &PauseMenu::_ask_ai_handoff);
    _reclaim.pressed.connect(this, [this] { request_ai_reclaim(-1); });

    // The next three rows leave the menu open and only write the setting. Their texts follow
    // through the changed signals connected below, which also covers changes made elsewhere.
    auto& settings = service<SettingsManager>();
    _motion_mode.pressed.connect(this, [&settings] {
        settings.pawn_motion_mode =
            settings.pawn_motion_mode == PawnMotionStyle::STEP ? PawnMotionStyle::JUMP : PawnMotionStyle::STEP;
    });
    _motion_speed.pressed.connect(this, [&settings] {
        constexpr auto& SPEEDS = PawnMotionStyle::SPEEDS;
        const double* now = std::ranges::find(SPEEDS, settings.pawn_motion_speed.get());
        // Steps to the next speed and wraps from the last to the first. A stored speed that isn't
        // in the list makes find() return the end, which is past back(), so it restarts at the
        // first speed too.
        settings.pawn_motion_speed = now >= &SPEEDS.back() ? SPEEDS.front() : now[1];
    });
    _drag_magnet.pressed.connect(this, [&settings] {
        constexpr int COUNT = int(SettingsManager::DRAG_MAGNET_LEVEL_LABELS.size());
        // Goes round the levels: with three of them, 0, 1, 2, then 0 again.
        settings.drag_magnet_level = (settings.drag_magnet_level + 1) % COUNT;
    });
    settings.pawn_motion_changed.connect(this, &PauseMenu::refresh_motion_rows);
    settings.drag_magnet_level_changed.connect(this, &PauseMenu::refresh_motion_rows);
    Responsive::bind(this, &PauseMenu::resize);
    ButtonJuice::attach(*this);
}

// Opening and closing -------------------------------------------------------------------------------------------------

void PauseMenu::open(bool can_save)
{
    _save.set_visible(can_save);
    _refresh();
    // An open menu has its rows updated above, but doesn't join the group, take the focus or slide
    // again.
    if (std::exchange(_is_open, true))
        return;
    join_group(NavStack::SHEET_GROUP);
    show();
    _resume.grab_focus();
    _slide(1, OPEN_DURATION);
}

void PauseMenu::close()
{
    // A second call while the panel slides out does nothing, so the slide isn't restarted.
    if (!std::exchange(_is_open, false))
        return;
    leave_group(NavStack::SHEET_GROUP);
    _slide(0, CLOSE_DURATION);
    // Must come after _slide(), which replaces `_sliding` with a new tween; connected earlier,
    // this would wait for the old one.
    _sliding.finished().connect_once(this, [this] { hide(); });
}

// Starts from the current position instead of an end, so a menu that is reopened while closing
// turns round without a jump. If it was at 0.4, it goes from 0.4 to 1, in the full `length`.
void PauseMenu::_slide(float to, double length)
{
    _sliding.kill();
    _sliding = tween(*this)
                   .value(_slide_now, to, [this](double slide) { _show_slide(float(slide)); })
                   .over(length)
                   .curve(CUBIC_OUT);
}

// Shifts the panel left by the hidden part of its width, without changing its layout. With a width
// of 288, a slide of 0 gives -288, 0.5 gives -144 and 1 gives 0.
void PauseMenu::_show_slide(float slide)
{
    _slide_now = slide;
    _panel.set_visual_offset({(slide - 1) * _panel.offsets().right, 0});
}

void PauseMenu::resize()
{
    constexpr float EDGE = 12, BESIDE_BAR = 4;
    const Sides insets = Responsive::safe_insets();
    // The safe inset on the left is added to the width, so the rows keep their room. A narrow
    // screen limits it: at 320 without insets, the panel gets min(288, 320 - 48) = 272. The inner
    // max() keeps the width from going below zero.
    const float width = std::min(WIDTH + insets.left, std::max(size().x - MIN_BOARD_STRIP, 0.f));
    _panel.place(anchors::LEFT_WIDE, {0, 0, width, 0});
    _margin.set_margins({insets.left + EDGE, insets.top + EDGE, BESIDE_BAR, insets.bottom + EDGE});
    // The offset depends on the width, so it is applied again after each change of size. A running
    // slide keeps its progress; otherwise the panel belongs at one of the ends, 0 or 1.
    _show_slide(_sliding.is_running() ? _slide_now : float(_is_open));
}

// Only a press outside the panel closes the menu, but the result is true for every event, whether
// it did something or not.
bool PauseMenu::pointer_event(const InputEvent& event)
{
    if (event.is_tap_down() && !_panel.covers(to_interface() * event.position))
        close();
    return true;
}

// Rows ----------------------------------------------------------------------------------------------------------------

void PauseMenu::_refresh()
{
    // The book doesn't explain the variants, so name the rules that it does explain.
    _rules.set_text(service<GameSetup>().freestyle_variant.empty() ? "Règles du jeu" : "Règles de Tamo Ludo");
    refresh_win_format_button();
    refresh_motion_rows();
    refresh_ai_handoff_button();
}

void PauseMenu::set_wardrobe_available(bool available)
{
    _wardrobe.set_visible(available);
}

// Spectators see none of these rows. Online, the texts speak of the player's own pawns only;
// otherwise they speak of all pawns in the match.
void PauseMenu::refresh_motion_rows()
{
    const auto& settings = service<SettingsManager>();
    const auto& setup = service<GameSetup>();
    const bool is_online = setup.mode == GameSetup::ONLINE;
    for (Button* row : {&_motion_mode, &_motion_speed, &_drag_magnet})
        row->set_visible(!setup.spectating);
    const std::string scope = tr(is_online ? "Les autres joueurs voient tes pions se déplacer ainsi."
                                           : "Vaut pour tous les pions de la partie.");
    _motion_mode.set_text(
        tr(is_online ? "Mes pions : %s" : "Pions : %s", PawnMotionStyle::mode_label(settings.pawn_motion_mode)));
    _motion_mode.set_tooltip(tr("Case par case ou saut direct sur la case d'arrivée.") + " " + scope);
    _motion_speed.set_text(tr("Vitesse : %s", PawnMotionStyle::speed_label(settings.pawn_motion_speed)));
    _motion_speed.set_tooltip(tr("Vitesse des déplacements (1× = normale).") + " " + scope);
    _drag_magnet.set_text(tr("Aimantation : %s", settings.drag_magnet_level_label()));
}

// The win format ------------------------------------------------------------------------------------------------------

static std::string _format_name(int format)
{
    static constexpr std::string_view WIN_FORMAT_NAMES[] = {"Premier arrivé", "Classement complet"};
    // The clamp keeps the index inside the array for whatever number comes in.
    return tr(WIN_FORMAT_NAMES[std::clamp(format, 0, 1)]);
}

// The row is offered only in a local match that isn't over, while no runner is active and the
// player isn't just watching. A pending format of 0 or more is a change that waits for the end of
// the turn, and is shown in place of the current one.
void PauseMenu::refresh_win_format_button()
{
    const auto& turns = service<TurnManager>();
    const auto& setup = service<GameSetup>();
    const int pending = turns.get_pending_win_format();
    _win_format.set_visible(!turns.runner_active && !turns.online && setup.mode != GameSetup::ONLINE
        && !setup.spectating && turns.state() != TurnState::GAME_OVER);
    _win_format.set_text(pending >= 0 ? tr("Victoire : %s (fin du tour)", _format_name(pending))
                                      : tr("Victoire : %s", _format_name(int(turns.rules().win_format))));
}

PauseMenu::Question PauseMenu::win_format_change_text(int target, const Seats& finish_order, bool applies_now)
{
    Question text;
    // Going back to "first one wins" has two outcomes. If nobody has finished, the match goes on;
    // if someone has, the first in `finish_order` wins and the match ends, so the text names that
    // player.
    if (target == int(WinFormat::FULL_RANKING))
        text = {"Classement complet ?", tr("La partie continue après chaque arrivée, jusqu'au dernier rang.")};
    else if (finish_order.empty())
        text = {"Premier arrivé ?", tr("Le prochain joueur qui rentre ses quatre pions gagne la partie.")};
    else
        text = {"Premier arrivé ?",
            tr("%s a déjà terminé : il gagne et la partie se termine.",
                PlayerPalette::shared().player_name(finish_order[0]))};
    if (!applies_now)
        text.message += " " + tr("Appliqué à la fin du tour en cours.");
    return text;
}

// Asks to change the format, or to cancel a change that is still pending, and requests it only
// after a confirmation.
Task<> PauseMenu::_ask_win_format()
{
    auto& turns = service<TurnManager>();
    const int now = int(turns.rules().win_format);
    const bool is_pending = turns.get_pending_win_format() >= 0;
    // The formats are 0 and 1, so 1 - now is the other one. While a change is pending, the target
    // is the format in force: from 0 with 1 pending, requesting 0 takes the change back.
    const int target = is_pending ? now : 1 - now;
    close();
    // The modal is a child of the parent, because this menu hides itself after close() and would
    // hide a child with it. It is made at the first question and then reused.
    if (!_win_format_confirm)
        _win_format_confirm = add_part<ConfirmModal>(*parent(), "WinFormatConfirm");
    const Question text = is_pending
        ? Question{"Annuler ?", tr("La partie reste en %s.", lower(_format_name(target)))}
        : win_format_change_text(target, turns.get_ranking_snapshot().finish_order, turns.can_apply_win_format_now());
    const auto answer = co_await _win_format_confirm->ask(text.question, text.message,
        is_pending ? "Annuler le changement" : "Changer", is_pending ? "Garder" : "Annuler");
    if (answer != ConfirmModal::CONFIRMED)
        co_return;
    turns.request_win_format_change(target);
    refresh_win_format_button();
}

// Seats and the computer ----------------------------------------------------------------------------------------------

void PauseMenu::refresh_ai_handoff_button()
{
    const auto& turns = service<TurnManager>();
    // An empty list of candidates hides the row, so neither row leads to a question without seats.
    _hand_off.set_visible(!turns.get_ai_handoff_candidates().empty());
    _reclaim.set_visible(!turns.get_ai_reclaim_candidates().empty());
}

// Both directions, handing a seat over and taking it back, share this one modal, made when first
// needed and placed beside the menu like the other question.
AiHandoffModal& PauseMenu::_ai_handoff_question()
{
    if (!_ai_handoff)
        _ai_handoff = add_part<AiHandoffModal>(*parent(), "AiHandoffModal");
    return *_ai_handoff;
}

Task<> PauseMenu::_ask_ai_handoff()
{
    auto& turns = service<TurnManager>();
    const Seats people = turns.get_ai_handoff_candidates(); // only of those who are still playing
    close();
    // The candidates are read anew here, since they may have changed after the row was last
    // refreshed.
    if (people.empty())
        co_return;
    const auto choice = co_await _ai_handoff_question().ask(people, people, turns.active_player());
    if (!choice)
        co_return;
    turns.hand_seat_to_ai(choice->seat, choice->difficulty);
    refresh_ai_handoff_button();
}

Task<> PauseMenu::request_ai_reclaim(int seat)
{
    auto& turns = service<TurnManager>();
    Seats seats = turns.get_ai_reclaim_candidates();
    close();
    // A given seat is offered only if it can be taken back now; otherwise the list becomes empty
    // and nothing is asked. With candidates 1 and 3, seat 3 gives {3} and seat 2 gives {}.
    if (seat >= 0)
        seats = seats.contains(seat) ? Seats{seat} : Seats();
    if (seats.empty())
        co_return;
    const auto choice = co_await _ai_handoff_question().ask_reclaim(seats, seat >= 0 ? seat : turns.active_player());
    if (!choice)
        co_return;
    turns.reclaim_seat_from_ai(choice->seat);
    refresh_ai_handoff_button();
}
