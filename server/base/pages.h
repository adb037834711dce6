#pragma once
#include <filesystem>
#include <string>

class BackEnd;

struct PageRequest {
    std::string method; ///< "GET" or "POST"
    std::string target; ///< "/providers/google/authorize?client_id=…"
    std::string body;
    std::string address = ""; ///< IP address of the client
    std::string site = ""; ///< the server's address as the browser knows it: "https://ludo.example"
    std::string languages = ""; ///< that the user reads, best first: "en-GB,en;q=0.9"
};

struct Page {
    int status = 200;
    std::string text;
    std::string type = "text/html; charset=utf-8";
    std::string moved_to = ""; ///< the address to which the browser is redirected, with status 303
    std::filesystem::path file = {}; ///< sent instead of `text`, may be of any size
    int seconds_kept = 0; ///< how long browsers may cache `file`
};

/// Answers plain HTTP requests, such as those of browsers, as opposed to calls.
class Pages {
public:
    /// Returns status 404 if the address isn't one of these pages.
    virtual Page answer(const PageRequest& request) = 0;

protected:
    ~Pages() = default;
};

/// Escapes the text for use in HTML.
std::string escaped(std::string text);

/// Returns the page from the first module that has it.
Page page_of(BackEnd& back_end, const PageRequest& request);
