#pragma once
#include "engine/scene/node.h"

/// Controls below this node are drawn in the layer of the given number: above lower numbers, below higher ones.
/// Controls without a layer are in layer 0.
class Layer : public Node {
public:
    explicit Layer(int number = 1) : _number(number) { }
    int number() const { return _number; }
    /// The number of the nearest layer above `node`, or 0.
    static int of(const Node& node);

private:
    int _number;
};
