/*
 * Starts `WornLooks`, registers it for matches and for the view of the economy, and lets players
 * change what they wear.
 */
#include "server/looks/open.h"
#include "server/looks/worn_looks.h"

namespace {

struct LookWish {
    std::string place, item;
    void read(Given& given)
    {
        given.id("place", place);
        // An empty text is allowed, as it takes off what is worn there.
        given.text("item", item, 0, 64);
    }
};

}

static Reply _wear(Call& call, const LookWish& wish)
{
    const std::string refusal = call.back_end.part<WornLooks>().wear(call.user_id(), wish.place, wish.item);
    return refusal.empty() ? Reply() : refuse(refusal, 403);
}

void open_looks(BackEnd& back_end)
{
    auto& looks = back_end.start<WornLooks>(back_end);
    back_end.provide<MatchExtra>(looks);
    back_end.provide<EconomyViewPart>(looks);
    back_end.calls.add("rpc_looks_wear", _wear);
}
