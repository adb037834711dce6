#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/connections/online/calls/records.h"
#include <set>

class LocalAuthority;

/// What a match has brought, as the back end tells it.
struct MatchRewardInfo {
    std::string match_id;
    int coins = 0;
    bool win = false;
    int event_points = 0;
    std::string event_skipped; ///< why it did not count for its event; "" when it did
    int event_skipped_limit = 0;
    int stake = 0, pot = 0; ///< at a table with stakes
};

/// What the player has at the back end: his purse, all that he owns, and what waits for him. The back end decides every
/// coin of it; here is its last word, also without a network.
class EconomyManager : public Node {
public:
    static constexpr std::string_view ERROR_OFFLINE = "offline";
    /// In a reply that came only when it was asked for again: the first request may have done it already.
    static constexpr std::string_view ASKED_AGAIN = "asked_again";
    /// No answer came.
    static bool is_lost(const Json& reply);

    /// Who decides what he has.
    enum Authority {
        SERVER, ///< the back end, for everybody who plays
        LOCAL, ///< this device, where authors try the game without one
    };
    Authority get_authority() const { return _local ? LOCAL : SERVER; }
    bool is_server_authority() const { return get_authority() == SERVER; }
    /// That one answers from now on; without any, the back end does.
    void set_local_authority(LocalAuthority* local);

    // What he has
    int get_coins() const { return _amount("coins"); }
    int get_gems() const { return _amount("gems"); }
    int get_fragments() const { return _amount("fragments"); }
    /// From the start, or by now.
    bool owns(const std::string& item_id) const;
    /// All that was told: `wallet`, `inventory`, `xp`, `premium`, `passClaimed`, `missionsClaimed`, `events`,
    /// `worn`.
    const Json& get_server_view() const { return _view; }
    /// Rewards that he can claim, each with `grantId`, `title` and `reward`.
    const Json& get_pending_grants() const { return _grants; }

    // Asking the back end. What a reply tells of all this is taken in before the caller sees it.
    /// A lost answer is asked for again; whatever is asked here is done once.
    Task<Json> call_server_async(std::string rpc, Json payload = Json::object());
    Task<Json> refresh_async();
    /// What came with another call's answer.
    void apply_server_view(const Json& view);
    Task<Json> claim_grant_async(std::string grant_id);
    // For an advertisement that was watched; `coins` of the reply is what it brought. When the line is cut, they come
    // as soon as it is back.
    Task<Json> claim_ad_reward_async(int coins = 0);
    Task<Json> double_match_reward_async(std::string match_id);

    /// For those who keep a part of the view, such as missions: they take it before any screen hears of it.
    Signal<const Json&> server_state_applied;
    Signal<int, int> balance_changed; ///< coins, gems; also when only something else has
    Signal<const Json&> grants_changed;
    Signal<MatchRewardInfo> match_reward_received;

private:
    void ready() override;
    int _amount(std::string_view currency) const;
    Task<Json> _ask(std::string rpc, Json payload, int tries);
    Task<Json> _claim_ad(Json ad);
    Task<> _claim_unpaid_ads();
    void _take_in(const Json& told);
    void _keep(const Json& view);
    void _save() const;
    void _set_grants(Json grants);
    void _hear(const NotificationRecord& notification);
    void _forget_others();

    LocalAuthority* _local = nullptr;
    std::string _owner; ///< whose view it is
    Json _view = Json::object(), _grants = Json::array();
    // What each is for, and the `nonce` once there is one
    Json _unpaid_ads = Json::array(); ///< to be asked for when the line is there again
    Json _asked_ads = Json::array(); ///< being asked for
    Timer _next_claim; ///< of unpaid ones: the line may not have noticed that something was lost
    std::set<std::string, std::less<>> _owned;
};
