#pragma once
#include "engine/ui/container.h"

/// Shows a part of its content, which may be larger than the view. Scrolls by finger with inertia, by wheel or from
/// code.
///
/// When the content grows, `range_changed` is emitted before anything is drawn, then `scrolled` if the offset has
/// changed. A drag that begins on a button cancels the press. Of nested views, the innermost one that can move in that
/// direction scrolls. Use a LongList for more than some hundred rows.
class ScrollView : public Container {
public:
    enum Axes { VERTICAL, HORIZONTAL, BOTH };
    explicit ScrollView(Axes axes = VERTICAL);

    Vec2 offset() const { return _offset; }
    /// Clamps the offset to the range.
    void set_offset(Vec2 offset);
    Vec2 largest_offset() const;
    /// For a chat: the view begins at the lower end and stays there while the content grows, unless the player has
    /// scrolled away.
    void set_follows_end(bool follows) { _follows_end = follows; }
    bool follows_end() const { return _follows_end; }
    bool is_at_end() const { return _distance_to_end >= -0.5f && _distance_to_end <= STICK_THRESHOLD; }
    static constexpr float STICK_THRESHOLD = 48; ///< up to this distance, the view counts as being at the end
    /// Call this when the content above the visible part has grown: moves the view by as much, so that the player sees
    /// no change.
    void follow_growth(float grown);
    /// The size of the visible part.
    Vec2 page() const;
    /// Scrolls until a control inside the view is visible, `margin` away from the edge.
    void reveal(const Control& control, float margin = 0);
    /// The position of a control inside the view relative to the content, independent of the offset.
    Vec2 place_in_content(const Control& control) const;
    /// True while the view still moves after a drag or a turn of the wheel.
    bool is_gliding() const { return _speed != Vec2(0) || _wheel_left != Vec2(0); }
    void stop();
    /// Shows a thin bar if there is something to scroll. `reserved`: the content leaves space for the bar.
    void set_bar(bool shown, bool reserved = false);
    float bar_width() const { return theme_number("bar_width"); }

    /// Emitted when the offset has changed, also from code.
    Signal<> scrolled;
    /// Emitted when the size of the content or of the view has changed.
    Signal<> range_changed;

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
    /// True if the view can scroll in the main direction of `movement`.
    bool _can_drag(Vec2 movement) const;
    void _begin_drag();
    void _record_drag();
    Vec2 _move_by(Vec2 by);
    void _drag(Vec2 movement);
    void _end_drag();
    Vec2 _clamped(Vec2 offset) const;
    Vec2 _allowed(Vec2 offset) const;
    void _place_content();
    float _reserved_width() const;

    Axes _axes;
    Vec2 _offset{0};
    Vec2 _placed_offset{0}; ///< the offset for which the content was last placed
    Vec2 _content_size{0}, _known_content_size{0}, _known_page{0};
    Vec2 _announced_offset{0};
    Vec2 _speed{0}; ///< units per second, after a drag
    Vec2 _wheel_left{0}; ///< distance that the view still has to scroll because of the wheel
    /// Where the drag was during the last tenth of a second, with times in microseconds, to calculate its final speed.
    std::vector<std::pair<std::int64_t, Vec2>> _trail;
    Vec2 _dragged{0};
    float _distance_to_end = 0; ///< the distance to the end when the view last moved
    bool _follows_end = false;
    bool _shows_bar = true;
    bool _reserves_bar = false;
};
