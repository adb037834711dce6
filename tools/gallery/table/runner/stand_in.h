#pragma once
#include "engine/scene/node.h"

/// Makes the person's moves in a race, about one per second, for `length` seconds or until the end.
class StandIn : public Node {
public:
    explicit StandIn(double length = 1e9) : _length(length) { }

private:
    void ready() override { _play(); }
    Task<> _play();

    const double _length;
};
