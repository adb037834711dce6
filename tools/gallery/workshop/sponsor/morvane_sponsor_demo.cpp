/*
 * Shows a sponsored tournament in the game's own screens, fed by a back end that runs inside the
 * program. _enter() writes the campaign and its pictures to a folder, starts a back end on that
 * folder, adds the event through Sponsored, and sets the clocks to a moment within the tournament.
 * Only then does it connect the client, wait for the data and open a screen. _show() swaps the
 * screen in `_place`, for the keys as well as for _enter(). EVENT_ID ties the event, the campaign
 * and the detail page together.
 */
#include "tools/gallery/workshop/sponsor/morvane_sponsor_demo.h"
#include "engine/files/folder.h"
#include "engine/images/codec.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/panel.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/doors.h"
#include "game/prizes/ads/campaigns/house_ad_manager.h"
#include "game/prizes/events/event_manager.h"
#include "server/base/pages.h"
#include "server/events/event_source.h"
#include "server/host/host.h"
#include "tools/gallery/workshop/errands/errand.h"

static constexpr std::string_view EVENTS_SCENE = "scenes/ui/events/events_screen";
static constexpr char EVENT_ID[] = "baobab_s1_m1", CAMPAIGN_ID[] = "camp_demo_morvane_baobab";
static constexpr char BOOK_URL[] = "https://example.com/morvane", THEME_COLOR[] = "#F0140C";
// The campaign refers to its pictures by these names, and _enter() writes the files under the same
// names.
static constexpr char MEDIA_URL[] = "morvane_banniere.jpg", MEDIA_URL_WIDE[] = "morvane_banniere_pc.jpg";
static constexpr char BANNER[] = "/house-ads/demo/morvane_tournoi.jpg";

static constexpr std::int64_t DAY = 86'400;
static constexpr std::int64_t STARTS_AT = 1'794'700'800; // 15 November 2026 in UTC
// The last second of the seventh day, 21 November 2026 at 23:59:59 UTC.
static constexpr std::int64_t ENDS_AT = STARTS_AT + 7 * DAY - 1;

// Builds the event as the JSON that Sponsored hands to the back end. The path of `banner_url` is
// BANNER, the one target that Sponsored answers. The rank rewards cover ranks 1, 2 to 4 and 5 to
// 10, without gaps or overlaps.
static Json _event()
{
    const auto tier = [](const char* id, int points, int coins, int rarity) -> Json {
        return {{"tier_id", id}, {"points_required", points}, {"kind", "COINS"}, {"amount", coins}, {"rarity", rarity}};
    };
    return {{"id", EVENT_ID}, {"display_name", "TAMO LUDO BAOBAB CLUB · Manche 1"},
        {"description",
            "Le tournoi gratuit de Tamo Ludo, en partenariat avec Morvane, l'opticien aux douze boutiques de quartier. "
            "Parties à 4 : chaque victoire rapporte des points, les meilleurs se qualifient pour la finale."},
        {"event_type", "TOURNAMENT"}, {"starts_at", STARTS_AT}, {"ends_at", ENDS_AT},
        {"banner_url", std::string("https://example.com") + BANNER}, {"theme_color", THEME_COLOR},
        {"match_party_size", 4}, {"points_per_win", 10}, {"points_per_participation", 2},
        {"rewards", {tier("bronze", 20, 200, 0), tier("silver", 80, 400, 1), tier("gold", 200, 800, 2)}},
        {"rank_rewards",
            {{{"rank_from", 1}, {"rank_to", 1}, {"reward", {{"gems", 50}}}},
                {{"rank_from", 2}, {"rank_to", 4}, {"label", "Qualifiés"}, {"reward", {{"gems", 20}}}},
                {{"rank_from", 5}, {"rank_to", 10}, {"reward", {{"coins", 500}}}}}},
        {"sponsors",
            {{{"sponsor_name", "Tamo Ludo"}, {"tier", "PRIMARY"}},
                {{"sponsor_name", "Morvane"}, {"tier", "OFFICIAL"}, {"click_url", BOOK_URL}}}}};
}

// The campaign is bound to the event by `event_id`; _enter() later asks for the banner of that
// same id.
static Json _campaign()
{
    return {{"campaign_id", CAMPAIGN_ID}, {"placement", "event_banner"}, {"event_id", EVENT_ID},
        {"title", "Morvane · Test de vue gratuit"}, {"media_type", "image"}, {"media_url", MEDIA_URL},
        {"media_url_wide", MEDIA_URL_WIDE}, {"click_url", BOOK_URL}, {"weight", 10}, {"enabled", true}};
}

/// Draws two lines of text on the sponsor's colour, and returns them as a JPEG file.
static std::string _draw_banner(Control& host, Vec2 size, const char* title, const char* line)
{
    // A temporary interface under `host`, used only to draw the picture.
    auto& surface = host.add<Interface>();
    surface.set_size(size);
    surface.add<ColorFill>(Color::hex(THEME_COLOR)).place(anchors::FULL);
    auto& middle = surface.add<Center>();
    middle.place(anchors::FULL);
    auto& lines = middle.add<Column>(size.y / 20);
    for (const auto& [text, share] : {std::pair(title, 0.34f), {line, 0.14f}}) {
        auto& label = lines.add<Label>(text);
        label.override_theme("text_size", size.y * share);
        label.override_theme("text", Color(1, 1, 1));
        label.set_text_align(HorizontalAlign::CENTER);
    }
    // Laid out by hand, because the picture is taken right away, without waiting for a frame.
    surface.lay_out();
    std::string file = encode_jpeg(surface.take_picture(), 0.92);
    surface.queue_free();
    return file;
}

namespace {

/// Provides the sponsored event and its banner to the back end.
class Sponsored final : public EventSource, public Pages {
public:
    explicit Sponsored(std::string banner) : _banner(std::move(banner)) { }
    std::vector<Json> events_for(const std::string&) override { return {_event()}; }
    // Allows reading the demo's event, and gives no verdict on other ids instead of refusing them.
    std::optional<bool> may_read(const std::string& event_id, const std::string&) override
    {
        return event_id == EVENT_ID ? std::optional(true) : std::nullopt;
    }
    // The target must equal BANNER exactly; anything else gets a 404.
    Page answer(const PageRequest& request) override
    {
        return request.target == BANNER ? Page{.text = _banner, .type = "image/jpeg"} : Page{404};
    }

private:
    const std::string _banner;
};

}

MorvaneSponsorDemo::MorvaneSponsorDemo()
{
    place(anchors::FULL);
    _place.place(anchors::FULL);
    _hint.place(anchors::BOTTOM_LEFT, {8, -24, 8, -24});
    _hint.set_grow(Grow::END, Grow::START);
    _hint.set_opacity(0.6f);
    _hint.set_translated(false);
    _hint.set_draw_order(1);
}

void MorvaneSponsorDemo::ready()
{
    tree().input().listen(*this, Input::REST, [this](const InputEvent& event) {
        if (event.kind != InputEvent::Kind::KEY_DOWN || event.is_repeat)
            return false;
        if (event.key == Key::DIGIT_1)
            _show(EVENTS_SCENE);
        if (event.key == Key::DIGIT_2)
            _show(EventDetailDoor::SCENE);
        return event.key == Key::DIGIT_1 || event.key == Key::DIGIT_2;
    });
    // Not awaited, so the keys can already be used while the data is loading.
    _enter();
}

Task<> MorvaneSponsorDemo::_enter()
{
    // The demo needs the network that runs inside the program. Without it, only the hint changes
    // and nothing is written to disk.
    auto* inside = find_service<InsideNetwork>();
    if (!inside)
        co_return _hint.set_text("Démo Morvane : sans --server seulement");
    const Folder folder(user_folder().path_of("morvane"));
    // The campaign and both pictures are written before the back end is created on this folder, so
    // they are there from its start.
    folder.write_json("ads/morvane.json", _campaign());
    folder.write(std::string("ads/") + MEDIA_URL, _draw_banner(*this, {1200, 400}, "MORVANE", "Test de vue gratuit"));
    folder.write(
        std::string("ads/") + MEDIA_URL_WIDE, _draw_banner(*this, {1600, 300}, "MORVANE", "Test de vue gratuit"));
    auto back_end = std::make_shared<BackEnd>(ServerSettings{.folder = folder.path_of(""), .is_development = true});
    open_modules(*back_end);
    auto& sponsored =
        back_end->start<Sponsored>(_draw_banner(*this, {1200, 480}, "BAOBAB CLUB", "Manche 1 · avec Morvane"));
    // The same object is registered under both interfaces, as the source of the event and as the
    // server of its banner.
    back_end->provide<EventSource>(sponsored);
    back_end->provide<Pages>(sponsored);
    // Noon UTC on 17 November 2026, two and a half days into the tournament. Client and back end
    // get the same time, so they agree that the event is running.
    for (Clock* clock : {&tree().clock(), &back_end->clock})
        clock->set_unix_milliseconds((STARTS_AT + 2 * DAY + DAY / 2) * 1000);
    // Comes after the modules, the event and the clocks, so the client's first request already
    // finds them.
    inside->use(back_end);

    co_await service<NetworkManager>().ensure_online_ready_async();
    auto& ads = service<HouseAdManager>();
    // Not awaited; the loop below waits for its result instead.
    ads.refresh_async();
    co_await service<EventManager>().refresh_remote_async();
    constexpr int MOST_LOOKS = 60;
    // Looks for the wide banner up to 60 times, 0.05 seconds apart, so for about 3 seconds. After
    // that the screen opens even without it.
    for (int i = 0; i < MOST_LOOKS && ads.get_cached_media_path(ads.get_event_banner_campaign(EVENT_ID), true).empty();
        i++)
        co_await seconds(0.05);
    _show(errand::text("--morvane-demo=") == "detail" ? EventDetailDoor::SCENE : EVENTS_SCENE);
}

void MorvaneSponsorDemo::_show(std::string_view scene)
{
    // Set before the screen is built, so the id is in place when the page is created.
    EventDetailDoor::pending_event_id = scene == EventDetailDoor::SCENE ? EVENT_ID : "";
    _place.free_children();
    // If nothing can be built for this scene, `_place` stays empty.
    if (auto screen = scenes::build(scene))
        _place.add_child(std::move(screen));
}
