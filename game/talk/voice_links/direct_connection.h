#pragma once
#include "game/talk/voice_links/link_thread.h"
#include "game/talk/voice_links/peer_connection.h"
#include <atomic>

class DirectLink;
class Mailbox;

/// Creates real connections, over the device's network.
class DirectConnections final : public PeerConnections {
public:
    /// Destroy this after all its connections. Waits for their DirectLinks, which post to this game's mailbox.
    ~DirectConnections() override;
    std::unique_ptr<PeerConnection> make(const Json& ice_servers) override;

private:
    std::shared_ptr<LinkThread> _thread; ///< started with the first connection
};

/// The half of a connection that the game uses. The other half is a DirectLink.
class DirectConnection final : public PeerConnection {
public:
    DirectConnection(std::shared_ptr<LinkThread> thread, const Json& ice_servers);
    ~DirectConnection() override;

    void make_offer() override;
    bool set_remote_description(const std::string& type, const std::string& sdp) override;
    void add_candidate(const Candidate& candidate) override;
    bool send(Channel channel, std::string packet) override;

    /// Called with the new state of the DirectLink.
    void set_state(State state, bool has_channels);

private:
    /// Shared by both threads. Apart from the atomic member, only the LinkThread may use it.
    struct Shared {
        std::unique_ptr<DirectLink> link;
        std::atomic<bool> is_congested = false; ///< a packet was dropped
    };
    template <class Work> void _run(Work work);

    const std::shared_ptr<LinkThread> _thread;
    const std::shared_ptr<Shared> _shared;
    std::string _offered_id; ///< identifies this device's last offer; the answer has to repeat it
};
