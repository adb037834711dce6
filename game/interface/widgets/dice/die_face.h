#pragma once
#include "engine/ui/control.h"
#include "engine/ui/icon.h"

/// One side of a die with 1 to 6 pips, from DiceFaceFrames or else drawn. A boosted die shows its number on gold.
class DieFace : public Control {
public:
    explicit DieFace(int value = 1, float size = 34);
    int value() const { return _value; }
    /// `frames_left` is the number of frames until the end of the roll, for a side that has frames.
    void set_value(int value, int frames_left = 0);
    /// The same side as an icon.
    static Icon icon(int value);

protected:
    void draw(Canvas& canvas) override;

private:
    int _value;
    int _frames_left = 0;
};
