#pragma once
#include "engine/scene/timer.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/held_progress.h"
#include "game/prizes/missions/statistics_store.h"

/// Counts what the player does in online matches, and all dice rolls in them. A move that can still be undone is
/// counted once it is final. Of matches against the computer, only their number is counted.
class MissionEventTracker : public Node {
public:
    /// Statistic, total and increase. A ranked match changes "captures" as well as "captures@ranked".
    Signal<std::string, int, int> stat_changed;
    /// What one of the player's pawns has done: its id, and "spawn", "capture", "enter_home", "finish" or "barrier".
    Signal<int, std::string> stepped;

    int get_stat(const std::string& stat, int otherwise = 0) const { return _statistics.get_stat(stat, otherwise); }
    /// Returns the count of the current match, whatever its kind.
    int get_session_stat(const std::string& stat, int otherwise = 0) const;
    const std::map<std::string, int>& session_snapshot() const { return _session; }

private:
    void ready() override;
    void leave() override;
    void _begin_match(const Seats& local_seats, const Seats& computer_seats);
    void _end_match(int place);
    void _hand_over();
    bool _is_own(const Pawn& pawn) const { return _counts && _local_seats.contains(pawn.player); }
    void _count(const std::string& stat, int amount = 1);
    void _add(const std::vector<std::string>& stats, int amount);
    void _when_final(const ShownPawn& pawn, std::function<void()> count);
    void _step(const ShownPawn& pawn, const char* step, const char* stat);

    Seats _local_seats;
    bool _counts = false; ///< true if the player takes part in an online match
    int _match_type = OnlineMatchType::NOT_ONLINE;
    /// The difficulty of the weakest computer player in an offline match. -1 for other matches, and once the computer
    /// plays alone.
    int _challenge = -1;
    HeldProgress _held;
    StatisticsStore _statistics;
    std::map<std::string, int> _session;
    Timer _saving;
};
