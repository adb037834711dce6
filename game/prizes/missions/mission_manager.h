#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/ludo/match/online_match_type.h"
#include "game/shared/goods/mission_definition.h"
#include "game/table/hud/rail/match_missions.h"

/// The player's missions. Their progress is counted on this device. The back end pays the rewards, once in the day,
/// week or season in which a mission is completed.
class MissionManager : public Node, public MatchMissions {
public:
    /// The current progress of a mission.
    struct Progress {
        const MissionDefinition* mission = nullptr;
        int count = 0;
        int target_count = 1; ///< reduced if the mission depends on luck and the player has had none for long
        bool claimed = false;
        int matches_left = 0; ///< to be played to their end before the mission is paid, whatever its progress

        bool is_claimable() const { return count >= target_count && !claimed && matches_left == 0; }
    };
    /// Returns all missions that can be done now.
    std::vector<Progress> get_active_missions() const;
    bool is_claimable(const std::string& mission_id) const;
    /// Returns an easier mission for a player who is stuck with this one, or "".
    std::string get_suggested_alternative(const std::string& mission_id) const;
    std::vector<Mission> active_missions() const override;

    struct Claim {
        bool ok = false;
        /// "not_eligible", `EconomyManager::ERROR_OFFLINE`, or another error code of the back end.
        std::string error;
        bool is_new = false; ///< false if the mission had already been paid
    };
    Task<Claim> claim_reward_async(std::string mission_id);

private:
    /// The saved state of a mission. It is only valid for one period; in the next one, the mission starts again.
    struct Entry {
        std::string period;
        int count = 0;
        bool claimed = false;
        std::int64_t last_progress_at = 0; ///< when `count` last changed, in Unix seconds
    };

    void ready() override;
    void leave() override;
    std::int64_t _today() const;
    std::string _period_of(const MissionDefinition& mission) const;
    bool _is_active(const MissionDefinition& mission) const;
    const Entry* _find_entry(const MissionDefinition& mission) const;
    Progress _progress_of(const MissionDefinition& mission) const;
    int _target_of(const MissionDefinition& mission, const Entry* entry) const;
    Entry& _entry_of(const MissionDefinition& mission);
    void _await_progress();
    void _follow_calendar();

    void _add(const std::string& stat, int amount);
    void _step(int pawn_id, const std::string& step);
    void _begin_match();
    void _end_match(int place, int pawns_lost, int captures, int turns);
    void _set(const MissionDefinition& mission, int count);
    void _change_player();
    void _apply_server_view(const Json& view);
    void _change();
    void _save_soon();
    void _load();
    void _save();

    static std::map<std::string, Entry> _read(const Json& missions);
    Json _to_json() const;

    std::string _player; ///< the current player's key in `_others`
    std::map<std::string, Entry> _entries;
    /// The number of matches that the back end has counted, by period. It ignores matches that the others have left at
    /// once.
    std::vector<int> _matches = std::vector<int>(MissionDefinition::PERMANENT + 1);
    Json _others = Json::object(); ///< the state of this device's other players, until they return
    std::multimap<std::string, const MissionDefinition*> _counted_by; ///< missions by the statistic that they count
    /// Progress of a mission that asks for several steps in order, all by the same pawn.
    struct Sequence {
        int pawn_id = -1; ///< the pawn that has begun it
        std::size_t done = 0; ///< number of steps
    };
    std::map<std::string, Sequence> _sequences; ///< of the current match
    int _match_type = OnlineMatchType::NOT_ONLINE; ///< of the current match, if missions count in it
    std::int64_t _day = 0; ///< the day to which `_matches` applies, as returned by `_today`
    Timer _next_refresh, _saving;
};
