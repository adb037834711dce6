#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"

/// What stands in a conversation while its messages are on their way: pale bubbles that breathe.
class ThreadSkeleton : public Column {
public:
    ThreadSkeleton();

private:
    void _breathe();

    Tween _breath;
};
