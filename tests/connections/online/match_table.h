#pragma once
#include "game/connections/online/matches/network_controller.h"
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "game/ludo/match/headless_match.h"
#include "server/matches/matches.h"
#include "server/matches/turn_play.h"
#include "tests/connections/online/online_table.h"

/// Throws dice that can be repeated.
class SeededCup final : public DiceCup {
public:
    explicit SeededCup(std::uint64_t seed) : _random(seed) { }
    DieValues throw_dice() override { return {_random.between(1, 6), _random.between(1, 6)}; }

private:
    Random _random;
};

/// Somebody with a game of his own who plays online, without a screen.
class TablePlayer : public Object, public OnlineDevice {
public:
    explicit TablePlayer(TablePlayer* other, std::uint64_t seed = 0);
    ~TablePlayer() override { cut_ties(); }

    void step(double seconds) { tree.step(seconds); }
    /// The match has ended for him, and he knows how.
    bool is_done() const { return !ranking.empty() || !told.empty(); }
    /// Rolls or moves when he is asked to; sometimes he wishes for what he may not.
    void act();

    GameEvents* events = nullptr;
    TurnManager* turns = nullptr;
    double loading = 0; ///< seconds that his device needs to open the board
    HeadlessMatch* match = nullptr; ///< from when he sits at the board
    Seats ranking; ///< once the match is over
    std::string told; ///< what ended it for him otherwise
    std::string course; ///< each roll, move and turn that he was told of
    int rejections = 0;

private:
    Task<> _sit_down();
    bool _use_items();

    ArsenalSessions _arsenal;
    Random _random;
};

/// Several of them around one table.
struct MatchTable : OnlineTable<TablePlayer> {
    explicit MatchTable(int people, std::uint64_t seed = 0);
    ~MatchTable() { send_home(); }

    /// Until nobody has anything more to say by himself.
    void settle();
    /// All of them enter a private room, and the host begins.
    void begin(const std::string& variant = "");
    /// The same in a quick match, in which each move is sent at once.
    void begin_quick();
    OnlineMatch* served() { return back_end().part<Matches>().find(match_id); }
    const Referee& referee() { return dynamic_cast<const TurnPlay&>(*served()->play()).referee(); }

    SeededCup cup;
};
