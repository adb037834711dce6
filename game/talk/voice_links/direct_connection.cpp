/*
 * Hands the game's calls on a peer connection over to the link thread. Each call becomes a closure
 * that is queued there and works on the DirectLink inside Shared, while descriptions, candidates,
 * packets and state changes come back through the mailbox address taken in the constructor.
 * Because the queue keeps its order, creating the link, using it and destroying it need no lock.
 * Only the congestion flag is touched by both threads.
 */
#include "game/talk/voice_links/direct_connection.h"
#include "engine/scene/tree.h"
#include "game/talk/voice_links/direct_link.h"

DirectConnections::~DirectConnections()
{
    // The connections have only queued the destruction of their links, so this waits until that
    // has happened.
    if (_thread)
        _thread->finish();
}

std::unique_ptr<PeerConnection> DirectConnections::make(const Json& ice_servers)
{
    if (!_thread)
        _thread = LinkThread::shared();
    return std::make_unique<DirectConnection>(_thread, ice_servers);
}

/// Returns the addresses of a server. As in browsers, a single address can replace the list.
static Json _urls_of(const Json& entry)
{
    const std::string single = text_in(entry, "urls");
    return single.empty() ? list_in(entry, "urls") : Json::array({single});
}

static std::vector<DirectLink::Server> _read(const Json& ice_servers)
{
    constexpr std::size_t MOST = 8;
    std::vector<DirectLink::Server> servers;
    for (const Json& entry : ice_servers)
        for (const Json& url : _urls_of(entry))
            if (const auto server = IceServer::parse(url.is_string() ? url.get<std::string>() : "");
                server && servers.size() < MOST)
                servers.push_back({*server, text_in(entry, "username"), text_in(entry, "credential")});
    return servers;
}

DirectConnection::DirectConnection(std::shared_ptr<LinkThread> thread, const Json& ice_servers)
    : _thread(std::move(thread)),
      _shared(std::make_shared<Shared>())
{
    _thread->run(
        [shared = _shared, context = _thread->context(), home = service<Mailbox>().address_of(*this),
            servers = _read(ice_servers)] { shared->link = std::make_unique<DirectLink>(context, home, servers); });
}

DirectConnection::~DirectConnection()
{
    // Runs after all work queued earlier, so that work still finds its link. The closure holds
    // Shared, which therefore outlives this object.
    _thread->run([shared = _shared] { shared->link = nullptr; });
}

template <class Work> void DirectConnection::_run(Work work)
{
    _thread->run([shared = _shared, work = std::move(work)] { work(*shared->link); });
}

void DirectConnection::make_offer()
{
    // The count is shared by all connections, so an answer to one connection's offer "1" is
    // refused by another that has offered "2".
    static int count = 0;
    _offered_id = std::to_string(++count);
    _run([id = _offered_id](DirectLink& link) { link.make_offer(id); });
}

bool DirectConnection::set_remote_description(const std::string& type, const std::string& sdp)
{
    const auto other = SessionDescription::parse(sdp);
    const bool is_offer = type == "offer";
    if (!other || (!is_offer && other->media_id != _offered_id))
        return false;
    _run([other = *other, is_offer](DirectLink& link) { link.take_description(other, is_offer); });
    return true;
}

void DirectConnection::add_candidate(const Candidate& candidate)
{
    _run([line = candidate.line](DirectLink& link) { link.add_candidate(line); });
}

bool DirectConnection::send(Channel channel, std::string packet)
{
    if (!_has_channels)
        return false;
    _thread->run([shared = _shared, channel, packet = std::move(packet)] {
        if (!shared->link->send(channel, packet))
            shared->is_congested = true;
    });
    // The packet is only queued above, so the result usually tells of an earlier drop. Reading it
    // clears it: three drops between two calls are reported once.
    return !_shared->is_congested.exchange(false);
}

void DirectConnection::set_state(State state, bool has_channels)
{
    _state = state;
    _has_channels = has_channels;
    state_changed.emit();
}
