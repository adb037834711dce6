#pragma once
#include "game/talk/voice_links/link_thread.h"
#include <cstdint>
#include <string>
#include <string_view>

struct socket;

/// Numbered channels between two devices (SCTP). They split their data into packets, which the owner carries from one
/// device to the other. Packets may get lost.
class Channels {
public:
    struct Callbacks {
        std::function<void(std::string_view packet)> send; ///< carries a packet to the other device's `take`
        std::function<void(int channel, std::string data)> receive; ///< the other device has sent this data
        std::function<void(bool is_open)> changed; ///< the channels have been opened or closed
    };
    /// `other_port` is the port that the other device has announced.
    Channels(GMainContext* context, int other_port, Callbacks callbacks);
    ~Channels();

    /// Handles a packet from the other device.
    void take(std::string_view packet);
    /// Fleeting data is never sent twice, and may overtake earlier data. Returns false if the data is dropped because
    /// too much is waiting.
    bool send(int channel, std::string_view data, bool is_fleeting);

    static constexpr int PORT = 5000; ///< of this device
    static constexpr int MAX_BUFFERED_BYTES = 16'384; ///< in the send buffer

private:
    static void _start_library(GMainContext* context);
    void _note_change(const void* notification, std::size_t size);

    const Callbacks _callbacks;
    struct socket* _socket = nullptr;
};
