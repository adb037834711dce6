#pragma once
#include "engine/base/random.h"
#include "server/base/back_end.h"
#include "server/matches/match_play.h"
#include "server/matches/referee.h"

/// Throws the dice of all matches. Tests provide one that throws what they want.
class DiceCup {
public:
    virtual ~DiceCup() = default;
    /// Uses the system's random source, so that nobody can predict the dice.
    virtual DieValues throw_dice();
};

/// The game with turns. Each seat has a limited time. If it runs out, the computer plays for the player, who is removed
/// if that happens too often.
class TurnPlay final : public MatchPlay {
public:
    TurnPlay(BackEnd& back_end, GameTable& table, const PlayPlan& plan);

    const Referee& referee() const { return _referee; }
    /// Null if no variant with items is played.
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
    static constexpr int SHORT_TURN_SECONDS = 10; ///< after the player has let their time run out
    static constexpr int MOST_STRIKES = 5; ///< the player is removed when their time runs out in so many turns in a row

private:
    static constexpr double SECONDS_FOR_EVENT = 0.5; ///< that clients need to show an event of a variant

    // Requests of the players
    void _roll(bool is_deferred);
    void _play(int seat, const Json& choice);
    void _play_all(int seat, const Json& data);

    // Results
    void _tell_step(MatchOp op, Json message, double seconds_to_show);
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
    void _add_time_and_strikes(Json& message) const;
    void _note_showing(double seconds);
    void _await_seat(double seconds_to_show);
    void _act();

    BackEnd& _back_end;
    GameTable& _table;
    const PlayPlan _plan;
    Random _random = Random::from_entropy();
    std::unique_ptr<FreestyleSession> _session; ///< null if no variant with items is played
    Referee _referee;
    std::array<int, BoardConfig::PLAYER_COUNT> _strikes{}; ///< turns in a row for which a seat took too long
    std::array<int, BoardConfig::PLAYER_COUNT> _turns{}; ///< that the players have played themselves
    double _boards_busy_until = 0; ///< in seconds; clients must have shown what happened before more happens
    bool _plays_for_person = false; ///< the player has taken too long
    bool _is_deferred = false; ///< the player plays the whole turn before sending it
    Alarm _alarm{_back_end, [this] { _act(); }};
};
