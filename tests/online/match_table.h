#pragma once
#include "game/arsenal_rules/arsenal_session.h"
#include "game/match/headless_match.h"
#include "game/match/open.h"
#include "game/navigation/nav_stack.h"
#include "game/online/network_controller.h"
#include "server/matches/matches.h"
#include "server/matches/turn_play.h"
#include "tests/online/online_game.h"

/// Throws dice that can be repeated.
class SeededCup final : public DiceCup {
public:
    explicit SeededCup(std::uint64_t seed) : _random(seed) { }
    DieValues throw_dice() override { return {_random.between(1, 6), _random.between(1, 6)}; }

private:
    Random _random;
};

/// Somebody with a game of his own who plays online, without a screen.
class TablePlayer : public Object {
public:
    /// With the back end of another player, or one of his own.
    explicit TablePlayer(TablePlayer* other, std::uint64_t seed = 0);
    ~TablePlayer() override { cut_ties(); }

    void step(double seconds) { tree.step(seconds); }
    /// The match has ended for him, and he knows how.
    bool is_done() const { return !ranking.empty() || !told.empty(); }
    /// Rolls or moves when he is asked to; sometimes he wishes for what he may not.
    void act();

    FreshUserFolder folder;
    Tree tree;
    InsideNetwork& network;
    GameEvents* events = nullptr;
    NetworkManager* manager = nullptr;
    TurnManager* turns = nullptr;
    double loading = 0; ///< seconds that his device needs to open the board
    HeadlessMatch* match = nullptr; ///< from when he sits at the board
    Seats ranking; ///< once the match is over
    std::string told; ///< what ended it for him otherwise
    int rejections = 0;

private:
    Task<> _sit_down();
    bool _use_items();

    ArsenalSessions _arsenal;
    Random _random;
};

/// Several of them around one table, whose trees take turns.
struct MatchTable {
    explicit MatchTable(int people, std::uint64_t seed = 0);
    ~MatchTable()
    {
        while (!players.empty())
            players.pop_back();
    }

    void step(double seconds = 0.05, int times = 1);
    /// Until nobody has anything more to say by himself.
    void settle();
    /// All of them enter a private room, and the host begins.
    void begin(const std::string& variant = "");
    template <class T> T done(TablePlayer& player, const Task<T>& task)
    {
        for (int i = 0; task.is_running() && i < 400; i++)
            step();
        player.tree.make_current();
        EXPECT_TRUE(task.is_done());
        return task.is_done() ? task.result() : T();
    }
    OnlineMatch* served() { return back_end().part<Matches>().find(match_id); }
    const Referee& referee() { return dynamic_cast<const TurnPlay&>(*served()->play()).referee(); }
    BackEnd& back_end() { return players[0]->network.back_end(); }

    SeededCup cup;
    std::vector<std::unique_ptr<TablePlayer>> players;
    std::string match_id;
};
