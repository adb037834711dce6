/*
 * Carries UDP packets between two devices through a pair of sockets, one standing in for each
 * device. mislead() has to see the candidates of both first: it notes where a device really
 * listens and hands out the proxy's port instead. A background thread then receives what is sent
 * to those ports, drops a share of it and sends the rest on after a random delay, which can also
 * change the order of packets. The caller and that thread share the real addresses and the stop
 * flag, which are therefore atomic.
 */
#pragma once
#include "engine/base/json.h"
#include <arpa/inet.h>
#include <atomic>
#include <chrono>
#include <fmt/format.h>
#include <poll.h>
#include <queue>
#include <random>
#include <string>
#include <thread>
#include <unistd.h>

/// A proxy between two devices on this machine, which loses some packets and delays the others.
class BadNetwork {
public:
    BadNetwork(double loss, int most_delay) : _loss(loss), _most_delay(most_delay)
    {
        for (End& end : _ends) {
            end.socket = socket(AF_INET, SOCK_DGRAM, 0);
            sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {INADDR_ANY}};
            socklen_t size = sizeof(address);
            bind(end.socket, reinterpret_cast<sockaddr*>(&address), size);
            // Binding to port 0 lets the system choose a free port, which must be read back to be
            // told to the devices.
            getsockname(end.socket, reinterpret_cast<sockaddr*>(&address), &size);
            end.port = ntohs(address.sin_port);
        }
        _thread = std::thread([this] { _carry(); });
    }
    ~BadNetwork()
    {
        _is_over = true;
        // The thread uses the sockets until it ends, so they may be closed only after the join.
        _thread.join();
        for (const End& end : _ends)
            close(end.socket);
    }

    /// Replaces the addresses in a device's candidates by the proxy's own, and returns them for the other device. A
    /// candidate is [media id, media index, "candidate:1 1 UDP 2015363327 192.0.2.1 54321 typ host"].
    Json mislead(int device, const Json& candidates)
    {
        // Only the first IPv4 candidate over UDP is replaced and returned. The others are left
        // out, because a device that learned them could reach its peer without the proxy.
        for (const Json& candidate : candidates) {
            char host[64] = "";
            int port = 0;
            const std::string line = candidate[2];
            if (std::sscanf(line.c_str(), "candidate:%*s 1 UDP %*s %63s %d typ host", host, &port) != 2
                || std::string_view(host).find(':') != std::string_view::npos)
                continue;
            End& end = _ends[device];
            end.host = inet_addr(host);
            end.device_port = port;
            return Json::array({{candidate[0], candidate[1],
                fmt::format("candidate:1 1 UDP 2015363327 {} {} typ host", host, end.port)}});
        }
        return Json::array();
    }

private:
    using Clock = std::chrono::steady_clock;
    /// The address at which the other device sees this one.
    struct End {
        int socket = -1, port = 0;
        std::atomic<in_addr_t> host = 0;
        std::atomic<int> device_port = 0;
    };
    struct Packet {
        Clock::time_point due;
        int to;
        std::string data;
        // A priority_queue has its greatest element on top, so the comparison is reversed to bring
        // up the packet that is due first.
        bool operator<(const Packet& other) const { return due > other.due; }
    };

    void _carry()
    {
        std::mt19937 random(1);
        std::uniform_real_distribution<double> chance;
        std::priority_queue<Packet> on_their_way;
        while (!_is_over) {
            pollfd arrivals[2] = {{_ends[0].socket, POLLIN, 0}, {_ends[1].socket, POLLIN, 0}};
            // Waiting at most 1 ms lets delayed packets leave on time, and the thread notice its
            // end, even when nothing arrives.
            poll(arrivals, 2, 1);
            for (int to = 0; to < 2; to++) {
                char data[2048];
                const ssize_t size = recv(_ends[to].socket, data, sizeof(data), MSG_DONTWAIT);
                // With a loss of 0.2, a draw of 0.15 loses the packet. A second draw sets the
                // delay: 0.25 with a most_delay of 100 gives 25,000 microseconds.
                if (size > 0 && chance(random) >= _loss)
                    on_their_way.push(
                        {Clock::now() + std::chrono::microseconds(int(1000 * _most_delay * chance(random))), to,
                            std::string(data, std::size_t(size))});
            }
            for (; !on_their_way.empty() && on_their_way.top().due <= Clock::now(); on_their_way.pop()) {
                const Packet& packet = on_their_way.top();
                const End& end = _ends[packet.to];
                // The host is already in network byte order, as inet_addr() returned it, so only
                // the port is converted.
                const sockaddr_in device{AF_INET, htons(std::uint16_t(end.device_port)), {end.host}, {}};
                // The packet comes from the address that the receiver knows.
                sendto(_ends[1 - packet.to].socket, packet.data.data(), packet.data.size(), 0,
                    reinterpret_cast<const sockaddr*>(&device), sizeof(device));
            }
        }
    }

    const double _loss;
    const int _most_delay; ///< in milliseconds
    End _ends[2];
    std::atomic<bool> _is_over = false;
    std::thread _thread;
};
