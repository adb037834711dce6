#pragma once
#include "engine/images/image.h"
#include "engine/platform/device.h"
#include "engine/scene/timer.h"
#include "engine/ui/control.h"

class Painter;
class ScrollView;

/// One surface full of controls: lays them out, draws them, brings them pointer and keys. The window has one, a service
/// that holds every control which stands in no other; an InterfaceView holds another.
///
/// Units: 1280 × 720 of them are stretched alike in both directions until they fill the window one way, the other way
/// there are more; the player's factor makes everything larger or smaller.
class Interface : public Node {
public:
    static constexpr Vec2 BASE_SIZE{1280, 720};

    Interface();
    ~Interface() override;
    /// The one that holds what stands below `node`; nothing when none has been started.
    static Interface* around(const Node& node);

    // Size
    void set_window(Vec2 pixels, float factor = 1);
    /// Of a surface that is no window.
    void set_size(Vec2 units, float pixels_per_unit = 1);
    Vec2 size() const { return _size; }
    float pixels_per_unit() const { return _pixels_per_unit; }
    Signal<> resized;

    void set_theme(std::shared_ptr<const Theme> theme);
    /// Its own, else that of the interface in which its view stands.
    const Theme* theme() const;

    // Layout: settled in each frame, or at once for whoever cannot wait
    void lay_out();
    Signal<> laid_out;

    // Drawing
    void draw(Painter& painter);
    /// The first half of it, which needs no graphics card: notes down what looks different since the last time.
    void record();
    /// Pictures that are made elsewhere are brought up to date now.
    Signal<> about_to_draw;
    /// What it looks like now, in its own number of pixels; empty without a graphics card.
    Image take_picture(Color background = {0, 0, 0, 1});
    void request_draw();

    // Pointer
    /// Brings an event to the controls, positions in units; true when one of them used it or stands in its way.
    bool dispatch(const InputEvent& event);
    /// The topmost control there that takes the pointer or lets it through to what lies beneath it.
    Control* control_at(Vec2 point) const;
    /// A control stops the pointer there.
    bool is_covered(Vec2 point) const;
    /// The mouse has left for good.
    void forget_mouse();

    // Keyboard
    Control* focused() const { return _focused.get(); }
    void focus(Control* control);
    /// Whether keys moved it last: then a ring shows where it is.
    bool shows_focus() const { return _shows_focus; }
    /// The control that has the focus now, or none.
    Signal<Control*> focus_changed;

    /// All controls that have none above them, in the order in which they are drawn.
    std::vector<Control*> top_controls() const;

protected:
    void attach() override;
    void detach() override;

private:
    friend class Control;
    friend class Container;

    void _forget(Control& control, bool is_destroyed = false);
    void _hidden(Control& control);
    void _tell();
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
    bool _stop_thrown_page(const InputEvent& event);
    void _scroll_instead(const InputEvent& event);
    void _take_press_away();
    void _hover(Vec2 point);
    void _show_tooltip();
    void _hide_tooltip();

    // Keyboard
    bool _key(const InputEvent& event);
    bool _move_focus(const InputEvent& event);
    std::vector<Control*> _reachable() const;
    void _focus_by_press(Control* control);
    void _leave_field();
    void _reveal(const Control& control);

    Vec2 _size = BASE_SIZE;
    float _pixels_per_unit = 1;
    std::shared_ptr<const Theme> _theme;
    std::vector<Control*> _tops;
    std::unique_ptr<LayoutReport> _report;

    /// The press under way.
    struct Press {
        Weak<Control> control;
        Weak<ScrollView> scroll; ///< it drags this instead
        int finger = -1;
        PointerButton button = PointerButton::NONE;
        Vec2 start{0}, last{0};
        bool is_on = false;
        bool is_owned = false; ///< the control uses the movement itself
        bool is_idle = false; ///< no widget cares for it
    };
    Press _press_now;
    std::vector<Weak<Control>> _hovered;
    Vec2 _mouse{-1e6f}; ///< far away while fingers are used
    PointerShape _shape = PointerShape::ARROW;
    Weak<Control> _focused;
    Timer _tooltip_timer;
    Weak<Node> _tooltip;

    bool _shows_focus = false;
    bool _needs_layout = true;
    bool _is_settling = false;
};
