#pragma once
#include "engine/scene/tree.h"
#include "game/interface/display/display_metrics.h"

/// Tells widgets how much space the screen has. Without DisplayMetrics, that of a small phone in portrait.
class Responsive {
public:
    using SizeClass = DisplayMetrics::SizeClass;
    static constexpr Vec2 PORTRAIT_REFERENCE{360, 800};

    /// Calls `on_layout` of `owner` with the current width and height class: now, whenever one of them or the safe area
    /// changes, and when the screen is turned.
    template <class Owner, class Handler> static void bind(Owner* owner, Handler on_layout)
    {
        if (auto* metrics = find_service<DisplayMetrics>()) {
            metrics->layout_changed.connect(owner, on_layout);
            metrics->turned.connect(owner, on_layout);
        }
        Signal<SizeClass, SizeClass> now;
        now.connect(owner, on_layout);
        now.emit(width_class(), height_class());
    }

    static SizeClass width_class();
    static SizeClass height_class();
    static bool is_compact() { return width_class() == DisplayMetrics::COMPACT; }
    /// True on a phone in portrait whose player needs large text. Leave out what can also be read elsewhere.
    static bool is_narrow();
    static bool is_landscape();
    /// True on tablets of 4:3 in landscape. They have little space beside a board, but some above and below it.
    static bool is_squarish();
    static Sides safe_insets();
    template <class T> static T pick(T portrait, T landscape) { return is_landscape() ? landscape : portrait; }
    static float bar_margin() { return is_compact() ? DisplayMetrics::COMPACT_BAR_MARGIN : 16; }
    static float bar_separation()
    {
        return is_narrow() ? DisplayMetrics::NARROW_BAR_SEPARATION
            : is_compact() ? DisplayMetrics::COMPACT_BAR_SEPARATION
                           : 12;
    }
};
