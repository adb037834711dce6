#pragma once
#include "game/connections/online/matches/network_controller.h"
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "game/ludo/match/headless_match.h"
#include "server/matches/matches.h"
#include "server/matches/turn_play.h"
#include "tests/connections/online/online_table.h"

/// Rolls dice that are the same in every run.
class SeededCup final : public DiceCup {
public:
    explicit SeededCup(std::uint64_t seed) : _random(seed) { }
    DieValues throw_dice() override { return {_random.between(1, 6), _random.between(1, 6)}; }

private:
    Random _random;
};

/// A player with a game of their own, who plays online without a screen.
class TablePlayer : public Object, public OnlineDevice {
public:
    explicit TablePlayer(TablePlayer* other, std::uint64_t seed = 0);
    ~TablePlayer() override { cut_ties(); }

    void step(double seconds) { tree.step(seconds); }
    /// True if the match has ended for the player, either with a ranking or with a message.
    bool is_done() const { return !ranking.empty() || !interruptions.empty(); }
    /// Rolls or moves if it is the player's turn. Sometimes tries something that is not allowed.
    void act();

    GameEvents* events = nullptr;
    TurnManager* turns = nullptr;
    double loading = 0; ///< how many seconds the device needs to open the board
    HeadlessMatch* match = nullptr; ///< null until the board is open
    Seats ranking; ///< once the match is over
    std::string interruptions; ///< why the match ended without a ranking, a line for each reason
    std::string course; ///< every roll, move and turn that the game was told of
    int rejections = 0;

private:
    Task<> _sit_down();
    bool _use_items();

    ArsenalSessions _arsenal;
    Random _random;
};

/// Several players in one match.
struct MatchTable : OnlineTable<TablePlayer> {
    explicit MatchTable(int people, std::uint64_t seed = 0);
    ~MatchTable() { end_all_games(); }

    /// Runs until all messages have been handled.
    void settle();
    /// Lets all players join a private room, and the host start the match.
    void begin(const std::string& variant = "");
    /// The same in a quick match, in which each move is sent immediately.
    void begin_quick();
    OnlineMatch* served() { return back_end().part<Matches>().find(match_id); }
    const Referee& referee() { return dynamic_cast<const TurnPlay&>(*served()->play()).referee(); }

    SeededCup cup;
};
