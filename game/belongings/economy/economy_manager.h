#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/connections/online/calls/records.h"
#include <set>

class LocalAuthority;

/// The reward for a match, as sent by the server.
struct MatchRewardInfo {
    std::string match_id;
    int coins = 0;
    bool win = false;
    int event_points = 0;
    std::string event_skipped; ///< why the match didn't count for its event; "" if it did
    int event_skipped_limit = 0; ///< the number of players or matches in that reason, or 0
    int stake = 0, pot = 0; ///< at a table with stakes
};

/// The player's coins and gems, everything that the player owns, and the rewards that can be claimed. The server
/// decides about all of it. This class keeps the latest state from the server, also offline.
class EconomyManager : public Node {
public:
    static constexpr std::string_view ERROR_OFFLINE = "offline";
    /// Set in a reply that came only after repeating the request. The first request may have been carried out already.
    static constexpr std::string_view ASKED_AGAIN = "asked_again";
    /// True if the server hasn't replied.
    static bool is_lost(const Json& reply);

    /// Who decides what the player has.
    enum Authority {
        SERVER, ///< the server, for all players
        LOCAL, ///< this device, for authors who try the game without a server
    };
    Authority get_authority() const { return _local ? LOCAL : SERVER; }
    bool is_server_authority() const { return get_authority() == SERVER; }
    /// Lets `local` answer all requests from now on. Without it, the server does.
    void set_local_authority(LocalAuthority* local);

    // What the player has
    int get_coins() const { return _amount("coins"); }
    int get_gems() const { return _amount("gems"); }
    int get_fragments() const { return _amount("fragments"); }
    /// Also true for goods that everybody has from the start.
    bool owns(const std::string& item_id) const;
    /// Returns the latest state from the server: `wallet`, `inventory`, `xp`, `premium`, `passClaimed`,
    /// `missionsClaimed`, `events`, `worn`.
    const Json& get_server_view() const { return _view; }
    /// Returns the rewards that can be claimed, each with `grantId`, `title` and `reward`.
    const Json& get_pending_grants() const { return _grants; }

    // Requests to the server. The state in a reply is applied before the caller gets the reply.
    /// Repeats the request if the reply is lost. The server carries out repeated requests only once.
    Task<Json> call_server_async(std::string rpc, Json payload = Json::object());
    Task<Json> refresh_async();
    /// Applies a state that came with the reply to another call.
    void apply_server_view(const Json& view);
    Task<Json> claim_grant_async(std::string grant_id);
    // Rewards for an advertisement that was watched. `coins` in the reply is the amount. If the connection is lost, the
    // reward is paid when it is back.
    Task<Json> claim_ad_reward_async(int coins = 0);
    Task<Json> double_match_reward_async(std::string match_id);

    /// For services that keep a part of the state, such as missions. Emitted before the signals for the screens.
    Signal<const Json&> server_state_applied;
    Signal<int, int> balance_changed; ///< coins, gems; also emitted if only something else has changed
    Signal<const Json&> grants_changed;
    Signal<MatchRewardInfo> match_reward_received;

private:
    void ready() override;
    int _amount(std::string_view currency) const;
    Task<Json> _ask(std::string rpc, Json payload, int tries);
    Task<Json> _claim_ad(Json ad);
    Task<> _claim_unpaid_ads();
    void _apply_message(const Json& message);
    void _store_view(const Json& view);
    void _save() const;
    void _set_grants(Json grants);
    void _on_notification(const NotificationRecord& notification);
    void _forget_previous_player();

    LocalAuthority* _local = nullptr;
    std::string _owner; ///< the user id to which the view belongs
    Json _view = Json::object(), _grants = Json::array();
    // The purpose of each advertisement, and its `nonce` once it has one
    Json _unpaid_ads = Json::array(); ///< will be claimed when the connection is back
    Json _asked_ads = Json::array(); ///< being claimed now
    Timer _next_claim; ///< retries unpaid ads, because a reply can get lost without a disconnection
    std::set<std::string, std::less<>> _owned;
};
