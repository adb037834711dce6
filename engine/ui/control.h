#pragma once
#include "engine/platform/device.h"
#include "engine/scene/node.h"
#include "engine/ui/theme.h"

class Canvas;
class Container;
class Drawing;
class Interface;
struct LayoutReport;

/// How a control stands in the room that its container has for it.
enum class Align { FILL, START, CENTER, END };
/// Which way a control grows when its anchors leave it less than it needs.
enum class Grow { END, START, BOTH };
/// What a control does not use reaches those that hold it, and with PASS also what else lies beneath. With STOP it
/// covers all that: presses end here. IGNORE: the pointer goes through; children may still take it.
enum class PointerMode { STOP, PASS, IGNORE };
/// KEYBOARD: reached by keys only. ALL: by a press too, as text fields are.
enum class FocusMode { NONE, KEYBOARD, ALL };

/// Anchors, as shares of the parent's width and height, for the usual places.
namespace anchors {
inline constexpr Sides FULL{0, 0, 1, 1};
inline constexpr Sides TOP_LEFT{0, 0, 0, 0}, TOP{0.5f, 0, 0.5f, 0}, TOP_RIGHT{1, 0, 1, 0};
inline constexpr Sides LEFT{0, 0.5f, 0, 0.5f}, CENTER{0.5f, 0.5f, 0.5f, 0.5f}, RIGHT{1, 0.5f, 1, 0.5f};
inline constexpr Sides BOTTOM_LEFT{0, 1, 0, 1}, BOTTOM{0.5f, 1, 0.5f, 1}, BOTTOM_RIGHT{1, 1, 1, 1};
inline constexpr Sides TOP_WIDE{0, 0, 1, 0}, BOTTOM_WIDE{0, 1, 1, 1}, LEFT_WIDE{0, 0, 0, 1}, RIGHT_WIDE{1, 0, 1, 1};
}

/// A rectangle of the interface: everything flat that is drawn, touched or laid out.
///
/// A plain control places its children by their anchors and offsets; a Container places them itself. Sizes are settled
/// within the frame. What a control looks like is recorded in `draw` and shown again until `queue_redraw`.
class Control : public Node {
public:
    Control();
    ~Control() override;

    // Place: each edge lies at its anchor's share of the parent's size, plus its offset. In a container only `position`
    // and `size` tell something, unless the control floats.
    void place(const Sides& anchors, const Sides& offsets = {});
    const Sides& anchors() const { return _anchors; }
    const Sides& offsets() const { return _offsets; }
    void set_anchors(const Sides& anchors) { place(anchors, _offsets); }
    void set_offsets(const Sides& offsets) { place(_anchors, offsets); }
    void set_grow(Grow horizontal, Grow vertical);
    Vec2 position() const { return _rect.position; }
    Vec2 size() const { return _rect.size; }
    /// In the parent's coordinates, visual changes left out.
    const Rect& rect() const { return _rect; }
    void set_position(Vec2 position);
    void set_size(Vec2 size);
    /// Stands by its own anchors even in a container, which then keeps no room for it: badges, effects.
    void set_floating(bool floating);
    bool is_floating() const { return _is_floating; }

    // In a container
    /// `share` above 0 claims that part of the room left over, in proportion to its neighbours' shares.
    void set_horizontal(Align align, float share = 0);
    void set_vertical(Align align, float share = 0);
    Align horizontal() const { return _horizontal; }
    Align vertical() const { return _vertical; }
    float horizontal_share() const { return _horizontal_share; }
    float vertical_share() const { return _vertical_share; }

    // Least size: what the content needs, and never less than the one set here. Valid at once, before any layout.
    void set_minimum_size(Vec2 size);
    Vec2 own_minimum_size() const { return _own_minimum; }
    float minimum_width() const;
    /// The width at which nothing need wrap.
    float natural_width() const;
    /// The least height at that width.
    float height_for(float width) const;
    /// The least size; its height is that at the present width.
    Vec2 minimum_size() const;

    // Looks: applied when drawn, to all children too, and to where presses land; never touched by layout.
    float opacity() const { return _opacity; }
    void set_opacity(float opacity);
    /// Multiplies all colours; parts may be above 1.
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
    /// What scale and rotation leave in place, as shares of the size; the middle unless set.
    Vec2 pivot() const { return _pivot; }
    void set_pivot(Vec2 share);
    /// Hides what children and drawing put outside the rectangle; presses there do not count either.
    void set_clip(bool clip);
    bool clips() const { return _clips; }
    /// Among its siblings, the higher is drawn later; below 0: behind its parent.
    void set_draw_order(int order);
    int draw_order() const { return _draw_order; }
    void queue_redraw();

    // Where it is
    Transform2D to_parent() const;
    /// From this control's coordinates to those of its interface.
    Transform2D to_interface() const;
    /// The upright rectangle around it in its interface, as it is drawn.
    Rect interface_rect() const;
    Vec2 center() const { return to_interface() * (_rect.size * 0.5f); }
    /// `point` in the interface's coordinates.
    bool covers(Vec2 point) const { return has_point(to_interface().inverse() * point); }
    /// Only while in the tree.
    Interface& interface() const { return *_interface; }

    // Pointer and keyboard
    void set_pointer_mode(PointerMode mode) { _pointer_mode = mode; }
    PointerMode pointer_mode() const { return _pointer_mode; }
    void set_pointer_shape(PointerShape shape) { _pointer_shape = shape; }
    PointerShape pointer_shape() const { return _pointer_shape; }
    /// An open one follows.
    void set_tooltip(std::string text);
    const std::string& tooltip() const { return _tooltip; }
    void set_focus_mode(FocusMode mode);
    FocusMode focus_mode() const { return _focus_mode; }
    void grab_focus();
    void release_focus();
    bool has_focus() const;
    bool is_hovered() const { return _is_hovered; }

    // Theme: own overrides first, then the themes of the nearest controls above, then the interface's, then the
    // standard one. What has no place yet already looks as it will in the window.
    /// Looks like that type of the theme, "CtaPrimary" for one. One that no theme knows is told in the log.
    void set_variation(std::string variation);
    const std::string& variation() const { return _variation; }
    /// For this control and all below it.
    void set_theme(std::shared_ptr<const Theme> theme);
    /// Of this control's type, or of `type` ("Tokens").
    Color theme_color(std::string_view name, std::string_view type = "") const;
    float theme_number(std::string_view name, std::string_view type = "") const;
    const Font& theme_font(std::string_view name, std::string_view type = "") const;
    const StyleBox& theme_box(std::string_view name, std::string_view type = "") const;
    /// Nothing when no theme has it: `find_theme<Color>("rarity_epic", "Tokens")`.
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

    // Texts are French and shown in the player's language, except where players wrote them.
    void set_translated(bool translated);
    bool is_translated() const { return _is_translated; }

    /// The size has changed, however it came to.
    Signal<> resized;
    Signal<> minimum_size_changed;
    Signal<> theme_changed;
    Signal<bool> hover_changed;
    Signal<bool> focus_changed;
    /// Each pointer event that reaches this control, before it acts on it.
    Signal<InputEvent> pointed;

protected:
    // Content: what a kind of control needs, answered from its own state alone
    virtual float content_width() const { return 0; }
    virtual float content_natural_width() const { return content_width(); }
    virtual float content_height(float) const { return 0; }
    /// The answers above have changed.
    void content_changed();
    /// Something here or below has not been placed yet.
    bool needs_layout() const { return _needs_arranging || _has_unarranged; }

    /// Draws this control from (0, 0) to `size()`, or beyond.
    virtual void draw(Canvas&) { }
    /// What lies over the children.
    virtual void draw_over(Canvas&) { }
    /// The size has changed; children are in place. Before the signal.
    virtual void resize() { }
    /// Came into the tree, or colours, fonts or boxes have changed; may override items itself.
    virtual void theme_change() { }
    /// The player reads another language now.
    virtual void language_change() { }
    /// Another number after each change of theme or language: what was made from them is to be made anew.
    unsigned look_version() const { return _look_version; }

    /// Whether a press at `point`, in own coordinates, is on this control. It may lie beside it, as fingers are broad.
    virtual bool has_point(Vec2 point) const { return Rect{{}, _rect.size}.contains(point); }
    /// The pointer does something here; after a press that was used, wherever it goes until it lets go. Positions are
    /// in own coordinates. True: used, nothing beneath hears of it, and a page does not scroll by it.
    virtual bool pointer_event(const InputEvent&) { return false; }
    /// A key while this control or one below it has the focus.
    virtual bool key_event(const InputEvent&) { return false; }
    virtual void hover_change() { }
    virtual void focus_change() { }
    /// What a resting mouse is told.
    virtual std::string tooltip_text() const { return shown(_tooltip); }
    /// The name of this kind of control in themes.
    virtual std::string_view theme_type() const { return "Control"; }
    /// `text` in the player's language, unless players wrote it.
    std::string shown(const std::string& text) const;

    void attach() final;
    void detach() final;
    void shown_change() final;
    /// Whoever overrides it calls this one too.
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
    /// The children are in place; told after the pass to those who asked for it.
    virtual void _arranged() { }
    virtual bool _is_container() const { return false; }
    bool _is_placed_by_container() const;
    Vec2 _room() const;
    Rect _anchored_rect(Vec2 room) const;
    void _stand_by_anchors() { _set_rect(_anchored_rect(_room())); }
    void _set_rect(const Rect& rect);
    void _needs_place();
    void _mark_above();
    void _settle(LayoutReport& report);

    // Drawing
    /// Another interface that is shown in this control, and where.
    virtual Interface* _inner() const { return nullptr; }
    virtual Transform2D _inner_place() const { return {}; }
    void _looks_different();
    const Rect& _extent() const;
    void _forget_extent();
    static constexpr float FINGER = 48; ///< no press lies further beside what it is on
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
    /// What the content needs; negative while unknown.
    mutable float _minimum_width = -1, _natural_width = -1, _height = -1, _height_width = -1;

    Vec2 _visual_offset{0}, _scale{1}, _pivot{0.5f};
    float _rotation = 0, _opacity = 1;
    Color _tint;
    int _draw_order = 0;
    std::shared_ptr<Drawing> _under, _over; ///< what was recorded to lie under and over the children
    mutable Rect _known_extent;

    Control* _parent = nullptr; ///< only while in the tree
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
    bool _is_hovered = false;
    bool _is_translated = true;
    bool _hears_of_theme = false;
    mutable bool _knows_children = false, _knows_parts = false, _knows_extent = false;
    bool _needs_arranging = true; ///< its children must be placed
    bool _has_unarranged = true; ///< so must those of a control below
    bool _needs_recording = true;
    bool _has_unrecorded = true; ///< this control or one below it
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
