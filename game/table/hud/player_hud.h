#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/settings_screen/view_mode_toggle_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/hud/dice/dice_pie_menu.h"
#include "game/table/hud/dice/dice_pool_dock.h"
#include "game/table/hud/dice/dice_pool_view.h"
#include "game/table/hud/dice/dice_roll_animator.h"
#include "game/table/hud/lower_bar.h"
#include "game/table/hud/rail/context_rail.h"
#include "game/table/hud/seats/player_chip.h"
#include "game/table/hud/seats/seat_anchor_layer.h"
#include "game/table/hud/seats/spectator_info.h"
#include "game/table/hud/seats/your_turn_overlay.h"
#include "game/table/hud/turn/turn_haste.h"
#include "game/table/hud/turn/turn_penalty_view.h"
#include "game/table/hud/turn/turn_timer_view.h"
#include "game/table/hud/view_inset_keeper.h"

class BoardManager;

/// Everything that a player needs to see over the board: who plays, what they can do now, and their dice.
///
/// Phones in portrait have the seats below the upper bar, other screens inside it. The turn and its dice are at the
/// lower edge, see LowerBar. If several people share the device, the dice move to the player whose turn it is.
class PlayerHUD : public Control {
public:
    PlayerHUD();
    /// Shows the display. Call when the first turn has begun. Without a camera, the board stays where it is.
    void setup(TurnManager& turn_manager, BoardManager& board_manager, CameraRig* camera = nullptr);

    /// Hidden until the match has a menu.
    Button& pause_button() const { return _pause_button; }
    ContextRail& rail() const { return _rail; }
    /// Returns the area between the seats' plates and the lower bar, from edge to edge.
    Rect free_band() const;

    /// A player wants to take back a seat that the computer plays for them.
    Signal<int> reclaim_requested;
    SpectatorInfo& spectator_info() const { return _spectators; }
    /// The banner that calls a player to their dice for a moment.
    Control& turn_banner() const { return _your_turn.banner(); }

    // Used by the variants, which put their own display over this one
    /// Hides everything about turns, which a race doesn't have.
    void hide_turn_chrome();
    /// Shows this text in place of the turn's own one, until it is set to "".
    void set_helper_override(std::string text);
    void refresh_scores();
    /// More controls that the board has to keep clear of.
    std::vector<Weak<Control>> extra_view_inset_obstacles;
    std::vector<Control*> view_inset_obstacles() const;
    void refresh_view_insets() { _insets.refresh(); }
    Rect dice_tray_global_rect() const;
    bool dice_in_bottom_bar() const { return _lower_bar.tray.holds_row(); }
    /// Returns the size of dice in the lower bar, even if they lie beside the board. Controls in the bar would
    /// otherwise grow with those dice and push them away.
    float dice_die_size() const { return dice_in_bottom_bar() ? _pool_view.die_size_for(2) : _lower_bar.die_size(); }
    /// Returns an empty area for a seat that nobody plays.
    Rect chip_global_rect(int seat) const;
    /// Returns the area of the turn's text, or an empty one if the text is in the upper bar.
    Rect turn_text_global_rect() const;
    /// The seat's plate, beside which others may place controls.
    PlayerChip& chip(int seat) const { return *_chips[std::size_t(seat)]; }
    /// Adds a small control below the seat's plate, such as the items that the seat has.
    void hang_below_chip(int seat, std::unique_ptr<Control> control);
    /// Adds a variant's bag of items, and the button for a player who can't do anything.
    void stand_by_dice(Control& bag, Control& way_out);

private:
    void ready() override;
    void resize() override;
    void language_change() override;

    // player_hud_layout.cpp
    void _begin_layout();
    void _lay_out();
    void _set_bar_heights(float top, float bottom);
    void _place_chips();
    float _below_chips() const;
    void _fit_chips();
    void _fold_turn_info(float room);
    void _fit_dice();
    std::vector<Rect> _covered() const;
    std::vector<Rect> _beside_board() const;
    Rect _place_kept_for(const Control& control) const;

    void _follow_events();
    void _appear();
    void _set_up_seats(CameraRig& camera);
    void _share_table(bool is_shared);
    void _follow_side();
    void _press_chip(int seat);
    void _refresh_chips();
    void _follow_turn();
    void _show_active(int seat);
    void _refresh_helper_text();
    void _refresh_score(int seat);

    TurnManager* _turn_manager = nullptr;
    Weak<BoardManager> _board_manager;
    std::string _helper_override;
    int _shown_seat = -1;
    float _top_bar_height, _bottom_bar_height; ///< without the parts outside the safe area

    YourTurnOverlay& _your_turn = add<YourTurnOverlay>();

    // The upper bar
    Control& _top_bar = add_part<Control>(*this, "TopBar");
    Margin& _top_margin = add_part<Margin>(_top_bar, "TopBarMargin", Sides::both(16, 8));
    Row& _top_row = add_part<Row>(_top_margin, "TopBarRow", 12.f);
    IconButton& _pause_button = add_part<IconButton>(_top_row, "PauseButton", "pause");
    Row& _turn_info_slot = add_part<Row>(_top_row, "TurnInfoSlot");
    Control& _gap = _top_row.add<Control>();
    Box& _clock = add_part<Box>(_top_row, "TurnClock", Box::ROW, 0.f);
    TurnPenaltyView& _penalties = add_part<TurnPenaltyView>(_clock, "TurnPenaltyView");
    TurnTimerView& _timer = add_part<TurnTimerView>(_clock, "TurnTimerLabel");
    ViewModeToggleButton& _view_button = add_part<ViewModeToggleButton>(_top_row, "ViewModeToggleButton");
    IconButton& _history_button = add_part<IconButton>(_top_row, "HistoryToggleButton", "history");

    // Below the upper bar
    Margin& _chip_slot = add_part<Margin>(*this, "ChipSlot");
    Row& _chip_row = add_part<Row>(_chip_slot, "PlayerChipRow", 6.f);
    std::array<PlayerChip*, BoardConfig::PLAYER_COUNT> _chips{};

    // Beside the board
    SpectatorInfo& _spectators = add_part<SpectatorInfo>(*this, "SpectatorInfo"); // the rail's panels may cover it
    ContextRail& _rail = add_part<ContextRail>(*this, "ContextRail", _history_button);

    // Below the board, and over any panel that is open there
    LowerBar& _lower_bar = add_part<LowerBar>(*this, "BottomBar");

    // On a shared table: beside the player whose turn it is, and over panels as well
    SeatAnchorLayer& _seats = add_part<SeatAnchorLayer>(*this, "SeatAnchorLayer");
    DicePoolDock& _dock = add_part<DicePoolDock>(_seats, "DicePoolDock");
    TurnValidationBar* _seat_validation_bar = nullptr;

    TurnHaste& _haste = add_part<TurnHaste>(*this, "TurnHaste");
    DicePieMenu& _pie_menu = add_part<DicePieMenu>(*this, "DicePieMenu");
    DiceRollAnimator& _roll_animator = add_part<DiceRollAnimator>(*this, "DiceRollAnimator");
    DicePoolView& _pool_view = add_part<DicePoolView>(*this, "DicePoolView", _lower_bar.dice_row);
    ViewInsetKeeper& _insets = add_part<ViewInsetKeeper>(*this, "ViewInsetKeeper");
};
