#pragma once
#include "engine/scene/node.h"
#include "engine/scene/tween.h"

/// Has the pawns' motions go at the pace that players chose, also when they change it.
class PawnPace : public Node {
public:
    /// That of the seat which moves from now on.
    void follow(int seat);
    double speed() const { return _move_speed * _style_speed; }
    /// Plays a motion at this pace.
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
