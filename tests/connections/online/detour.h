#pragma once
#include "engine/net/network.h"
#include "engine/scene/timer.h"

/// Delays the reply to the next call with that name, so that the replies to later requests overtake it.
struct Detour final : Network {
    Detour(Network& direct, std::string call) : direct(direct), call(std::move(call)) { }

    Task<HttpReply> fetch(HttpRequest request) override
    {
        const bool is_delayed = request.address.ends_with("/" + call);
        if (is_delayed)
            call = "none";
        HttpReply reply = co_await direct.fetch(std::move(request));
        if (is_delayed)
            co_await seconds(SECONDS, Pace::REAL);
        co_return reply;
    }
    std::unique_ptr<WebSocket> open_socket(HttpRequest request) override
    {
        return direct.open_socket(std::move(request));
    }

    static constexpr double SECONDS = 2;
    Network& direct;
    std::string call;
};
