#pragma once
#include "engine/base/signal.h"

class Margin;
class ScrollView;

/// A bar along the upper edge of a screen, which tells how high it is.
class Bar {
public:
    virtual float height() const = 0;
    /// `share`: from 0, where nothing lies under the bar, to 1.
    virtual void cover_content(float share) = 0;
    Signal<> height_changed;

protected:
    ~Bar() = default;
};

/// Gives every screen the same margins around its content, which follow the bar's height. What scrolls gives the bar
/// its ground as soon as it comes under it.
class ScreenFrame {
public:
    static constexpr float SCREEN_MARGIN = 16;
    static constexpr float GAP_UNDER_BAR = 16;
    /// The lower margin of screens above the bottom navigation bar.
    static constexpr float NAV_CLEARANCE = 88;

    static void apply(Margin* content, Bar* bar = nullptr, float bottom = SCREEN_MARGIN);
    /// For what scrolls elsewhere than round the content.
    static void cover(ScrollView& view, Bar& bar);
};
