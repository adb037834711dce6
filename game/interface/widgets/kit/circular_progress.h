#pragma once
#include "engine/ui/control.h"

/// A rotating ring that shows progress.
class CircularProgress : public Control {
public:
    CircularProgress();

    /// The share of the ring that is filled, 0 to 1.
    double value() const { return _value; }
    void set_value(double value);

    static constexpr Color GOLD{1, 0.85f, 0.4f};

    Color ring_color = GOLD;
    Color track_color{1, 1, 1, 0.2f};
    float ring_width = 6;
    double spin_duration_sec = 2.5;

protected:
    void enter() override { set_process(is_shown()); }
    void process(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    double _value = 0;
};
