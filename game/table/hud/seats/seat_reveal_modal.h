#pragma once
#include "engine/scene/timer.h"
#include "game/interface/widgets/dialogs/modal_base.h"

/// Tells the player of an online match which colour they play.
class SeatRevealModal : public ModalBase {
public:
    static constexpr double AUTO_CLOSE_DELAY = 2.8;
    static constexpr float COLOR_DOT_SIZE = 88;

    SeatRevealModal();
    /// Does nothing if the board has no such seat.
    void open(int player_id);
    /// Emitted once for each `open`.
    Signal<> closed;

protected:
    void _dismiss() override;

private:
    void ready() override;
    bool pointer_event(const InputEvent& event) override;

    Control& _color_dot;
    Label& _seat_label;
    Label& _hint_label;
    Timer _auto_close;
    bool _is_open = false;
};
