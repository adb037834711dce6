#pragma once
#include "game/talk/voice_links/link_thread.h"
#include <deque>
#include <openssl/ssl.h>
#include <string>
#include <string_view>

/// Encrypts packets between two devices (DTLS). The other device has to show the certificate whose fingerprint it has
/// sent.
class SecureLine {
public:
    struct Callbacks {
        std::function<void(std::string_view)> send; ///< sends an encrypted packet
        std::function<void(std::string)> receive; ///< takes a decrypted packet
        std::function<void(bool is_secure)> changed; ///< false: it has failed, or the other device has ended it
    };
    /// If `begins` is true, this side starts the handshake. Otherwise, it waits for the other one.
    SecureLine(GMainContext* context, bool begins, std::string other_fingerprint, Callbacks callbacks);
    ~SecureLine();

    /// Returns the fingerprint of this device's certificate, which is new with each start of the game.
    static const std::string& own_fingerprint();
    /// Starts the handshake. Call when packets can reach the other device.
    void start();
    /// Takes an encrypted packet from the other device.
    void take(std::string_view packet);
    void send(std::string_view packet);

    static constexpr int LONGEST_PACKET = 1200; ///< in bytes; small enough for every network

private:
    static BIO_METHOD* _packets();
    static int _write(BIO* bio, const char* data, int size);
    static int _read(BIO* bio, char* data, int size);
    static long _control(BIO* bio, int command, long number, void* data);
    void _process();
    bool _shake_hands();
    bool _has_announced_certificate() const;
    void _end();

    GMainContext* const _context;
    const std::string _other_fingerprint;
    const Callbacks _callbacks;
    SSL* const _ssl;
    std::deque<std::string> _arrived;
    LinkTimer _resending; ///< sends lost packets of the handshake again
    enum { WAITING, SHAKING_HANDS, SECURE, ENDED } _state = WAITING;
};
