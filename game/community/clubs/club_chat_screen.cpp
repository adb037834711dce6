/*
 * Fills the common chat screen with what is special to a club: its emblem, title, channel and way
 * of sending. ready() takes over the requested club and shows what is already known of it;
 * open_conversation_async() looks the club up if needed and then joins its channel. Both depend on
 * _club(), which yields a record only while the player's own club is the one of this chat.
 */
#include "game/community/clubs/club_chat_screen.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/community/clubs/club_emblem_view.h"
#include "game/community/clubs/club_manager.h"
#include "game/community/clubs/club_page.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/talk/messages/messaging_manager.h"

ClubChatScreen::ClubChatScreen() : _info(add_part<IconButton>(bar().actions(), "InfoButton", "info"))
{
    _info.set_tooltip("Infos du club");
    _info.pressed.connect(this, &ClubChatScreen::_open_info);
}

void ClubChatScreen::ready()
{
    constexpr float EMBLEM = 40;
    ChatScreenBase::ready();
    // Kept as a copy, since the static field can be set anew for another chat.
    _group_id = pending_club_id;
    if (_group_id.empty()) {
        _info.hide();
        return give_up("Club introuvable.");
    }
    Avatar& face = install_header_identity([this] { _open_info(); });
    // The emblem takes the place of the avatar in the same parent.
    face.hide();
    _emblem = &face.parent()->add<ClubEmblemView>(EMBLEM);
    _emblem->set_horizontal(Align::CENTER);
    _emblem->set_vertical(Align::CENTER);
    setup_chat("CLUB:" + _group_id, ClubRules::MAX_MESSAGE_LENGTH);
    // Needs _emblem, so it comes after the header. If the club isn't known yet, only a general
    // title appears, and begin() gets an empty channel.
    _show_club();
    const ClubRecord* club = _club();
    begin("club:" + _group_id, club ? club->channel_id : "", club);
}

const ClubRecord* ClubChatScreen::_club() const
{
    // The pointer leads into the manager's own record, so callers ask again after waiting instead
    // of keeping it.
    const ClubRecord& own = service<ClubManager>().get_club();
    return own.group_id == _group_id ? &own : nullptr;
}

void ClubChatScreen::_show_club()
{
    const ClubRecord* club = _club();
    _club_name = club && !club->name.empty() ? club->name : tr("Club");
    bar().set_title(_club_name);
    if (!club)
        return;
    bar().set_subtitle(tr("[%s]  ·  %d membre%s", club->tag, club->member_count, club->member_count > 1 ? "s" : ""));
    _emblem->set_emblem(club->emblem);
    for (const ClubMember& member : club->members)
        service<PlayerIdentity>().remember(member.user_id, member.display_name);
}

Task<> ClubChatScreen::open_conversation_async()
{
    auto& clubs = service<ClubManager>();
    if (!_club())
        co_await club_page::look_up_own(this);
    // If the look-up brought a club, or certainly none, the player isn't a member here; if the
    // manager still knows nothing, the call itself failed.
    if (!_club())
        co_return co_await refuse_async(clubs.is_known() ? "not_a_member" : "rpc_failed", "");
    _show_club();
    co_await start_conversation_async(_club()->channel_id);
}

Task<std::string> ClubChatScreen::open_channel_async()
{
    return service<MessagingManager>().open_group_conversation_async(_group_id);
}

WritingDesk::Send ClubChatScreen::sender() const
{
    // Captures the id by value, so sending doesn't depend on this screen.
    return [group_id = _group_id](std::string text, std::string reference) {
        return service<ClubManager>().send_message_async(group_id, std::move(text), std::move(reference));
    };
}

std::string ClubChatScreen::map_error(const std::string& code) const
{
    return ClubManager::map_error(code);
}

ChatScreenBase::EmptyCopy ClubChatScreen::empty_state_copy() const
{
    return {.title = "Lancez la conversation",
        .message = tr("Personne n'a encore écrit dans %s.", _club_name),
        .greeting = "Salut le club !"};
}

void ClubChatScreen::_open_info()
{
    // Must be set before the push, as the door takes its club from there.
    ClubDoor::pending_group_id = _group_id;
    service<NavStack>().push(std::string(ClubDoor::SCENE));
}
