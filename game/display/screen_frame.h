#pragma once

class Margin;

/// A bar along the upper edge of a screen, which tells how high it is.
class Bar {
public:
    virtual float height() const = 0;

protected:
    ~Bar() = default;
};

/// Gives every screen the same margins around its content.
class ScreenFrame {
public:
    static constexpr float SCREEN_MARGIN = 16;
    static constexpr float GAP_UNDER_BAR = 16;
    /// The lower margin of screens above the bottom navigation bar.
    static constexpr float NAV_CLEARANCE = 88;

    static void apply(Margin* content, const Bar* bar = nullptr, float bottom = SCREEN_MARGIN);
};
