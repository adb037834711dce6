#pragma once
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/list_row.h"

/// A conversation with another player: its latest message, the time, and how many messages are new.
class ConversationRow : public ListRow {
public:
    explicit ConversationRow(const Conversation& conversation);
    /// Carries the other player's id.
    Signal<std::string> conversation_pressed;

    /// Opens the screen of the conversation.
    static void open(const std::string& user_id);

    // Texts that other screens also show
    static std::string name_of(const Conversation& conversation);
    static std::string preview_of(const Conversation& conversation);
};
