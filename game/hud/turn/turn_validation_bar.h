#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "game/hud/seats/seat_anchor.h"
#include "game/match/turns/validation_view.h"

class Button;

/// Undoes moves and confirms the turn, for players who wish to think twice.
class TurnValidationBar : public Container, public SeatFollower {
public:
    /// Room that the dice leave it in a seat's band.
    static constexpr float RESERVED_CROSS = 64;
    static constexpr float WIDTH = 72, HEIGHT = 56; ///< of a button

    TurnValidationBar();
    void apply_view(const ValidationView& view);
    /// Hidden, whatever the turn: another bar does its work.
    void set_suppressed(bool suppressed);
    /// The two buttons stand at both ends, instead of side by side.
    void set_apart(bool apart);

    void apply_seat_anchor(const SeatAnchor&) override { }
    /// At the edge of the screen: the dice are next to the board.
    float seat_band_align(float) const override { return 1; }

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
    Control& _between;
    Button& _validate;
    ValidationView _view;
    bool _is_suppressed = false;
    bool _was_validatable = false;
    Tween _asking;
};
