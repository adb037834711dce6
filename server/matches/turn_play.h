#pragma once
#include "engine/base/random.h"
#include "server/base/back_end.h"
#include "server/matches/match_play.h"
#include "server/matches/referee.h"

/// Throws the dice of all matches. A test provides one that can be told what to throw.
class DiceCup {
public:
    virtual ~DiceCup() = default;
    /// From the system's own random source: nobody can foresee it.
    virtual DieValues throw_dice();
};

/// The game in turns. Each seat has its time; the computer plays for whoever lets it run out, and in the end he must
/// go.
class TurnPlay final : public MatchPlay {
public:
    TurnPlay(BackEnd& back_end, GameTable& table, const PlayPlan& plan);

    const Referee& referee() const { return _referee; }
    /// Of a variant with items.
    const FreestyleSession* session() const { return _session.get(); }

    void describe(Json& match_start) const override;
    void begin() override;
    bool take(int seat, MatchOp op, const Json& data) override;
    void seat_left(int seat) override;
    Seats ranking() const override { return _referee.ranking().finish_order; }
    int turns_of(int seat) const override { return _turns[std::size_t(seat)]; }
    Json live_state() const override;
    std::vector<Message> further_state(int seat) const override;
    Json time_left() const override;

    static constexpr int TURN_SECONDS = 20;
    static constexpr int SHORT_TURN_SECONDS = 10; ///< for whoever let his time run out before
    static constexpr int MOST_STRIKES = 5;

private:
    static constexpr double SECONDS_FOR_EVENT = 0.5; ///< of a variant

    // What players wish for
    void _roll(bool is_deferred);
    void _play(int seat, const Json& choice);
    void _play_all(int seat, const Json& data);

    // What comes of it
    void _tell_step(MatchOp op, Json told, double seconds_to_show);
    void _go_on();

    // turn_play_items.cpp: a variant's items
    bool _take_item(int seat, MatchOp op, const Json& data);
    ItemResult _follow_wish(MatchOp op, const Json& data);
    bool _use_item_for_computer();
    void _answer_for_player();
    void _tell_items(std::string_view cause, int seat, const Json& events);
    void _tell_state();
    Json _state() const;
    Json _private_state(int seat) const;

    // Time
    int _seconds_for(int seat) const;
    void _add_time_and_strikes(Json& told) const;
    void _note_showing(double seconds);
    void _await_seat(double seconds_to_show);
    void _act();

    BackEnd& _back_end;
    GameTable& _table;
    const PlayPlan _plan;
    Random _random = Random::from_entropy();
    std::unique_ptr<FreestyleSession> _session; ///< nothing for Ludo itself
    Referee _referee;
    std::array<int, BoardConfig::PLAYER_COUNT> _strikes{}; ///< turns in a row for which a seat took too long
    std::array<int, BoardConfig::PLAYER_COUNT> _turns{}; ///< that each player has played himself
    double _boards_busy_until = 0; ///< seconds; what happened must be seen before more does
    bool _plays_for_person = false; ///< who took too long
    bool _is_deferred = false; ///< he plays his whole turn before he sends it
    Alarm _alarm{_back_end, [this] { _act(); }};
};
