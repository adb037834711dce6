/*
 * Shows friends, groups and conversations as three tabs over one scrolling list, whose parts are
 * shown or hidden to suit the tab. ready() draws what the services already hold, then starts a
 * load for each tab. Signals from the services and finished loads both go through _update(), which
 * renews the counters and redraws only the tab in view. _render() picks one of three views: the
 * lists, the loading state or the empty state. The current tab also holds a notification
 * suppression, which _choose() swaps and leave() releases.
 */
#include "game/community/social_hub/social_hub_screen.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/community/groups/create_group_modal.h"
#include "game/community/groups/group_manager.h"
#include "game/community/groups/group_overview.h"
#include "game/community/people/add_friend_modal.h"
#include "game/community/social_hub/club_entry.h"
#include "game/community/social_hub/conversation_overview.h"
#include "game/community/social_hub/friend_overview.h"
#include "game/connections/friends/presence_manager.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/invitations/game_invitation_manager.h"
#include "game/connections/notifications/notification_manager.h"
#include "game/connections/online/account_demand.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/bottom_nav_bar.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/talk/messages/direct_message_manager.h"

namespace {

// The label is the untranslated text; the key is what NotificationManager gets while the tab is in
// view.
struct HubTab {
    const char *label, *suppression_key;
};

}

// Indexed by Tab, so the entries must keep the order of that enum.
static constexpr HubTab LOOKS[] = {{"Amis", "FRIEND_REQUESTS"}, {"Groupes", "GROUPS"}, {"Messages", "MESSAGES"}};

/// The list scrolls as far as the edge of the screen. Its last row can be scrolled clear of the navigation bar.
static Column& _add_list(ScrollView& scroll)
{
    // Only the part of the clearance beyond the bar's height, because the constructor already
    // gives that height to ScreenFrame::apply().
    constexpr float CLEARANCE = ScreenFrame::NAV_CLEARANCE - BottomNavBar::HEIGHT;
    return add_part<Column>(scroll.add<Margin>(Sides{0, 0, ScreenFrame::SCREEN_MARGIN, CLEARANCE}), "List", 20.f);
}

// Members are initialised in the order of their declaration. _question must exist before _friends
// and _groups, which receive a reference to it.
SocialHubScreen::SocialHubScreen()
    : _list(_add_list(_scroll)),
      _new_friend(add_part<AddFriendModal>(*this, "AddFriendModal")),
      _new_group(add_part<CreateGroupModal>(*this, "CreateGroupModal")),
      _question(add_part<ConfirmModal>(*this, "ConfirmModal")),
      _friends(_list.add<FriendOverview>(_question)),
      _club(_list.add<Column>(8)),
      _groups(_list.add<GroupOverview>(_question)),
      _conversations(_list.add<ConversationOverview>())
{
    place(anchors::FULL);
    auto& ground = add<Panel>("Surface0");
    ground.place(anchors::FULL);
    // The panel is added after the parts made by the member initialisers, so it is moved to the
    // front of the children to lie behind them.
    move_child(ground, 0);
    _content.place(anchors::FULL);
    _tabs.set_fill(true);
    for (Control* part : std::initializer_list<Control*>{&_empty, &_lists, &_loading})
        part->set_vertical(Align::FILL, 1);
    _question.find<Label>(ModalBase::TITLE_NODE)->set_translated(false); // it contains names
    _bar.set_show_back(false);
    auto& below = add<BottomNavBar>(BottomNavBar::SOCIAL);
    // Takes the top bar's place among the children. Left at the end, the navigation bar would come
    // after the modals.
    move_child(below, _bar.index());
    ScreenFrame::apply(&_content, &_bar, BottomNavBar::HEIGHT);

    _tabs.tab_selected.connect(this, [this](int tab) { _choose(Tab(tab)); });
    _empty.action_pressed.connect(this, &SocialHubScreen::_act);
    _friends.add_pressed.connect(&_new_friend, &AddFriendModal::open);
    _groups.create_pressed.connect(&_new_group, &CreateGroupModal::open);
    ButtonJuice::attach(*this);
}

void SocialHubScreen::ready()
{
    service<NotificationManager>().push_suppression(LOOKS[_tab].suppression_key);
    // Connected before the loads start, so that no change they signal is missed.
    _follow();
    Responsive::bind(this, &SocialHubScreen::_lay_out);
    _show_counts();
    _tabs.set_short_tabs({"Amis", "Groupes", "Messages"});
    _render();
    // The loads aren't awaited, so a slow tab doesn't hold up the others. All three are needed at
    // once because the counters cover every tab.
    for (const Tab tab : {AMIS, GROUPES, MESSAGES})
        _load(tab);
    // Runs whichever tab is in view, so the presence is recent when the player returns to the
    // friends.
    _presence.timeout.connect(this, [] { service<PresenceManager>().refresh_friends_presence_async(); });
    _presence.start(PRESENCE_REFRESH_INTERVAL_SEC, true);
}

/// On a phone in landscape, the tabs are beside the title, to leave more room for the lists.
void SocialHubScreen::_lay_out()
{
    constexpr float WIDTH = 460;
    const bool is_low = Responsive::height_class() == DisplayMetrics::COMPACT;
    // Index 0 puts the tabs back above the other parts of the column. The minimum width applies
    // only beside the title, and 0 lifts it again.
    if (is_low)
        _tabs.move_to(_bar.actions());
    else
        _tabs.move_to(_column, 0);
    _tabs.set_minimum_size({is_low ? WIDTH : 0, 0});
}

void SocialHubScreen::leave()
{
    // Releases the key that ready() or the latest _choose() pushed; _tab has to name that same
    // tab.
    service<NotificationManager>().pop_suppression(LOOKS[_tab].suppression_key);
}

void SocialHubScreen::_follow()
{
    // The inner function copies the tab, since the connection outlives this call.
    const auto follow = [this](Signal<>& changed, Tab tab) { changed.connect(this, [this, tab] { _update(tab); }); };
    follow(service<SocialManager>().friends_updated, AMIS);
    follow(service<GameInvitationManager>().invitations_updated, AMIS);
    follow(service<GroupManager>().groups_updated, GROUPES);
    follow(service<GroupManager>().invitations_updated, GROUPES);
    // The club is optional: without a ClubEntry service, the tab shows groups only.
    if (auto* club = find_service<ClubEntry>())
        follow(club->club_updated, GROUPES);
    follow(service<DirectMessageManager>().conversations_updated, MESSAGES);
}

Task<> SocialHubScreen::_load(Tab tab)
{
    if (tab == AMIS) {
        // All three requests are started before the first wait, so they overlap instead of adding
        // up their delays.
        const auto friends = service<SocialManager>().refresh_friends_async();
        const auto presence = service<PresenceManager>().refresh_friends_presence_async();
        const auto invitations = service<GameInvitationManager>().synchronize_async();
        co_await ended(friends);
        co_await ended(presence);
        co_await ended(invitations);
    } else if (tab == GROUPES)
        co_await service<GroupManager>().synchronize_async();
    else
        co_await service<DirectMessageManager>().refresh_async();
    // Set whatever the requests returned, so that an empty list can leave the loading state. It
    // must precede _update(), whose redraw reads it.
    _is_loaded[tab] = true;
    _update(tab);
}

// ---------------------------------------------------------------------------------------------------------------------
// Tabs

void SocialHubScreen::_choose(Tab tab)
{
    auto& inbox = service<NotificationManager>();
    // The new key is pushed before the old one is popped, so there is no gap without a
    // suppression. Both happen before _tab changes, because the pop needs the old value.
    inbox.push_suppression(LOOKS[tab].suppression_key);
    inbox.pop_suppression(LOOKS[_tab].suppression_key);
    _tab = tab;
    // _act() comes here without a press on the tabs, so the selection has to be set explicitly.
    _tabs.set_selected(tab);
    _render();
}

void SocialHubScreen::_update(Tab tab)
{
    // The counters of all tabs stay on screen, so they are renewed even if the changed tab isn't
    // in view.
    _show_counts();
    if (tab == _tab)
        _render();
}

void SocialHubScreen::_show_counts()
{
    // In the order of Tab. Two friend requests and one match invitation give 3, shown as "Amis
    // (3)"; a count of 0 shows the label alone.
    const int counts[] = {
        service<SocialManager>().get_pending_incoming_count() + service<GameInvitationManager>().get_pending_count(),
        service<GroupManager>().get_pending_invitation_count() + service<GroupManager>().get_total_unread(),
        service<DirectMessageManager>().get_total_unread()};
    std::vector<std::string> labels;
    for (int tab = 0; tab < TABS; tab++)
        labels.push_back(counts[tab] > 0 ? tr("%s (%d)", tr(LOOKS[tab].label), counts[tab]) : LOOKS[tab].label);
    // std::exchange stores the new labels and returns the old ones. _labels starts out empty, so
    // the first call sets the tabs.
    if (labels != std::exchange(_labels, labels)) // otherwise keep the tabs, as the player may be pressing one
        _tabs.set_tabs(labels);
}

// ---------------------------------------------------------------------------------------------------------------------
// Content of the tab

/// Known data is shown immediately, even before it has been refreshed.
void SocialHubScreen::_render()
{
    const bool has_account = service<SocialManager>().is_available(); // required for friends, groups and messages
    // Without an account, only the groups tab can have content, namely the club. The other tabs
    // skip _refresh_list() and go on to the request to sign in.
    if ((has_account || _tab == GROUPES) && _refresh_list())
        return _show(_lists);
    if (!has_account)
        return _show_empty(
            AccountDemand::words("Connectez-vous pour retrouver vos amis, vos groupes et vos conversations."));
    // Reached only if the list is empty. Once the first load has ended, later refreshes leave the
    // empty state in place.
    if (!_is_loaded[_tab])
        return _show(_loading);
    if (_tab == AMIS)
        _show_empty({"group", "Aucun ami pour l'instant",
            "Cherchez un joueur par son pseudo pour lui envoyer une demande.", "Inviter un ami"});
    else if (_tab == GROUPES)
        _show_empty({"flag", "Aucun groupe",
            "Un groupe garde une conversation et une bande de joueurs au même endroit.", "Créer un groupe"});
    else
        _show_empty({"chat", "Aucune conversation",
            "Ouvrez la liste de vos amis et touchez le menu d'une ligne pour écrire à quelqu'un.", "Voir mes amis"});
}

/// Returns false if the list is empty.
bool SocialHubScreen::_refresh_list()
{
    _friends.set_visible(_tab == AMIS);
    const bool has_account = service<SocialManager>().is_available();
    _groups.set_visible(_tab == GROUPES && has_account);
    // Hidden for every tab first; only the groups tab brings it back, through _show_club().
    _club.hide();
    _conversations.set_visible(_tab == MESSAGES);
    if (_tab == AMIS)
        return _friends.refresh();
    if (_tab == MESSAGES)
        return _conversations.refresh();
    _show_club();
    // Groups are refreshed only with an account, but a visible club is enough to count as content.
    return (has_account && _groups.refresh()) || _club.is_visible();
}

void SocialHubScreen::_show_club()
{
    auto* club = find_service<ClubEntry>();
    auto row = club ? club->make_row() : nullptr;
    // The section is rebuilt at each refresh, so the old one must go first or the sections would
    // pile up. Without a row, the column stays empty and hidden.
    _club.free_children();
    _club.set_visible(row != nullptr);
    if (row)
        _club.add<Section>("Club").add_child(std::move(row));
}

// Compares addresses, so `part` must be one of these three members; anything else would hide them
// all.
void SocialHubScreen::_show(const Control& part)
{
    for (Control* other : std::initializer_list<Control*>{&_lists, &_loading, &_empty})
        other->set_visible(other == &part);
}

void SocialHubScreen::_show_empty(EmptyWords words)
{
    _empty.say(std::move(words));
    _show(_empty);
}

/// The button of an empty tab.
void SocialHubScreen::_act()
{
    // The cases follow the order in _render(), so that the button does what its text says. "Voir
    // mes amis" on the messages tab leads to the friends tab.
    if (!service<SocialManager>().is_available())
        AccountDemand::answer(_empty);
    else if (_tab == AMIS)
        _new_friend.open();
    else if (_tab == GROUPES)
        _new_group.open();
    else
        _choose(AMIS);
}
