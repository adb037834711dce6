#pragma once
#include "engine/ui/widgets/button.h"

class GlyphBox;
class HouseAdCountdownRing;

/// Gives a button a dark ground, so that it is visible on any picture.
void add_dark_ground(Button& button);

/// The button that closes an advertisement; it is always there. A ring counts down the time that still has to be
/// watched, then a cross takes its place.
class AdCorner : public Button {
public:
    static constexpr float SIDE = 48;

    AdCorner();
    /// Shows the cross if no time is left.
    void show_time_left(double seconds_left, double total_seconds);

private:
    HouseAdCountdownRing& _ring;
    GlyphBox& _cross;
};

/// Draws the remaining seconds inside a ring that shows their progress.
class HouseAdCountdownRing : public Control {
public:
    HouseAdCountdownRing() { set_pointer_mode(PointerMode::IGNORE); }
    /// `progress` runs from 0 to 1.
    void set_state(int seconds_left, float progress);
    int seconds_left() const { return _seconds_left; }

protected:
    void draw(Canvas& canvas) override;

private:
    int _seconds_left = 0;
    float _progress = 0;
};
