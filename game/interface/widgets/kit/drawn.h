#pragma once
#include "engine/ui/control.h"

/// A layer that is drawn by a function of its owner. Ignores the pointer.
class Drawn : public Control {
public:
    explicit Drawn(std::function<void(Canvas&)> paint) : _paint(std::move(paint))
    {
        set_pointer_mode(PointerMode::IGNORE);
    }

protected:
    void draw(Canvas& canvas) override { _paint(canvas); }

private:
    std::function<void(Canvas&)> _paint;
};
