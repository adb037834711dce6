#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/belongings/looks/arena_skin_manager.h"
#include "game/connections/online/match_energy.h"
#include "game/home/menus/online/special_matches.h"
#include "game/prizes/events/event_definition.h"

class EventPictures;

/// The leaderboard of an event.
struct EventLeaderboard {
    struct Row {
        std::string user_id, display_name;
        int rank = 0, score = 0, wins = 0;
    };
    bool ok = false;
    std::string error; ///< `EconomyManager::ERROR_OFFLINE`, or an error code of the back end
    bool stale = false; ///< this is the last known one, as no newer one could be fetched
    std::vector<Row> entries; ///< best first
    std::optional<Row> me; ///< empty until the player has points
};

/// The events that the player can see, their progress in them, and their rewards. The back end decides all of this; its
/// last reply is kept, so that it can also be shown without a network.
class EventManager : public Node, public MatchEvents, public MatchCalls, public EventArenas {
public:
    EventManager();

    // Events. Pointers to them are valid until `events_updated`.
    const std::vector<EventDefinition>& get_all_events() const { return _events; }
    const EventDefinition* get_event(const std::string& event_id) const;
    /// Returns ENDED if there is no such event.
    EventDefinition::Status get_status(const std::string& event_id) const;
    std::vector<const EventDefinition*> get_events(EventDefinition::Status status) const;
    bool has_recently_ended_events() const;
    /// Fetches the events. Returns "" on success, otherwise "busy", `EconomyManager::ERROR_OFFLINE` or an error code of
    /// the back end.
    Task<std::string> refresh_remote_async();
    /// Replaces all events by the back end's list, as `rpc_events_list` returns it.
    void apply_remote_list(Json events);
    /// Returns the event's own banner, that of its first sponsor, or a picture of its arena. Returns null until the
    /// picture has been loaded; `events_updated` is emitted then.
    std::shared_ptr<Texture> banner_of(const EventDefinition& event);

    // Taking part
    struct Participation {
        int score = 0, matches_played = 0, wins = 0;
        std::vector<std::string> claimed_tier_ids;
        bool has_claimed(const std::string& tier_id) const;
    };
    Participation get_participation(const std::string& event_id) const;
    /// Returns a text in the player's language for each rule that isn't met; empty if the player can take part.
    std::vector<std::string> get_ineligibility_reasons(const std::string& event_id) const;
    /// Opens the search for a match. Returns false if the player can't play in the event now.
    bool start_event_match(const std::string& event_id);

    struct Claim {
        bool ok = false;
        std::string error; ///< `EconomyManager::ERROR_OFFLINE`, or an error code of the back end
    };
    Task<Claim> claim_event_reward_async(std::string event_id, std::string tier_id);

    // Leaderboard
    /// Without a network, returns the last known one, if any.
    Task<EventLeaderboard> fetch_leaderboard_async(std::string event_id, int limit = 10);
    const EventLeaderboard* get_cached_leaderboard(const std::string& event_id) const;

    Signal<> events_updated; ///< events, points or pictures have changed, or an event has begun or ended
    Signal<std::string, int> event_score_changed;
    Signal<std::string, std::string, int, int> event_reward_claimed; ///< event, tier, coins, experience

    // Used by lower modules
    int match_party_size(const std::string& event_id) const override;
    bool calls_players(const std::string& event_id) const override;
    std::string arena_skin_id(const std::string& event_id) const override;
    std::vector<std::shared_ptr<Texture>> sponsors(const std::string& event_id) const override;

private:
    void ready() override;
    void _apply_server_view(const Json& view);
    void _change_player();
    void _wait_for_change();
    void _announce_change();

    std::vector<EventDefinition> _events;
    std::map<std::string, Participation> _participation;
    std::map<std::string, EventLeaderboard> _leaderboards;
    std::string _owner; ///< the player who can see these events
    bool _is_refreshing = false;
    std::int64_t _next_change_at = 0; ///< when the next event begins or ends
    Timer _next_change;
    EventPictures& _pictures;
};
