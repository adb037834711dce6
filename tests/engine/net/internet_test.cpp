/*
 * Runs the HTTP and WebSocket client against real sockets on the loopback network. The fixture
 * holds a tree with the client service and, after open(), a real server; until() steps the tree in
 * real time until a condition holds, and fetch() builds on it. Where a test needs a peer that
 * misbehaves or shows the raw bytes, it uses a bare acceptor, a LoopbackListener or a DeadMachine
 * instead of the server. The replaced getaddrinfo() gives one name two addresses, so that the
 * change from one machine to the next can be tested.
 */
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/files/folder.h"
#include "engine/images/codec.h"
#include "engine/net/internet.h"
#include "engine/net/loopback_listener.h"
#include "engine/net/streams.h"
#include "engine/scene/mailbox.h"
#include "engine/scene/tree.h"
#include "server/host/host.h"
#include "tests/engine/net/certificate.h"
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <thread>

/// Replaces the system's function, and adds a name that stands for two machines.
extern "C" int getaddrinfo(const char* name, const char* port, const addrinfo* hints, addrinfo** found)
{
    // RTLD_NEXT finds the definition that follows this one in the search order. A plain call would
    // end up here again.
    static const auto look_up = reinterpret_cast<decltype(&getaddrinfo)>(::dlsym(RTLD_NEXT, "getaddrinfo"));
    if (!name || std::string_view(name) != "two-machines")
        return look_up(name, port, hints, found);
    const int fault = look_up("127.0.0.2", port, hints, found);
    return fault != 0 ? fault : look_up("127.0.0.1", port, hints, &(*found)->ai_next);
}

namespace {

/// An address that never replies. Either the machine is off, so that connecting has no result at all, or only its
/// program hangs: then connections are accepted, but nothing is sent.
class DeadMachine {
public:
    explicit DeadMachine(int port, bool lets_in = false)
    {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(std::uint16_t(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK + 1);
        // The sockets don't block, since connect() below would otherwise wait for connections that
        // may never be completed.
        for (int& socket : _sockets)
            socket = ::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
        const auto* place = reinterpret_cast<sockaddr*>(&address);
        // Nothing here calls accept(). With a queue of 100 the system still completes connections,
        // so just the replies are missing. With a queue of 0, the connections made below fill it,
        // and further attempts stay without an answer.
        EXPECT_EQ(::bind(_sockets[0], place, sizeof address), 0);
        ::listen(_sockets[0], lets_in ? 100 : 0);
        for (const int socket : std::span(_sockets).subspan(1)) // fill the queue, so that nobody else is accepted
            ::connect(socket, place, sizeof address);
    }
    ~DeadMachine()
    {
        for (const int socket : _sockets)
            ::close(socket);
    }

private:
    int _sockets[4];
};

/// A server, and a tree that runs in real time.
struct InternetTest : testing::Test {
    InternetTest()
    {
        write_certificate(user_folder());
        // OpenSSL's default trust store is read from the file named here, so the self-signed
        // certificate is accepted as its own authority.
        setenv("SSL_CERT_FILE", user_folder().path_of("chain.pem").c_str(), true);
        tree.start_service<Mailbox>();
        internet = &tree.start_service<Internet>();
    }
    // Starts a server and returns its address without a final slash, so callers append a path that
    // begins with one. The host is "localhost" because the certificate is made out to that name.
    std::string open(bool is_secure)
    {
        Address address;
        if (is_secure)
            address = {
                .certificate = user_folder().path_of("chain.pem"), .private_key = user_folder().path_of("key.pem")};
        std::string fault;
        host = Host::start({.folder = user_folder().path_of("server")}, address, open_modules, fault);
        EXPECT_EQ(fault, "");
        return fmt::format("{}://localhost:{}", is_secure ? "https" : "http", host->port());
    }
    // Gives up after 10'000 rounds of at least 1 ms, so after ten seconds or more. The condition
    // is evaluated once more after it has come true, so it must stay true when it is asked again.
    bool until(const std::function<bool()>& is_so)
    {
        for (int i = 0; i < 10'000 && !is_so(); i++) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            tree.step(0.001);
        }
        return is_so();
    }
    // If the task doesn't finish in time, an empty reply is returned, and the caller's own checks
    // on it fail.
    HttpReply fetch(HttpRequest request)
    {
        const auto task = internet->fetch(std::move(request));
        until([&] { return task.is_done(); });
        return task.is_done() ? task.result() : HttpReply();
    }

    // Members are destroyed in reverse order, so the server ends first and the folder with its
    // files goes last.
    const FreshUserFolder folder;
    Tree tree;
    Internet* internet = nullptr;
    std::unique_ptr<Host> host;
};

}

TEST_F(InternetTest, SendsRequestsAndListensWithAndWithoutTls)
{
    for (const bool is_secure : {false, true}) {
        SCOPED_TRACE(is_secure);
        const std::string address = open(is_secure);
        const HttpRequest sign_in{.address = address + "/call/sign_in_device",
            .method = "POST",
            .body = R"({"device":"a text that only this device knows"})"};
        const HttpReply reply = fetch(sign_in);
        ASSERT_EQ(reply.status, 200) << reply.fault;
        EXPECT_EQ(fetch({.address = address + "/nothing"}).status, 404);
        const std::string token = text_in(*parse_json(reply.body), "token");

        // Without the token the server refuses the upgrade. The socket was never open, but it
        // still emits `closed`, and refusal() then tells the HTTP status.
        const auto refused = internet->open_socket({.address = address + "/socket"});
        bool has_failed = false;
        refused->closed.connect([&] { has_failed = true; });
        EXPECT_TRUE(until([&] { return has_failed; }));
        EXPECT_EQ(refused->refusal(), 401);
        bool is_last_signal = true;
        refused->silence_changed.connect([&] { is_last_signal = false; });
        // A patience set after the end must not start a new watch for silence. The pause further
        // down lasts as long as this patience, both in real time and in the tree's time, so a late
        // signal would show up.
        refused->set_patience(0.15);

        const auto socket =
            internet->open_socket({.address = address + "/socket", .headers = {{"Authorization", "Bearer " + token}}});
        std::vector<std::string> heard;
        std::string end;
        socket->received.connect([&](const std::string& text) { heard.push_back(text); });
        socket->closed.connect([&](const std::string& reason) { end = reason; });
        socket->send(R"({"id":1,"call":"rpc_notifications_state"})"); // queued until the socket is open
        EXPECT_TRUE(until([&] { return !heard.empty(); }));
        // The text given to close_all() travels to the client and arrives as the argument of
        // `closed`.
        host->post([](BackEnd& back_end) { back_end.lines.close_all([](const Line&) { return true; }, "good night"); });
        EXPECT_TRUE(until([&] { return !end.empty(); }));
        EXPECT_EQ(end, "good night");
        std::this_thread::sleep_for(std::chrono::milliseconds(150));
        tree.step(0.15);
        EXPECT_TRUE(is_last_signal) << "`closed` is the last signal";
        host.reset();
        EXPECT_EQ(fetch(sign_in).status, 0) << "the server has ended";
    }
}

TEST_F(InternetTest, ClosesAWebSocketEvenIfTheServerHangs)
{
    asio::io_context context;
    Tcp::acceptor acceptor(context, {asio::ip::address_v4::loopback(), 0});
    auto socket = internet->open_socket(
        {.address = fmt::format("http://127.0.0.1:{}", acceptor.local_endpoint().port()), .patience = 0.5});
    websocket::stream<Tcp::socket> server(acceptor.accept());
    // Both accept calls block this thread while the tree stands still, so the client has to
    // connect and shake hands without being stepped. The `opened` signal is connected afterwards
    // and is still received, because it arrives during a step.
    server.accept();
    bool is_open = false;
    socket->opened.connect([&] { is_open = true; });
    EXPECT_TRUE(until([&] { return is_open; }));
    // Dropping the handle is what closes the connection.
    socket.reset();
    // Reading below the WebSocket layer keeps the stream from answering the closing frame. It must
    // not block, or until() could no longer step the tree.
    server.next_layer().non_blocking(true);
    EXPECT_TRUE(until([&] {
        char goodbye[100]; // never answered
        Fault fault;
        server.next_layer().read_some(asio::buffer(goodbye), fault);
        // would_block means that nothing has arrived yet. Another fault means that the client has
        // given up waiting and ended the connection.
        return fault && fault != asio::error::would_block;
    }));
}

TEST_F(InternetTest, SendsEverythingBeforeItClosesAWebSocket)
{
    asio::io_context context;
    Tcp::acceptor acceptor(context, {asio::ip::address_v4::loopback(), 0});
    auto socket =
        internet->open_socket({.address = fmt::format("http://127.0.0.1:{}", acceptor.local_endpoint().port())});
    websocket::stream<Tcp::socket> server(acceptor.accept());
    server.accept();
    bool is_open = false;
    socket->opened.connect([&] { is_open = true; });
    EXPECT_TRUE(until([&] { return is_open; }));
    for (const char* text : {"a", "b", "c"})
        socket->send(text);
    // The handle goes away right after the texts were queued, and the tree isn't stepped again, so
    // they must be sent without either.
    socket.reset();
    Bytes received;
    Fault fault;
    // read() appends each message to the same buffer, hence "abc". It also answers the closing
    // frame and then reports `closed`, which ends the loop.
    while (!fault)
        server.read(received, fault);
    EXPECT_EQ(std::string_view(static_cast<const char*>(received.cdata().data()), received.size()), "abc");
    EXPECT_EQ(fault, websocket::error::closed);
}

TEST_F(InternetTest, TriesTheNextAddressIfAMachineIsDown)
{
    open(false);
    const DeadMachine dead(host->port());
    const std::string address = fmt::format("http://two-machines:{}/", host->port());
    const auto begin = std::chrono::steady_clock::now();
    EXPECT_EQ(fetch({.address = address}).status, 404);
    // An attempt to connect that gets no reply can last for minutes, so the second address has to
    // be tried long before the first one fails.
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(2));
    host.reset();
    EXPECT_EQ(fetch({.address = address, .patience = 0.5}).error, ETIMEDOUT)
        << "the first machine doesn't reply, the second one refuses";
}

TEST_F(InternetTest, TriesTheNextAddressIfAMachineHangs)
{
    const std::string address = replaced(open(false), "localhost", "two-machines") + "/";
    const DeadMachine still(host->port(), true);
    // The first machine accepts the connection and then stays silent, which uses up the patience.
    // The next request to the same name must get its answer from the other machine.
    EXPECT_EQ(fetch({.address = address, .patience = 0.5}).error, ETIMEDOUT);
    EXPECT_EQ(fetch({.address = address}).status, 404);
}

TEST_F(InternetTest, SendsNothingAfterATimeout)
{
    LoopbackListener listener;
    ASSERT_EQ(listener.open(), 0);
    const HttpRequest request{.address = fmt::format("http://127.0.0.1:{}/", listener.port()), .patience = 0};
    EXPECT_EQ(fetch(request).error, ETIMEDOUT);
    std::string received;
    // Silence can't be waited for, so the test watches for 200 rounds of 1 ms or more. A
    // connection is allowed, but no bytes may come through it.
    for (int i = 0; i < 200 && received.empty(); i++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        if (listener.accept())
            listener.receive(received);
    }
    EXPECT_EQ(received, "");
}

TEST_F(InternetTest, NamesTheServerWithItsPortAndTheWholePath)
{
    // Pairs of what is written after the host and what is sent. An empty path becomes "/", also
    // before a query that contains a slash itself. The part from "#" on stays at home, and a
    // question mark in it starts no query.
    const std::pair<const char*, const char*> paths[] = {
        {"/", "/"}, {"", "/"}, {"/a?b=/c", "/a?b=/c"}, {"?b=/c", "/?b=/c"}, {"/a#part", "/a"}, {"#part?", "/"}};
    for (const bool is_socket : {false, true})
        for (const auto& [written, sent] : paths) {
            LoopbackListener listener;
            ASSERT_EQ(listener.open(), 0);
            const std::string host = fmt::format("127.0.0.1:{}", listener.port());
            const HttpRequest request{.address = "http://" + host + written};
            // The socket is kept in a variable because dropping it would close the connection
            // before the request has been read.
            const auto socket = is_socket ? internet->open_socket(request) : nullptr;
            const auto reply = is_socket ? Task<HttpReply>() : internet->fetch(request);
            std::string received;
            EXPECT_TRUE(until([&] {
                if (listener.accept())
                    listener.receive(received);
                // An empty line ends the headers, and as a GET request has no body here, the
                // request is then complete.
                return received.ends_with("\r\n\r\n");
            })) << written;
            EXPECT_TRUE(received.starts_with(fmt::format("GET {} HTTP/1.1\r\n", sent))) << received;
            EXPECT_NE(received.find("\r\nHost: " + host + "\r\n"), received.npos) << received;
        }
}

TEST_F(InternetTest, SavesLargeRepliesToAFile)
{
    Image picture(900, 700);
    // Noise can hardly be compressed, so the file stays close to the 900 * 700 * 4 = 2'520'000
    // bytes of the pixels.
    std::ranges::generate(picture.pixels, [] { return std::uint8_t(chance().next()); });
    const std::string file = encode_png(picture);
    ASSERT_GT(file.size(), 2'000'000u);
    const Folder ads(user_folder().path_of("server/ads"));
    ads.write("a.png", file);
    ads.write("a.json", R"({"media_url": "a.png", "reward_amount": 1})");
    for (const bool is_secure : {false, true}) {
        SCOPED_TRACE(is_secure);
        const std::string address = open(is_secure);
        const auto list = parse_json(fetch({.address = address + "/ads/manifest"}).body);
        const std::string media = address + text_in(list_in(*list, "campaigns")[0], "media_url");
        const auto place = user_folder().path_of("a.part");
        EXPECT_EQ(fetch({.address = media, .file = place}).status, 200);
        EXPECT_EQ(*user_folder().read("a.part"), file);
        // The file is over 2'000'000 bytes long, so this limit is exceeded.
        EXPECT_EQ(fetch({.address = media, .most_bytes = 1'000'000, .file = place}).error, EBADMSG);
        EXPECT_EQ(fetch({.address = media, .file = "/nowhere/a.part"}).status, 0);
        // After a file that can't be written, the client must still serve the next request.
        EXPECT_EQ(fetch({.address = address + "/ads/manifest"}).status, 200);
        host.reset();
    }
}

TEST_F(InternetTest, RefusesCertificatesOfOtherHosts)
{
    std::string address = open(true);
    EXPECT_EQ(fetch({.address = address + "/"}).status, 404);
    // This reaches the same server, but the certificate names just "localhost".
    const HttpReply foreign = fetch({.address = replaced(address, "localhost", "127.0.0.1") + "/"});
    EXPECT_EQ(foreign.status, 0);
    EXPECT_NE(foreign.fault.find("another host name"), foreign.fault.npos) << foreign.fault;
    for (const char* bad : {"", "ftp://localhost/", "https://", "https://me@localhost/", "http://local host/"})
        EXPECT_EQ(fetch({.address = bad}).error, EINVAL) << bad;
    // Even an unusable address yields a socket object. It accepts calls as usual and reports the
    // failure later through `closed`.
    const auto socket = internet->open_socket({.address = "nowhere"});
    bool is_closed = false;
    socket->closed.connect([&] { is_closed = true; });
    socket->set_patience(5);
    socket->send("nobody receives this");
    EXPECT_TRUE(until([&] { return is_closed; }));
}

TEST_F(InternetTest, ExplainsWhatIsWrongWithACertificate)
{
    // The files must be replaced before open(), which hands them to the new server.
    write_certificate(user_folder(), 0);
    const HttpReply reply = fetch({.address = open(true) + "/"});
    EXPECT_EQ(reply.status, 0);
    EXPECT_NE(reply.fault.find("expired"), reply.fault.npos) << reply.fault;
}
