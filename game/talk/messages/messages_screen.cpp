/*
 * Shows the player's conversations, or a placeholder while they load, if there are none or if
 * messages aren't available. It first renders what the manager already has, then refreshes, and
 * renders again on each update. Every path ends in _render, which chooses the state and copies the
 * conversations to _shown, from which the rows are built by index.
 */
#include "game/talk/messages/messages_screen.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/long_list.h"
#include "game/connections/notifications/notification_manager.h"
#include "game/connections/online/account_demand.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/talk/messages/conversation_row.h"
#include "game/talk/messages/direct_message_manager.h"

MessagesScreen::MessagesScreen()
    : ListPage("Messages"),
      _rows(add_part<LongList>(
          list.add<Tray>(), "Conversations",
          [this](int index) {
              // The index is only valid while _shown and the list's row count agree, which _render
              // takes care of.
              auto row = std::make_unique<ConversationRow>(_shown[std::size_t(index)]);
              row->conversation_pressed.connect(this, &ConversationRow::open);
              return row;
          },
          0.f))
{
    empty.action_pressed.connect(this, &MessagesScreen::_leave_empty);
}

// Holds back notifications under this key while the page is open. Each push needs the pop in leave
// with the same key.
void MessagesScreen::enter()
{
    service<NotificationManager>().push_suppression(NOTIF_SUPPRESSION_KEY);
}

void MessagesScreen::leave()
{
    service<NotificationManager>().pop_suppression(NOTIF_SUPPRESSION_KEY);
}

void MessagesScreen::ready()
{
    // Connected before the refresh begins, so that updates during it are shown.
    service<DirectMessageManager>().conversations_updated.connect(this, &MessagesScreen::_render);
    _render();
    _boot();
}

Task<> MessagesScreen::_boot()
{
    co_await service<DirectMessageManager>().refresh_async();
    // From now on an empty list means that there are no conversations. Updates during the refresh
    // were still rendered as loading, hence the second call.
    _is_loaded = true;
    _render();
}

void MessagesScreen::_render()
{
    const auto& manager = service<DirectMessageManager>();
    const auto& conversations = manager.get_conversations();
    if (!manager.is_available())
        return show_empty(AccountDemand::words("Connectez-vous pour retrouver vos conversations."));
    if (conversations.empty())
        return _is_loaded ? show_empty("chat", "Aucune conversation",
                                "Ouvrez la liste de vos amis et touchez le menu d'une ligne pour écrire à quelqu'un.",
                                is_open<SocialHubDoor>() ? "Voir mes amis" : "")
                          : show_loading();
    show_list();
    // Compares only the ids and their order. If A, B becomes B, A, all rows are reset, but a
    // change within B alone replaces just its row.
    const bool have_changed =
        !std::ranges::equal(_shown, conversations, {}, &Conversation::user_id, &Conversation::user_id);
    // _shown must be new before the list is told, because rows are built from it.
    const auto former = std::exchange(_shown, conversations);
    if (have_changed)
        return _rows.reset(int(_shown.size()));
    for (std::size_t i = 0; i < _shown.size(); i++) // the player may be pressing one of the other rows
        if (_shown[i] != former[i])
            _rows.change(int(i));
}

// Answers the button of whichever placeholder is shown: the account demand, or the way to the
// friends. If the hub is the page that peek returns, going back avoids opening it again.
void MessagesScreen::_leave_empty()
{
    auto& nav = service<NavStack>();
    if (!service<DirectMessageManager>().is_available())
        AccountDemand::answer(empty);
    else if (nav.peek() == SocialHubDoor::SCENE)
        nav.back();
    else
        nav.reset(std::string(SocialHubDoor::SCENE));
}
