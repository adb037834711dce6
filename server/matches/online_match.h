#pragma once
#include "engine/base/random.h"
#include "game/rules/match_op.h"
#include "server/accounts/accounts.h"
#include "server/matches/referee.h"

/// Throws the dice of all matches. A test provides one that can be told what to throw.
class DiceCup {
public:
    virtual ~DiceCup() = default;
    /// From the system's own random source: nobody can foresee it.
    virtual DieValues throw_dice();
};

/// Knows who may watch whose matches. Provided by the room for friends; until then nobody may.
class SpectatorRules {
public:
    /// The reason in one word, as "spectate_not_friends"; "" when he may.
    virtual std::string why_not(const std::string& viewer_id, const std::string& player_id) = 0;

protected:
    ~SpectatorRules() = default;
};

/// A match between players, from the lobby where they wait for each other to the last word. It decides seats, dice,
/// moves, time and places. Players say what they wish for, and are known by the line on which they say it.
class OnlineMatch : public Object {
public:
    enum class Kind { QUICK, PRIVATE, RANKED };
    struct Plan {
        Kind kind = Kind::QUICK;
        int size = 4;
        bool fills_up = true; ///< with computer players, when it begins
        std::vector<Pawn> pawns = {}; ///< for developers: where they stand at the start
        int first_seat = -1; ///< -1: drawn by lot
        std::vector<std::string> player_ids = {}; ///< who may come in; everybody when there is none
    };
    OnlineMatch(BackEnd& back_end, std::string id, Plan plan);
    ~OnlineMatch() override;

    const std::string id;
    const Plan plan;

    bool has_begun() const { return _game.has_value(); }
    bool is_full() const { return int(_players.size()) >= plan.size; }
    bool has_player(const std::string& user_id) const;
    bool has_people() const;
    const Referee* game() const { return _game ? &*_game : nullptr; }
    /// The last player has left.
    Signal<> abandoned;

    // Both give why not, in one word; "" when he is in.
    std::string join(Line& line);
    std::string watch(Line& line, const std::string& player_id);
    void leave(const Line& line);
    void take(const Line& line, int op, const Json& data);

    static constexpr int TURN_SECONDS = 20;
    static constexpr int SHORT_TURN_SECONDS = 10; ///< for whoever let his time run out before
    static constexpr int MOST_STRIKES = 5;

private:
    struct Player {
        KnownPlayer known;
        Weak<Line> line; ///< nothing for a computer player
        bool is_computer = false;
        bool is_guest = false;
        int seat = -1;
        int strikes = 0; ///< turns in a row for which he took too long
        Json motion_style = nullptr;
    };
    using Players = std::vector<Player>;

    // Who is who
    Players::iterator _player_on(const Line& line);
    Player& _player_at(int seat);
    const Player* _host() const;

    // online_match.cpp: what is said
    void _tell(const Weak<Line>& line, MatchOp op, const Json& data);
    void _tell_all(MatchOp op, const Json& data, const Line* but = nullptr);
    void _reject(const Player& player, MatchOp op, std::string_view reason, int index = -1);
    void _count_watchers();
    void _refresh_profile(Player& player);
    void _take_motion_style(Player& player, const Json& data);
    /// A player goes, or has to.
    void _remove(Players::iterator player, const char* reason);

    // online_match_lobby.cpp
    void _lobby_changed();
    Json _lobby_state() const;
    void _count_down();
    void _ring_in_lobby();
    void _take_in_lobby(Player& player, MatchOp op, const Json& data);
    void _kick(const std::string& user_id);
    void _begin();
    Json _match_start() const;

    // online_match_play.cpp
    void _take_in_play(Player& player, MatchOp op, const Json& data);
    void _roll(bool is_deferred);
    void _play_all(Player& player, const Json& data);
    void _tell_step(MatchOp op, Json told, double seconds_to_show);
    void _go_on();
    void _await_seat(double seconds_to_show);
    void _act();
    void _finish();
    int _seconds_for(const Player& player) const;
    void _add_time_and_strikes(Json& told);

    BackEnd& _back_end;
    Players _players; ///< in the order of their seats
    std::vector<Weak<Line>> _watchers;
    Alarm _alarm{_back_end, [this] { _game ? _act() : _ring_in_lobby(); }};

    // The lobby
    bool _is_counting_down = false;
    bool _begins_when_full = true;
    std::vector<std::string> _kicked;

    // The match
    std::optional<Referee> _game;
    double _boards_busy_until = 0; ///< seconds; what happened must be seen before more does
    bool _plays_for_person = false; ///< who took too long
    bool _is_deferred = false; ///< he plays his whole turn before he sends it
    Random _random = Random::from_entropy(); ///< for computer players
};
