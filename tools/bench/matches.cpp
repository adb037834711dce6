/*
 * Measures a back end in a process of its own while many matches are played over web sockets.
 * `_play` starts the server and spreads the matches over four threads, each with a `BenchGroup`
 * that runs its own `asio` context. There, a `BenchMatch` steers four `BenchPlayer`s: what they
 * receive goes to the match, which follows the game with a `Referee` and answers with the next
 * roll or move. The times until the results arrive are gathered in `Figures`, from which `_play`
 * works out its result.
 */
#include "engine/base/text.h"
#include "game/ludo/rules/ai_strategy.h"
#include "game/ludo/rules/match_op.h"
#include "server/matches/referee.h"
#include "tools/bench/bench.h"
#include "tools/bench/bench_server.h"
#include <algorithm>
#include <cmath>
#include <deque>
#include <thread>

namespace {

class BenchMatch;

/// A player with a connection to the back end, who does what the `BenchMatch` says.
class BenchPlayer {
public:
    BenchPlayer(asio::io_context& context, BenchMatch& match, int place)
        : _socket(context),
          _match(match),
          _place(place)
    {
    }
    void begin(int number);
    void call(const Json& frame);

private:
    void _listen();
    void _write();

    websocket::stream<Tcp::socket, false> _socket;
    BenchMatch& _match;
    const int _place;
    // Messages received so far, the greeting included.
    int _heard = 0;
    Bytes _bytes;
    // The front one is being written and has to stay until that is done, as the socket reads its
    // memory. Adding to the end of a deque doesn't move it.
    std::deque<std::string> _waiting;
};

/// The measurements of all matches.
struct Figures {
    std::vector<double> times; ///< in ms, from a player's message until all four have received its result
    // Matches that have begun and aren't over. One thread at a time runs the context of a group,
    // so neither this nor `times` needs a lock.
    int in_play = 0;
};

/// Four players who play one match after the other, and the state of their match.
class BenchMatch {
public:
    // The players sign in one after the other under numbers of their own: match 7 has 28 to 31.
    // Each is stored before its `begin`, because the fourth one's `begin` already opens the room,
    // and that needs `_players`. `number` also seeds the choices and pauses.
    BenchMatch(asio::io_context& context, Figures& figures, double pause, int number)
        : _figures(figures),
          _pause(pause),
          _timer(context),
          _random(std::uint64_t(number))
    {
        for (int place = 0; place < 4; place++) {
            _players.push_back(std::make_unique<BenchPlayer>(context, *this, place));
            _players.back()->begin(number * 4 + place);
        }
    }

    // Called by each player once its socket is open. The fourth call opens the first room, so
    // nobody is asked to join without a connection.
    void came()
    {
        if (++_here == 4)
            _open_room();
    }
    /// Only one player's messages are parsed, on behalf of all four. For the others, only the time of arrival counts.
    /// Otherwise, this program's own work would be measured.
    void hear(int place, const std::string& text)
    {
        const auto holds = [&](std::string_view part) { return text.find(part) != std::string::npos; };
        // The text is searched, not parsed, for all four players. The fourth arrival ends the time
        // that `_wish` began.
        if ((holds(R"("op_code":102)") || holds(R"("op_code":103)")) && ++_heard_by == 4)
            _figures.times.push_back(std::chrono::duration<double, std::milli>(Steady::now() - _wished).count());
        // Replies to calls are read for every player, as each goes to the one who called: the new
        // room's id to player 0, and the answer to a join to whoever joined.
        if (place != READER && !text.starts_with(R"({"id")"))
            return;
        const Json frame = parse_json(text).value_or(Json::object());
        // The ids tell kinds of calls apart: 1 creates the room, 2 joins it. The reply to 1 lets
        // player 0 join, and each reply to a join lets the next player follow, until player 3 is
        // in.
        if (int_in(frame, "id") == 1) {
            _id = text_in(dictionary_in(frame, "body"), "matchId");
            _join(0);
        } else if (int_in(frame, "id") == 2 && place < 3)
            _join(place + 1); // in the order of their seats
        else if (text_in(frame, "event") == "match_state" && text_in(dictionary_in(frame, "body"), "match_id") == _id)
            _hear_match(dictionary_in(frame, "body"));
    }

private:
    static constexpr int READER = 3; ///< the last player to receive each message

    void _open_room()
    {
        // While `_game` is empty, `_follow` knows that the match hasn't begun, and a full lobby
        // may start it.
        _game.reset();
        _players[0]->call({{"id", 1}, {"call", "rpc_create_private_match"}, {"with", {{"size", 4}}}});
    }
    void _join(int place)
    {
        _players[std::size_t(place)]->call({{"id", 2}, {"call", "join_match"}, {"with", {{"match_id", _id}}}});
    }
    void _wish(int place, MatchOp op, const std::string& data)
    {
        // Starts a new count. This relies on the reader's copy of the last result being the
        // fourth, or a late copy would count towards this wish.
        _heard_by = 0;
        _wished = Steady::now();
        _players[std::size_t(place)]->call(
            {{"call", "match_send"}, {"with", {{"match_id", _id}, {"op_code", int(op)}, {"data", data}}}});
    }
    void _hear_match(const Json& message)
    {
        const auto op = MatchOp(int32_in(message, "op_code"));
        _follow(op, parse_json(text_in(message, "data")).value_or(Json::object()));
    }
    // Brings `_game` up to date with a message from the back end and, if a player is to act next,
    // sees to that action. A wish alone changes nothing in `_game`: only the result that comes
    // back does.
    void _follow(MatchOp op, const Json& data)
    {
        // The state of the lobby may arrive more than once. Without `!_game`, a later one could
        // ask for a start in the middle of a match.
        if (op == MatchOp::LOBBY_STATE && int32_in(data, "playerCount") == 4 && !_game)
            return _wish(0, MatchOp::INTENT_START_NOW, "{}");
        if (op == MatchOp::MATCH_START) {
            _game.emplace(BoardConfig::seats_for(4), int32_in(data, "activePlayer"));
            _figures.in_play++;
        } else if (op == MatchOp::ROLL_RESULT)
            _game->roll({int32_in(data, "a"), int32_in(data, "b")});
        else if (op == MatchOp::MOVE_APPLIED)
            _game->play(ints_in(data, "dieIds")[0], int32_in(data, "pawnId"));
        else if (op == MatchOp::TURN_CHANGED)
            _game->pass_turn();
        else if (op == MatchOp::GAME_OVER) {
            // The count falls here and rises again at the next MATCH_START, so a match between two
            // games is missing from it.
            _figures.in_play--;
            return _open_room();
        } else
            return;
        if (_game->phase() == Referee::Phase::TURN_OVER || _game->phase() == Referee::Phase::MATCH_OVER)
            return; // another message follows
        if (_pause <= 0)
            return _act();
        // Varies the pause by up to a fifth, so that the matches don't act in step: a pause of 1
        // becomes 0.8 to 1.2.
        _timer.expires_after(span_of(_pause * _random.between(0.8, 1.2)));
        _timer.async_wait([this](Fault fault) {
            // A wait that is cancelled ends with a fault, and then nothing must be sent.
            if (!fault)
                _act();
        });
    }
    void _act()
    {
        const Turn& turn = _game->turn();
        if (_game->is_rolling())
            return _wish(turn.seat, MatchOp::INTENT_ROLL, "{}");
        // Counts on there being a choice. `_follow` has returned before this point if the turn or
        // the match is over.
        const auto choice = AiStrategy::choose_die_and_pawn(AiDifficulty::RANDOM, turn.seat, _game->pawns(), turn.pool,
            turn.locked_pawn_ids, turn.double_six_active, _game->rules(), _random);
        _wish(turn.seat, MatchOp::INTENT_SELECT,
            fmt::format(R"({{"dieId":{},"pawnId":{}}})", choice->die_id, choice->pawn.id));
    }

    Figures& _figures;
    const double _pause;
    asio::steady_timer _timer;
    Random _random;
    std::vector<std::unique_ptr<BenchPlayer>> _players;
    int _here = 0;
    std::string _id;
    // This program's copy of the game, empty from the opening of a room until its match starts.
    std::optional<Referee> _game;
    Steady::time_point _wished;
    int _heard_by = 0;
};

}

// Blocks at each step, before the group runs its context. The player signs in with a plain HTTP
// request, and the same connection then becomes the web socket. Player 28 signs in as `device
// number 000028`.
void BenchPlayer::begin(int number)
{
    Fault fault;
    _socket.next_layer().connect(BenchServer::place(), fault);
    _socket.next_layer().set_option(Tcp::no_delay(true), fault);
    http::request<http::string_body> request(
        http::verb::post, "/call/sign_in_device", 11, fmt::format(R"({{"device":"device number {:06}"}})", number));
    request.set(http::field::host, "localhost");
    request.prepare_payload();
    http::write(_socket.next_layer(), request, fault);
    http::response<http::string_body> reply;
    http::read(_socket.next_layer(), _bytes, reply, fault);
    const std::string token = text_in(parse_json(reply.body()).value_or(Json()), "token");
    // Adds the headers to the request that opens the web socket, so it has to be set before the
    // handshake.
    _socket.set_option(websocket::stream_base::decorator([token](auto& upgrade) {
        upgrade.set(http::field::authorization, "Bearer " + token);
        upgrade.set("Line", "new");
    }));
    _socket.handshake("localhost", "/socket", fault);
    _listen();
    _match.came();
}

// A web socket stream allows one `async_write` at a time. A message is therefore written at once
// only if it is alone in the queue. Otherwise, `_write` comes to it when those before it are done.
void BenchPlayer::call(const Json& frame)
{
    _waiting.push_back(frame.dump());
    if (_waiting.size() == 1)
        _write();
}

void BenchPlayer::_write()
{
    _socket.async_write(asio::buffer(_waiting.front()), [this](Fault fault, std::size_t) {
        _waiting.pop_front();
        if (!fault && !_waiting.empty())
            _write();
    });
}

void BenchPlayer::_listen()
{
    _socket.async_read(_bytes, [this](Fault fault, std::size_t) {
        if (fault)
            return;
        const auto data = _bytes.cdata();
        const auto lines = split({static_cast<const char*>(data.data()), data.size()}, "\n");
        // The next read adds to what the buffer holds, so without this, the same lines would be
        // heard again.
        _bytes.consume(data.size());
        _listen();
        for (const std::string& line : lines) {
            _match.hear(_place, line);
            // Reports after every 16 messages how many have come. At the sixteenth, `_heard` goes
            // from 15 to 16 and 15 is sent, as the greeting doesn't count.
            if (_heard++ % 16 == 15) // the first message is the greeting
                call({{"heard", _heard - 1}});
        }
    });
}

namespace {

// The values stay NAN unless a run succeeds, so `{}` stands for a run without a result.
struct PlayedFigures {
    double moves_per_second = NAN, p99_ms = NAN, cores = NAN, megabytes = NAN;
};

/// The matches that one thread handles.
class BenchGroup {
public:
    // Connects all players, then runs the context in steps of 50 ms until every match has begun,
    // for at most 100 steps or five seconds.
    BenchGroup(int first, int count, double pause) : _count(count)
    {
        for (int i = first; i < first + count; i++)
            _matches.push_back(std::make_unique<BenchMatch>(_context, figures, pause, i));
        for (int tries = 0; tries < 100 && figures.in_play < count; tries++)
            _context.run_for(std::chrono::milliseconds(50));
    }
    // The matches go on from where they were, but the times of earlier calls are dropped.
    void play(int seconds)
    {
        figures.times.clear();
        _context.run_for(std::chrono::seconds(seconds));
    }
    // Half is enough, as matches that have just ended don't count until their next one starts.
    bool is_complete() const { return figures.in_play >= _count / 2; }

    Figures figures;

private:
    const int _count;
    // Declared before `_matches`, so that it outlives the sockets and timers that use it.
    asio::io_context _context{1};
    std::vector<std::unique_ptr<BenchMatch>> _matches;
};

}

/// Spreads the players over several threads, so that their own speed doesn't limit the back end's.
static PlayedFigures _play(int match_count, double pause, int seconds)
{
    constexpr int GROUPS = 4;
    // Declared before the groups, so that the server still runs while their connections are taken
    // down.
    const BenchServer server;
    std::vector<std::unique_ptr<BenchGroup>> groups(GROUPS);
    // Runs `work` for each group on a thread of its own and returns when all are done, as a
    // `jthread` joins when it is destroyed.
    const auto with_all = [&](const std::function<void(int)>& work) {
        std::vector<std::jthread> threads;
        for (int i = 0; i < GROUPS; i++)
            threads.emplace_back(work, i);
    };
    with_all([&](int i) {
        // The division drops a remainder, so `match_count` should be a multiple of four. With 100,
        // group 2 gets matches 50 to 74.
        const int count = match_count / GROUPS;
        groups[std::size_t(i)] = std::make_unique<BenchGroup>(i * count, count, pause);
    });
    with_all([&](int i) { groups[std::size_t(i)]->play(2); }); // excludes replies that piled up until all had joined
    const double before = server.process->processor_seconds();
    with_all([&](int i) { groups[std::size_t(i)]->play(seconds); });
    const double used = server.process->processor_seconds() - before;
    std::vector<double> times;
    for (const auto& group : groups) {
        // One group that didn't get going voids the run, as the figures would describe a lighter
        // load.
        if (!group->is_complete())
            return {};
        times.insert(times.end(), group->figures.times.begin(), group->figures.times.end());
    }
    if (times.empty())
        return {};
    // Sorted for the 99th percentile: of 1,000 times, it is the one at index 990, with nine after
    // it. The cores are processor time over elapsed time: 12 seconds used in 8 make 1.5.
    std::ranges::sort(times);
    return {
        double(times.size()) / seconds, times[times.size() * 99 / 100], used / seconds, server.process->megabytes()};
}

// Plays at the first call and keeps the result, so the three measurements below describe the same
// run and the matches are played only once.
static const PlayedFigures& _calm_matches()
{
    static const PlayedFigures figures = _play(1000, 1, 8);
    return figures;
}

MEASURE(moves_per_second, "rolls and moves in 100 matches of four players who never pause, over real sockets")
{
    return _play(100, 0, 4).moves_per_second;
}
MEASURE(match_p99_ms, "time within which 99 of 100 rolls and moves reach the last of four screens, in 1,000 matches")
{
    return _calm_matches().p99_ms;
}
MEASURE(match_server_cores, "cores that the back end uses for 1,000 matches")
{
    return _calm_matches().cores;
}
MEASURE(match_server_mb, "memory that the back end uses for 1,000 matches")
{
    return _calm_matches().megabytes;
}
