#pragma once
#include "engine/scene/tween.h"
#include "game/interface/widgets/kit/holdable.h"

class DieFace;

/// A slot for one die of the cycle. It only shows the die and reports presses.
class RunnerDieTile : public Holdable {
public:
    enum State {
        GHOST, ///< no die in the slot
        READY,
        SELECTED,
        BLOCKED, ///< can't be used now
        USED,
        PENDING, ///< played but not confirmed by the server yet, or shown to somebody who no longer races
    };
    static constexpr float LIFT = 6; ///< how far a die that can be played is raised

    explicit RunnerDieTile(int index);
    const int index;

    void set_state(State state, int value);
    State state() const { return _state; }
    int value() const { return _value; }

    /// Call while the player drags the die.
    void set_carried(bool carried);

    /// Shows how the die arrives in a new cycle.
    void reveal(double delay);
    /// Shows that the die was not played in time.
    void expire(double delay);
    /// Shows that the die can't be played.
    void shake();
    /// Draws attention to a die that can be played.
    void nudge(double delay = 0);

    /// Emitted with the tile's index when a press begins, which may become a drag.
    Signal<int, InputEvent> pressed_at;
    Signal<int> tapped; ///< emitted right after `pressed_at`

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

    Control& _body; ///< everything that is raised with the die
    Control& _halo;
    DieFace& _face;
    Control& _mark;
    Tween _lifting, _popping, _breathing, _coming, _passing;
};
