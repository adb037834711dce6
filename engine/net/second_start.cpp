/*
 * Passes a text from one process to another over a local socket. `hand_over` connects, writes and
 * closes, and the closing marks the end of the text. On the other side, `ready` starts a
 * `Listener`, whose thread collects each text and posts it to the node's mailbox, where `received`
 * is emitted. An empty text only probes for a listener.
 */
#include "engine/net/second_start.h"
#include "engine/net/streams.h"
#include "engine/scene/mailbox.h"
#include "engine/scene/tree.h"
#include <boost/asio/local/stream_protocol.hpp>
#include <boost/asio/read.hpp>
#include <thread>

using Local = asio::local::stream_protocol;

static constexpr std::size_t LONGEST_PLACE = 100; ///< a limit of the system
static constexpr std::size_t MOST_WORDS = 4096;

bool SecondStart::hand_over(const std::filesystem::path& place, const std::string& words)
{
    if (place.native().size() > LONGEST_PLACE)
        return false;
    asio::io_context context;
    Local::socket socket(context);
    Fault fault;
    socket.connect(Local::endpoint(place.string()), fault);
    if (!fault)
        asio::write(socket, asio::buffer(words), fault);
    return !fault;
}

/// Accepts connections on a thread of its own.
class SecondStart::Listener {
public:
    explicit Listener(Mailbox::Address<SecondStart> home) : _home(home) { }
    ~Listener()
    {
        // The handlers use `this`, so the thread must have ended before the members go.
        _context.stop();
        if (_thread.joinable())
            _thread.join();
    }
    /// Returns false if the system doesn't allow it.
    bool open(const Local::endpoint& place)
    {
        Fault fault;
        _acceptor.open(place.protocol(), fault);
        _acceptor.bind(place, fault);
        if (!fault)
            _acceptor.listen(Local::acceptor::max_listen_connections, fault);
        if (fault)
            return false;
        // Must come before the thread starts, as `run` returns at once when no work is pending.
        _accept_next();
        _thread = std::thread([this] { _context.run(); });
        return true;
    }

private:
    struct Client {
        explicit Client(Local::socket socket) : socket(std::move(socket)) { }
        Local::socket socket;
        std::string words;
    };

    void _accept_next()
    {
        _acceptor.async_accept([this](Fault fault, Local::socket socket) {
            if (fault)
                return;
            const auto client = std::make_shared<Client>(std::move(socket));
            // Ends when the sender closes or the limit is reached: of 5000 bytes, the first 4096
            // arrive. The fault is ignored, as the normal end of the stream is one too. `client`
            // keeps the socket and the text alive until then.
            asio::async_read(
                client->socket, asio::dynamic_buffer(client->words, MOST_WORDS), [this, client](Fault, std::size_t) {
                    if (!client->words.empty())
                        _home.post([words = client->words](SecondStart& start) { start.received.emit(words); });
                });
            _accept_next();
        });
    }

    Mailbox::Address<SecondStart> _home;
    asio::io_context _context{1};
    Local::acceptor _acceptor{_context};
    std::thread _thread;
};

SecondStart::SecondStart(std::filesystem::path place) : _place(std::move(place)) { }

SecondStart::~SecondStart()
{
    std::error_code ignored;
    // Without a listener, the file may belong to another game and must stay.
    if (_listener)
        std::filesystem::remove(_place, ignored);
}

void SecondStart::ready()
{
    // `hand_over` also returns false for a path that is too long, which could make the endpoint's
    // constructor throw below.
    if (_place.native().size() > LONGEST_PLACE || hand_over(_place, ""))
        return; // another game of this player is already listening
    std::error_code ignored;
    std::filesystem::remove(_place, ignored); // left by a game that was killed
    _listener = std::make_unique<Listener>(service<Mailbox>().address_of(*this));
    if (!_listener->open(Local::endpoint(_place.string())))
        _listener.reset();
}
