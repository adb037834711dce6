/*
 * Shows an event's own banner and the cached pictures of its advertisement campaigns as slides
 * that take turns. The slides are rebuilt when an event is set and when the ad manager reports a
 * new manifest or picture, so late downloads join in. Swipes and the timer only change the current
 * index; one method then puts that slide on screen. If there are no slides, the plain banner is
 * shown.
 */
#include "game/prizes/events/event_carousel.h"
#include "engine/base/text.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "game/prizes/ads/campaigns/house_ad_manager.h"

EventCarousel::EventCarousel()
{
    swiped.connect(this, [this](int direction) {
        _move(direction);
        if (_slides.size() > 1)
            _rotation.start(BANNER_ROTATION_SECONDS, true);
    });
    clicked.connect(this, &EventCarousel::_open);
    // A tick during a drag is dropped, so the slide stays under the finger until a later tick.
    _rotation.timeout.connect(this, [this] {
        if (!is_dragging())
            _move(1);
    });
}

void EventCarousel::ready()
{
    auto* ads = find_service<HouseAdManager>();
    if (!ads)
        return;
    ads->manifest_updated.connect(this, &EventCarousel::_refresh_banner);
    ads->media_cached.connect(this, &EventCarousel::_refresh_banner);
}

void EventCarousel::show_event(const EventDefinition& event, std::shared_ptr<Texture> banner)
{
    // A primary sponsor without an https address is passed over in favour of a later one that has
    // it.
    const auto sponsor = std::ranges::find_if(event.sponsors, [](const EventSponsorDefinition& one) {
        return one.tier == EventSponsorDefinition::PRIMARY && one.is_openable();
    });
    _event_id = event.id;
    _sponsor_url = sponsor == event.sponsors.end() ? "" : sponsor->click_url;
    _banner = std::move(banner);
    _color = event.theme_color;
    _refresh_banner();
}

/// Keeps the current slide if it still exists.
void EventCarousel::_refresh_banner()
{
    // `_shown` is still an index into the former slides here, so the campaign's id must be read
    // before the index is set again.
    const std::vector<Slide> former = std::exchange(_slides, {});
    const std::string shown = former.empty() ? "" : former[_shown].campaign_id;
    // Without a sponsor address, the banner gives way to advertisements and appears only if there
    // are none.
    if (_banner && !_sponsor_url.empty())
        _slides.push_back({"", _sponsor_url, _banner, nullptr});
    if (auto* ads = find_service<HouseAdManager>())
        for (const auto& campaign : ads->get_event_banner_campaigns(_event_id)) {
            const auto picture = [&](bool is_wide) {
                const std::string file = ads->get_cached_media_path(campaign, is_wide).string();
                // The reference puts a loaded texture straight into the map; an entry that is
                // still null is tried again at the next refresh.
                Image& image = _pictures[file];
                if (!image && !file.empty())
                    image = ads->load_cached_texture(campaign, is_wide);
                return image;
            };
            if (const Image usual = picture(false))
                _slides.push_back({campaign->campaign_id, trimmed(campaign->click_url), usual, picture(true)});
        }
    const auto same = std::ranges::find(_slides, shown, &Slide::campaign_id);
    _shown = same == _slides.end() ? 0 : std::size_t(same - _slides.begin());
    // A running rotation is left alone, or frequent refreshes would keep putting off the next
    // slide.
    if (_slides.size() < 2)
        _rotation.stop();
    else if (!_rotation.is_running())
        _rotation.start(BANNER_ROTATION_SECONDS, true);
    if (!_slides.empty())
        return _show_banner_slide(0);
    present(_banner, _color);
    set_clickable(!_sponsor_url.empty());
    set_pager(0, 0);
}

const EventCarousel::Image& EventCarousel::_texture_of(std::size_t slide) const
{
    // Callers may pass an index past the end, but `_slides` must not be empty.
    const Slide& one = _slides[slide % _slides.size()];
    return _is_wide && one.texture_wide ? one.texture_wide : one.texture;
}

void EventCarousel::_move(int direction)
{
    if (_slides.size() < 2)
        return;
    // The size is added so that -1 wraps around: with 3 slides, going left from 0 gives (0 + 3 -
    // 1) % 3 = 2.
    _shown = (_shown + _slides.size() + std::size_t(direction)) % _slides.size();
    _show_banner_slide(direction);
}

void EventCarousel::_show_banner_slide(int direction)
{
    const Slide& slide = _slides[_shown];
    if (direction == 0)
        present(_texture_of(_shown), _color);
    else
        slide_to(_texture_of(_shown), _color, direction);
    set_clickable(slide.click_url.starts_with("https://"));
    set_pager(int(_slides.size()), int(_shown));
    set_neighbors(_texture_of(_shown + _slides.size() - 1), _texture_of(_shown + 1));
    if (!slide.campaign_id.empty())
        service<HouseAdManager>().record_event_banner_impression(slide.campaign_id);
}

/// Some advertisements have another picture for a very wide place.
void EventCarousel::resize()
{
    const bool is_wide = size().y > 0 && size().x / size().y >= WIDE_BANNER_MIN_RATIO;
    if (std::exchange(_is_wide, is_wide) != is_wide && !_slides.empty())
        _show_banner_slide(0);
}

void EventCarousel::_open()
{
    const std::string url = _slides.empty() ? _sponsor_url : _slides[_shown].click_url;
    const std::int64_t now = tree().clock().milliseconds();
    // `_opened_at` starts at -800, so a tap at time 0 passes. Dropped taps do not prolong the
    // wait.
    if (now - _opened_at < CLICK_THROTTLE_MS)
        return;
    _opened_at = now;
    if (!_slides.empty() && !_slides[_shown].campaign_id.empty())
        service<HouseAdManager>().record_click(_slides[_shown].campaign_id);
    service<Device>().open_address(url);
}
