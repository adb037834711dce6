/*
 * Declares the hub screen and builds most of its parts in member initialisers. The order of
 * declaration is therefore the order of construction: a part such as _tabs has to stay below the
 * _column that holds it. References without an initialiser are bound in the constructor.
 */
#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/loading_state.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/segmented_tabs.h"

class AddFriendModal;
class ConfirmModal;
class ConversationOverview;
class CreateGroupModal;
class FriendOverview;
class GroupOverview;

/// The player's friends, groups and conversations. Each has a tab that shows how many new items there are.
class SocialHubScreen : public Control, public SocialHubDoor {
public:
    // TABS is the number of tabs and not a tab itself; it sizes _is_loaded and ends the loop over
    // the counters.
    enum Tab { AMIS, GROUPES, MESSAGES, TABS };
    static constexpr double PRESENCE_REFRESH_INTERVAL_SEC = 30;

    SocialHubScreen();

private:
    void ready() override;
    void leave() override;
    void _lay_out();
    void _follow();
    Task<> _load(Tab tab);
    void _choose(Tab tab);
    /// Call when something on that tab has changed.
    void _update(Tab tab);
    void _show_counts();
    void _render();
    bool _refresh_list();
    void _show_club();
    void _show(const Control& part);
    void _show_empty(EmptyWords words);
    void _act();

    Tab _tab = AMIS;
    // Whether the first load of each tab has ended. It tells an empty list from one that is still
    // on its way.
    bool _is_loaded[TABS] = {};
    // The labels last given to the tabs, kept to detect a change.
    std::vector<std::string> _labels;
    Timer _presence;

    Margin& _content = add_part<Margin>(*this, "Content");
    Column& _column = _content.add<Narrow>(880.f).add<Column>(12);
    SegmentedTabs& _tabs = add_part<SegmentedTabs>(_column, "Tabs");
    LoadingState& _loading = add_part<LoadingState>(_column, "Loading");
    EmptyState& _empty = add_part<EmptyState>(_column, "Empty");
    // The negative margin cancels the screen's own, so that scrolling reaches the edge;
    // _add_list() restores it inside the scroll view.
    Margin& _lists = _column.add<Margin>(Sides{0, 0, -ScreenFrame::SCREEN_MARGIN, 0});
    ScrollView& _scroll = add_part<ScrollView>(_lists, "ListScroll");
    Column& _list;
    TopBar& _bar = add_part<TopBar>(*this, "TopBar", "Social");

    AddFriendModal& _new_friend;
    CreateGroupModal& _new_group;
    // One dialog, shared by the friends and the groups.
    ConfirmModal& _question;
    FriendOverview& _friends;
    Column& _club;
    GroupOverview& _groups;
    ConversationOverview& _conversations;
};
