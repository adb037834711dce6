#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"

/// Shown while the messages of a conversation are being loaded: pale bubbles whose opacity pulses.
class ThreadSkeleton : public Column {
public:
    ThreadSkeleton();

private:
    void _breathe();

    Tween _breath;
};
