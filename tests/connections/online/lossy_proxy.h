/*
 * Relays data between clients that connect to `port` and a server on another port of the same
 * machine, and can break or silence connections on demand. The constructor opens the listener and
 * starts one thread, which alone handles the connections; a test steers it through the atomic
 * members. In each round the thread polls the sockets, hands those with news to `_pass_on`,
 * forgets connections that are over, and then accepts a new one.
 */
#pragma once
#include <arpa/inet.h>
#include <atomic>
#include <poll.h>
#include <string_view>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <vector>

/// A proxy for a port of this machine that loses data. Only WebSocket connections are disturbed; single requests pass.
class LossyProxy {
public:
    explicit LossyProxy(int far_port) : _far(_place(far_port))
    {
        // Port 0 lets the system pick a free port, which getsockname reads back below.
        sockaddr_in near = _place(0);
        socklen_t size = sizeof near;
        ::bind(_listener, reinterpret_cast<sockaddr*>(&near), size);
        ::listen(_listener, 100);
        ::getsockname(_listener, reinterpret_cast<sockaddr*>(&near), &size);
        port = ntohs(near.sin_port);
        // Comes last because the thread uses the listener. Clients that connect before its first
        // round wait in the listener's queue.
        _thread = std::jthread([this](const std::stop_token& end) { _serve(end); });
    }

    int port = 0;
    /// How many packets pass on each WebSocket connection after its start. The next one is lost, and the connection
    /// breaks.
    std::atomic<int> packets_that_pass = 1'000'000'000;
    /// Set it to silence all current connections for ever, as after a change of network. It becomes false once they are
    /// silent.
    std::atomic<bool> silences = false;
    std::atomic<int> cuts = 0;

private:
    struct Connection {
        int near = -1, far = -1;
        bool is_open = false;
        int packets = 0;
        bool is_silent = false, is_over = false;
    };

    static sockaddr_in _place(int port)
    {
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_port = htons(std::uint16_t(port));
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        return place;
    }
    void _serve(const std::stop_token& end)
    {
        while (!end.stop_requested()) {
            const bool falls_silent = silences.exchange(false);
            std::vector<pollfd> sockets{{_listener, POLLIN, 0}};
            for (Connection& connection : _connections) {
                connection.is_silent |= falls_silent;
                // poll skips negative descriptors, so a silent connection is no longer read. Its
                // sockets stay open until the proxy ends, and neither side sees a close.
                sockets.push_back({connection.is_silent ? -1 : connection.near, POLLIN, 0});
                sockets.push_back({connection.is_silent ? -1 : connection.far, POLLIN, 0});
            }
            ::poll(sockets.data(), sockets.size(), 10);
            // Entry 0 is the listener, and connection i has the entries 2i+1 and 2i+2, so
            // connection 1 has 3 and 4. The list must not change before this loop ends.
            for (std::size_t i = 0; i < _connections.size(); i++) {
                if (sockets[2 * i + 1].revents)
                    _pass_on(_connections[i], _connections[i].near, _connections[i].far);
                // The near side may just have ended the connection, which closes both sockets.
                if (sockets[2 * i + 2].revents && !_connections[i].is_over)
                    _pass_on(_connections[i], _connections[i].far, _connections[i].near);
            }
            std::erase_if(_connections, [](const Connection& connection) { return connection.is_over; });
            if (sockets[0].revents) {
                Connection& connection = _connections.emplace_back();
                connection.near = ::accept(_listener, nullptr, nullptr);
                connection.far = ::socket(AF_INET, SOCK_STREAM, 0);
                ::connect(connection.far, reinterpret_cast<const sockaddr*>(&_far), sizeof _far);
            }
        }
        for (Connection& connection : _connections)
            _end(connection);
        ::close(_listener);
    }
    void _pass_on(Connection& connection, int from, int to)
    {
        char bytes[65536];
        // 0 means that the sender has closed, a negative size is an error. Either ends both sides.
        const auto size = ::recv(from, bytes, sizeof bytes, 0);
        if (size <= 0)
            return _end(connection);
        // the server's first message on a WebSocket
        connection.is_open |= std::string_view(bytes, std::size_t(size)).find(R"({"line")") != std::string_view::npos;
        // The opening packet is number 0, and both directions share the counter. With a limit of
        // 2, the numbers 0, 1 and 2 pass, and 3 is dropped.
        if (connection.is_open && connection.packets++ > packets_that_pass) {
            cuts++;
            return _end(connection);
        }
        ::send(to, bytes, std::size_t(size), MSG_NOSIGNAL);
    }
    static void _end(Connection& connection)
    {
        ::close(connection.near);
        ::close(connection.far);
        connection.is_over = true;
    }

    const sockaddr_in _far;
    const int _listener = ::socket(AF_INET, SOCK_STREAM, 0);
    std::vector<Connection> _connections;
    // Declared last, so it is destroyed first: the thread is stopped and joined while the
    // connections still exist.
    std::jthread _thread;
};
