#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/belongings/looks/arena_skin_manager.h"
#include "game/connections/online/match_energy.h"
#include "game/home/menus/online/special_matches.h"
#include "game/prizes/events/event_definition.h"

class EventPictures;

/// Who leads in an event.
struct EventLeaderboard {
    struct Row {
        std::string user_id, display_name;
        int rank = 0, score = 0, wins = 0;
    };
    bool ok = false;
    std::string error; ///< `EconomyManager::ERROR_OFFLINE`, or another word
    bool is_stale = false; ///< what was known last, as there is no newer one
    std::vector<Row> entries; ///< the first one first
    std::optional<Row> me; ///< once the player has points
};

/// All events that the player may see, how far he is in them, and what he does there. The back end decides; here is its
/// last word, also without a network.
class EventManager : public Node, public MatchEvents, public MatchCalls, public EventArenas {
public:
    EventManager();

    // Events. What is pointed to stands until `events_updated`.
    const std::vector<EventDefinition>& get_all_events() const { return _events; }
    const EventDefinition* get_event(const std::string& event_id) const;
    /// ENDED when there is none.
    EventDefinition::Status get_status(const std::string& event_id) const;
    std::vector<const EventDefinition*> get_events(EventDefinition::Status status) const;
    bool has_recently_ended_events() const;
    /// Asks for them; "" when they are here, else "busy", `EconomyManager::ERROR_OFFLINE` or another word.
    Task<std::string> refresh_remote_async();
    /// As the back end tells them, each as in `rpc_events_list`.
    void apply_remote_list(Json events);
    /// Its own, that of its first sponsor, or that of what stands around its boards. Nothing until it is here, which
    /// `events_updated` tells.
    std::shared_ptr<Texture> banner_of(const EventDefinition& event);

    // The player in them
    struct Participation {
        int score = 0, matches_played = 0, wins = 0;
        std::vector<std::string> claimed_tier_ids;
        bool has_claimed(const std::string& tier_id) const;
    };
    Participation get_participation(const std::string& event_id) const;
    /// One for each rule that does not hold, in his language; none when he may play.
    std::vector<std::string> get_ineligibility_reasons(const std::string& event_id) const;
    /// Leads to where a match is looked for; false when he can't play it now.
    bool start_event_match(const std::string& event_id);

    struct Claim {
        bool ok = false;
        std::string error; ///< `EconomyManager::ERROR_OFFLINE`, or another word
    };
    Task<Claim> claim_event_reward_async(std::string event_id, std::string tier_id);

    // Who leads
    /// Without a network what was known last, if anything.
    Task<EventLeaderboard> fetch_leaderboard_async(std::string event_id, int limit = 10);
    const EventLeaderboard* get_cached_leaderboard(const std::string& event_id) const;

    Signal<> events_updated; ///< another list, other points; a picture has come; one has begun or ended
    Signal<std::string, int> event_score_changed;
    Signal<std::string, std::string, int, int> event_reward_claimed; ///< event, tier, coins, experience

    // For rooms below
    int match_party_size(const std::string& event_id) const override;
    bool calls_players(const std::string& event_id) const override;
    std::string arena_skin_id(const std::string& event_id) const override;
    std::vector<std::shared_ptr<Texture>> sponsors(const std::string& event_id) const override;

private:
    void ready() override;
    void _take_in(const Json& view);
    void _change_player();
    void _wait_for_change();
    void _tell_change();

    std::vector<EventDefinition> _events;
    std::map<std::string, Participation> _participation;
    std::map<std::string, EventLeaderboard> _leaderboards;
    std::string _owner; ///< whose list it is
    bool _is_refreshing = false;
    std::int64_t _next_change_at = 0; ///< when one begins or ends
    Timer _next_change;
    EventPictures& _pictures;
};
