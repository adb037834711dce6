#pragma once
#include <string>

/// Links that lead elsewhere than into a room for a match.
class LinkTarget {
public:
    /// What such a link leads to; "" for any other address, and when its code is none.
    virtual std::string code_in(const std::string& url) const = 0;
    /// Whether it means to be such a link: then it is never taken for another.
    virtual bool looks_like_link(const std::string& url) const = 0;
    /// Shows what it leads to, above the home screen.
    virtual void open_link(const std::string& url) = 0;

protected:
    ~LinkTarget() = default;
};
/// Provided by the room for tournaments; without it no link leads to one.
class TournamentLinks : public LinkTarget { };
/// Provided by the room for clubs; without it no link leads to one.
class ClubLinks : public LinkTarget { };
