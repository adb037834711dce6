/*
 * Builds the page of the player's own club from a ClubRecord and turns taps into requests to
 * ClubManager. show_club replaces the record, and _render then builds the whole content anew. A
 * successful request doesn't edit the record here: the new state has to come in through show_club.
 * A tap on a member goes through _offer, the shared menu and _act. Drastic actions first ask
 * through _is_sure, and _perform reports failures. The recruits are loaded separately and rendered
 * when they arrive.
 */
#include "game/community/clubs/club_member_page.h"
#include "engine/base/flow.h"
#include "engine/base/translation.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/community/clubs/club_chat_screen.h"
#include "game/community/clubs/club_editor_screen.h"
#include "game/community/clubs/club_leaderboard_screen.h"
#include "game/community/clubs/club_manager.h"
#include "game/community/clubs/club_menu_modal.h"
#include "game/community/clubs/club_page.h"
#include "game/community/clubs/club_progress_card.h"
#include "game/community/clubs/club_recruits_card.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/interface/display/notices.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/interface/widgets/motion/sounds.h"

using club_page::add_button;
using club_page::add_text;

static ClubManager& _clubs()
{
    return service<ClubManager>();
}

static bool _is_me(const ClubMember& member)
{
    return member.user_id == service<BackendTransport>().get_user_id();
}

ClubMemberPage::ClubMemberPage(ConfirmModal& question, ClubMenuModal& menu)
    : Column(12),
      _question(question),
      _menu(menu)
{
    _question.find<Label>(ModalBase::TITLE_NODE)->set_translated(false); // it contains names
    // Connected once, as all members share this menu. It reports just the id of the entry, so _act
    // takes the member from _chosen.
    _menu.chosen.connect(this, &ClubMemberPage::_act);
}

void ClubMemberPage::show_club(ClubRecord club)
{
    // Has to be compared before _club is overwritten. Going from 12 to 13 members, for example,
    // loads the recruits again, while 13 to 13 keeps a successfully loaded list.
    const bool has_new_members = club.members.size() != _club.members.size(); // perhaps recruits
    _club = std::move(club);
    _render();
    if (has_new_members || !_recruits || !_recruits->ok)
        _load_recruits();
}

// Leaves the page empty until the next show_club. Without the reset, the next club would first
// appear with the recruits of the former one.
void ClubMemberPage::forget()
{
    free_children();
    _club = {};
    _recruits.reset();
}

// ---------------------------------------------------------------------------------------------------------------------
// Content

void ClubMemberPage::_render()
{
    free_children();
    if (_club.group_id.empty())
        return; // the player was removed while one of their requests was running
    club_page::add_identity(*this, _club);
    if (!_club.announcement.empty()) {
        auto& card = club_page::add_card(*this, "Surface1");
        add_text(card, "ANNONCE", "Section");
        add_text(card, _club.announcement, "BodyM").set_translated(false);
    }
    if (_club.my_recruit)
        add_gift_card(*this, *_club.my_recruit);
    add_progress_card(
        *this, _club, [this](const std::string& week, const std::string& tier) { _open_chest(week, tier); });
    _add_links();
    add_recruits_card(*this, _club, _recruits, [this] { _invite(); });
    _add_requests();
    _add_members();
    _add_management();
}

void ClubMemberPage::_add_links()
{
    const bool has_icons = !Responsive::is_narrow(); // on narrow screens, the texts need all the room
    auto& row = add<Row>(8);
    auto& talk = add_button(row, "Discuter", "CtaPrimary", has_icons ? "chat" : "");
    talk.set_horizontal(Align::FILL, 1.3f);
    talk.pressed.connect(this, [this] {
        // push gets just the scene's name, so the club's id has to be left in this static field
        // before the call.
        ClubChatScreen::pending_club_id = _club.group_id;
        service<NavStack>().push(std::string(ClubChatScreen::SCENE));
    });
    auto& invite = add_button(row, "Inviter", "CtaSecondary", has_icons ? "add" : "");
    invite.set_horizontal(Align::FILL, 1);
    invite.pressed.connect(this, &ClubMemberPage::_invite);
    add_button(*this, "Classement des clubs", "CtaTertiary", "leaderboard").pressed.connect(this, [] {
        service<NavStack>().push(std::string(ClubLeaderboardScreen::SCENE));
    });
}

void ClubMemberPage::_add_requests()
{
    if (!ClubManager::can_manage_requests(_club.role)) {
        if (_club.pending_requests > 0)
            add_text(*this, tr("%d demande(s) en attente de réponse du chef.", _club.pending_requests));
        return;
    }
    if (_club.requests.empty())
        return;
    auto& section = add<Section>(upper(tr("Demandes (%d)", _club.requests.size())));
    for (const ClubMember& applicant : _club.requests) {
        auto& row = section.add<PaperRow>("", "Demande à rejoindre le club");
        row.set_player(applicant.display_name, applicant.user_id);
        row.set_tag("En attente");
        // Captures a copy, because the loop variable refers into _club, which show_club may
        // replace before the tap.
        row.pressed.connect(this, [this, applicant] { _answer(applicant); });
    }
}

void ClubMemberPage::_add_members()
{
    auto& rows = add<Section>(upper(tr("Membres (%d)", _club.members.size()))).add<Tray>();
    for (const ClubMember& member : _club.members) {
        auto& row = rows.add<ListRow>("");
        row.set_player(member.display_name, member.user_id);
        row.set_tag(ClubManager::role_label(member.role));
        if (_is_me(member)) {
            row.set_title(member.display_name + tr("  (toi)"));
            row.make_inert();
        }
        row.pressed.connect(this, [this, member] { _offer(member); });
    }
}

void ClubMemberPage::_add_management()
{
    const bool is_owner = _club.role == ClubRules::ROLE_OWNER;
    if (ClubManager::can_edit_text(_club.role))
        add_button(*this, "Modifier le club", "CtaTertiary").pressed.connect(this, [] {
            ClubEditorScreen::pending_mode = ClubEditorScreen::MODE_EDIT;
            service<NavStack>().push(std::string(ClubEditorScreen::SCENE));
        });
    if (is_owner)
        add_button(*this, "Dissoudre le club", "CtaDestructive").pressed.connect(this, &ClubMemberPage::_disband);
    add_button(*this, "Quitter le club", is_owner ? "CtaTertiary" : "CtaDestructive")
        .pressed.connect(this, &ClubMemberPage::_leave);
}

// ---------------------------------------------------------------------------------------------------------------------
// Actions

Task<> ClubMemberPage::_load_recruits()
{
    // show_club can ask again while a reply is outstanding. The flag has to be tested before
    // Raised sets it, or the load would never start.
    if (_is_loading_recruits)
        co_return;
    const Raised loading(_is_loading_recruits);
    const std::string code = _club.recruit_code; // identifies the player
    ClubRecruits recruits = co_await _clubs().recruits_async();
    // During the wait, the page may have moved on to another club or been emptied by forget. The
    // reply is then outdated and dropped.
    if (code != _club.recruit_code)
        co_return;
    // A failed reply is stored as well. Its ok is false, so the next show_club tries again.
    _recruits = std::move(recruits);
    _render();
}

// Takes its strings by value, as a _render during the request can free the button from which they
// came. While one chest is being opened, taps on others send nothing. They just disable their own
// buttons until the next _render.
Task<> ClubMemberPage::_open_chest(std::string week, std::string tier)
{
    if (_is_opening_chest)
        co_return;
    const Raised opening(_is_opening_chest);
    const OpenedChest opened = co_await _clubs().claim_chest_async(week, tier);
    if (!opened.ok) {
        club_page::tell_failure(opened.error);
        // The tapped button has disabled itself, so it has to be rebuilt after a failure, too.
        co_return _render();
    }
    Sounds::play("sfx_reward_claim");
    const std::string title = tier == ClubRules::CHIEF_TIER ? tr("Prime du chef ouverte")
                                                            : tr("Coffre %s ouvert", lower(_clubs().tier_label(tier)));
    service<Notices>().notify_local(title, "+ " + _clubs().reward_text(opened.reward), "LOCAL");
    _render(); // enables other chests that were tapped in the meantime
}

Task<> ClubMemberPage::_answer(ClubMember applicant)
{
    const auto answer = co_await _question.ask(
        applicant.display_name, tr("%s demande à rejoindre le club.", applicant.display_name), "Accepter", "Refuser");
    if (answer != ConfirmModal::DISMISSED)
        co_await _perform(
            _clubs().respond_request_async(_club.group_id, applicant.user_id, answer == ConfirmModal::CONFIRMED));
}

// Builds the menu from both roles. An owner who taps a plain member gets profile, promote,
// transfer and, if can_kick agrees, kick. For a lieutenant, demote takes the place of promote. The
// ids must match those that _act compares.
void ClubMemberPage::_offer(const ClubMember& member)
{
    const bool is_owner = _club.role == ClubRules::ROLE_OWNER;
    std::vector<ClubMenuModal::Entry> entries{{"profile", "Voir le profil"}};
    if (is_owner && member.role == ClubRules::ROLE_MEMBER)
        entries.push_back({"promote", "Nommer lieutenant"});
    if (is_owner && member.role == ClubRules::ROLE_ADMIN)
        entries.push_back({"demote", "Retirer le grade de lieutenant"});
    if (is_owner)
        entries.push_back({"transfer", "Nommer chef du club", true});
    if (ClubManager::can_kick(_club.role, member.role, _is_me(member)))
        entries.push_back({"kick", "Exclure du club", true});
    // If the menu is closed without a choice, the member stays here until the next _offer
    // overwrites it.
    _chosen = member;
    _menu.open_menu(member.display_name, entries);
}

// Runs the chosen entry. The last branch takes whatever the others haven't matched as "kick", so a
// new id in _offer needs a branch of its own before it.
Task<> ClubMemberPage::_act(std::string action)
{
    // Empties _chosen, so that one menu leads to one action at most, and keeps local copies for
    // use after the waits below. The names are bound by position and must follow the order of
    // ClubMember's fields.
    const auto [user_id, name, role] = std::exchange(_chosen, {});
    // Copied now, so that the request goes to this club even if another record arrives while the
    // question is open.
    const std::string club = _club.group_id;
    if (user_id.empty())
        co_return; // a second tap
    if (action == "profile") {
        ProfileDoor::pending_user_id = user_id;
        ProfileDoor::pending_display_name = name;
        service<NavStack>().push(std::string(ProfileDoor::SCENE));
    } else if (action == "promote")
        co_await _perform(_clubs().set_role_async(club, user_id, ClubRules::ROLE_ADMIN));
    else if (action == "demote")
        co_await _perform(_clubs().set_role_async(club, user_id, ClubRules::ROLE_MEMBER));
    else if (action == "transfer") {
        if (co_await _is_sure(tr("Nommer %s chef ?", name),
                "Tu deviendras simple membre. Seul le nouveau chef pourra te redonner un grade.", "Nommer chef"))
            co_await _perform(_clubs().transfer_async(club, user_id));
    } else if (co_await _is_sure(tr("Exclure %s ?", name),
                   "Il quittera le club. Il pourra redemander à entrer si le club n'est pas fermé.", "Exclure"))
        co_await _perform(_clubs().kick_async(club, user_id));
}

// With a member_count of 5, an owner gets a hint with one button, and nothing is sent: they have
// to name a new owner first. With 1, they can leave, and the question warns that this ends the
// club.
Task<> ClubMemberPage::_leave()
{
    const bool is_owner = _club.role == ClubRules::ROLE_OWNER;
    if (is_owner && _club.member_count > 1) {
        co_await _question.ask(tr("Tu es le chef"),
            "Avant de partir, nomme un nouveau chef : touche un membre, puis « Nommer chef du club ».", "Compris", "");
        co_return;
    }
    // The order of the && matters: no request is made without a yes, and left is emitted only if
    // the request has succeeded.
    if (co_await _is_sure(tr("Quitter le club ?"),
            is_owner ? "Tu es seul dans le club : il sera dissous." : "Tu pourras en rejoindre un autre quand tu veux.",
            "Quitter")
        && co_await _perform(_clubs().leave_async()))
        left.emit();
}

Task<> ClubMemberPage::_disband()
{
    if (co_await _is_sure(tr("Dissoudre le club ?"),
            "Tous les membres seront retirés et le tag sera libéré. C'est définitif.", "Dissoudre")
        && co_await _perform(_clubs().disband_async(_club.group_id)))
        left.emit();
}

// Does nothing, and shows no notice, if the club has no tag or there is no Device service. The
// notice comes last, as it says that the text has been copied.
void ClubMemberPage::_invite()
{
    const std::string text = ClubManager::share_text(_club);
    auto* device = find_service<Device>();
    if (text.empty() || !device)
        return;
    device->set_clipboard(text);
    service<Notices>().notify_local("Invitation copiée", "Colle-la dans un message pour inviter tes amis.", "LOCAL");
}

// Closing the dialog counts as a no, just like the cancel button.
Task<bool> ClubMemberPage::_is_sure(std::string question, std::string message, std::string confirm_text)
{
    co_return co_await _question.ask(question, message, confirm_text, "Annuler", true) == ConfirmModal::CONFIRMED;
}

/// If the change has succeeded, the page already shows it.
Task<bool> ClubMemberPage::_perform(Task<CallResult> change)
{
    const CallResult done = co_await std::move(change);
    if (!done.ok)
        club_page::tell_failure(done.error);
    co_return done.ok;
}
