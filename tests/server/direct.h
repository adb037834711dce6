#pragma once
#include "server/base/call.h"
#include "server/host/host.h"
#include <gtest/gtest.h>

/// A back end that is called directly and replies immediately.
struct Direct {
    explicit Direct(ServerSettings settings = {}) : back_end(std::move(settings)) { open_modules(back_end); }

    Json call(std::string name, const Json& with = Json::object(), std::string token = "")
    {
        Json answer;
        status = 0;
        back_end.calls.take({std::move(name), with.is_null() ? "" : with.dump(), std::move(token), "", address},
            [&](int code, std::string text) {
                status = code;
                answer = *parse_json(text);
            });
        return answer;
    }
    /// Signs in as a guest, and returns the token.
    std::string sign_in(const std::string& device)
    {
        return text_in(call("sign_in_device", {{"device", device}}), "token");
    }

    BackEnd back_end;
    int status = 0;
    std::string address = "127.0.0.1";
};
