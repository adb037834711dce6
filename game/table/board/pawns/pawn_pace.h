#pragma once
#include "engine/scene/node.h"
#include "engine/scene/tween.h"

/// Plays the pawns' animations at the speed that the players have chosen, even if they change it meanwhile.
class PawnPace : public Node {
public:
    /// Uses the speed of this seat from now on.
    void follow(int seat);
    double speed() const { return _move_speed * _style_speed; }
    /// Plays an animation at the current speed.
    Tween operator()(Tween motion);
    void clear() { _motions.clear(); }

private:
    void ready() override;
    void _update();

    std::vector<Tween> _motions;
    double _move_speed = 1;
    double _style_speed = 1;
    int _seat = -1;
};
