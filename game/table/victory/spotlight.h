#pragma once
#include "engine/ui/control.h"

/// Darkens everything behind it, except in a round hole in the middle.
class Spotlight : public Control {
public:
    Spotlight();
    /// Sets the hole's radius. 1 reaches the corners, and below 0 there is no hole.
    void set_hole(float radius);
    float hole() const { return _hole; }

protected:
    void draw(Canvas& canvas) override;

private:
    float _hole = -1;
};
