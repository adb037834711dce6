/*
 * Lists everything on the friends page that concerns people: game invitations, requests received
 * and sent, friends, and links to the player's own pages. refresh reads the social and invitation
 * services, keeps copies in _people and rebuilds the sections that changed; _make_row turns a copy
 * into a row. Presence reaches friend rows separately, through a signal. Pressing an invitation or
 * request starts a coroutine that asks through the shared _question dialog and then calls the
 * service. _is_joining is raised while an invitation is being accepted, so that leave can give up
 * the room.
 */
#include "game/community/social_hub/friend_overview.h"
#include "engine/base/flow.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/label.h"
#include "game/community/people/player_actions_modal.h"
#include "game/connections/friends/presence_manager.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/invitations/game_invitation_manager.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/safety/blocked_screen.h"
#include "game/connections/safety/privacy_screen.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/ingredients.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/ludo/rules/freestyle_variant.h"

namespace {

/// A friend is waiting in a room. This is the only row on the screen that stands out.
class GameInvitationRow : public PaperRow {
public:
    explicit GameInvitationRow(const GameInvitation& invitation);

private:
    static std::string _state(const GameInvitation& invitation);
};

}

static std::string _sender_of(const GameInvitation& invitation)
{
    return invitation.sender_name.empty() ? tr("Un ami") : invitation.sender_name;
}

// Picks the subtitle in order: unavailable, a known variant with its name, then the standard game.
std::string GameInvitationRow::_state(const GameInvitation& invitation)
{
    if (!invitation.joinable)
        return tr("Partie indisponible");
    // A variant shows at least one player: a count of 0 or below with 4 places reads "1 / 4".
    if (const auto* variant = FreestyleVariant::info(invitation.game_mode))
        return tr(variant->name) + " — "
            + tr("%d / %d joueurs", std::max(invitation.player_count, 1), invitation.max_players);
    // A negative count means that the number isn't known, so the text below names just the number
    // of places.
    if (invitation.player_count >= 0)
        return tr("Tamo Ludo — %d/%d joueurs", invitation.player_count, invitation.max_players);
    return tr("Tamo Ludo — %d joueurs", invitation.max_players);
}

GameInvitationRow::GameInvitationRow(const GameInvitation& invitation) : PaperRow("", _state(invitation))
{
    set_player(_sender_of(invitation), invitation.sender_id);
    set_icon_name("dice");
    // A room that can't be joined gets no play sign. The row can still be pressed, which offers to
    // remove the invitation.
    if (!invitation.joinable)
        return;
    auto& sign = row().add<Drawn>([](Canvas& canvas) {
        canvas.disc({20, 22}, 20, ink::AMBER);
        canvas.disc({20, 20}, 20, ink::GOLD);
        IconCatalog::get_icon("play").draw(canvas, {{8, 8}, Vec2(24)}, ink::DARK);
    });
    // The lower disc is centred at 22 with a radius of 20 and so reaches down to 42, which makes
    // the sign 2 higher than it is wide.
    sign.set_minimum_size({40, 42});
    sign.set_vertical(Align::CENTER);
}

// ---------------------------------------------------------------------------------------------------------------------

FriendOverview::FriendOverview(ConfirmModal& question)
    : Column(20),
      _question(question),
      _invitation_section(add<Section>("")),
      _invitations(_invitation_section.add<Column>(8))
{
    auto& lamp = _invitation_section.add<Lamp>();
    // The lamp floats behind the invitations, so it takes no room in the section and stays below
    // the rows.
    lamp.set_floating(true);
    lamp.set_draw_order(-1);
    lamp.place(anchors::FULL, {0, 0, 0, 70});
    // Captures kind by value, as each section keeps its function after the loop has moved on. The
    // sections appear in the order of the enum.
    for (int kind = RECEIVED; kind < KINDS; kind++)
        _sections[kind] = &add<RowSection>([this, kind](int index) { return _make_row(Kind(kind), index); });
    auto& own = add<Section>("Mon compte").add<Tray>();
    _add_link(own, "Mes parties", "Historique et statistiques", "trophy", MatchHistoryDoor::SCENE);
    _add_link(own, "Confidentialité", "Qui peut vous inviter et vous écrire", "lock", PrivacyScreen::SCENE);
    // Kept in _blocked, as refresh fills in the number and hides the row while nobody is blocked.
    _blocked = &_add_link(own, "Joueurs bloqués", "", "block", BlockedScreen::SCENE);
    add<DashedRow>("Inviter un ami").pressed.connect(this, [this] { add_pressed.emit(); });
}

ListRow& FriendOverview::_add_link(
    Tray& tray, const char* title, const char* subtitle, const char* icon, std::string_view scene)
{
    auto& row = tray.add<ListRow>(title, subtitle);
    row.set_icon_name(icon);
    row.pressed.connect(this, [scene] { service<NavStack>().push(std::string(scene)); });
    return row;
}

void FriendOverview::ready()
{
    service<PresenceManager>().presence_changed.connect(this, [this](const std::string& user_id) {
        // Rows have the same index as their records in _people, so the position found there leads
        // to the row. Changing its status in place avoids building the section again.
        const auto found = std::ranges::find(_people[FRIENDS], user_id, &FriendRecord::id);
        const int index = int(found - _people[FRIENDS].begin());
        if (auto* row = dynamic_cast<ListRow*>(_sections[FRIENDS]->list.row(index)))
            _show_presence(*row, user_id);
    });
}

bool FriendOverview::refresh()
{
    const auto& social = service<SocialManager>();
    const auto& invitations = service<GameInvitationManager>().get_pending_invitations();
    _invitations.free_children();
    // The function keeps its own copy of the invitation, as the service's list may change before
    // the row is pressed.
    for (const GameInvitation& invitation : invitations)
        _invitations.add<GameInvitationRow>(invitation).pressed.connect(this, [this, invitation] {
            _answer_invitation(invitation);
        });
    _invitation_section.set_caption(tr("Invitations à jouer (%d)", invitations.size()));
    _invitation_section.set_visible(!invitations.empty());

    static constexpr const char* CAPTIONS[] = {"Demandes reçues (%d)", "Demandes envoyées (%d)", "Amis (%d)"};
    // In the order of Kind, like the captions above, since the loop uses kind as the index for
    // both.
    std::vector<FriendRecord> people[] = {
        social.get_incoming_requests(), social.get_outgoing_requests(), social.get_friends()};
    // The fields that decide whether rows are built again. Presence isn't among them, as the
    // signal connected in ready updates it.
    const auto shown = [](const FriendRecord& one) { return std::tie(one.id, one.username, one.display_name); };
    bool is_anybody_there = !invitations.empty();
    for (int kind = RECEIVED; kind < KINDS; kind++) {
        const int count = int(people[kind].size());
        is_anybody_there |= count > 0;
        if (std::ranges::equal(people[kind], _people[kind], {}, shown, shown))
            continue; // keep the rows, as the player may be pressing one
        // The new list has to be in place before set_rows, as _make_row reads the records by
        // index. Moving is fine because the count was taken before.
        _people[kind] = std::move(people[kind]);
        _sections[kind]->set_rows(tr(CAPTIONS[kind], count), count);
    }
    const auto blocked = social.get_blocked().size();
    _blocked->set_subtitle(tr("%d joueur(s)", blocked));
    _blocked->set_visible(blocked > 0);
    // Blocked players don't count: someone with blocked players but no invitations, requests or
    // friends gets false.
    return is_anybody_there;
}

std::unique_ptr<Control> FriendOverview::_make_row(Kind kind, int index)
{
    const FriendRecord& person = _people[kind][std::size_t(index)];
    // Copies, as the functions below outlive this call and the records in _people can be replaced
    // by a later refresh.
    const std::string id = person.id, name = service<PlayerIdentity>().resolve_entry(person);
    auto row = std::make_unique<ListRow>("", kind == RECEIVED ? "Demande reçue" : "Demande envoyée — en attente");
    row->set_player(name, id);
    if (kind == RECEIVED)
        row->pressed.connect(this, [this, id, name] { _answer_request(id, name); });
    else if (kind == SENT)
        row->pressed.connect(this, [this, id, name] { _cancel_request(id, name); });
    else {
        // The actions open beside the question dialog, under the same parent, and not inside this
        // column. Pressing the row and its overflow button do the same.
        const auto offer = [this, id, name] { _question.parent()->add<PlayerActionsModal>().open(id, name); };
        row->pressed.connect(this, offer);
        row->overflow_pressed.connect(this, offer);
        row->set_show_overflow(true);
        // Replaces the subtitle given at creation, which is meant for requests.
        _show_presence(*row, id);
    }
    return row;
}

void FriendOverview::_show_presence(ListRow& row, const std::string& user_id)
{
    const auto presence = service<PresenceManager>().get_presence(user_id);
    row.set_subtitle(PresenceManager::status_label(presence));
    row.avatar().set_status(PresenceManager::avatar_status(presence));
}

// ---------------------------------------------------------------------------------------------------------------------
// Answering

Task<> FriendOverview::_answer_request(std::string user_id, std::string name)
{
    // Closing the dialog without either answer does nothing, so the request stays pending and can
    // be answered later. The parameters are taken by value because the coroutine continues after
    // the row's function has returned.
    const auto answer = co_await _question.ask(name,
        tr("%s veut être votre ami. Vous pourrez vous écrire et vous inviter à jouer.", name), "Accepter", "Refuser");
    if (answer == ConfirmModal::CONFIRMED)
        co_await service<SocialManager>().accept_friend_request_async(user_id);
    else if (answer == ConfirmModal::DECLINED)
        co_await service<SocialManager>().reject_friend_request_async(user_id);
}

Task<> FriendOverview::_cancel_request(std::string user_id, std::string name)
{
    const auto answer = co_await _question.ask(name,
        tr("Votre demande d'ami est en attente. Vous pouvez l'annuler ; %s n'en saura rien.", name),
        "Annuler la demande", "Garder", true);
    // Any other answer, such as "Garder", keeps the request.
    if (answer == ConfirmModal::CONFIRMED)
        co_await service<SocialManager>().cancel_friend_request_async(user_id);
}

/// A player who goes elsewhere before the room opens doesn't enter it, as they wouldn't see that they are there.
void FriendOverview::leave()
{
    // While the dialog is open or after the call has ended the flag is down, and leaving has no
    // effect on the room.
    if (_is_joining)
        service<GameInvitationManager>().give_up_room();
}

Task<> FriendOverview::_answer_invitation(GameInvitation invitation)
{
    auto& invitations = service<GameInvitationManager>();
    const std::string sender = _sender_of(invitation);
    // A joinable invitation offers joining or declining, another one removing or keeping. The
    // invitation is a copy, so its state stays the same throughout, even if refresh rebuilds the
    // rows meanwhile.
    const auto answer = invitation.joinable
        ? co_await _question.ask(sender,
              tr(FreestyleVariant::info(invitation.game_mode) ? "%s vous invite à jouer."
                                                              : "%s vous invite à une partie de Tamo Ludo.",
                  sender),
              "Rejoindre", "Refuser")
        : co_await _question.ask(sender, "Cette partie n'est plus disponible — le salon s'est rempli ou a été fermé.",
              "Retirer l'invitation", "Garder", true);
    // The two dialogs have refusal on different buttons: "Refuser" is the second one, so DECLINED,
    // while "Retirer l'invitation" is the first, so CONFIRMED. Both lead to the same decline call.
    const auto unwanted = invitation.joinable ? ConfirmModal::DECLINED : ConfirmModal::CONFIRMED;
    if (answer == unwanted)
        co_await invitations.decline_async(invitation.invitation_id);
    // Joining needs both a joinable room and "Rejoindre". A dialog closed without an answer ends
    // here and leaves the invitation as it was.
    if (!invitation.joinable || answer != ConfirmModal::CONFIRMED)
        co_return;
    Raised joining(_is_joining);
    const auto accepted = co_await invitations.accept_async(invitation.invitation_id);
    // Lowered as soon as the answer is there, rather than at the end of the scope. Otherwise leave
    // would still give up the room while the player enters the lobby or reads the error.
    joining.lower();
    if (accepted.ok)
        MatchEntry::enter_lobby();
    else
        co_await _question.ask(
            tr("Impossible de rejoindre"), GameInvitationManager::map_error(accepted.error), "Fermer", "");
}
