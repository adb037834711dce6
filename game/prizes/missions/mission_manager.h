#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/ludo/match/online_match_type.h"
#include "game/shared/goods/mission_definition.h"
#include "game/table/hud/rail/match_missions.h"

/// The player's missions. How far he is with them is counted on this device; the back end pays them, once in the day,
/// the week or the season in which they are done.
class MissionManager : public Node, public MatchMissions {
public:
    /// How far a mission is by now.
    struct Progress {
        const MissionDefinition* mission = nullptr;
        int count = 0;
        int target_count = 1; ///< less than at first when it is a matter of luck and the player has had none for long
        bool claimed = false;
        int matches_left = 0; ///< to play to their end before it is paid, however far it is

        bool is_claimable() const { return count >= target_count && !claimed && matches_left == 0; }
    };
    /// All that can be done now.
    std::vector<Progress> get_active_missions() const;
    bool is_claimable(const std::string& mission_id) const;
    /// An easier one for whoever is stuck with that one; "" for none.
    std::string get_suggested_alternative(const std::string& mission_id) const;
    std::vector<Mission> active_missions() const override;

    struct Claim {
        bool ok = false;
        /// "not_eligible", `EconomyManager::ERROR_OFFLINE`, or another word of the back end.
        std::string error;
        bool is_new = false; ///< else it had been paid before
    };
    Task<Claim> claim_reward_async(std::string mission_id);

private:
    /// What is kept of a mission. It holds for one period alone: in the next one, all begins anew.
    struct Entry {
        std::string period;
        int count = 0;
        bool claimed = false;
        std::int64_t moved_at = 0; ///< when it came forward last, in Unix seconds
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

    void _add(const std::string& what, int how_many);
    void _step(int pawn_id, const std::string& step);
    void _begin_match();
    void _end_match(int place, int pawns_lost, int captures, int turns);
    void _set(const MissionDefinition& mission, int count);
    void _change_player();
    void _take_in(const Json& view);
    void _change();
    void _save_soon();
    void _load();
    void _save();

    static std::map<std::string, Entry> _read(const Json& missions);
    Json _written() const;

    std::string _player; ///< whose they are, as `_others` calls him
    std::map<std::string, Entry> _entries;
    /// How many the back end counts, by period: one that the others have left at once is none.
    std::vector<int> _matches = std::vector<int>(MissionDefinition::PERMANENT + 1);
    Json _others = Json::object(); ///< what else is known of players of this device, until they are back
    std::multimap<std::string, const MissionDefinition*> _counted_by; ///< what a count brings forward
    struct Sequence {
        int pawn_id = -1; ///< that has begun it
        std::size_t done = 0;
    };
    std::map<std::string, Sequence> _sequences; ///< of this match
    int _match_type = OnlineMatchType::NOT_ONLINE; ///< of the match, if missions count in it
    std::int64_t _day = 0; ///< as `_today`: that of `_matches`
    Timer _next_look, _saving;
};
