/*
 * Shows the player's own club, another club that was asked for, a pending request, or offers for a
 * player who has neither. ready() connects to the manager's updates and calls _begin(), which
 * takes over the target and runs _load(). _render() then picks the view afresh from the manager's
 * state, the target in _group_id and _tag, and the last reply in _viewed, so these must be up to
 * date before it is called. Actions raise _is_busy, wait for their call, lower it and render
 * again.
 */
#include "game/community/clubs/club_screen.h"
#include "engine/base/flow.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/community/clubs/club_editor_screen.h"
#include "game/community/clubs/club_emblem_view.h"
#include "game/community/clubs/club_link.h"
#include "game/community/clubs/club_manager.h"
#include "game/community/clubs/club_member_page.h"
#include "game/community/clubs/club_menu_modal.h"
#include "game/community/clubs/club_page.h"
#include "game/community/clubs/club_search_screen.h"
#include "game/connections/online/account_demand.h"
#include "game/interface/display/notices.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/kit/lamp.h"

using club_page::add_button;
using club_page::add_text;

static ClubManager& _clubs()
{
    return service<ClubManager>();
}

static void _go(std::string_view scene)
{
    service<NavStack>().push(std::string(scene));
}

ClubScreen::ClubScreen()
    : ListPage("Club"),
      _page(list.add<Column>(12)),
      _own(list.add<ClubMemberPage>(
          add_part<ConfirmModal>(*this, "ConfirmModal"), add_part<ClubMenuModal>(*this, "ClubMenuModal")))
{
    list.set_gap(0); // one of the two columns is empty
    bar.find<Label>("TitleLabel")->set_translated(false); // it may be a name
    // The target is dropped as well, so that _render() doesn't go back to the club that was just
    // left.
    _own.left.connect(this, [this] {
        _forget_target();
        _render();
    });
    empty.action_pressed.connect(this, &ClubScreen::_press_empty);
}

void ClubScreen::ready()
{
    // Connected before _begin(), so that updates during loading arrive too; _follow() leaves those
    // to the render at the end of _load().
    _clubs().club_updated.connect(this, &ClubScreen::_follow);
    _begin();
}

/// Takes over the requested club, which is only valid for one opening. If the player has to sign in first, this is
/// called again afterwards.
Task<> ClubScreen::_begin()
{
    // If clubs aren't available, this returns before the pending values are taken, so they are
    // still there when _follow() calls it again.
    _has_begun = _clubs().is_available();
    if (!_has_begun)
        co_return _render();
    _group_id = std::exchange(pending_group_id, "");
    _tag = std::exchange(pending_tag, "");
    _ref = ClubLink::normalize_ref(std::exchange(pending_ref, ""));
    co_await _load();
}

Task<> ClubScreen::_load()
{
    // What the manager already knows is drawn at once: the own club, or a pending request if no
    // club was asked for. Otherwise the loading view stays until the calls below are done.
    _is_loaded = _is_own() || (!_has_target() && _clubs().has_pending_request());
    _render();
    co_await club_page::look_up_own(this);
    // Tested after look_up_own(), which may reveal that the target is the player's own club and
    // needs no call of its own.
    if (_has_target() && !_is_own())
        co_await _look_up();
    _is_loaded = true;
    _render();
}

/// Called when the player's own club has changed.
Task<> ClubScreen::_follow()
{
    if (!_has_begun && _clubs().is_available())
        co_return co_await _begin();
    if (!_is_loaded)
        co_return;
    // Another club is fetched again, as the player's relation to it may have changed. This is
    // skipped during an action, because _join() deals with the target itself.
    if (_clubs().is_available() && _has_target() && !_is_own() && !_is_busy)
        co_await _look_up();
    _render();
}

/// If the back end can't be reached, the known data is kept.
Task<> ClubScreen::_look_up()
{
    FoundClub found = co_await _clubs().fetch_async(_group_id, _tag);
    // If a club is on display and the call ends in rpc_failed, the club stays. Any other error
    // replaces it, and a first failure is stored so that _render() can give the reason.
    if (found.ok || found.error != "rpc_failed" || !_viewed.ok)
        _viewed = std::move(found);
}

bool ClubScreen::_is_own() const
{
    const ClubRecord& own = _clubs().get_club();
    // Without a target, the own club is meant. The tag counts only if there is no group id, so a
    // target with another id but the same tag isn't taken for the own club.
    return _clubs().has_club()
        && (!_has_target() || _group_id == own.group_id || (_group_id.empty() && _tag == own.tag));
}

void ClubScreen::_forget_target()
{
    _group_id.clear();
    _tag.clear();
    _ref.clear();
    _viewed = {};
}

// ---------------------------------------------------------------------------------------------------------------------
// Content

void ClubScreen::_render()
{
    const auto& clubs = _clubs();
    const ClubRecord& other = _viewed.club;
    _page.free_children();
    bar.set_title(tr("Club"));
    if (!clubs.is_available()) {
        _own.forget();
        return show_empty(AccountDemand::no_network());
    }
    if (!_is_loaded)
        return show_loading();
    const bool is_own = _is_own();
    if (is_own)
        _forget_target(); // if the player leaves this club, they look for another one
    if (_has_target() && !is_own && other.group_id.empty())
        return show_empty("search", "Club introuvable",
            _viewed.error.empty() ? tr("Ce club n'existe plus.") : clubs.map_error(_viewed.error), "Chercher un club");
    show_list();
    // `other` refers to _viewed.club, which _forget_target() has just emptied if is_own is true,
    // so the manager's record is used then.
    if (is_own || _viewed.member)
        return _show_own(is_own ? clubs.get_club() : other);
    _own.forget();
    // A requested club comes first, so it can be visited while a request to another one is
    // pending. is_known() separates a player without a club from a load that failed, for whom
    // offers could be wrong.
    if (_has_target())
        _show_other(other);
    else if (clubs.has_pending_request())
        _show_pending(clubs.get_pending());
    else if (clubs.is_known())
        _show_offers();
    else if (clubs.load_error() == "feature_disabled")
        show_empty("lock", "Clubs", clubs.map_error(clubs.load_error()), "Réessayer");
    else
        show_empty("antenna", "Les clubs ne répondent pas", "Vérifie ta connexion, puis réessaie.", "Réessayer");
}

void ClubScreen::_show_own(const ClubRecord& club)
{
    bar.set_title(tr("Mon club"));
    _own.show_club(club);
}

void ClubScreen::_show_other(const ClubRecord& club)
{
    bar.set_title(club.name.empty() ? "Club" : club.name);
    club_page::add_identity(_page, club);
    auto& facts = _page.add<Column>(4);
    if (!club.leader_name.empty())
        add_text(facts, tr("Chef : %s", club.leader_name));
    if (club.prestige)
        add_text(facts, tr("Cote du club : %d", *club.prestige));
    add_text(facts, ClubManager::mode_description(club.mode));
    if (!_ref.empty() && !_clubs().has_club())
        add_text(facts,
            tr("Tu es invité avec le code %s. Si c'est ton premier club, joue %d parties en ligne après y être entré : "
               "tu reçois un cadeau, et celui qui t'invite une prime.",
                _ref, ClubRules::RECRUIT_GAMES_NEEDED));
    if (_clubs().has_club())
        add_text(facts, "Tu fais déjà partie d'un club. Quitte-le pour en rejoindre un autre.");
    else if (_clubs().has_pending_request())
        add_text(facts, "Tu as déjà une demande en attente. Annule-la pour en faire une autre.");
    _add_join_button(club);
}

void ClubScreen::_add_join_button(const ClubRecord& club)
{
    const bool is_asking = _clubs().has_pending_request();
    // A club that is both full and closed is called full. If the club could be joined but the
    // player has a club or a request, the button keeps its label and is disabled.
    if (club.full || club.mode == ClubRules::MODE_CLOSED)
        add_button(_page, club.full ? "Club complet" : "Club fermé", "CtaSecondary").set_disabled(true);
    else
        _add_action(club.mode == ClubRules::MODE_OPEN ? "Rejoindre le club" : "Demander à rejoindre", "CtaPrimary",
            &ClubScreen::_join, !_clubs().has_club() && !is_asking);
    if (is_asking)
        _add_action("Annuler ma demande", "CtaTertiary", &ClubScreen::_cancel_request);
}

void ClubScreen::_show_pending(const ClubCard& club)
{
    bar.set_title(tr("Mon club"));
    club_page::add_identity(_page, club);
    add_text(_page, "Ta demande est en attente. Le chef ou un lieutenant doit l'accepter.");
    _add_action("Annuler ma demande", "CtaSecondary", &ClubScreen::_cancel_request);
    add_button(_page, "Chercher un autre club", "CtaTertiary").pressed.connect(this, [] {
        _go(ClubSearchScreen::SCENE);
    });
}

/// Shown if the player has no club and no other club was requested.
void ClubScreen::_show_offers()
{
    static constexpr std::pair<float, ClubEmblem> SAMPLES[] = {{72, {ClubEmblem::HEXAGON, 3, 4, 2}},
        {112, {ClubEmblem::SHIELD, 0, 6, 11}}, {72, {ClubEmblem::ROUND, 23, 0, 11}}};
    bar.set_title(tr("Clubs"));
    club_page::add_light(_page, Lamp::COOL, anchors::TOP_WIDE, {-40, -120, 40, 250});
    auto& samples = _page.add<Center>().add<Row>(12);
    for (const auto& [side, emblem] : SAMPLES)
        samples.add<ClubEmblemView>(side, emblem).set_vertical(Align::CENTER);
    add_text(
        _page, "Un club, c'est une bande de joueurs sous le même tag, avec son emblème, sa discussion et son chef.");
    add_button(_page, "Trouver un club", "CtaPrimary", "search").pressed.connect(this, [] {
        _go(ClubSearchScreen::SCENE);
    });
    add_text(_page, "Un ami t'a donné un code d'invitation ? Entre-le dans « Trouver un club ».");
    if (_clubs().can_create()) {
        add_button(_page, "Fonder mon club", "CtaSecondary").pressed.connect(this, [] {
            ClubEditorScreen::pending_mode = ClubEditorScreen::MODE_CREATE;
            _go(ClubEditorScreen::SCENE);
        });
        return;
    }
    add_text(_page, "Pour fonder un club, il faut un compte. Tu peux déjà en rejoindre un.");
    add_button(_page, "Créer un compte", "CtaTertiary").pressed.connect(this, [] { _go(AccountDoor::SCENE); });
}

void ClubScreen::_add_action(std::string text, std::string variation, Task<> (ClubScreen::*work)(), bool is_possible)
{
    auto& button = add_button(_page, std::move(text), std::move(variation));
    // An update during an action can rebuild the page, and the new buttons have to be disabled as
    // well.
    button.set_disabled(_is_busy || !is_possible);
    button.pressed.connect(this, [this, &button, work] {
        // Comes before the work, which ends in _render(); that frees the children of _page, this
        // button included.
        button.set_disabled(true);
        (this->*work)();
    });
}

// ---------------------------------------------------------------------------------------------------------------------
// Actions

Task<> ClubScreen::_join()
{
    Raised joining(_is_busy);
    const JoinedClub joined = co_await _clubs().join_async(_viewed.club.group_id, _ref);
    if (joined.ok) {
        service<Notices>().notify_local(joined.joined ? "Bienvenue !" : "Demande envoyée",
            joined.joined ? "Tu fais maintenant partie du club." : "Le chef ou un lieutenant va la voir.", "LOCAL");
        _forget_target();
    } else {
        club_page::tell_failure(joined.error);
        // The club may have filled up or changed its mode, so fresh data decides which button
        // comes next.
        co_await _look_up();
    }
    // Has to come before _render(), as _add_action() would otherwise build disabled buttons.
    joining.lower();
    _render();
}

Task<> ClubScreen::_cancel_request()
{
    Raised cancelling(_is_busy);
    const CallResult cancelled = co_await _clubs().cancel_request_async();
    if (!cancelled.ok)
        club_page::tell_failure(cancelled.error);
    cancelling.lower();
    _render();
}

void ClubScreen::_press_empty()
{
    // Follows the empty views of _render(): a target that wasn't found leads to the search, while
    // a failed load of the player's own data is tried again.
    if (!_clubs().is_available())
        AccountDemand::try_again(empty);
    else if (_has_target())
        _go(ClubSearchScreen::SCENE);
    else
        _load();
}
