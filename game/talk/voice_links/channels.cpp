#include "game/talk/voice_links/channels.h"
#include "game/talk/voice_links/secure_line.h"
#include <cstring>
#include <set>
#include <usrsctp.h>

// There is one SCTP library for the whole process. Its own thread only removes old addresses. Everything else happens
// on the LinkThread.

static constexpr int MOST_CHANNELS = 16;
static constexpr std::size_t LONGEST_PACKET = SecureLine::LONGEST_PACKET - 60; ///< encryption adds some bytes
/// How long to wait before sending a lost packet again, in milliseconds.
static constexpr int FIRST_WAIT = 300, SHORTEST_WAIT = 200, LONGEST_WAIT = 2000;
/// The packet size that the library assumes. After a loss, it only allows two packets of this size to be on their way.
/// With the real size, a voice, which needs little data but all the time, would have to wait.
static constexpr int SUPPOSED_PACKET = 8192;
static constexpr std::uint32_t BINARY = 53; ///< how browsers mark binary data

static std::set<void*>& _existing()
{
    static std::set<void*> channels;
    return channels;
}
static LinkTimer& _heartbeat()
{
    static LinkTimer timer;
    return timer;
}

void Channels::_start_library(GMainContext* context)
{
    constexpr int TICK = 20;
    static const bool IS_READY = [] {
        const auto send = [](void* channels, void* packet, std::size_t size, std::uint8_t, std::uint8_t) {
            // Drop larger packets: they bundle data that couldn't be sent in time and is too old to be useful.
            if (_existing().contains(channels) && size <= LONGEST_PACKET)
                static_cast<Channels*>(channels)->_callbacks.send({static_cast<const char*>(packet), size});
            return 0;
        };
        usrsctp_init_nothreads(0, send, nullptr);
        usrsctp_sysctl_set_sctp_ecn_enable(0);
        usrsctp_sysctl_set_sctp_asconf_enable(0);
        usrsctp_sysctl_set_sctp_auth_enable(0);
        return true;
    }();
    if (IS_READY && !_heartbeat().is_running())
        _heartbeat().start(context, TICK, [] { usrsctp_handle_timers(TICK); });
}

static sockaddr_conn _address(void* channels, int port)
{
    sockaddr_conn address{};
    address.sconn_family = AF_CONN;
    address.sconn_port = htons(std::uint16_t(port));
    address.sconn_addr = channels;
    return address;
}

template <class T> static void _set(struct socket* socket, int level, int option, const T& value)
{
    usrsctp_setsockopt(socket, level, option, &value, sizeof(value));
}

Channels::Channels(GMainContext* context, int other_port, Callbacks callbacks) : _callbacks(std::move(callbacks))
{
    _start_library(context);
    _existing().insert(this);
    usrsctp_register_address(this);
    const auto receive = [](struct socket*, sctp_sockstore, void* data, std::size_t size, sctp_rcvinfo info, int flags,
                             void* channels) {
        const std::unique_ptr<void, void (*)(void*)> owned(data, std::free);
        auto& self = *static_cast<Channels*>(channels);
        if (data && flags & MSG_NOTIFICATION)
            self._note_change(data, size);
        else if (data)
            self._callbacks.receive(info.rcv_sid, std::string(static_cast<const char*>(data), size));
        return 1;
    };
    _socket = usrsctp_socket(AF_CONN, SOCK_STREAM, IPPROTO_SCTP, receive, nullptr, 0, this);
    if (!_socket)
        return;
    usrsctp_set_non_blocking(_socket, 1);
    _set(_socket, SOL_SOCKET, SO_LINGER, linger{1, 0}); // closes at once
    _set(_socket, SOL_SOCKET, SO_SNDBUF, MAX_BUFFERED_BYTES);
    _set(_socket, IPPROTO_SCTP, SCTP_NODELAY, 1);
    _set(_socket, IPPROTO_SCTP, SCTP_ENABLE_STREAM_RESET, sctp_assoc_value{SCTP_ALL_ASSOC, 1});
    _set(_socket, IPPROTO_SCTP, SCTP_INITMSG, sctp_initmsg{MOST_CHANNELS, MOST_CHANNELS, 0, 0});
    _set(_socket, IPPROTO_SCTP, SCTP_RTOINFO, sctp_rtoinfo{0, FIRST_WAIT, LONGEST_WAIT, SHORTEST_WAIT});
    sctp_event event{};
    event.se_assoc_id = SCTP_ALL_ASSOC;
    event.se_type = SCTP_ASSOC_CHANGE;
    event.se_on = 1;
    _set(_socket, IPPROTO_SCTP, SCTP_EVENT, event);

    // Both ends connect, no matter which one is first.
    sockaddr_conn own = _address(this, PORT), other = _address(this, other_port);
    usrsctp_bind(_socket, reinterpret_cast<sockaddr*>(&own), sizeof(own));
    usrsctp_connect(_socket, reinterpret_cast<sockaddr*>(&other), sizeof(other));
    sctp_paddrparams path{};
    std::memcpy(&path.spp_address, &other, sizeof(other));
    path.spp_flags = SPP_PMTUD_DISABLE;
    path.spp_pathmtu = SUPPOSED_PACKET;
    _set(_socket, IPPROTO_SCTP, SCTP_PEER_ADDR_PARAMS, path);
}

Channels::~Channels()
{
    if (_socket)
        usrsctp_close(_socket); // also notifies the other end
    usrsctp_deregister_address(this);
    _existing().erase(this);
    if (_existing().empty())
        _heartbeat().stop();
}

void Channels::take(std::string_view packet)
{
    usrsctp_conninput(this, packet.data(), packet.size(), 0);
}

bool Channels::send(int channel, std::string_view data, bool is_fleeting)
{
    sctp_sendv_spa how{};
    how.sendv_flags = SCTP_SEND_SNDINFO_VALID;
    how.sendv_sndinfo.snd_sid = std::uint16_t(channel);
    how.sendv_sndinfo.snd_ppid = htonl(BINARY);
    how.sendv_sndinfo.snd_flags = SCTP_EOR;
    if (is_fleeting) {
        how.sendv_sndinfo.snd_flags |= SCTP_UNORDERED;
        how.sendv_flags |= SCTP_SEND_PRINFO_VALID;
        how.sendv_prinfo.pr_policy = SCTP_PR_SCTP_RTX; // sent again as often as pr_value says: never
    }
    return usrsctp_sendv(_socket, data.data(), data.size(), nullptr, 0, &how, sizeof(how), SCTP_SENDV_SPA, 0) >= 0;
}

void Channels::_note_change(const void* notification, std::size_t size)
{
    const auto& change = *static_cast<const sctp_notification*>(notification);
    if (size < sizeof(sctp_assoc_change) || change.sn_header.sn_type != SCTP_ASSOC_CHANGE)
        return;
    const int state = change.sn_assoc_change.sac_state;
    if (state == SCTP_COMM_UP || state == SCTP_RESTART)
        _callbacks.changed(true);
    else
        _callbacks.changed(false);
}
