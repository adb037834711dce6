#pragma once
#include "engine/scene/node.h"

/// All controls below it are drawn in the layer of that number: over lower numbers, under higher ones. What stands in
/// no layer is in 0.
class Layer : public Node {
public:
    explicit Layer(int number = 1) : _number(number) { }
    int number() const { return _number; }
    /// The number of the nearest layer above `node`, or 0.
    static int of(const Node& node);

private:
    int _number;
};
