#pragma once
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/row_section.h"

/// The player's conversations with other players, in the back end's order.
class ConversationOverview : public RowSection {
public:
    ConversationOverview();
    /// Shows the service's current list. Returns false if it is empty.
    bool refresh();

private:
    std::vector<Conversation> _entries;
};
