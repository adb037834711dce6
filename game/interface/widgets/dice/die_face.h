#pragma once
#include "engine/ui/control.h"
#include "engine/ui/icon.h"

/// One side of a die, from 1 to 6 pips, as DiceFaceFrames has it or drawn; a boosted die shows its number on gold.
class DieFace : public Control {
public:
    explicit DieFace(int value = 1, float size = 34);
    int value() const { return _value; }
    /// `frames_left`: how far its roll is from the end, where the side has frames.
    void set_value(int value, int frames_left = 0);
    /// The same side as a picture.
    static Icon icon(int value);

protected:
    void draw(Canvas& canvas) override;

private:
    int _value;
    int _frames_left = 0;
};
