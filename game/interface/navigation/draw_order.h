#pragma once
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"

/// The last drawn, and so the topmost, of all shown T that `counts` accepts: the one in the highest layer, and within a
/// layer the last in the tree.
template <class T, class Counts> T* topmost_shown(Tree& tree, Counts counts)
{
    T* topmost = nullptr;
    for (T* candidate : tree.root().all<T>())
        if (candidate->is_shown() && counts(*candidate) && (!topmost || Layer::of(*candidate) >= Layer::of(*topmost)))
            topmost = candidate;
    return topmost;
}
