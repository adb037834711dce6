#pragma once
#include "engine/platform/device.h"
#include "engine/scene/node.h"
#include "engine/ui/theme.h"

class Canvas;
class Container;
class Drawing;
class Interface;
struct LayoutReport;

/// How a control is aligned in the space that its container has for it.
enum class Align { FILL, START, CENTER, END };
/// In which direction a control grows if its anchors leave it less space than it needs.
enum class Grow { END, START, BOTH };
/// How a control takes part in pointer events. Events that it doesn't use always go on to its parents. PASS: also to
/// the controls beneath it. STOP: not to those, so a press ends here. IGNORE: the control itself gets no events, but
/// its children may.
enum class PointerMode { STOP, PASS, IGNORE };
/// KEYBOARD: gets the focus by keys only. ALL: also when pressed, as text fields do.
enum class FocusMode { NONE, KEYBOARD, ALL };

/// Anchors for the usual positions, as shares of the parent's width and height.
namespace anchors {
inline constexpr Sides FULL{0, 0, 1, 1};
inline constexpr Sides TOP_LEFT{0, 0, 0, 0}, TOP{0.5f, 0, 0.5f, 0}, TOP_RIGHT{1, 0, 1, 0};
inline constexpr Sides LEFT{0, 0.5f, 0, 0.5f}, CENTER{0.5f, 0.5f, 0.5f, 0.5f}, RIGHT{1, 0.5f, 1, 0.5f};
inline constexpr Sides BOTTOM_LEFT{0, 1, 0, 1}, BOTTOM{0.5f, 1, 0.5f, 1}, BOTTOM_RIGHT{1, 1, 1, 1};
inline constexpr Sides TOP_WIDE{0, 0, 1, 0}, BOTTOM_WIDE{0, 1, 1, 1}, LEFT_WIDE{0, 0, 0, 1}, RIGHT_WIDE{1, 0, 1, 1};
}

/// A rectangle of the interface: the base class of everything in 2D that is drawn, touched or laid out.
///
/// A plain control places its children by their anchors and offsets, a Container by rules of its own. Changes are laid
/// out within the same frame. What `draw` draws is recorded and shown again until `queue_redraw` is called.
class Control : public Node {
public:
    Control();
    ~Control() override;

    // Position: each edge lies at its anchor's share of the parent's size, plus its offset. In a container, anchors and
    // offsets have no effect unless the control floats; only `position` and `size` are meaningful.
    void place(const Sides& anchors, const Sides& offsets = {});
    const Sides& anchors() const { return _anchors; }
    const Sides& offsets() const { return _offsets; }
    void set_offsets(const Sides& offsets) { place(_anchors, offsets); }
    void set_grow(Grow horizontal, Grow vertical);
    Vec2 position() const { return _rect.position; }
    Vec2 size() const { return _rect.size; }
    /// In the parent's coordinates, without visual offset, scale and rotation.
    const Rect& rect() const { return _rect; }
    void set_position(Vec2 position);
    void set_size(Vec2 size);
    /// True: keeps to its own anchors even in a container, which then reserves no space for it. For badges and effects.
    void set_floating(bool floating);
    bool is_floating() const { return _is_floating; }

    // In a container
    /// A `share` above 0 claims that part of the space left over, in proportion to the siblings' shares.
    void set_horizontal(Align align, float share = 0);
    void set_vertical(Align align, float share = 0);
    Align horizontal() const { return _horizontal; }
    Align vertical() const { return _vertical; }
    float horizontal_share() const { return _horizontal_share; }
    float vertical_share() const { return _vertical_share; }

    // Minimum size: what the content needs, but at least the size set here. Up to date even before the layout.
    void set_minimum_size(Vec2 size);
    Vec2 own_minimum_size() const { return _own_minimum; }
    float minimum_width() const;
    /// The width at which no text has to wrap.
    float natural_width() const;
    /// The minimum height at the given width.
    float height_for(float width) const;
    /// The minimum width, and the minimum height at the current width.
    Vec2 minimum_size() const;

    // Appearance: applied when drawing and when looking for the control under the pointer, to the children too. Has no
    // effect on the layout and is never changed by it.
    float opacity() const { return _opacity; }
    void set_opacity(float opacity);
    /// Multiplies all colours; components may be above 1.
    Color tint() const { return _tint; }
    void set_tint(Color tint);
    Vec2 visual_offset() const { return _visual_offset; }
    void set_visual_offset(Vec2 offset);
    Vec2 scale() const { return _scale; }
    void set_scale(Vec2 scale);
    void set_scale(float scale) { set_scale(Vec2(scale)); }
    /// In radians, clockwise.
    float rotation() const { return _rotation; }
    void set_rotation(float angle);
    /// The point that scale and rotation leave in place, as a share of the size. Default: the centre.
    Vec2 pivot() const { return _pivot; }
    void set_pivot(Vec2 share);
    /// Hides what children draw outside the rectangle; presses there don't count either. What the control draws itself,
    /// and children behind it, are not clipped. `beyond` is how far outside the rectangle children remain visible.
    void set_clip(bool clip, const Sides& beyond = {});
    bool clips() const { return _clips; }
    /// Among siblings, a higher order is drawn later. Below 0, the control is drawn behind its parent.
    void set_draw_order(int order);
    int draw_order() const { return _draw_order; }
    void queue_redraw();

    // Coordinates
    Transform2D to_parent() const;
    /// From this control's coordinates to those of its interface.
    Transform2D to_interface() const;
    /// The upright rectangle around the control as it is drawn, in the interface's coordinates.
    Rect interface_rect() const;
    Vec2 center() const { return to_interface() * (_rect.size * 0.5f); }
    /// `point` is in the interface's coordinates.
    bool covers(Vec2 point) const { return has_point(to_interface().inverse() * point); }
    /// May only be called while the control is in the tree.
    Interface& interface() const { return *_interface; }

    // Pointer and keyboard
    void set_pointer_mode(PointerMode mode) { _pointer_mode = mode; }
    PointerMode pointer_mode() const { return _pointer_mode; }
    void set_pointer_shape(PointerShape shape) { _pointer_shape = shape; }
    PointerShape pointer_shape() const { return _pointer_shape; }
    /// Also changes the tooltip that is being shown.
    void set_tooltip(std::string text);
    const std::string& tooltip() const { return _tooltip; }
    void set_focus_mode(FocusMode mode);
    FocusMode focus_mode() const { return _focus_mode; }
    void grab_focus();
    void release_focus();
    bool has_focus() const;
    bool is_hovered() const { return _is_hovered; }

    // Theme: items are looked up in the control's own overrides, then in its theme and those of the controls above it,
    // from the nearest one up, then in the interface's theme and finally in the standard one. A control that isn't in
    // the tree yet uses the theme of the window.
    /// Uses the items of another theme type, such as "CtaPrimary", before those of the control's own type. Logs an
    /// error if no theme has that type.
    void set_variation(std::string variation);
    const std::string& variation() const { return _variation; }
    /// Applies to this control and all controls below it.
    void set_theme(std::shared_ptr<const Theme> theme);
    /// Looked up in this control's type, or in `type`, such as "Tokens".
    Color theme_color(std::string_view name, std::string_view type = "") const;
    float theme_number(std::string_view name, std::string_view type = "") const;
    const Font& theme_font(std::string_view name, std::string_view type = "") const;
    const StyleBox& theme_box(std::string_view name, std::string_view type = "") const;
    /// Returns null if no theme has the item: `find_theme<Color>("rarity_epic", "Tokens")`.
    template <class T> const T* find_theme(std::string_view name, std::string_view type = "") const;
    /// Color, float, Font or StyleBox.
    void override_theme(std::string_view name, ThemeItem item);
    template <class T> const T* theme_override(std::string_view name) const
    {
        return _overrides ? _overrides->find<T>(name) : nullptr;
    }
    template <class T> void clear_override(std::string_view name)
    {
        if (_overrides && _overrides->clear<T>(name))
            _theme_changed();
    }

    // Texts are written in French and shown in the player's language. Turn this off for texts that players wrote.
    void set_translated(bool translated);
    bool is_translated() const { return _is_translated; }

    /// Emitted after each change of size, whatever its cause.
    Signal<> resized;
    Signal<> minimum_size_changed;
    Signal<> theme_changed;
    Signal<bool> hover_changed;
    Signal<bool> focus_changed;
    /// Emitted for each pointer event that reaches this control, before the control handles it.
    Signal<InputEvent> pointed;

protected:
    // Content size: overridden by each kind of control. The result is cached until `content_changed`, so it may only
    // depend on the control's own state.
    virtual float content_width() const { return 0; }
    virtual float content_natural_width() const { return content_width(); }
    virtual float content_height(float) const { return 0; }
    /// Call this when a result of the functions above has changed.
    void content_changed();
    /// True if children of this control, or of one below it, still have to be placed.
    bool needs_layout() const { return _needs_arranging || _has_unarranged; }

    /// Draws this control from (0, 0) to `size()`. It may also draw outside.
    virtual void draw(Canvas&) { }
    /// Draws what lies over the children.
    virtual void draw_over(Canvas&) { }
    /// Called when the size has changed and the children have been placed, before `resized` is emitted.
    virtual void resize() { }
    /// Called when the control enters the tree and when its colours, fonts or boxes have changed. It may override theme
    /// items itself.
    virtual void theme_change() { }
    /// Called when texts have to be shown in another language.
    virtual void language_change() { }
    /// Changes with each change of theme or language. Results derived from them are valid for one version only.
    unsigned look_version() const { return _look_version; }

    /// True if a press at `point`, in own coordinates, is meant for this control. Overrides may include points up to
    /// FINGER beside it, to make it easier to hit.
    virtual bool has_point(Vec2 point) const { return Rect{{}, _rect.size}.contains(point); }
    /// Handles a pointer event; positions are in own coordinates. After using a press, the control gets all events
    /// until the release, wherever the pointer goes. If it is hidden meanwhile, the release comes at once and is
    /// cancelled. Return true if the event was used: controls beneath don't get it then, and the page doesn't scroll.
    virtual bool pointer_event(const InputEvent&) { return false; }
    /// Handles a key event while this control or one below it has the focus. Return true if the event was used.
    virtual bool key_event(const InputEvent&) { return false; }
    virtual void hover_change() { }
    virtual void focus_change() { }
    /// The text of the tooltip; empty if there is none.
    virtual std::string tooltip_text() const { return shown(_tooltip); }
    /// The name of this kind of control in themes.
    virtual std::string_view theme_type() const { return "Control"; }
    /// Returns `text` in the player's language, or unchanged if the control isn't translated.
    std::string shown(const std::string& text) const;

    void attach() final;
    void detach() final;
    void shown_change() final;
    /// Overrides must call this version too.
    void children_change() override;

private:
    friend class Container;
    friend class Interface;
    friend class TextBlock;

    // Tree
    Control* _parent_control() const;
    const std::vector<Control*>& _controls() const;
    const std::vector<Control*>& _in_draw_order() const;
    const Theme* _interface_theme() const;
    void _check_variation() const;
    template <class T> const T& _theme_item(std::string_view name, std::string_view type, const T& nothing) const;
    void _theme_changed();
    void _theme_changed_below();
    void _language_changed();
    void _language_changed_below();

    // Layout
    virtual void _arrange_children();
    /// Called after the layout pass if `Container::report_arranged` was called during it.
    virtual void _arranged() { }
    virtual bool _is_container() const { return false; }
    bool _is_placed_by_container() const;
    Vec2 _parent_size() const;
    Rect _anchored_rect(Vec2 room) const;
    void _place_by_anchors() { _set_rect(_anchored_rect(_parent_size())); }
    void _set_rect(const Rect& rect);
    void _request_place();
    void _mark_above();
    void _lay_out(LayoutReport& report);

    // Drawing
    /// An interface that is shown inside this control, and its position.
    virtual Interface* _inner() const { return nullptr; }
    virtual Transform2D _inner_place() const { return {}; }
    void _appearance_changed();
    const Rect& _extent() const;
    Rect _clip_area() const;
    void _forget_extent();
    static constexpr float FINGER = 48; ///< how far beside a control a press may count for it
    void _mark_unrecorded();
    void _record();
    void _record_below();

    Rect _rect;
    Vec2 _reported_size{0}, _reported_minimum{-1};
    Sides _anchors, _offsets;
    Vec2 _own_minimum{0};
    Align _horizontal = Align::FILL, _vertical = Align::FILL;
    float _horizontal_share = 0, _vertical_share = 0;
    Grow _grow_horizontal = Grow::END, _grow_vertical = Grow::END;
    /// Cached sizes; negative while unknown. `_height` is the height needed at the width `_height_width`.
    mutable float _minimum_width = -1, _natural_width = -1, _height = -1, _height_width = -1;

    Vec2 _visual_offset{0}, _scale{1}, _pivot{0.5f};
    float _rotation = 0, _opacity = 1;
    Color _tint;
    int _draw_order = 0;
    std::shared_ptr<Drawing> _under, _over; ///< recorded drawings under and over the children
    mutable Rect _known_extent;

    Control* _parent = nullptr; ///< null outside the tree
    Interface* _interface = nullptr;
    mutable std::vector<Control*> _control_children, _sorted_children;

    unsigned _look_version = 1;
    std::string _variation, _tooltip;
    std::shared_ptr<const Theme> _theme;
    std::unique_ptr<ThemeItems> _overrides;

    PointerMode _pointer_mode = PointerMode::PASS;
    FocusMode _focus_mode = FocusMode::NONE;
    PointerShape _pointer_shape = PointerShape::ARROW;
    bool _is_floating = false;
    bool _clips = false;
    Sides _visible_beyond; ///< how far outside the rectangle clipped children are visible
    bool _is_hovered = false;
    bool _is_translated = true;
    bool _is_handling_theme_change = false;
    mutable bool _knows_children = false, _knows_parts = false, _knows_extent = false;
    bool _needs_arranging = true; ///< the children must be placed
    bool _has_unarranged = true; ///< a control below has `_needs_arranging`
    bool _needs_recording = true;
    bool _has_unrecorded = true; ///< this control or one below it has `_needs_recording`
};

template <class T> const T* Control::find_theme(std::string_view name, std::string_view type) const
{
    if (const T* own = type.empty() ? theme_override<T>(name) : nullptr)
        return own;
    const auto look_in = [&](const Theme* theme) -> const T* {
        if (!theme)
            return nullptr;
        if (!type.empty())
            return theme->find<T>(type, name);
        const T* found = theme->find<T>(_variation, name);
        return found ? found : theme->find<T>(theme_type(), name);
    };
    for (const Control* control = this; control; control = control->_parent_control())
        if (const T* found = look_in(control->_theme.get()))
            return found;
    const T* found = look_in(_interface_theme());
    return found ? found : look_in(&Theme::standard());
}
