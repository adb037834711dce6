#pragma once
#include "engine/images/image.h"
#include "engine/platform/device.h"
#include "engine/scene/timer.h"
#include "engine/ui/control.h"

class Painter;
class ScrollView;

/// A surface with controls: lays them out, draws them and sends them pointer and key events. The window's interface is
/// a service and holds all controls that belong to no other. Each InterfaceView has an interface of its own.
///
/// Sizes are in units. 1280 × 720 units are scaled evenly until they fill the window in one direction; in the other
/// direction there is space for more. The factor that the player has chosen makes everything larger or smaller.
class Interface : public Node {
public:
    static constexpr Vec2 BASE_SIZE{1280, 720};

    Interface();
    ~Interface() override;
    /// Returns the interface to which controls below `node` belong, or null if there is none.
    static Interface* around(const Node& node);

    // Size
    void set_window(Vec2 pixels, float factor = 1);
    /// For a surface that is no window.
    void set_size(Vec2 units, float pixels_per_unit = 1);
    Vec2 size() const { return _size; }
    float pixels_per_unit() const { return _pixels_per_unit; }
    Signal<> resized;

    void set_theme(std::shared_ptr<const Theme> theme);
    /// Returns the interface's own theme, else that of the interface that shows this one. May be null.
    const Theme* theme() const;

    // Layout: done in each frame. Call `lay_out` to have it done at once.
    void lay_out();
    Signal<> laid_out;

    // Drawing
    void draw(Painter& painter);
    /// The first half of `draw`, which needs no GPU: records the drawings of controls that have changed.
    void record();
    /// Emitted before recording, to update pictures that are rendered elsewhere.
    Signal<> about_to_draw;
    /// Returns a picture of the current state, in the interface's own resolution. Empty if there is no GPU.
    Image take_picture(Color background = {0, 0, 0, 1});
    void request_draw();

    // Pointer
    /// Sends an event to the controls; positions are in units. Returns true if a control used the event or covers that
    /// point.
    bool dispatch(const InputEvent& event);
    /// Returns the topmost control at `point` whose pointer mode isn't IGNORE, or null.
    Control* control_at(Vec2 point) const;
    /// True if a control with PointerMode::STOP is at `point`.
    bool is_covered(Vec2 point) const;
    /// Call this when the mouse has left the surface, so that no control stays hovered.
    void forget_mouse();

    // Keyboard
    Control* focused() const { return _focused.get(); }
    /// Null: no control has the focus any more.
    void focus(Control* control);
    /// True if the focus was last moved by keys. The focused control then shows a ring.
    bool shows_focus() const { return _shows_focus; }
    /// Emits the control that now has the focus, or null.
    Signal<Control*> focus_changed;

    /// All controls that have no control above them, in drawing order.
    std::vector<Control*> top_controls() const;

protected:
    void attach() override;
    void detach() override;

private:
    friend class Control;
    friend class Container;

    void _forget(Control& control, bool is_destroyed = false);
    void _hidden(Control& control);
    void _emit_changes();
    void _change_language();

    void _paint_all(Painter& painter, const Transform2D& place, Color tint);
    void _paint(Painter& painter, Control& control, const Transform2D& parent_place, Color tint);

    // Pointer
    static bool _collect(Control& control, Vec2 point, std::vector<Control*>& found);
    std::vector<Control*> _controls_under(Vec2 point) const;
    bool _send(Control& control, InputEvent event);
    bool _press(const InputEvent& event);
    bool _move(const InputEvent& event);
    bool _release(const InputEvent& event);
    bool _wheel(const InputEvent& event);
    void _hold(const Weak<Control>& control, const InputEvent& event);
    bool _stop_gliding_page(const InputEvent& event);
    void _scroll_instead(const InputEvent& event);
    void _cancel_press();
    void _hover(Vec2 point);
    void _show_tooltip();
    void _hide_tooltip();

    // Keyboard
    bool _key(const InputEvent& event);
    bool _move_focus(const InputEvent& event);
    std::vector<Control*> _reachable() const;
    void _focus_by_press(Control* control);
    void _end_text_input();
    void _reveal(const Control& control);

    Vec2 _size = BASE_SIZE;
    float _pixels_per_unit = 1;
    std::shared_ptr<const Theme> _theme;
    std::vector<Control*> _tops;
    std::unique_ptr<LayoutReport> _report;

    /// The press in progress.
    struct Press {
        Weak<Control> control;
        Weak<ScrollView> scroll; ///< the view that the press scrolls; `control` gets no more events
        int finger = -1;
        PointerButton button = PointerButton::NONE;
        Vec2 start{0}, last{0};
        bool is_on = false;
        bool is_owned = false; ///< `control` uses the movement itself, so that no view scrolls
        bool is_idle = false; ///< nothing but a ScrollView has used the press
    };
    Press _press_now;
    std::vector<Weak<Control>> _hovered;
    Vec2 _mouse{-1e6f}; ///< far outside while the player uses touch
    PointerShape _shape = PointerShape::ARROW;
    Weak<Control> _focused;
    Timer _tooltip_timer;
    Weak<Node> _tooltip;

    bool _shows_focus = false;
    bool _needs_layout = true;
    bool _is_laying_out = false;
};
