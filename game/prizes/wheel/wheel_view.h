#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/icon.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/prizes/wheel/fortune_wheel_definition.h"

/// Draws the wheel of fortune: a golden rim, slices that turn, and a pointer at the top that doesn't. The owner turns
/// the wheel. It ignores touches.
///
/// Angles are in degrees; the wheel turns clockwise as they grow.
class WheelView : public Control {
public:
    WheelView();

    /// If it is null, only the rim is shown.
    void set_definition(WheelPtr definition);
    const WheelPtr& get_definition() const { return _definition; }

    double wheel_rotation_deg() const { return _rotation_deg; }
    void set_wheel_rotation_deg(double rotation);
    /// Returns -1 if there are no slices.
    int index_under_pointer() const;
    /// Returns the rotation that puts a slice under the pointer. `offset` is from 0, the slice's start, to 1, its end.
    double target_rotation_for(int index, double offset) const;

    /// Highlights one slice and darkens the others, each from 0 to 1.
    void set_focus(int index, float highlight, float dim);
    void clear_focus() { set_focus(-1, 0, 0); }
    /// Call when a slice's edge hits the pointer.
    void kick_pointer(double strength = 1);

    float radius() const { return std::min(size().x, size().y) / 2 * 0.92f; }

protected:
    void draw(Canvas& canvas) override;
    void resize() override;
    void theme_change() override { _disc.queue_redraw(); }

private:
    /// What is drawn on a slice.
    struct Visual {
        Color color;
        Icon icon;
        bool monochrome = false; ///< drawn with a shadow, which sets it off from the slice
        std::string label;
    };
    void _find_visuals();
    void _draw_disc(Canvas& canvas);
    void _fill_slice(Canvas& canvas, std::size_t i, float r) const;
    void _draw_icon(Canvas& canvas, const Visual& visual, float radius, float sweep) const;
    void _draw_label(Canvas& canvas, const Visual& visual, float radius, float sweep) const;
    void _draw_hub(Canvas& canvas) const;
    void _draw_pointer(Canvas& canvas) const;

    WheelPtr _definition;
    std::vector<float> _sweeps, _starts;
    std::vector<Visual> _visuals;
    double _rotation_deg = 0;
    int _highlight_index = -1;
    float _highlight_alpha = 0, _dim_alpha = 0;
    Tween _kick;
    Drawn& _disc = add<Drawn>([this](Canvas& canvas) { _draw_disc(canvas); });
    Drawn& _hub = add<Drawn>([this](Canvas& canvas) { _draw_hub(canvas); });
    Drawn& _pointer = add<Drawn>([this](Canvas& canvas) { _draw_pointer(canvas); });
};
