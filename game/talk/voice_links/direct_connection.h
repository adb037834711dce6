#pragma once
#include "game/talk/voice_links/link_thread.h"
#include "game/talk/voice_links/peer_connection.h"
#include <atomic>

class DirectLink;
class Mailbox;

/// Real connections, over whatever network the device is in.
class DirectConnections final : public PeerConnections {
public:
    /// After all connections that it has made. Waits for their far halves, which write to this game's mailbox.
    ~DirectConnections() override;
    std::unique_ptr<PeerConnection> make(const Json& ice_servers) override;

private:
    std::shared_ptr<LinkThread> _thread; ///< begins with the first connection
};

/// The half of a connection that the game sees.
class DirectConnection final : public PeerConnection {
public:
    DirectConnection(std::shared_ptr<LinkThread> thread, const Json& ice_servers);
    ~DirectConnection() override;

    void make_offer() override;
    bool set_remote_description(const std::string& type, const std::string& sdp) override;
    void add_candidate(const Candidate& candidate) override;
    bool send(Channel channel, std::string packet) override;

    /// What its other half tells.
    void follow(State state, bool has_channels);

private:
    /// Known to both threads, touched only on that of the links but for what is atomic.
    struct Far {
        std::unique_ptr<DirectLink> link;
        std::atomic<bool> is_congested = false; ///< a packet was dropped
    };
    template <class Work> void _run(Work work);

    const std::shared_ptr<LinkThread> _thread;
    const std::shared_ptr<Far> _far;
    std::string _offered_id; ///< comes back in the answer
};
