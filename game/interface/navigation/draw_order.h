#pragma once
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"

/// Returns the topmost of all visible T that `counts` accepts, or null: the one in the highest layer, and within a
/// layer the last one in the tree.
template <class T, class Counts> T* topmost_shown(Tree& tree, Counts counts)
{
    T* topmost = nullptr;
    for (T* candidate : tree.root().all<T>())
        if (candidate->is_shown() && counts(*candidate) && (!topmost || Layer::of(*candidate) >= Layer::of(*topmost)))
            topmost = candidate;
    return topmost;
}
