#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/icon.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/prizes/wheel/fortune_wheel_definition.h"

/// The wheel of fortune as it is seen: a golden rim, slices that turn, a pointer above that stands still. Whoever owns
/// it turns it. Pointers go through it.
///
/// Angles are in degrees; the wheel turns clockwise as they grow.
class WheelView : public Control {
public:
    WheelView();

    /// Nothing shows the rim alone.
    void set_definition(WheelPtr definition);
    const WheelPtr& get_definition() const { return _definition; }

    double wheel_rotation_deg() const { return _rotation; }
    void set_wheel_rotation_deg(double rotation);
    /// -1 without slices.
    int index_under_pointer() const;
    /// How it must be turned for that slice to stand under the pointer, `offset` from its start (0) to its end (1).
    double target_rotation_for(int index, double offset) const;

    /// Lights one slice up and leaves the others in the dark, each from 0 to 1.
    void set_focus(int index, float highlight, float dim);
    void clear_focus() { set_focus(-1, 0, 0); }
    /// A slice's edge has struck the pointer.
    void kick_pointer(double strength = 1);

    float radius() const { return std::min(size().x, size().y) / 2 * 0.92f; }

protected:
    void draw(Canvas& canvas) override;
    void resize() override;
    void theme_change() override { _disc.queue_redraw(); }

private:
    /// What lies on a slice.
    struct Visual {
        Color color;
        Icon icon;
        bool has_shadow = false;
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
    double _rotation = 0;
    int _focus = -1;
    float _highlight = 0, _dim = 0;
    Tween _kick;
    Drawn& _disc = add<Drawn>([this](Canvas& canvas) { _draw_disc(canvas); });
    Drawn& _hub = add<Drawn>([this](Canvas& canvas) { _draw_hub(canvas); });
    Drawn& _pointer = add<Drawn>([this](Canvas& canvas) { _draw_pointer(canvas); });
};
