#pragma once
#include "engine/scene/tree.h"

/// Opens the rule book over the current screen, at the topic that the player asks about. Implemented by the rule book's
/// module. Without it, no help is offered.
class RuleHelp {
public:
    /// `topic` is a category or an entry of the book, such as "barrieres" or "sortir". Empty: opens its beginning.
    virtual void open(const std::string& topic) = 0;
    /// True if there is a rule book. Buttons that open it are hidden otherwise.
    static bool is_available() { return find_service<RuleHelp>() != nullptr; }

protected:
    ~RuleHelp() = default;
};
