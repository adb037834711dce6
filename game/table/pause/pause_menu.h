#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/widgets/dialogs/abilities.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/ludo/rules/few.h"

class AiHandoffModal;
class ConfirmModal;

/// A menu that slides in from the left, with everything that players can do in a match besides playing. The match
/// continues, and a strip of the board stays visible. A tap there closes the menu.
class PauseMenu : public Control, public Closable, public Openable {
public:
    static constexpr float WIDTH = 288, MIN_BOARD_STRIP = 48;
    static constexpr double OPEN_DURATION = 0.2, CLOSE_DURATION = 0.15;

    PauseMenu();
    /// If the menu is already open, only updates its rows.
    void open(bool can_save);
    void close() override;
    void toggle(bool can_save) { _is_open ? close() : open(can_save); }
    bool is_open() const override { return _is_open; }
    void set_wardrobe_available(bool available);
    /// Asks which player takes a seat back from the computer; -1 offers all seats.
    Task<> request_ai_reclaim(int seat);

    // Emitted by the rows, which also close the menu
    Signal<> settings_requested;
    Signal<> save_requested;
    Signal<> quit_requested;
    Signal<> wardrobe_requested;

    void refresh_win_format_button();
    void refresh_motion_rows();
    void refresh_ai_handoff_button();

    struct Question {
        std::string question, message;
    };
    /// Explains what changing to that win format means for the match.
    static Question win_format_change_text(int target, const Seats& finish_order, bool applies_now);

protected:
    void ready() override;
    void resize() override;
    void language_change() override { _refresh(); }
    bool pointer_event(const InputEvent& event) override;

private:
    Button& _add_row(std::string name, std::string_view icon, std::string text = "");
    void _refresh();
    void _slide(float to, double length);
    void _show_slide(float slide);
    Task<> _ask_win_format();
    Task<> _ask_ai_handoff();
    AiHandoffModal& _ai_handoff_question();

    bool _is_open = false;
    float _slide_now = 0; ///< 0 when hidden, 1 when open
    Tween _sliding;
    Weak<ConfirmModal> _win_format_confirm;
    Weak<AiHandoffModal> _ai_handoff;

    PanelBox& _panel = add<PanelBox>("Surface2");
    Margin& _margin = _panel.add<Margin>();
    Column& _column = _margin.add<Column>(8);
    Row& _head = _column.add<Row>();
    Button& _resume = add_part<Button>(_head, "ResumeButton", "Continuer", "CtaPrimary");
    IconButton& _close_button = add_part<IconButton>(_head, "CloseButton", "close");
    ScrollView& _scroll = _column.add<ScrollView>();
    Tray& _rows = _scroll.add<Tray>(44.f);
    Button& _save = _add_row("SaveButton", "save", "Sauvegarder");
    Button& _wardrobe = _add_row("WardrobeButton", "profile", "Mon look");
    Button& _rules = _add_row("RulesButton", "help", "Règles du jeu");
    Button& _win_format = _add_row("WinFormatButton", "trophy");
    Button& _settings = _add_row("SettingsButton", "settings", "Paramètres");
    Button& _hand_off = _add_row("AiHandoffButton", "bot", "Laisser une IA jouer");
    Button& _reclaim = _add_row("AiReclaimButton", "human", "Reprendre la main");
    Button& _motion_mode = _add_row("MotionModeButton", "pawn");
    Button& _motion_speed = _add_row("MotionSpeedButton", "bolt");
    Button& _drag_magnet = _add_row("DragMagnetButton", "pawn");
    Button& _quit = _add_row("QuitButton", "exit", "Quitter la partie");
};
