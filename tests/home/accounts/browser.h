#pragma once
#include "engine/net/form.h"
#include "engine/net/streams.h"
#include "server/providers/providers.h"
#include <functional>
#include <gtest/gtest.h>

/// A simulated browser on the player's device.
class Browser {
public:
    /// `game_goes_on` runs the game while the browser waits for its reply.
    Browser(Providers& providers, std::function<void()> game_goes_on)
        : _providers(providers),
          _game_goes_on(std::move(game_goes_on))
    {
    }

    /// Follows all redirects, and returns the last page.
    std::string open(const std::string& address, const std::string& form = "")
    {
        constexpr std::string_view GAME = "http://127.0.0.1:";
        if (address.starts_with(GAME))
            return _ask_game(std::atoi(address.c_str() + GAME.size()), address.substr(address.find('/', GAME.size())));
        const auto host = address.find("://");
        last_target = host == std::string::npos ? address : address.substr(address.find('/', host + 3));
        const Page page = _providers.answer({form.empty() ? "GET" : "POST", last_target, form});
        return page.moved_to.empty() ? page.text : follows ? open(page.moved_to) : page.moved_to;
    }
    /// Signs in with that name on the provider's page, or cancels if it is empty.
    std::string sign_in(const std::string& address, const std::string& name = "zoe")
    {
        EXPECT_NE(open(address).find("<form"), std::string::npos);
        return open(last_target, name.empty() ? "answer=no" : "answer=yes&name=" + name);
    }

    bool follows = true; ///< if false, `open` returns the address of the redirection instead
    std::string last_target;

private:
    std::string _ask_game(int port, const std::string& target)
    {
        asio::io_context context;
        Tcp::socket socket(context);
        Fault fault;
        socket.connect({asio::ip::address_v4::loopback(), std::uint16_t(port)}, fault);
        if (fault)
            return "nobody is there";
        asio::write(
            socket, asio::buffer("GET " + target + " HTTP/1.1\r\nHost: 127.0.0.1\r\nAccept: */*\r\n\r\n"), fault);
        socket.non_blocking(true, fault);
        std::string page;
        for (int looks = 0; looks < 1000; looks++) {
            char block[4096];
            const std::size_t count = socket.read_some(asio::buffer(block), fault);
            page.append(block, count);
            if (fault && fault != asio::error::would_block)
                break;
            _game_goes_on();
        }
        return page;
    }

    Providers& _providers;
    const std::function<void()> _game_goes_on;
};
