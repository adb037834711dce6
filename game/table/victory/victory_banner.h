#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/control.h"

/// The ribbon behind the result: it unfurls from the middle when the title lands.
class VictoryBanner : public Control {
public:
    VictoryBanner() { set_pointer_mode(PointerMode::IGNORE); }
    void set_colors(Color main, Color dark);
    /// The width without the tails.
    void set_band_width(float width);
    float band_width() const { return _band_width; }

    void play_unfurl(double seconds = 0.34);
    /// Shows or hides the ribbon without animation.
    void snap(bool shown);
    /// How far the ribbon is open, from 0 to 1.
    float unfurl() const { return _unfurl; }

protected:
    void draw(Canvas& canvas) override;

private:
    void _set_unfurl(float unfurl);
    void _draw_tail(Canvas& canvas, float side) const;

    Color _band_color{0.85f, 0.2f, 0.25f}, _tail_color{0.6f, 0.12f, 0.16f}, _fold_color{0.36f, 0.06f, 0.09f};
    float _band_width = 240;
    float _unfurl = 0;
    Tween _unfurling;
};
