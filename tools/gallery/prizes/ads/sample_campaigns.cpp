/*
 * Fills a back end with made-up campaigns and events. publish_sample_campaigns() draws a plain
 * picture for each sample, writes it with a JSON description into a folder of the user's, then
 * reads that folder back and publishes the result. add_sample_events() registers SampleEvents,
 * which works out the dates from the back end's clock on each request. The banners are tied to the
 * events by the ids in EVENTS.
 */
#include "tools/gallery/prizes/ads/sample_campaigns.h"
#include "engine/files/folder.h"
#include "engine/images/codec.h"
#include "engine/images/edit.h"
#include "game/ludo/rules/player_palette.h"
#include "server/ads/house_ads.h"
#include "server/events/event_source.h"

namespace {

struct Sample {
    const char* id;
    const char* title;
    int weight;
    const char* page; ///< opened by a tap
    int coins; ///< 0 for a banner
    const char* event = "";
};

struct SampleEvent {
    const char* id;
    const char* name;
    const char* type;
    // Counted from the moment of the request: -1 means that the event began a day ago, 1 that it
    // begins a day from now.
    int begins_in_days;
};

constexpr char PAGE[] = "https://example.com";
constexpr SampleEvent EVENTS[] = {{"debug_tournoi_trois_marques", "Tournoi des trois marques", "TOURNAMENT", -1},
    {"debug_defi_une_marque", "Défi d'une marque", "CHALLENGE", -1},
    {"debug_evenement_a_venir", "Événement à venir", "TOURNAMENT", 1}};
// The first event has three banners with weights 3, 2 and 1, the second has one, and the third,
// which hasn't begun, has two. The ids are taken from EVENTS by position, so reordering that table
// moves the banners.
constexpr Sample SAMPLES[] = {{"demo_crosspromo", "Démo cross-promo (debug)", 2, PAGE, 20},
    {"demo_sponsor", "Démo sponsor (debug)", 1, "", 15}, {"dbg_ban_alpha", "Debug Alpha", 3, PAGE, 0, EVENTS[0].id},
    {"dbg_ban_bravo", "Debug Bravo", 2, PAGE, 0, EVENTS[0].id},
    {"dbg_ban_charlie", "Debug Charlie", 1, "", 0, EVENTS[0].id},
    {"dbg_ban_delta", "Debug Delta", 1, PAGE, 0, EVENTS[1].id}, {"dbg_ban_echo", "Debug Echo", 2, "", 0, EVENTS[2].id},
    {"dbg_ban_foxtrot", "Debug Foxtrot", 1, "", 0, EVENTS[2].id}};

class SampleEvents final : public EventSource {
public:
    explicit SampleEvents(BackEnd& back_end) : _back_end(back_end) { }
    std::vector<Json> events_for(const std::string&) override
    {
        constexpr std::int64_t DAY = 86'400;
        const std::int64_t now = _back_end.clock.unix_milliseconds() / 1000;
        std::vector<Json> events;
        // In seconds: if now is 1,000,000, a value of -1 gives a start at 913,600 and 1 gives
        // 1,086,400. All of them end at 1,604,800.
        for (const SampleEvent& event : EVENTS)
            events.push_back({{"id", event.id}, {"display_name", event.name}, {"event_type", event.type},
                {"starts_at", now + event.begins_in_days * DAY}, {"ends_at", now + 7 * DAY}});
        return events;
    }
    std::optional<bool> may_read(const std::string& event_id, const std::string&) override
    {
        const bool is_own = std::ranges::find(EVENTS, event_id, &SampleEvent::id) != std::end(EVENTS);
        // Answers yes for its own events and gives no answer for others, rather than refusing
        // them.
        return is_own ? std::optional(true) : std::nullopt;
    }

private:
    // Not owned: the back end must outlive this source.
    BackEnd& _back_end;
};

}

void publish_sample_campaigns(BackEnd& back_end)
{
    const Folder folder(user_folder().path_of("sample_ads"));
    int seat = 0;
    for (const Sample& sample : SAMPLES) {
        const std::string id = sample.id, picture = id + ".jpg";
        // A reward of 0 coins marks a banner, and this one test decides the picture's size, the
        // watching time and the placement.
        const bool is_banner = sample.coins == 0;
        Image image = is_banner ? Image(1200, 500) : Image(800, 450);
        // Four colours in turn, so neighbouring samples differ: the fifth has the colour of the
        // first.
        fill(image, PlayerPalette::shared().main(seat++ % 4));
        folder.write(picture, encode_jpeg(image));
        // The description names the picture by its bare file name, as both lie in the same folder.
        folder.write_json(id + ".json",
            {{"title", sample.title}, {"media_url", picture}, {"click_url", sample.page}, {"weight", sample.weight},
                {"reward_amount", sample.coins}, {"min_watch_seconds", is_banner ? 0 : 5},
                {"placement", is_banner ? "event_banner" : "rewarded"}, {"event_id", sample.event}});
    }
    back_end.part<HouseAds>().publish(CampaignFolder::read(folder.path_of("")));
}

void add_sample_events(BackEnd& back_end)
{
    back_end.provide<EventSource>(back_end.start<SampleEvents>(back_end));
}
