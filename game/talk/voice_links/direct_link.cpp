/*
 * Connects two devices in stages: libnice finds a path, SecureLine shakes hands over it, and
 * Channels opens on the encrypted line. Arriving packets climb from _receive() through the line
 * and the channels to _deliver(), which posts them to the game, and send() takes the opposite way
 * down to nice_agent_send(). The agent, the timer and the receive callback are attached to the
 * same GMainContext, so the members need no lock; the unread counter is atomic because the game's
 * side lowers it. The line exists from the first description on, but waits for a path.
 */
#include "game/talk/voice_links/direct_link.h"
#include "game/talk/voice_links/direct_connection.h"
#include <nice/interfaces.h>

using Text = std::unique_ptr<char, void (*)(void*)>;

static std::set<std::string> _own_addresses()
{
    // Leaves out loopback addresses, so an empty set means that there is no network.
    GList* list = nice_interfaces_get_local_ips(false);
    std::set<std::string> addresses;
    for (const GList* entry = list; entry; entry = entry->next)
        addresses.insert(static_cast<const char*>(entry->data));
    g_list_free_full(list, g_free);
    return addresses;
}

DirectLink::DirectLink(
    GMainContext* context, Mailbox::Address<DirectConnection> home, const std::vector<Server>& servers)
    : _context(context),
      _home(home),
      _agent(nice_agent_new_full(context, NICE_COMPATIBILITY_RFC5245,
          NiceAgentOption(NICE_AGENT_OPTION_ICE_TRICKLE | NICE_AGENT_OPTION_CONSENT_FRESHNESS))),
      _addresses(_own_addresses())
{
    g_object_set(_agent, "ice-tcp", false, "upnp", false, nullptr);
    if (_addresses.empty()) { // without any network, the device can still connect to itself
        NiceAddress loopback;
        nice_address_init(&loopback);
        nice_address_set_from_string(&loopback, "127.0.0.1");
        nice_agent_add_local_address(_agent, &loopback);
    }
    _next_check.start(_context, 1000, [this] { _check_network(); });
    _stream = nice_agent_add_stream(_agent, COMPONENT);
    // Relays add up, while the STUN server is a single property of the agent: with several in the
    // list, the last one counts.
    for (const Server& server : servers)
        if (server.is_relay)
            _has_relay |= nice_agent_set_relay_info(_agent, _stream, COMPONENT, server.host.c_str(), guint(server.port),
                server.user.c_str(), server.password.c_str(),
                server.uses_tcp ? NICE_RELAY_TYPE_TURN_TCP : NICE_RELAY_TYPE_TURN_UDP);
        else
            g_object_set(_agent, "stun-server", server.host.c_str(), "stun-server-port", guint(server.port), nullptr);
    gchar *user = nullptr, *password = nullptr;
    nice_agent_get_local_credentials(_agent, _stream, &user, &password);
    _own.user = Text(user, g_free).get();
    _own.password = Text(password, g_free).get();
    _own.fingerprint = SecureLine::own_fingerprint();
    _connect_signals();
}

void DirectLink::_connect_signals()
{
    constexpr auto follow =
        +[](NiceAgent*, guint, guint, guint state, DirectLink* link) { link->_on_state_changed(state); };
    constexpr auto tell = +[](NiceAgent*, NiceCandidate* found, DirectLink* link) { link->_report_candidate(*found); };
    constexpr auto receive = [](NiceAgent*, guint, guint, guint size, char* data, void* link) {
        static_cast<DirectLink*>(link)->_receive({data, size});
    };
    g_signal_connect(_agent, "component-state-changed", G_CALLBACK(follow), this);
    g_signal_connect(_agent, "new-candidate-full", G_CALLBACK(tell), this);
    nice_agent_attach_recv(_agent, _stream, COMPONENT, _context, receive, this);
}

DirectLink::~DirectLink()
{
    _channels = nullptr; // first, since this notifies the other device over the line
    _line = nullptr;
    // With a relay, the agent lives on until its closing is done, so nothing in it may still point
    // to this object.
    g_signal_handlers_disconnect_by_data(_agent, this);
    nice_agent_attach_recv(_agent, _stream, COMPONENT, _context, nullptr, nullptr);
    nice_agent_remove_stream(_agent, _stream);
    const auto end = [](GObject* agent, GAsyncResult*, void*) { g_object_unref(agent); };
    if (_has_relay)
        nice_agent_close_async(_agent, end, nullptr); // frees the place at the relay, or it is kept for ten minutes
    else
        g_object_unref(_agent);
}

// Exchanging descriptions -------------------------------------------------------------------------------------------

void DirectLink::make_offer(const std::string& media_id)
{
    _own.media_id = media_id;
    g_object_set(_agent, "controlling-mode", true, nullptr);
    _describe("offer", "actpass");
}

void DirectLink::_describe(const char* type, const char* setup)
{
    _own.setup = setup;
    // Posted before gathering starts, so the game gets the description ahead of the candidates
    // that belong to it.
    _home.post([type = std::string(type), text = _own.text()](
                   DirectConnection& connection) { connection.described.emit(type, text); });
    nice_agent_gather_candidates(_agent, _stream);
}

void DirectLink::_report_candidate(NiceCandidate& candidate)
{
    const Text line(nice_agent_generate_local_candidate_sdp(_agent, &candidate), g_free);
    PeerConnection::Candidate found{_own.media_id, 0, std::string(line.get()).substr(2)}; // without "a="
    _home.post([found = std::move(found)](DirectConnection& connection) { connection.candidate_found.emit(found); });
}

// An offer with "actpass" makes this side begin and answer "active"; the offering device reads
// that and waits. After an offer with "active", this side waits and answers "passive", and the
// other one begins. Either way, exactly one side starts. Only the first description counts, as a
// second would replace a line in use.
void DirectLink::take_description(const SessionDescription& other, bool is_offer)
{
    if (_line)
        return;
    // The device that answers decides who starts the handshake, and prefers to do so itself. Its answer says which one
    // it is.
    const bool begins = is_offer ? other.setup != "active" : other.setup == "passive";
    _other_port = other.port;
    // Created before the remote credentials are set, so that packets and state changes find a
    // line.
    _line = std::make_unique<SecureLine>(_context, begins, other.fingerprint,
        SecureLine::Callbacks{
            [this](std::string_view packet) {
                nice_agent_send(_agent, _stream, COMPONENT, guint(packet.size()), packet.data());
            },
            [this](const std::string& packet) {
                if (_channels)
                    _channels->take(packet);
            },
            [this](bool is_secure) { _open_channels(is_secure); },
        });
    nice_agent_set_remote_credentials(_agent, _stream, other.user.c_str(), other.password.c_str());
    if (!is_offer)
        return;
    // The offering device controls the choice of the path, so the answering one must not.
    g_object_set(_agent, "controlling-mode", false, nullptr);
    _own.media_id = other.media_id;
    _describe("answer", begins ? "active" : "passive");
}

void DirectLink::add_candidate(const std::string& line)
{
    if (line.empty()) {
        nice_agent_peer_candidate_gathering_done(_agent, _stream);
        return;
    }
    // Puts back the "a=" that _report_candidate() takes off.
    NiceCandidate* candidate = nice_agent_parse_remote_candidate_sdp(_agent, _stream, ("a=" + line).c_str());
    if (!candidate)
        return; // of a kind that can't be used here
    // The list and its candidate still belong to this method after the call, so both are freed,
    // whether used or not.
    GSList* list = g_slist_append(nullptr, candidate);
    if (candidate->transport == NICE_CANDIDATE_TRANSPORT_UDP && candidate->component_id == COMPONENT)
        nice_agent_set_remote_candidates(_agent, _stream, COMPONENT, list);
    g_slist_free_full(list, [](void* done) { nice_candidate_free(static_cast<NiceCandidate*>(done)); });
}

// The path ----------------------------------------------------------------------------------------------------------

void DirectLink::_on_state_changed(guint state)
{
    switch (state) {
    case NICE_COMPONENT_STATE_CONNECTED:
    case NICE_COMPONENT_STATE_READY:
        // A path is not yet a connection: CONNECTED is reported by the channels' callback. Both
        // states may arrive in turn, and the line ignores a second start.
        if (_line)
            _line->start();
        return;
    case NICE_COMPONENT_STATE_FAILED:
        return _report_state(PeerConnection::FAILED, false);
    case NICE_COMPONENT_STATE_DISCONNECTED:
        return;
    default:
        // Once channels exist, a new search for a path is not reported, so the game keeps its open
        // channels.
        if (!_channels)
            _report_state(PeerConnection::CONNECTING, false);
    }
}

/// Reports a failure as soon as the device has left its network, so that the game reconnects at once, not after a
/// timeout. Also does so if no path was found yet, since one may start at the new address.
void DirectLink::_check_network()
{
    std::set<std::string> now = _own_addresses();
    if (now == std::exchange(_addresses, now))
        return;
    NiceCandidate *local = nullptr, *remote = nullptr;
    char address[NICE_ADDRESS_STRING_LEN] = "";
    if (nice_agent_get_selected_pair(_agent, _stream, COMPONENT, &local, &remote))
        nice_address_to_string(&local->base_addr, address);
    if (!now.contains(address))
        _report_state(PeerConnection::FAILED, false);
}

void DirectLink::_receive(std::string_view packet)
{
    if (_line)
        _line->take(packet);
}

void DirectLink::_open_channels(bool is_secure)
{
    // Losing a line that had channels is a disconnection; one that ends before it had any is a
    // failure.
    if (!is_secure)
        return _report_state(_channels ? PeerConnection::DISCONNECTED : PeerConnection::FAILED, false);
    _channels = std::make_unique<Channels>(_context, _other_port,
        Channels::Callbacks{
            [this](std::string_view packet) { _line->send(packet); },
            [this](int channel, std::string packet) { _deliver(channel, std::move(packet)); },
            [this](bool is_open) { _report_state(PeerConnection::CONNECTED, is_open); },
        });
}

void DirectLink::_report_state(PeerConnection::State state, bool has_channels)
{
    _home.post([state, has_channels](DirectConnection& connection) { connection.set_state(state, has_channels); });
}

/// Passes a packet on to the game, unless the other device sends more than anybody could listen to.
void DirectLink::_deliver(int channel, std::string packet)
{
    constexpr int MOST_UNREAD = 64;
    constexpr std::size_t LONGEST = 2048;
    if ((channel != PeerConnection::VOICE && channel != PeerConnection::CONTROL) || packet.size() > LONGEST
        || *_unread >= MOST_UNREAD)
        return;
    // Only this method, on the link thread, raises the counter, so it can't pass 64 between the
    // check and this line. The posted closure lowers it, and holds its own pointer because the
    // link may be gone by then.
    ++*_unread;
    _home.post([unread = _unread, channel, packet = std::move(packet)](DirectConnection& connection) {
        --*unread;
        connection.received.emit(PeerConnection::Channel(channel), packet);
    });
}

bool DirectLink::send(PeerConnection::Channel channel, std::string_view packet)
{
    // Also returns false while there are no channels, which the game's half then counts as
    // congestion.
    return _channels && _channels->send(channel, packet, channel == PeerConnection::VOICE);
}
