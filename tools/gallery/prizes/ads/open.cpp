/*
 * Adds four scenes about advertisements, and publishes the sample campaigns if the back end runs
 * inside this program. Spectator withdraws the campaigns and asks for a rewarded advertisement,
 * _campaign() presents one directly in a view, and BannerReader adds sample events and opens the
 * page of the first. Both nodes start a coroutine as soon as they are ready.
 */
#include "tools/gallery/prizes/ads/open.h"
#include "engine/files/assets.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/rewarded_ads.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/prizes/ads/campaigns/house_ad_manager.h"
#include "game/prizes/ads/watching/house_ad_view.h"
#include "game/prizes/events/event_manager.h"
#include "server/ads/house_ads.h"
#include "tools/gallery/prizes/ads/sample_campaigns.h"

/// Returns the back end inside this program, or null if the game uses another one.
static BackEnd* _own_back_end()
{
    auto* inside = find_service<InsideNetwork>();
    return inside ? &inside->back_end() : nullptr;
}

namespace {

/// Watches an advertisement while no campaign is booked.
class Spectator final : public Control {
public:
    explicit Spectator(bool has_own_picture) : _has_own_picture(has_own_picture) { }

private:
    void ready() override
    {
        // open_gallery_ads() has published sample campaigns, so an empty list takes their place
        // before watching begins.
        if (BackEnd* own = _own_back_end())
            own->part<HouseAds>().publish({});
        _watch();
    }
    Task<> _watch()
    {
        co_await next_frame(); // ads that are open close together with the previous screen
        // Without a campaign and without the built-in picture, the game has nothing of its own to
        // show, which leaves the offer from the network.
        if (!_has_own_picture)
            service<HouseAdManager>().builtin_texture_path.clear();
        co_await service<RewardedAds>().watch(RewardedAds::COINS_TOPUP);
    }

    const bool _has_own_picture;
};

/// Opens the page of an event with three banners.
class BannerReader final : public Node {
    void ready() override { _enter(); }
    Task<> _enter()
    {
        // The events are added before the refresh below, so that the fetched list can contain
        // them.
        if (BackEnd* own = _own_back_end())
            add_sample_events(*own);
        co_await service<NetworkManager>().ensure_online_ready_async();
        co_await service<EventManager>().refresh_remote_async();
        // Must equal the first id in EVENTS of sample_campaigns.cpp, and be set before the page
        // opens.
        EventDetailDoor::pending_event_id = "debug_tournoi_trois_marques";
        service<NavStack>().reset(std::string(EventDetailDoor::SCENE));
    }
};

}

static std::unique_ptr<Node> _campaign()
{
    auto view = std::make_unique<HouseAdView>();
    view->place(anchors::FULL);
    // The capture refers to the view itself and not to the local pointer, which is gone once the
    // function has returned.
    view->entered.connect([&view = *view] {
        // Puts off present() until the view has finished entering the tree.
        view.tree().defer(view, [&view] {
            auto campaign = std::make_shared<HouseAdCampaign>();
            campaign->click_url = "https://example.com";
            campaign->min_watch_seconds = 8;
            view.present(campaign, {.local_path = assets::path_of("pictures/widgets/hen.png")});
        });
    });
    return view;
}

void open_gallery_ads(Tree& tree)
{
    if (BackEnd* own = _own_back_end())
        publish_sample_campaigns(*own);
    scenes::add("scenes/test/ad_own", [] { return std::make_unique<Spectator>(true); });
    scenes::add("scenes/test/ad_offer", [] { return std::make_unique<Spectator>(false); });
    scenes::add("scenes/test/ad_campaign", _campaign);
    // The reader goes under the root, apart from the empty screen returned here, because it
    // replaces the screen itself through NavStack.
    scenes::add("scenes/test/ad_banners", [&tree] {
        tree.root().add<BannerReader>();
        return std::make_unique<Control>();
    });
}
