/*
 * Takes one TCP connection from the same machine by polling. After `open`, `accept` is repeated
 * until it returns true; then `receive` collects the input and `send` answers. Nothing runs the
 * context, as no operation is asynchronous.
 */
#include "engine/net/loopback_listener.h"
#include "engine/net/streams.h"

struct LoopbackListener::Sockets {
    asio::io_context context{1};
    Tcp::acceptor acceptor{context};
    Tcp::socket client{context};
};

LoopbackListener::LoopbackListener() : _sockets(std::make_unique<Sockets>()) { }
LoopbackListener::~LoopbackListener() = default;

int LoopbackListener::open()
{
    Tcp::acceptor& acceptor = _sockets->acceptor;
    // With port 0 the system chooses a free one, which `port` reports after `open`.
    const Tcp::endpoint anywhere(asio::ip::address_v4::loopback(), 0);
    Fault fault;
    acceptor.open(anywhere.protocol(), fault);
    if (!fault)
        acceptor.bind(anywhere, fault);
    if (!fault)
        acceptor.listen(asio::socket_base::max_listen_connections, fault);
    // Otherwise `accept` would wait for a browser.
    if (!fault)
        acceptor.non_blocking(true, fault);
    return fault.value();
}

int LoopbackListener::port() const
{
    Fault fault;
    return _sockets->acceptor.local_endpoint(fault).port();
}

bool LoopbackListener::accept()
{
    Fault fault;
    // An open client is kept, so later calls just return true.
    if (!_sockets->client.is_open())
        _sockets->acceptor.accept(_sockets->client, fault);
    if (_sockets->client.is_open())
        _sockets->client.non_blocking(true, fault);
    return _sockets->client.is_open();
}

bool LoopbackListener::receive(std::string& text)
{
    char block[16 * 1024]; // more than a browser sends; one block per call, as endless input must not block the game
    Fault fault;
    text.append(block, _sockets->client.read_some(asio::buffer(block), fault));
    // `would_block` means that nothing has arrived yet; the end of the input gives false.
    return !fault || fault == asio::error::would_block;
}

void LoopbackListener::send(const std::string& text)
{
    Fault fault;
    asio::write(_sockets->client, asio::buffer(text), fault); // short enough to be sent at once
    _sockets->client.shutdown(Tcp::socket::shutdown_send, fault);
}
