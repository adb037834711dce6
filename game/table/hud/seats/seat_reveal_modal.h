#pragma once
#include "engine/scene/timer.h"
#include "game/interface/widgets/dialogs/modal_base.h"

/// Tells the player of an online match which colour is his.
class SeatRevealModal : public ModalBase {
public:
    static constexpr double AUTO_CLOSE_DELAY = 2.8;
    static constexpr float COLOR_DOT_SIZE = 88;

    SeatRevealModal();
    /// Nothing for a seat that the board has not.
    void open(int player_id);
    /// Once for each opening.
    Signal<> closed;

protected:
    void _dismiss() override;

private:
    void ready() override;
    bool pointer_event(const InputEvent& event) override;

    Control& _color_dot;
    Label& _seat_label;
    Label& _hint_label;
    Timer _patience;
    bool _is_open = false;
};
