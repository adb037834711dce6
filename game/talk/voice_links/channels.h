#pragma once
#include "game/talk/voice_links/link_thread.h"
#include <cstdint>
#include <string>
#include <string_view>

struct socket;

/// Channels between two devices, over packets that may get lost (SCTP).
class Channels {
public:
    struct Callbacks {
        std::function<void(std::string_view)> send;
        std::function<void(int channel, std::string)> receive;
        std::function<void(bool is_open)> changed;
    };
    Channels(GMainContext* context, int other_port, Callbacks callbacks);
    ~Channels();

    void take(std::string_view packet);
    /// A fleeting packet is never sent twice, and may overtake earlier ones. Returns false if the packet is dropped
    /// because too much data is waiting.
    bool send(int channel, std::string_view data, bool is_fleeting);

    static constexpr int PORT = 5000;
    static constexpr int MOST_WAITING = 16'384; ///< bytes

private:
    static void _start_library(GMainContext* context);
    void _note_change(const void* notification, std::size_t size);

    const Callbacks _callbacks;
    struct socket* _socket = nullptr;
};
