#pragma once
#include <filesystem>
#include <string>

class BackEnd;

struct PageRequest {
    std::string method; ///< "GET" or "POST"
    std::string target; ///< "/providers/google/authorize?client_id=…"
    std::string body;
    std::string address = ""; ///< of whoever asks
    std::string site = ""; ///< as he names it: "https://ludo.example"
    std::string languages = ""; ///< that he reads, the best first: "en-GB,en;q=0.9"
};

struct Page {
    int status = 200;
    std::string text;
    std::string type = "text/html; charset=utf-8";
    std::string moved_to = ""; ///< where the browser goes on, with a status of 303
    std::filesystem::path file = {}; ///< is sent in place of the text, however long it is
    int seconds_kept = 0; ///< so long browsers needn't ask for that file again
};

/// Answers whoever asks for something by its address, as browsers do, and not by a call.
class Pages {
public:
    /// With a status of 404 when it is none of these.
    virtual Page answer(const PageRequest& request) = 0;

protected:
    ~Pages() = default;
};

/// As it can stand in a page, whatever signs are in it.
std::string escaped(std::string text);

/// Of all that the back end's rooms offer.
Page page_of(BackEnd& back_end, const PageRequest& request);
