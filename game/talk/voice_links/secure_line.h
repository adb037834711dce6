#pragma once
#include "game/talk/voice_links/link_thread.h"
#include <deque>
#include <openssl/ssl.h>
#include <string>
#include <string_view>

/// Encrypts packets between two devices (DTLS), once the other one has shown the certificate whose fingerprint he told.
class SecureLine {
public:
    struct Ends {
        std::function<void(std::string_view)> send; ///< into the open
        std::function<void(std::string)> receive; ///< what the other one meant
        std::function<void(bool is_secure)> changed; ///< false: it failed, or the other one has ended it
    };
    /// `begins`: this side does; else it waits for the other.
    SecureLine(GMainContext* context, bool begins, std::string other_fingerprint, Ends ends);
    ~SecureLine();

    /// Of the certificate that this device shows to all, new with each start of the game.
    static const std::string& own_fingerprint();
    /// From now on packets reach the other one.
    void start();
    /// What has come out of the open.
    void take(std::string_view packet);
    void send(std::string_view packet);

    static constexpr int LONGEST_PACKET = 1200; ///< gets through everywhere

private:
    static BIO_METHOD* _packets();
    static int _write(BIO* bio, const char* data, int size);
    static int _read(BIO* bio, char* data, int size);
    static long _control(BIO* bio, int command, long number, void* data);
    void _go_on();
    bool _shake_hands();
    bool _is_known() const;
    void _end();

    GMainContext* const _context;
    const std::string _other_fingerprint;
    const Ends _ends;
    SSL* const _ssl;
    std::deque<std::string> _arrived;
    LinkTimer _repeat; ///< of what may have got lost
    enum { WAITING, SHAKING_HANDS, SECURE, ENDED } _state = WAITING;
};
