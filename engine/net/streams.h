#pragma once
#include <boost/asio/connect.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

// Short names for the parts of the network libraries, for both client and server. Slow to compile, so include this only
// in source files that use the network.

namespace asio = boost::asio;
namespace http = boost::beast::http;
namespace websocket = boost::beast::websocket;
using Tcp = asio::ip::tcp;
using Tls = asio::ssl::stream<Tcp::socket>;
using Fault = boost::system::error_code;
using Bytes = boost::beast::flat_buffer;
using Steady = std::chrono::steady_clock;

inline Tcp::socket& socket_of(Tcp::socket& stream)
{
    return stream;
}
inline Tcp::socket& socket_of(Tls& stream)
{
    return stream.next_layer();
}

inline std::string_view view_of(boost::beast::string_view text)
{
    return {text.data(), text.size()};
}

inline Steady::duration span_of(double seconds)
{
    return std::chrono::duration_cast<Steady::duration>(std::chrono::duration<double>(seconds));
}
