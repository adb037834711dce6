#pragma once
#include "engine/ui/container.h"

/// Shows a part of its child, which may be larger than itself: by finger with inertia, by wheel or from code.
///
/// When the content grows, `range_changed` comes first and before anything is drawn, so that a thread can hold its end;
/// `scrolled` follows only when the offset changed. A drag that begins on a button cancels the press. In nested views
/// the innermost that can move that way does.
class ScrollView : public Container {
public:
    enum Axes { VERTICAL, HORIZONTAL, BOTH };
    explicit ScrollView(Axes axes = VERTICAL);

    Vec2 offset() const { return _offset; }
    /// Kept within the range.
    void set_offset(Vec2 offset);
    Vec2 largest_offset() const;
    /// The size of the part that shows.
    Vec2 page() const { return size(); }
    Vec2 content_size() const { return _content_size; }
    /// Brings a control somewhere below into sight, `margin` away from the edge.
    void reveal(const Control& control, float margin = 0);
    /// Lets a throw end where it is.
    void stop();
    void set_axes(Axes axes);
    /// A thin bar while there is something to scroll.
    void set_bar(bool shown);

    /// The offset has changed, also from code.
    Signal<> scrolled;
    /// The content's size or the view's has changed.
    Signal<> range_changed;
    /// The player begins to drag the content; presses below are cancelled.
    Signal<> drag_started;
    /// The finger has let go; the content may still glide.
    Signal<> drag_ended;

protected:
    void arrange() override;
    float content_width() const override;
    float content_natural_width() const override { return widest_natural(); }
    float content_height(float width) const override;
    void draw_over(Canvas& canvas) override;
    bool pointer_event(const InputEvent& event) override;
    void process(double seconds) override;
    std::string_view theme_type() const override { return "ScrollView"; }

private:
    friend class Interface;
    /// True when the view can move along the larger part of `movement`.
    bool _can_drag(Vec2 movement) const;
    void _begin_drag();
    void _drag(Vec2 movement);
    void _end_drag();
    void _move_content();

    Axes _axes;
    Vec2 _offset{0};
    Vec2 _content_size{0};
    Vec2 _known_page{0};
    Vec2 _speed{0};
    std::int64_t _last_move = 0;
    bool _is_dragged = false;
    bool _shows_bar = true;
};
