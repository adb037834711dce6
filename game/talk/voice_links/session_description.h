#pragma once
#include <optional>
#include <string>
#include <string_view>

/// What two devices tell each other about a connection that carries nothing but data channels, as browsers write it.
struct SessionDescription {
    std::string user, password; ///< by which their packets know each other
    std::string fingerprint; ///< of the certificate: 32 numbers, as in "0A:FF:…"
    std::string setup; ///< who begins with the encryption: "active", "passive", or "actpass" when either may
    std::string media_id = "0";
    int port = 5000; ///< of the channels, within the connection

    /// Nothing when it is none, or describes something else.
    static std::optional<SessionDescription> parse(std::string_view sdp);
    std::string text() const;
};

/// Where a server that helps to find a way can be reached.
struct IceServer {
    bool is_relay = false; ///< passes everything on; else it only tells a device how others see it
    bool uses_tcp = false;
    std::string host;
    int port = 3478;

    /// "stun:example.com", "turn:192.0.2.1:3478?transport=tcp"
    static std::optional<IceServer> parse(std::string_view url);
};
