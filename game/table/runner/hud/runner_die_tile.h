#pragma once
#include "engine/scene/tween.h"
#include "game/interface/widgets/kit/holdable.h"

class DieFace;

/// The place of one die of the cycle. It shows and reports; what a press means, others decide.
class RunnerDieTile : public Holdable {
public:
    enum State {
        GHOST, ///< no die there
        READY,
        SELECTED,
        BLOCKED, ///< of no use now
        USED,
        PENDING, ///< played, but the server has yet to say so; or of those who still race
    };
    static constexpr float LIFT = 6; ///< how far a die that can be played stands above its place

    explicit RunnerDieTile(int index);
    const int index;

    void set_state(State state, int value);
    State state() const { return _state; }
    int value() const { return _value; }

    /// It hangs on the player's finger.
    void set_carried(bool carried);

    /// The die comes with a new cycle.
    void reveal(double delay);
    /// It was not played in time.
    void expire(double delay);
    /// No.
    void shake();
    /// A die that can be played draws the eye.
    void nudge(double delay = 0);

    /// A press begins, which may be more than a tap.
    Signal<int, InputEvent> pressed_at;
    Signal<int> tapped; ///< right after it

protected:
    void resize() override;
    void draw(Canvas& canvas) override;
    bool has_point(Vec2 point) const override;
    bool press_begins(const InputEvent& event) override;

private:
    bool _has_die() const { return _state != GHOST && _value > 0; }
    bool _is_raised() const { return _state == READY || _state == SELECTED; }
    float _radius() const;
    void _dress();
    void _pop(float peak, double seconds);
    void _draw_body(Canvas& canvas) const;
    void _draw_halo(Canvas& canvas) const;
    void _draw_mark(Canvas& canvas) const;

    State _state = GHOST;
    int _value = 0;
    bool _is_carried = false;
    bool _is_expiring = false;

    Control& _body; ///< what is lifted
    Control& _halo;
    DieFace& _face;
    Control& _mark;
    Tween _lifting, _popping, _breathing, _coming, _passing;
};
