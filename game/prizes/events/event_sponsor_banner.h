#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/panel.h"
#include "game/prizes/events/banner_picture.h"

/// Shows wide pictures one after the other. They slide by themselves or when swiped, and can be tapped. The owner
/// decides which picture comes next.
class EventSponsorBanner : public Control {
public:
    static constexpr double SLIDE_SECONDS = 0.35, SLIDE_MIN_SECONDS = 0.12, SNAP_BACK_SECONDS = 0.2;
    static constexpr float SWIPE_MIN_PIXELS = 40, SWIPE_MIN_FRACTION = 0.12f, TAP_MAX_MOVE = 12;
    static constexpr float HINT_PULSE_SCALE = 1.12f;
    static constexpr double HINT_PULSE_SECONDS = 0.32;

    using Image = std::shared_ptr<Texture>;

    EventSponsorBanner();
    /// Shows the picture without an animation. The ground is visible where the picture doesn't reach.
    void present(Image picture, Color ground);
    /// Slides the picture in from the right (1) or from the left (-1).
    void slide_to(Image picture, Color ground, int direction);
    /// If true, taps emit `clicked`, and a hint tells the player so.
    void set_clickable(bool clickable);
    void set_pager(int count, int index);
    /// Sets the pictures that appear on either side during a swipe.
    void set_neighbors(Image previous, Image next);
    bool is_dragging() const { return _is_dragging; }

    Signal<> clicked;
    /// The player has swiped to the next picture (1) or to the previous one (-1).
    Signal<int> swiped;

protected:
    void draw(Canvas& canvas) override;
    void draw_over(Canvas& canvas) override;
    bool pointer_event(const InputEvent& event) override;

private:
    void _end_slide();
    void _slide(float target, double seconds);
    void _drag(float distance);
    void _release(float distance);
    void _place(float distance);
    void _pulse_hint();
    void _refresh_pointer_mode();

    BannerPicture& _picture = add<BannerPicture>();
    BannerPicture& _incoming = add<BannerPicture>();
    PanelBox& _click_hint = add<PanelBox>();
    Image _previous, _next;
    Color _ground{0, 0, 0, 0};
    float _offset = 0; ///< how far the picture has moved from its place
    int _side = 1; ///< the side on which `_incoming` is
    Tween _sliding, _pulse;
    Vec2 _pressed_at{0};
    int _count = 0, _index = 0;
    bool _is_clickable = false, _is_pressed = false, _is_dragging = false;
};
