#pragma once
#include "engine/scene/timer.h"
#include "game/connections/online/session/home_server.h"
#include "server/base/back_end.h"
#include <deque>

/// Client and back end within one process, on the game's own clock: for tests, and for pictures of the game. A minute's
/// wait takes as long as a step of the tree, and the way between them can be made as bad as any.
///
/// Whatever address is asked for leads to this back end.
class InsideNetwork final : public Network {
public:
    explicit InsideNetwork(ServerSettings settings = {});
    /// To the back end of another game within this process. Their trees take turns, by steps of one length.
    explicit InsideNetwork(std::shared_ptr<BackEnd> back_end) : _back_end(std::move(back_end)) { }
    ~InsideNetwork() override;

    BackEnd& back_end() { return *_back_end; }
    const std::shared_ptr<BackEnd>& shared_back_end() const { return _back_end; }
    /// As after a crash: whoever is connected is cut off, and only what stands in its folder is left. Other games must
    /// have let go of it before, by `use(nullptr)`.
    void restart();
    /// Leads to that back end from now on; nowhere when there is none.
    void use(std::shared_ptr<BackEnd> back_end);

    // What happens on the way
    double delay = 0; ///< of everything, each way, in seconds
    int lost_answers = 0; ///< how many of the next answers get lost, though the back end has done its part
    std::deque<HttpReply> answers; ///< what the next requests get instead of the back end's answer: {503}, for one
    int refused_sockets = 0; ///< how many of the next sockets do not open
    /// Nothing arrives any more, either way; nobody is told. When it is mended in time, all arrives that was under way.
    void set_cut(bool is_cut);
    /// Their connections break, and what was under way on them is lost. New ones can take their place.
    void break_sockets();
    /// The same, but nobody is told, as after a change of network.
    void silence_sockets();
    /// Ends all lines for good, with a word to both sides.
    void end_sockets();

    /// Nothing is on its way.
    bool is_quiet() const { return _under_way.empty(); }
    /// For whoever wants to know what leaves the device.
    Signal<HttpRequest> requested;
    /// Something is about to arrive, at either end.
    Signal<> arriving;

    Task<HttpReply> fetch(HttpRequest request) override;
    std::unique_ptr<WebSocket> open_socket(HttpRequest request) override;

private:
    class Socket;
    class Connection;

    void ready() override;
    /// Does it at the start of a frame, once it had time to arrive.
    void _send(std::function<void()> arrive);
    void _hand_over();
    std::int64_t _now() const; ///< in microseconds

    const ServerSettings _settings;
    std::shared_ptr<BackEnd> _back_end;
    std::vector<std::shared_ptr<Connection>> _connections;
    std::deque<std::pair<std::int64_t, std::function<void()>>> _under_way;
    std::int64_t _back_end_ahead = 0; ///< of this tree's clock, in microseconds
    std::int64_t _cut_since = -1;
    Timer _alarm;
};

/// Where the game finds that back end.
class InsideServer final : public HomeServer {
public:
    Task<std::optional<Endpoint>> reach() override;
};
