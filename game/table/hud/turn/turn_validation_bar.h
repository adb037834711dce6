#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "game/ludo/match/turns/validation_view.h"
#include "game/table/hud/seats/seat_anchor.h"

class Button;

/// Buttons that undo moves and confirm the turn, if the player has chosen in the settings to confirm turns.
class TurnValidationBar : public Container, public SeatFollower {
public:
    /// The room that the dice leave for the buttons, measured across a seat's band.
    static constexpr float RESERVED_CROSS = 64;
    static constexpr float WIDTH = 68, HEIGHT = 56; ///< size of each button
    static constexpr float GAP = 8;
    /// True if the band is so thin that dice and buttons stand one after the other, so that neither gets too small to
    /// hit.
    static bool stands_beside_dice(const SeatAnchor& anchor);

    TurnValidationBar();
    void apply_view(const ValidationView& view);
    /// Hides the bar during every turn, while another bar replaces it.
    void set_suppressed(bool suppressed);
    bool is_suppressed() const { return _is_suppressed; }
    /// Puts the two buttons at both ends, instead of side by side.
    void set_apart(bool apart);

    void apply_seat_anchor(const SeatAnchor& anchor) override;
    /// At the edge of the screen, because the dice are next to the board.
    float seat_band_align(float default_align) const override { return _is_beside_dice ? default_align : 1; }
    float distance_from_yard(const SeatAnchor& anchor) const override;

private:
    void ready() override;
    void arrange() override;
    float content_width() const override { return widest_minimum(); }
    float content_height(float width) const override { return highest_for(width); }
    void _refresh();
    void _ask_for_press();
    void _stop_asking();

    Row& _bar;
    Button& _undo;
    Control& _between; ///< fills the room between the buttons while they are apart, and that of the second one
    Button& _validate;
    ValidationView _view;
    bool _is_suppressed = false;
    bool _is_apart = false;
    bool _follows_seat = false, _is_beside_dice = false;
    bool _was_validatable = false;
    Tween _asking;
};
