/*
 * Shows the player's conversations as rows that open when pressed. refresh copies the service's
 * list into _entries, and the section's row function builds each row from that copy by index.
 */
#include "game/community/social_hub/conversation_overview.h"
#include "engine/scene/tree.h"
#include "game/talk/messages/conversation_row.h"
#include "game/talk/messages/direct_message_manager.h"

ConversationOverview::ConversationOverview()
    : RowSection([this](int index) {
          auto row = std::make_unique<ConversationRow>(_entries[std::size_t(index)]);
          row->conversation_pressed.connect(this, &ConversationRow::open);
          return row;
      })
{
}

bool ConversationOverview::refresh()
{
    const auto& conversations = service<DirectMessageManager>().get_conversations();
    if (_entries != conversations) {
        // The copy has to be replaced before set_rows, as the row function reads it. An unchanged
        // list keeps its rows.
        _entries = conversations;
        set_rows("", int(_entries.size()));
    }
    return !_entries.empty();
}
