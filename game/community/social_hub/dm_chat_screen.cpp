/*
 * Fits the shared chat screen to a conversation with one other player, identified by _user_id.
 * ready takes that id from the door, fills the header and hands over to the base class with begin;
 * the overrides then supply opening, sending, error texts and empty states. The header follows
 * presence through a signal, a timer and one refresh for friends. Name changes go through
 * _show_name, so that header and chat texts use the same name.
 */
#include "game/community/social_hub/dm_chat_screen.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/community/people/player_actions_modal.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/talk/messages/days.h"
#include "game/talk/messages/direct_message_manager.h"
#include "game/talk/messages/messaging_manager.h"

DmChatScreen::DmChatScreen()
    : _play(add_part<IconButton>(bar().actions(), "PlayButton", "dice")),
      _more(add_part<IconButton>(bar().actions(), "MoreButton", "more"))
{
    _play.set_tooltip("Jouer ensemble");
    _play.pressed.connect(this, &DmChatScreen::_play_together);
    _more.set_tooltip("Plus d'options");
    _more.pressed.connect(this, &DmChatScreen::_open_menu);
}

void DmChatScreen::ready()
{
    ChatScreenBase::ready();
    // Copied, as the pending values are shared by the door and may be set again for another chat.
    _user_id = pending_user_id;
    // Without an id there is nobody to play with or to act on, so both buttons go and nothing
    // below is set up. _header_avatar stays null in this case.
    if (_user_id.empty()) {
        _play.hide();
        _more.hide();
        return give_up("Conversation introuvable.");
    }
    // Has to come before _show_name and _show_presence, which both use the avatar without a check.
    _header_avatar = &install_header_identity([this] { _open_profile(); });
    _header_avatar->set_user_id(_user_id);
    _show_name(service<PlayerIdentity>().resolve(_user_id, pending_display_name));
    _play.set_visible(_is_friend());
    auto& presence = service<PresenceManager>();
    presence.presence_changed.connect(this, [this](const std::string& user_id, auto, PresenceManager::Status now) {
        if (user_id == _user_id)
            _show_presence(now);
    });
    _show_presence(presence.get_presence(_user_id));
    // Time passes without any presence change, so the subtitle is computed again from the current
    // clock.
    _minute.timeout.connect(this, [this] { _show_presence(service<PresenceManager>().get_presence(_user_id)); });
    _minute.start(60, true);
    _refresh_last_seen();
    // Starts from what the service already knows. For an unknown conversation, the default one
    // gives the initial channel and read-only state.
    const Conversation conversation =
        service<DirectMessageManager>().get_conversation(_user_id).value_or(Conversation());
    begin("user:" + _user_id, conversation.channel_id, !conversation.read_only);
}

bool DmChatScreen::_is_friend() const
{
    return service<SocialManager>().existing_relation_state(_user_id) == SocialManager::FRIEND;
}

// The conversation ----------------------------------------------------------------------------------------------------

Task<> DmChatScreen::open_conversation_async()
{
    auto& messages = service<DirectMessageManager>();
    const OpenedConversation opened = co_await messages.open_conversation_async(_user_id);
    if (!opened.ok) {
        // The chat can't be opened, but the service may still know its channel and whether it is
        // read-only. Both go along with the error.
        const Conversation known = messages.get_conversation(_user_id).value_or(Conversation());
        setup_chat("", DirectMessageManager::MAX_MESSAGE_LENGTH);
        co_return co_await refuse_async(opened.error, known.channel_id, known.read_only);
    }
    // The name from the back end replaces the one that came with the door, and is remembered for
    // other screens. This happens before the conversation starts, as the texts for an empty chat
    // contain the name.
    if (!opened.display_name.empty()) {
        service<PlayerIdentity>().remember(_user_id, opened.display_name);
        _show_name(opened.display_name);
    }
    setup_chat("CONVERSATION:" + opened.channel_id, DirectMessageManager::MAX_MESSAGE_LENGTH);
    co_await start_conversation_async(opened.channel_id);
}

Task<std::string> DmChatScreen::open_channel_async()
{
    return service<MessagingManager>().open_direct_conversation_async(_user_id);
}

WritingDesk::Send DmChatScreen::sender() const
{
    // Captures a copy of the id instead of the screen, so the function doesn't depend on the
    // screen's lifetime.
    return [user_id = _user_id](std::string text, std::string reference) {
        return service<DirectMessageManager>().send_message_async(user_id, std::move(text), std::move(reference));
    };
}

std::string DmChatScreen::map_error(const std::string& code) const
{
    return DirectMessageManager::map_error(code);
}

bool DmChatScreen::notification_matches(const Json& data) const
{
    return text_in(data, "conversation_id") == channel_id();
}

ChatScreenBase::EmptyCopy DmChatScreen::empty_state_copy() const
{
    return {.glyph = "wave",
        .title = tr("Dites bonjour à %s", _other_name),
        .message = tr("Vos messages avec %s apparaîtront ici.", _other_name)};
}

std::string DmChatScreen::history_start_text() const
{
    return tr("Début de votre conversation avec %s", _other_name);
}

// The other player ----------------------------------------------------------------------------------------------------

void DmChatScreen::_show_name(std::string name)
{
    _other_name = std::move(name);
    _header_avatar->set_identity(_other_name);
    bar().set_title(_other_name);
}

void DmChatScreen::_show_presence(PresenceManager::Status status)
{
    // Indexed by the status, so the order must follow the enum in PresenceManager, and a new
    // status needs an entry here.
    static constexpr const char* TOKENS[] = {"text_muted", "accent_success", "accent_warning", "accent_info"};
    std::string label = PresenceManager::status_label(status);
    // An offline player's label gives way to the time of their last visit, if that is known.
    // Otherwise the plain status label stays.
    if (status == PresenceManager::OFFLINE) {
        const std::int64_t last_seen = service<PresenceManager>().get_friend_presence(_user_id).last_seen;
        const std::string text = format_last_seen(last_seen, tree().clock().unix_seconds());
        label = text.empty() ? label : text;
    }
    bar().set_subtitle(label);
    tint_subtitle(Tokens::color(TOKENS[status]));
    _header_avatar->set_status(PresenceManager::avatar_status(status));
}

Task<> DmChatScreen::_refresh_last_seen()
{
    if (!_is_friend())
        co_return;
    // Shows the presence once more after the answer, as the time of the last visit may have
    // arrived with it.
    auto& presence = service<PresenceManager>();
    co_await presence.refresh_friends_presence_async();
    _show_presence(presence.get_presence(_user_id));
}

// Under an hour the text counts minutes: an age of 300 seconds gives 300 / 60 = 5 min, and 3599
// gives 59. From an hour on it depends on the calendar day.
std::string DmChatScreen::format_last_seen(std::int64_t last_seen, std::int64_t now)
{
    constexpr std::int64_t MINUTE = 60, HOUR = 60 * MINUTE;
    if (last_seen <= 0)
        return "";
    // If the other clock is ahead, the age would be negative. It counts as 0 and gives "Vu à
    // l'instant".
    const std::int64_t age = std::max<std::int64_t>(0, now - last_seen);
    if (age < MINUTE)
        return tr("Vu à l'instant");
    if (age < HOUR)
        return tr("Vu il y a %d min", age / MINUTE);
    // Compares day numbers, not spans of 24 hours, so a visit late last evening counts as
    // yesterday even if it was two hours ago. The day and clock functions take milliseconds, hence
    // the factor of 1000.
    const std::int64_t days_ago = day_number(now * 1000) - day_number(last_seen * 1000);
    const std::string time = clock_label(last_seen * 1000);
    if (days_ago == 0)
        return tr("Vu aujourd'hui à %s", time);
    if (days_ago == 1)
        return tr("Vu hier à %s", time);
    const LocalTime when = Tree::current().clock().local_at(last_seen);
    return tr("Vu le %s", date_label(when.day, when.month));
}

// Actions -------------------------------------------------------------------------------------------------------------

void DmChatScreen::_open_profile()
{
    // The door's values have to be set before the push, as the profile screen copies them when it
    // becomes ready.
    ProfileDoor::pending_user_id = _user_id;
    ProfileDoor::pending_display_name = _other_name;
    service<NavStack>().push(std::string(ProfileDoor::SCENE));
}

void DmChatScreen::_play_together()
{
    CreatePrivateGameDoor::preselected_user_id = _user_id;
    service<NavStack>().push(std::string(CreatePrivateGameDoor::SCENE));
}

void DmChatScreen::_open_menu()
{
    auto& modal = add<PlayerActionsModal>();
    // Blocking takes effect on the open chat at once: no more invitations from here, and the
    // composer is locked with the same text that the error code "blocked" gives.
    modal.blocked.connect(this, [this] {
        _play.hide();
        lock_composer(map_error("blocked"));
    });
    modal.open(_user_id, _other_name, false);
}
