#pragma once
#include "game/ludo/runner_rules/runner_racers.h"
#include "server/base/back_end.h"
#include "server/matches/match_play.h"

/// A race between people far apart. In each cycle, all seats play the same dice at the same time. Everybody is told the
/// same, in the same order. A move counts if the player made it while they still saw the cycle open.
class RacePlay final : public MatchPlay {
public:
    RacePlay(BackEnd& back_end, GameTable& table, const PlayPlan& plan, std::function<Random()> chance);

    /// The time that the news of a cycle and the answering move may take over a slow connection.
    static constexpr int MESSAGE_DELAY_MS = 900;

    /// How long the race waits for boards to open, and the time from then until the first dice, in which the players
    /// learn their colours.
    static constexpr int LONGEST_WAIT_MS = 10'000, COUNTDOWN_MS = 4000;

    /// A player who misses so many cycles in a row, although they could have moved, is removed: otherwise the others
    /// would wait for ever.
    static constexpr int MOST_MISSED = 5;

    const RunnerSession& session() const { return _session; }
    const PawnList& pawns() const { return _pawns; }

    void describe(Json& match_start) const override;
    void begin() override;
    bool take(int seat, MatchOp op, const Json& data) override;
    void seat_left(int seat) override;
    Seats ranking() const override { return _session.finish_order; }
    int turns_of(int seat) const override { return _cycles[std::size_t(seat)].count; }
    Json live_state() const override { return Json::object(); }
    std::vector<Message> further_state(int) const override { return {{MatchOp::RUNNER_STATE, _state()}}; }

private:
    bool _stop_awaiting(int seat);
    void _move(int seat, int cycle, int die, int pawn, int dest, const std::string& action);
    void _place_mine(int seat, int cycle, int die, int cell, const std::string& action);
    void _note_played(int seat);
    void _refuse(int seat, MatchOp op, std::string_view reason, const std::string& action);
    void _go_on();
    void _tick();
    bool _play_computer();
    /// The state as players are to see it: to them, a cycle ends a little earlier.
    Json _view() const;
    Json _state() const;
    std::int64_t _now() const { return _back_end.clock.milliseconds(); }

    BackEnd& _back_end;
    GameTable& _table;
    const std::function<Random()> _chance;
    Random _random;
    RunnerSession _session;
    RunnerRacers _computers;
    PawnList _pawns;
    Seats _awaited; ///< seats whose board isn't open yet
    struct Cycles {
        int count = 0, last = 0; ///< in which the seat has played
        int missed = 0; ///< since then, though it could have moved
    };
    std::array<Cycles, BoardConfig::PLAYER_COUNT> _cycles; ///< by seat
    Alarm _alarm{_back_end, [this] { _go_on(); }};
};

/// Creates races.
class RunnerPlays final : public RacePlays {
public:
    explicit RunnerPlays(BackEnd& back_end) : _back_end(back_end) { }

    /// Called for each cycle, so that nobody can predict its dice. Tests replace it, to repeat them.
    std::function<Random()> chance = Random::from_entropy;

    std::unique_ptr<MatchPlay> create_play(GameTable& table, const PlayPlan& plan) override
    {
        return std::make_unique<RacePlay>(_back_end, table, plan, chance);
    }

private:
    BackEnd& _back_end;
};
