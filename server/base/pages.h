#pragma once
#include <string>

struct PageRequest {
    std::string method; ///< "GET" or "POST"
    std::string target; ///< "/providers/google/authorize?client_id=…"
    std::string body;
};

struct Page {
    int status = 200;
    std::string text;
    std::string type = "text/html; charset=utf-8";
    std::string moved_to = ""; ///< where the browser goes on, with a status of 303
};

/// Answers browsers. Only a back end under development has somebody who does.
class Pages {
public:
    virtual Page answer(const PageRequest& request) = 0;

protected:
    ~Pages() = default;
};
