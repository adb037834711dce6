/*
 * Shows one campaign over the whole view and tells the caller of `present` how it ended. A picture
 * is decoded by a coroutine, while a film is followed frame by frame in `process`. Both call
 * `_display` once there is something to see, and only then does the countdown start. `_count_down`
 * grants the reward, and `_end` stops everything and settles `_outcome`, for which `present` is
 * waiting. A picture's countdown follows the clock, a film's follows its position.
 */
#include "game/prizes/ads/watching/house_ad_view.h"
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "engine/film/film_view.h"
#include "engine/gpu/texture.h"
#include "engine/images/edit.h"
#include "engine/net/network.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/display/responsive.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/circular_progress.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/prizes/ads/campaigns/house_ad_manager.h"
#include "game/prizes/ads/watching/ad_corner.h"
#include "game/table/sound/audio_manager.h"

template <class T> static T& _add_layer(Control& view, std::string name)
{
    T& layer = add_part<T>(view, std::move(name));
    layer.place(anchors::FULL);
    // The layers lie over each other across the whole view, so one that took the pointer would
    // block those beneath it.
    layer.set_pointer_mode(PointerMode::IGNORE);
    return layer;
}

HouseAdView::HouseAdView()
    : _film(_add_layer<FilmView>(*this, "Film")),
      _backdrop(_add_layer<Picture>(*this, "Backdrop")),
      _picture(_add_layer<Picture>(*this, "Picture")),
      _loading(_add_layer<Center>(*this, "Loading")),
      _frame(_add_layer<Margin>(*this, "Frame")),
      _controls(add_part<Column>(_frame, "Controls")),
      _top(add_part<Row>(_controls, "Top")),
      _mute(add_part<IconButton>(_top, "Mute", "volume_on")),
      _corner(add_part<AdCorner>(_top, "Corner")),
      _learn_more(add_part<Button>(_controls, "LearnMore", "En savoir plus", "CtaSecondary"))
{
    constexpr float SPINNER = 48;
    auto& spinner = _loading.add<CircularProgress>();
    spinner.set_minimum_size(Vec2(SPINNER));
    spinner.set_value(0.25);
    _backdrop.set_mode(Picture::STRETCH);
    _backdrop.set_color({0.6f, 0.6f, 0.6f}); // darker than the picture in front
    // These boxes cover the picture too. They let taps through, and only their buttons react.
    for (Control* const box : {static_cast<Control*>(&_controls), static_cast<Control*>(&_top)})
        box->set_pointer_mode(PointerMode::IGNORE);
    add_dark_ground(_mute);
    _corner.set_horizontal(Align::END, 1);
    _learn_more.set_vertical(Align::END, 1);
    _learn_more.set_horizontal(Align::CENTER);

    _corner.pressed.connect(this, &HouseAdView::request_close);
    _mute.pressed.connect(this, [this] { _set_muted(!_is_muted); });
    _learn_more.pressed.connect(this, [this] { clicked.emit(); });
    // Arrives only while `_display` has let the picture take the pointer, which needs a page to
    // open.
    _picture.pointed.connect(this, [this](const InputEvent& event) {
        if (event.is_tap_down())
            clicked.emit();
    });
    _film.ended.connect(this, &HouseAdView::_finish_film);
}

void HouseAdView::ready()
{
    Responsive::bind(this, &HouseAdView::_fit);
    auto* device = find_service<Device>();
    if (!device)
        return;
    // Either signal pauses the film, and either of the two below resumes it, as they all set the
    // same flag.
    for (Signal<>* const hidden : {&device->paused, &device->focus_lost})
        hidden->connect(this, [this] { _set_away(true); });
    for (Signal<>* const visible : {&device->resumed, &device->focus_gained})
        visible->connect(this, [this] { _set_away(false); });
}

void HouseAdView::draw(Canvas& canvas)
{
    canvas.rect({{}, size()}, {0, 0, 0});
}

// ---------------------------------------------------------------------------------------------------------------------
// Start and end

Task<HouseAdView::Outcome> HouseAdView::present(std::shared_ptr<const HouseAdCampaign> campaign, Media media)
{
    _campaign = std::move(campaign);
    // A new one for each campaign, made before anything starts, since `_end` settles it.
    _outcome.emplace();
    _is_presenting = true;
    _is_displayed = _is_rewarded = false;
    _fit_whole_image = media.fit_whole_image;
    _watched_seconds = 0;
    // For now the start of the wait for a film's first frame; `_display` sets it again for the
    // countdown.
    _since = tree().clock().milliseconds();
    _picture.set_texture(nullptr);
    _backdrop.hide();
    _mute.hide();
    _loading.show();
    const bool has_page = !trimmed(_campaign->click_url).empty();
    _learn_more.set_visible(has_page);
    // A tap while the campaign is still loading mustn't count as a click.
    _picture.set_pointer_mode(PointerMode::IGNORE);
    // No time left means the cross, so the player can already close the view while it loads.
    _corner.show_time_left(0, 0);
    if (_campaign->is_video()) {
        _set_muted(service<SettingsManager>().sfx_muted);
        _film.play(std::move(media.local_path));
        // The game may have gone to the background before this film began.
        _film.set_paused(_is_away);
        set_process(true);
    } else
        _showing = _show_picture(std::move(media));
    const Outcome outcome = co_await *_outcome;
    co_return outcome;
}

void HouseAdView::_end(Outcome outcome)
{
    // Only the first call has an effect, so the outcome is settled once even if the player closes
    // the view just as it fails.
    if (!std::exchange(_is_presenting, false))
        return;
    // Read before the film is stopped, while its position still counts.
    _watched_seconds = std::max(_watched_seconds, _film.position());
    set_process(false);
    // A picture that is still loading must not appear later, over the next campaign.
    _showing.cancel();
    _film.stop();
    // `_is_presenting` is false by now, so this brings the music back.
    _hold_music();
    _outcome->settle(outcome);
}

void HouseAdView::_display(double watch_seconds)
{
    _is_displayed = true;
    // The time spent on loading doesn't count as watched.
    _since = tree().clock().milliseconds();
    _watch_total = std::min(watch_seconds, MOST_WATCH_SECONDS);
    _loading.hide();
    if (_learn_more.is_visible())
        _picture.set_pointer_mode(PointerMode::STOP);
    _fit();
    // Without a minimum time, the reward is granted here at once and the cross stays.
    _count_down(_watch_total);
    set_process(true);
    shown.emit();
}

void HouseAdView::_count_down(double seconds_left)
{
    // Once granted, the reward stays until the next `present`, whatever time is passed later.
    _is_rewarded |= seconds_left <= 0;
    _corner.show_time_left(_is_rewarded ? 0 : seconds_left, _watch_total);
}

void HouseAdView::process(double)
{
    if (_campaign->is_video())
        return _follow_film();
    // Computed from the clock, so that no error builds up over the frames: with 5 seconds to
    // watch, 1.8 are left 3.2 seconds after the picture appeared.
    _count_down(_watch_total - double(tree().clock().milliseconds() - _since) / 1000);
    if (_is_rewarded)
        set_process(false);
}

// ---------------------------------------------------------------------------------------------------------------------
// Pictures

namespace {

/// A picture, and the blurred one behind it.
struct Layers {
    Image picture, backdrop;
};

}

static Layers _decoded(const std::string& bytes)
{
    Layers layers{decode_image(bytes, HouseAdManager::IMAGE_LIMITS)};
    // Returning here also avoids a division by a width of 0 below.
    if (layers.picture.is_empty())
        return layers;
    constexpr int WIDTH = HouseAdView::BACKDROP_SAMPLE_WIDTH;
    const double height = double(WIDTH) * layers.picture.height / layers.picture.width;
    // The tiny copy looks blurred when stretched over the screen, so no blur filter is needed. Its
    // height is at least 1, as that of a very wide picture could round to 0.
    layers.backdrop = resized(layers.picture, WIDTH, std::max(1, int(std::lround(height))), Filter::BILINEAR);
    return layers;
}

Task<> HouseAdView::_show_picture(Media media)
{
    auto& worker = service<Worker>();
    Layers layers;
    // Reading and decoding happen on the worker, so that drawing goes on. The path is copied, so
    // the work doesn't depend on this coroutine's variables.
    if (!media.local_path.empty())
        layers = co_await worker.run([file = media.local_path] {
            return _decoded(Folder(file.parent_path()).read(file.filename().string()).value_or(""));
        });
    // Also reached if the local file is missing or can't be decoded: the picture is then fetched
    // from its address.
    if (layers.picture.is_empty() && !media.address.empty()) {
        const HttpReply reply = co_await service<Network>().fetch({.address = media.address,
            .patience = image_timeout_seconds,
            .most_bytes = std::size_t(HouseAdConfig::load().media_max_bytes())});
        if (reply.status < 200 || reply.status >= 300) {
            log_warning("HouseAdView: image indisponible (result={}, http={}).", reply.error, reply.status);
            co_return _end({});
        }
        layers = co_await worker.run([body = reply.body] { return _decoded(body); });
    }
    if (layers.picture.is_empty()) {
        log_warning("HouseAdView: image non décodable pour la campagne '{}'.", _campaign->campaign_id);
        co_return _end({});
    }
    // Mipmaps keep a large picture smooth when it is drawn smaller.
    _picture.set_texture(std::make_shared<Texture>(layers.picture, TextureOptions{.has_mipmaps = true}));
    _backdrop.set_texture(std::make_shared<Texture>(layers.backdrop));
    _display(std::max(_campaign->min_watch_seconds, 0));
}

/// Fills the screen, unless too much of the picture would be cut off. Then all of it is shown.
void HouseAdView::_fit()
{
    constexpr float FROM_EDGE = 16;
    const Sides safe = Responsive::safe_insets();
    _frame.set_margins({safe.left + FROM_EDGE, safe.top + FROM_EDGE, safe.right + FROM_EDGE, safe.bottom + FROM_EDGE});
    for (Picture* const layer : {&_picture, static_cast<Picture*>(&_film)}) {
        // Nothing to fit yet; a size of 0 would also break the division below.
        if (!layer->texture() || size().x <= 0 || size().y <= 0)
            continue;
        // `visible` is the part that remains when the picture fills the screen. 1920 x 1080 on a
        // screen of 2400 x 1080 gives the ratios 0.8 and 1, so 80 % remains.
        const Vec2 ratio = layer->texture()->size() / size();
        const float visible = std::min(ratio.x / ratio.y, ratio.y / ratio.x);
        const bool is_covering = !_fit_whole_image && visible >= COVER_MIN_VISIBLE_FRACTION;
        layer->set_mode(is_covering ? Picture::COVER : Picture::FIT);
        // Only a picture that leaves borders needs the backdrop; beside a film, the black ground
        // shows.
        _backdrop.set_visible(layer == &_picture && !is_covering);
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Videos

void HouseAdView::_follow_film()
{
    const double waited = double(tree().clock().milliseconds() - _since) / 1000;
    if (!_is_displayed && _film.has_picture()) {
        const double min_seconds = std::max(_campaign->min_watch_seconds, 0);
        // The countdown follows the film's position, so it can't ask for more than the film has:
        // 30 seconds become 12 for a film of 12. A length of 0 is ignored.
        _display(_film.length() > 0 ? std::min(min_seconds, _film.length()) : min_seconds);
        _mute.show();
        // The music plays on while the film loads and falls silent only now, as `_is_displayed`
        // has just become true.
        _hold_music();
    } else if (!_is_displayed && (!_film.is_reading() || waited > video_start_timeout_seconds)) {
        log_warning("HouseAdView: aucune image décodée pour la campagne '{}' — vidéo ignorée.", _campaign->campaign_id);
        return _end({});
    }
    // The furthest position counts, so a lower one later takes nothing away.
    _watched_seconds = std::max(_watched_seconds, _film.position());
    if (_is_displayed && !_is_rewarded)
        _count_down(_watch_total - _film.position());
}

void HouseAdView::_finish_film()
{
    _watched_seconds = std::max(_watched_seconds, _film.length());
    // Reaching the end always earns the reward, even if the position stopped just short of the
    // time asked for. The view stays open until it is closed.
    _count_down(0);
    set_process(false);
}

void HouseAdView::_set_away(bool away)
{
    // Kept as well as applied, as `present` needs it for a film that starts later.
    _is_away = away;
    _film.set_paused(away);
}

void HouseAdView::_set_muted(bool muted)
{
    _is_muted = muted;
    _film.set_volume(muted ? SILENT_DB : decibels(service<SettingsManager>().sfx_volume));
    IconCatalog::decorate_button(_mute, "", muted ? "volume_off" : "volume_on", IconButton::ICON);
    _mute.set_tooltip(muted ? "Activer le son" : "Couper le son");
    _hold_music();
}

void HouseAdView::_hold_music() const
{
    // Only a visible film with its sound on silences the music; pictures let it play.
    // `_is_presenting` is tested first, so `_campaign` isn't read before there is one.
    if (auto* audio = find_service<AudioManager>())
        audio->set_music_silenced(_is_presenting && _is_displayed && _campaign->is_video() && !_is_muted);
}
