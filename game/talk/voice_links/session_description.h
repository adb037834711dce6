#pragma once
#include <optional>
#include <string>
#include <string_view>

/// The description of a connection that only has data channels, in the format that browsers use (SDP).
struct SessionDescription {
    std::string user, password; ///< by which the devices recognize each other's packets
    std::string fingerprint; ///< of the certificate: 32 numbers, as in "0A:FF:…"
    std::string setup; ///< who starts the handshake: "active", "passive", or "actpass" if either can
    std::string media_id = "0";
    int port = 5000; ///< of the channels, within the connection

    /// Returns nothing if the text is invalid, or describes another kind of connection.
    static std::optional<SessionDescription> parse(std::string_view sdp);
    std::string text() const;
};

/// The address of a server that helps to find a path.
struct IceServer {
    bool is_relay = false; ///< forwards all packets; otherwise, it only tells a device its public address
    bool uses_tcp = false;
    std::string host;
    int port = 3478;

    /// Reads addresses such as "stun:example.com" and "turn:192.0.2.1:3478?transport=tcp".
    static std::optional<IceServer> parse(std::string_view url);
};
