/*
 * Fills a list row from a conversation once, in the constructor, and reports a press with the
 * other player's id instead of opening anything itself. The static open leads to the screen: it
 * leaves the id and the name in DmChatDoor, then pushes the scene.
 */
#include "game/talk/messages/conversation_row.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/talk/messages/direct_message_manager.h"

std::string ConversationRow::name_of(const Conversation& conversation)
{
    return service<PlayerIdentity>().resolve(conversation.user_id, conversation.display_name);
}

std::string ConversationRow::preview_of(const Conversation& conversation)
{
    std::string preview = conversation.last_message_preview;
    if (service<PlayerIdentity>().is_me(conversation.last_message_sender_id))
        preview = tr("Vous : %s", preview);
    // The closed state is added after the sender, so the player's own "Salut" becomes "Vous :
    // Salut  ·  conversation fermée".
    if (!conversation.read_only)
        return preview;
    return preview.empty() ? tr("Conversation fermée") : tr("%s  ·  conversation fermée", preview);
}

ConversationRow::ConversationRow(const Conversation& conversation)
    : ListRow(
          "", preview_of(conversation), DirectMessageManager::format_conversation_time(conversation.last_message_at_ms))
{
    set_player(name_of(conversation), conversation.user_id);
    auto& preview = *find<Label>("SubtitleLabel");
    // The preview holds a player's words, and its fixed parts have already been translated.
    preview.set_translated(false);
    preview.set_most_lines(1);
    set_badge(conversation.unread_count);
    set_unread(conversation.unread_count > 0);
    // The id is copied, because the conversation may be gone when the row is pressed.
    pressed.connect(this, [this, id = conversation.user_id] { conversation_pressed.emit(id); });
}

void ConversationRow::open(const std::string& user_id)
{
    const auto conversation = service<DirectMessageManager>().get_conversation(user_id);
    // Both values are set before the push, so that the new screen can find them. The name stays
    // empty if there is no conversation with this player yet.
    DmChatDoor::pending_user_id = user_id;
    DmChatDoor::pending_display_name = conversation ? name_of(*conversation) : "";
    service<NavStack>().push(std::string(DmChatDoor::SCENE));
}
