/*
 * Connects advertising to the back end: its table, the part that answers games, and a call for the
 * figures.
 */
#include "server/ads/open.h"
#include "server/ads/house_ads.h"
#include "server/base/call.h"

namespace {

struct Span {
    int days = 7;
    void read(Given& given) { given.number("days", days, 1, 100); }
};

}

static Reply _figures(Call& call, const Span& span)
{
    return {{"campaigns", call.back_end.part<HouseAds>().figures(span.days)}};
}

void open_ads(BackEnd& back_end)
{
    // ON CONFLICT in HouseAds::_note_views names the columns of this primary key, so both must
    // change together.
    back_end.database.lay_out("house_ads", {R"(
        CREATE TABLE ad_views (
            day TEXT NOT NULL,
            campaign_id TEXT NOT NULL,
            device_id TEXT NOT NULL,
            platform TEXT NOT NULL,
            impressions BIGINT NOT NULL,
            completions BIGINT NOT NULL,
            clicks BIGINT NOT NULL,
            watch_ms BIGINT NOT NULL,
            PRIMARY KEY (day, campaign_id, device_id));)"});
    // `start` registers it as HouseAds, which _figures looks up; this adds it as Pages as well.
    back_end.provide<Pages>(back_end.start<HouseAds>(back_end));
    back_end.calls.add("ad_figures", _figures, {.who = CallRules::WATCHERS});
}
