#pragma once
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/list_row.h"

/// A conversation of the player with somebody: what was said last, when, and how much of it is new.
class ConversationRow : public ListRow {
public:
    explicit ConversationRow(const Conversation& conversation);
    /// With the other's id.
    Signal<std::string> conversation_pressed;

    /// Leads to the conversation.
    static void open(const std::string& user_id);

    // The same texts everywhere
    static std::string name_of(const Conversation& conversation);
    static std::string preview_of(const Conversation& conversation);
};
