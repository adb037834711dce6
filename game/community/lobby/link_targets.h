#pragma once
#include <string>

/// Handles links that don't lead to a room.
class LinkTarget {
public:
    /// Returns the code in such a link, or "" if the address is another one or the code is invalid.
    virtual std::string code_in(const std::string& url) const = 0;
    /// True if the address is meant to be such a link, even if its code is invalid. It is never treated as another link
    /// then.
    virtual bool looks_like_link(const std::string& url) const = 0;
    /// Shows the link's target above the home screen.
    virtual void open_link(const std::string& url) = 0;

protected:
    ~LinkTarget() = default;
};
/// Provided by the module for tournaments. Without it, links to tournaments don't work.
class TournamentLinks : public LinkTarget { };
/// Provided by the module for clubs. Without it, links to clubs don't work.
class ClubLinks : public LinkTarget { };
