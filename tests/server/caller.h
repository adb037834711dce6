#pragma once
#include "engine/base/json.h"
#include <arpa/inet.h>
#include <fmt/format.h>
#include <sys/socket.h>
#include <unistd.h>

inline const std::string DEVICE = R"({"device":"a text that only this device knows"})";

/// A client that sends any bytes to a port on this machine, and receives the replies.
class Caller {
public:
    explicit Caller(int port) : _socket(::socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(std::uint16_t(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        const timeval limit{10, 0};
        ::setsockopt(_socket, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
        ::connect(_socket, reinterpret_cast<sockaddr*>(&address), sizeof address);
    }
    ~Caller() { ::close(_socket); }

    void send(std::string_view bytes) { ::send(_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL); }
    /// Returns the data that is available, or waits for the next. Returns "" if the connection is closed.
    std::string receive_some()
    {
        char bytes[4096];
        const auto size = ::recv(_socket, bytes, sizeof bytes, 0);
        return {bytes, std::size_t(std::max<ssize_t>(0, size))};
    }
    /// Returns a whole reply, or "" if the connection is closed before its end.
    std::string receive_reply()
    {
        std::string heard;
        while (true) {
            const auto body = heard.find("\r\n\r\n");
            const auto length = heard.find("Content-Length: ");
            if (body != heard.npos && heard.size() >= body + 4 + std::size_t(std::atoi(heard.c_str() + length + 16)))
                return heard;
            const std::string more = receive_some();
            if (more.empty())
                return "";
            heard += more;
        }
    }
    /// Returns the status and the body of the reply.
    std::pair<int, Json> call(std::string_view name, std::string_view body, std::string_view token = "")
    {
        send(request(name, body, token));
        const std::string heard = receive_reply();
        if (heard.empty())
            return {0, Json()};
        return {std::atoi(heard.c_str() + 9), parse_json(heard.substr(heard.find("\r\n\r\n") + 4)).value_or(Json())};
    }
    static std::string request(std::string_view name, std::string_view body, std::string_view token = "")
    {
        return fmt::format(
            "POST /call/{} HTTP/1.1\r\nHost: x\r\nAuthorization: Bearer {}\r\nContent-Length: {}\r\n\r\n{}", name,
            token, body.size(), body);
    }

private:
    const int _socket;
};
