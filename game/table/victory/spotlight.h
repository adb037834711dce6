#pragma once
#include "engine/ui/control.h"

/// Darkens all that lies beneath, but for a round hole in the middle.
class Spotlight : public Control {
public:
    Spotlight();
    /// Its radius, 1 reaching the corners; below 0: none.
    void set_hole(float radius);
    float hole() const { return _hole; }

protected:
    void draw(Canvas& canvas) override;

private:
    float _hole = -1;
};
