#pragma once
#include "engine/ui/control.h"
#include "engine/ui/scroll_view.h"

class Painter;

/// One surface full of controls: lays them out, draws them, brings them pointer and keys. The window has one, which is
/// a service and holds every control that stands in no other; an InterfaceView holds another.
///
/// Units: 1280 × 720 are stretched alike in both directions until one of them fills the window, the other has more; the
/// player's factor makes all of it larger or smaller.
class Interface : public Node {
public:
    Interface();
    ~Interface() override;

    // Size
    void set_window(Vec2 pixels, float factor = 1);
    /// Units of a surface that is no window.
    void set_size(Vec2 units, float pixels_per_unit = 1);
    Vec2 size() const { return _size; }
    float pixels_per_unit() const { return _pixels_per_unit; }
    Signal<> resized;

    void set_theme(std::shared_ptr<const Theme> theme);
    const std::shared_ptr<const Theme>& theme() const { return _theme; }

    // Layout, done by itself in each frame; on demand for whoever cannot wait
    void lay_out();
    Signal<> laid_out;

    // Drawing
    void draw(Painter& painter);
    /// Something looks different since the last drawing.
    bool needs_drawing() const { return _needs_drawing; }
    void request_draw();

    // Pointer and keys
    /// True when a control used the event; positions in units.
    bool dispatch(const InputEvent& event);
    /// The topmost control there that takes the pointer.
    Control* control_at(Vec2 point) const;
    bool is_over_control(Vec2 point) const { return control_at(point) != nullptr; }
    Control* focused() const { return _focused.get(); }
    void focus(Control* control);
    /// The control that has the focus now, or none.
    Signal<Control*> focus_changed;
    CursorShape cursor() const { return _cursor; }
    Signal<CursorShape> cursor_changed;

    /// All controls that have no control above them, in the order in which they are drawn.
    std::vector<Control*> top_controls() const;

protected:
    void attach() override;
    void detach() override;

private:
    friend class Control;
    struct Pointer;

    Vec2 _size{1280, 720};
    float _pixels_per_unit = 1;
    std::shared_ptr<const Theme> _theme;
    std::vector<Control*> _tops;
    Weak<Control> _focused;
    std::unique_ptr<Pointer> _pointer;
    CursorShape _cursor = CursorShape::ARROW;
    bool _needs_layout = true;
    bool _needs_drawing = true;
};
