#pragma once
#include "engine/scene/timer.h"
#include "game/prizes/events/event_definition.h"
#include "game/prizes/events/event_sponsor_banner.h"

/// The top of an event's page: shows the event's banner and its advertisements in turn.
class EventCarousel : public EventSponsorBanner {
public:
    static constexpr int CLICK_THROTTLE_MS = 800;
    static constexpr double BANNER_ROTATION_SECONDS = 5;
    static constexpr float WIDE_BANNER_MIN_RATIO = 4.3f; ///< width to height, from which `texture_wide` is shown

    EventCarousel();
    void show_event(const EventDefinition& event, std::shared_ptr<Texture> banner);

private:
    struct Slide {
        std::string campaign_id; ///< "" for the event's own banner
        std::string click_url;
        Image texture, texture_wide; ///< `texture_wide` is for very wide places; it may be null
    };

    void ready() override;
    void resize() override;
    void _refresh_banner();
    void _move(int direction);
    /// Slides to the current slide from the right (1) or the left (-1), or shows it at once (0).
    void _show_banner_slide(int direction);
    const Image& _texture_of(std::size_t slide) const;
    void _open();

    std::string _event_id, _sponsor_url;
    Image _banner;
    Color _color;
    std::vector<Slide> _slides;
    std::map<std::string, Image> _pictures; ///< of advertisements, by file
    std::size_t _shown = 0;
    std::int64_t _opened_at = -CLICK_THROTTLE_MS;
    bool _is_wide = false;
    Timer _rotation;
};
