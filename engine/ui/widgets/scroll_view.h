#pragma once
#include "engine/ui/container.h"

/// Shows a part of its child, which may be larger than itself: by finger with inertia, by wheel or from code.
///
/// When the content grows, `range_changed` comes first and before anything is drawn; `scrolled` follows only when the
/// offset changed. A drag that begins on a button cancels the press. In nested views the innermost that can move that
/// way does. What is longer than some hundred rows is a LongList's job.
class ScrollView : public Container {
public:
    enum Axes { VERTICAL, HORIZONTAL, BOTH };
    explicit ScrollView(Axes axes = VERTICAL);

    Vec2 offset() const { return _offset; }
    /// Kept within the range.
    void set_offset(Vec2 offset);
    Vec2 largest_offset() const;
    /// For a chat: it begins at its lower end and stays there while it grows, unless the player has left it.
    void set_follows_end(bool follows) { _follows_end = follows; }
    bool follows_end() const { return _follows_end; }
    bool is_at_end() const { return _left >= -0.5f && _left <= AT_END; }
    static constexpr float AT_END = 48; ///< whoever is that near is there
    /// What lies above the part in sight is that much longer now: the view goes along, so that nothing seems to move.
    void go_along(float grown);
    /// The size of the part that shows.
    Vec2 page() const;
    /// Brings a control somewhere below into sight, `margin` away from the edge.
    void reveal(const Control& control, float margin = 0);
    /// Where a control somewhere below stands in the content, whatever the offset.
    Vec2 place_in_content(const Control& control) const;
    /// Still moves after a throw or a turn of the wheel.
    bool is_gliding() const { return _speed != Vec2(0) || _wheel_left != Vec2(0); }
    void stop();
    /// A thin bar while there is something to scroll; `reserved`: the content keeps clear of it.
    void set_bar(bool shown, bool reserved = false);
    float bar_width() const { return theme_number("bar_width"); }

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
    float content_natural_width() const override;
    float content_height(float width) const override;
    void draw_over(Canvas& canvas) override;
    bool pointer_event(const InputEvent& event) override;
    void process(double seconds) override;
    std::string_view theme_type() const override { return "ScrollView"; }

private:
    friend class Interface;
    void _arranged() override;
    /// The view can move along the larger part of `way`.
    bool _can_drag(Vec2 way) const;
    void _begin_drag();
    void _note_place();
    Vec2 _go_on(Vec2 by);
    void _drag(Vec2 movement);
    void _end_drag();
    Vec2 _fitted(Vec2 offset) const;
    Vec2 _allowed(Vec2 offset) const;
    void _place_content();
    float _reserved_width() const;

    Axes _axes;
    Vec2 _offset{0}, _placed_offset{0};
    Vec2 _content_size{0}, _known_content_size{0}, _known_page{0};
    Vec2 _announced_offset{0};
    Vec2 _speed{0};
    Vec2 _wheel_left{0};
    /// How far the content had been dragged at moments of the last tenth of a second, to know how fast it is thrown.
    std::vector<std::pair<std::int64_t, Vec2>> _trail;
    Vec2 _dragged{0};
    float _left = 0; ///< how much lay below the part in sight when it was last moved
    bool _follows_end = false;
    bool _shows_bar = true;
    bool _reserves_bar = false;
};
