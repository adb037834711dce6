#pragma once
#include "engine/base/signal.h"

class Margin;
class ScrollView;

/// A bar along the upper edge of a screen, which reports its height.
class Bar {
public:
    virtual float height() const = 0;
    /// `share` says how much content lies beneath the bar, from 0 (none) to 1.
    virtual void cover_content(float share) = 0;
    Signal<> height_changed;

protected:
    ~Bar() = default;
};

/// Gives all screens the same margins around their content, depending on the height of the bar. The bar gets a
/// background as soon as content scrolls beneath it.
class ScreenFrame {
public:
    static constexpr float SCREEN_MARGIN = 16;
    static constexpr float GAP_UNDER_BAR = 16;
    /// The lower margin of screens above the bottom navigation bar.
    static constexpr float NAV_CLEARANCE = 88;

    static void apply(Margin* content, Bar* bar = nullptr, float bottom = SCREEN_MARGIN);
    /// Gives the bar its background when `view` scrolls. `apply` already does this for a view around its content.
    static void cover(ScrollView& view, Bar& bar);
};
