#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/panel.h"
#include "game/prizes/events/banner_picture.h"

/// Wide pictures one after the other: they slide by themselves or by a finger, and a tap may lead somewhere. Its owner
/// says what it shows.
class EventSponsorBanner : public Control {
public:
    static constexpr double SLIDE_SECONDS = 0.35, SLIDE_MIN_SECONDS = 0.12, SNAP_BACK_SECONDS = 0.2;
    static constexpr float SWIPE_MIN_PIXELS = 40, SWIPE_MIN_FRACTION = 0.12f, TAP_MAX_MOVE = 12;
    static constexpr float HINT_PULSE_SCALE = 1.12f;
    static constexpr double HINT_PULSE_SECONDS = 0.32;

    using Image = std::shared_ptr<Texture>;

    EventSponsorBanner();
    /// At once. The ground is seen where the picture does not reach.
    void present(Image picture, Color ground);
    /// From the right for 1, from the left for -1.
    void slide_to(Image picture, Color ground, int direction);
    /// Taps are `clicked`, and a hint says so.
    void set_clickable(bool clickable);
    void set_pager(int count, int index);
    /// What a finger pulls in on either side.
    void set_neighbors(Image previous, Image next);
    bool is_dragging() const { return _is_dragging; }

    Signal<> clicked;
    /// The finger has asked for the next one (1) or the one before (-1).
    Signal<int> swiped;

protected:
    void draw(Canvas& canvas) override;
    void draw_over(Canvas& canvas) override;
    bool pointer_event(const InputEvent& event) override;

private:
    void _end_slide();
    void _slide(float target, double seconds);
    void _drag(float way);
    void _release(float way);
    void _place(float way);
    void _pulse_hint();
    void _take_pointer();

    BannerPicture& _picture = add<BannerPicture>();
    BannerPicture& _incoming = add<BannerPicture>();
    PanelBox& _hint = add<PanelBox>();
    Image _previous, _next;
    Color _ground{0, 0, 0, 0};
    float _way = 0; ///< of the picture from its place
    int _side = 1; ///< on which the incoming one stands
    Tween _sliding, _pulse;
    Vec2 _pressed_at{0};
    int _count = 0, _index = 0;
    bool _is_clickable = false, _is_pressed = false, _is_dragging = false;
};
