#pragma once
#include "engine/scene/timer.h"
#include "game/connections/online/session/home_server.h"
#include "server/base/back_end.h"
#include <deque>

/// Connects the game to a back end in the same process, on the game's own clock: for tests, pictures of the game and
/// the gallery. Waiting a minute takes one step of the tree, and the connection can be made as bad as necessary.
///
/// All addresses lead to this back end.
class InsideNetwork final : public Network {
public:
    explicit InsideNetwork(ServerSettings settings = {});
    /// Connects to the back end of another game in this process. Their trees have to take turns, by steps of the same
    /// length.
    explicit InsideNetwork(std::shared_ptr<BackEnd> back_end) : _back_end(std::move(back_end)) { }
    ~InsideNetwork() override;

    BackEnd& back_end() { return *_back_end; }
    const std::shared_ptr<BackEnd>& shared_back_end() const { return _back_end; }
    /// Restarts the back end as after a crash: all connections are lost, and only the data in its folder remains. Other
    /// games must have released it before, with `use(nullptr)`.
    void restart();
    /// Changes to another back end. With null, there is none, and the tree can't run until the next call.
    void use(std::shared_ptr<BackEnd> back_end);

    // Network trouble
    double delay = 0; ///< in each direction, in seconds
    int lost_answers = 0; ///< how many of the next answers get lost after the back end has done its part
    std::deque<HttpReply> answers; ///< replies to the next requests, in place of the back end's; for example {503}
    int refused_sockets = 0; ///< how many of the next sockets don't open
    /// Stops everything in both directions, without notice. If it goes on in time, what was on its way still arrives.
    void set_cut(bool is_cut);
    /// Breaks all connections. What was on its way is lost, but new connections can resume the lines.
    void break_sockets();
    /// The same without notice, as after a change of network.
    void silence_sockets();
    /// Ends all lines for good and notifies both sides.
    void end_sockets();

    /// True if nothing is on its way.
    bool is_quiet() const { return _under_way.empty(); }
    /// Emitted for each request that leaves the device.
    Signal<HttpRequest> requested;
    /// Emitted before something arrives at either end.
    Signal<> arriving;

    Task<HttpReply> fetch(HttpRequest request) override;
    std::unique_ptr<WebSocket> open_socket(HttpRequest request) override;

private:
    class Socket;
    class Connection;

    void ready() override;
    /// Calls `arrive` at the start of a frame, after the delay.
    void _send(std::function<void()> arrive);
    void _deliver();
    std::int64_t _now() const; ///< in microseconds

    const ServerSettings _settings;
    std::shared_ptr<BackEnd> _back_end;
    std::vector<std::shared_ptr<Connection>> _connections;
    std::deque<std::pair<std::int64_t, std::function<void()>>> _under_way; ///< with the time of arrival
    std::int64_t _back_end_ahead = 0; ///< how far its clock is ahead of this tree's, in microseconds
    std::int64_t _cut_since = -1; ///< -1 while nothing is cut
    Timer _alarm;
};

/// Leads the game to the back end of the InsideNetwork.
class InsideServer final : public HomeServer {
public:
    Task<std::optional<Endpoint>> reach() override;
};
