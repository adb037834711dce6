#pragma once
#include "engine/scene/tree.h"

/// The rule book, opened over whatever is on screen at what the player asks about. Provided by the book's own room;
/// without it nobody offers help.
class RuleHelp {
public:
    /// `topic`: a category or an entry of the book, such as "barrieres" or "sortir"; its beginning when empty.
    virtual void open(const std::string& topic) = 0;
    /// For buttons that ask for it: whether there is a book.
    static bool is_available() { return find_service<RuleHelp>() != nullptr; }

protected:
    ~RuleHelp() = default;
};
