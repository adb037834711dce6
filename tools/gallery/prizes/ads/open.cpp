#include "tools/gallery/prizes/ads/open.h"
#include "engine/files/assets.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/rewarded_ads.h"
#include "game/prizes/ads/campaigns/house_ad_manager.h"
#include "game/prizes/ads/watching/house_ad_view.h"

namespace {

/// Watches what is there.
class Spectator final : public Control {
public:
    explicit Spectator(bool has_own_picture) : _has_own_picture(has_own_picture) { }

private:
    void ready() override { _watch(); }
    Task<> _watch()
    {
        co_await next_frame(); // what is shown goes with the screen before
        if (!_has_own_picture)
            service<HouseAdManager>().builtin_texture_path.clear();
        co_await service<RewardedAds>().watch(RewardedAds::COINS);
    }

    const bool _has_own_picture;
};

}

static std::unique_ptr<Node> _campaign()
{
    auto view = std::make_unique<HouseAdView>();
    view->place(anchors::FULL);
    view->entered.connect([&view = *view] {
        view.tree().defer(view, [&view] {
            auto campaign = std::make_shared<HouseAdCampaign>();
            campaign->click_url = "https://example.com";
            campaign->min_watch_seconds = 8;
            view.present(campaign, {.file = assets::path_of("pictures/widgets/hen.png")});
        });
    });
    return view;
}

void open_gallery_ads(Tree&)
{
    scenes::add("scenes/test/ad_own", [] { return std::make_unique<Spectator>(true); });
    scenes::add("scenes/test/ad_offer", [] { return std::make_unique<Spectator>(false); });
    scenes::add("scenes/test/ad_campaign", _campaign);
}
