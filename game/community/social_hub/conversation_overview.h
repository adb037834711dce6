#pragma once
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/row_section.h"

/// The player's conversations with one other each, in the back end's order.
class ConversationOverview : public RowSection {
public:
    ConversationOverview();
    /// As the service knows them now. False when there are none.
    bool refresh();

private:
    std::vector<Conversation> _entries;
};
