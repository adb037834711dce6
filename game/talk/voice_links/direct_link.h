#pragma once
#include "engine/scene/mailbox.h"
#include "game/talk/voice_links/channels.h"
#include "game/talk/voice_links/link_thread.h"
#include "game/talk/voice_links/peer_connection.h"
#include "game/talk/voice_links/secure_line.h"
#include "game/talk/voice_links/session_description.h"
#include <nice/agent.h>
#include <set>

class DirectConnection;

/// The half of a connection that runs on the LinkThread. Finds a path to the other device (ICE), encrypts it, and opens
/// the channels over it.
class DirectLink {
public:
    struct Server : IceServer {
        std::string user, password; ///< of a relay
    };
    DirectLink(GMainContext* context, Mailbox::Address<DirectConnection> home, const std::vector<Server>& servers);
    ~DirectLink();
    DirectLink(const DirectLink&) = delete;

    void make_offer(const std::string& media_id);
    /// Takes the description of the other device, which has made an offer or answers this one's.
    void take_description(const SessionDescription& other, bool is_offer);
    /// Takes an address at which the other device may be reached, in the form
    /// "candidate:1 1 UDP 2015363327 192.0.2.1 54321 typ host". An empty line ends the list.
    void add_candidate(const std::string& line);
    /// Returns false if the packet is dropped because too many are waiting.
    bool send(PeerConnection::Channel channel, std::string_view packet);

private:
    static constexpr guint COMPONENT = 1;

    void _connect_signals();
    void _describe(const char* type, const char* setup);
    void _report_candidate(NiceCandidate& candidate);
    void _on_state_changed(guint state);
    void _check_network();
    void _receive(std::string_view packet);
    void _open_channels(bool is_secure);
    void _report_state(PeerConnection::State state, bool has_channels);
    void _deliver(int channel, std::string packet);

    GMainContext* const _context;
    const Mailbox::Address<DirectConnection> _home;
    NiceAgent* const _agent;
    guint _stream = 0;
    bool _has_relay = false;
    std::set<std::string> _addresses; ///< of this device
    LinkTimer _next_check;
    SessionDescription _own;
    int _other_port = 0;
    std::shared_ptr<std::atomic<int>> _unread = std::make_shared<std::atomic<int>>(0); ///< packets for the game
    std::unique_ptr<SecureLine> _line;
    std::unique_ptr<Channels> _channels;
};
