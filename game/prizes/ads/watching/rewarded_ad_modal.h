#pragma once
#include "engine/base/flow.h"
#include "game/belongings/economy/rewarded_ads.h"
#include "game/interface/widgets/dialogs/modal_base.h"

class FeedbackLayer;
class HouseAdView;
class RewardedAdBroker;
struct HouseAdCampaign;

/// Lets the player watch an advertisement for a reward: one of the game's own or, if none can be shown, one of the
/// network's. All screens share this dialog, which closes when the screen below it changes.
class RewardedAdModal final : public ModalBase, public RewardedAds {
public:
    static constexpr int LAYER = 100;
    static constexpr int CLICK_THROTTLE_MS = 1200; ///< minimum time between opening two pages

    RewardedAdModal();
    /// Returns false immediately if another advertisement is being shown.
    Task<bool> watch(Reward reward) override;
    bool can_dismiss_on_outside_click() const override;

protected:
    void _dismiss() override { _chosen.emit(false); }

private:
    using Campaign = std::shared_ptr<const HouseAdCampaign>;

    void ready() override;
    void _screen_changed();
    /// Returns a code for why the player wouldn't get the reward, or "".
    Task<std::string> _why_not(Reward reward);

    // The game's own advertisements
    /// Returns nullopt if none could be shown.
    Task<std::optional<bool>> _show_house_ad(Reward reward);
    Task<std::optional<bool>> _present(Campaign campaign);
    void _open_page();

    // The network's advertisements
    Task<bool> _offer_network_ad(Reward reward);
    /// Shows or hides the question whether the player wants to watch an advertisement.
    void _set_offered(bool offered);

    Label& _text;
    Control& _loading;
    HouseAdView& _view;
    FeedbackLayer& _coins;
    RewardedAdBroker& _broker;

    Campaign _campaign; ///< the one that is shown
    bool _is_open = false, _has_clicked = false;
    Generation _screens; ///< changes with the screen below
    std::int64_t _page_opened_at = 0; ///< in milliseconds
    Signal<bool> _chosen; ///< true to watch the network's advertisement
};
