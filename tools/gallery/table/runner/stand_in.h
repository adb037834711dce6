#pragma once
#include "engine/scene/node.h"

/// Races for the person, about once a second, for this many seconds or to the end.
class StandIn : public Node {
public:
    explicit StandIn(double length = 1e9) : _length(length) { }

private:
    void ready() override { _play(); }
    Task<> _play();

    const double _length;
};
