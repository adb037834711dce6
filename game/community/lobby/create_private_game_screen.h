/*
 * Arranges a screen with scrolling choices above a fixed status line and create button, plus an
 * account box that takes the place of all this if invitations aren't available. The widgets are
 * references to children created along with the screen, and the private methods switch between
 * these states.
 */
#pragma once
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/community/lobby/friend_choice.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/segmented_tabs.h"

/// Creates a private room and invites friends to it in one step.
class CreatePrivateGameScreen : public Control, public CreatePrivateGameDoor {
public:
    // Indexed by the selected tab, so the order must match the tab labels: index 1 gives 3
    // players.
    static constexpr std::array PARTY_SIZES{2, 3, 4};

    CreatePrivateGameScreen();

private:
    void ready() override;
    void leave() override;
    void resize() override;
    void _begin();
    void _offer_friends();
    void _show_selection();
    void _set_busy(bool is_busy);
    void _fail(const std::string& message);
    Task<> _create();

    // Members are initialised in the order of declaration, so this is also the order in which the
    // widgets are added. _sizes needs _choices to exist and comes above the hint.
    Panel& _ground = add<Panel>("Surface0");
    Margin& _content = add_part<Margin>(*this, "Content");
    Column& _column = _content.add<Narrow>(560.f).add<Column>(12);
    ScrollView& _scroll = _column.add<ScrollView>();
    Column& _choices = _scroll.add<Column>(12);
    SegmentedTabs& _sizes;
    Label& _hint = add_part<Label>(_choices, "SelectionHint", "", "BodyS");
    FriendChoice& _friends = _choices.add<FriendChoice>();
    Label& _status = add_part<Label>(_column, "StatusLabel", "", "BodyM");
    Button& _create_button = add_part<Button>(_column, "CreateButton", "", "CtaPrimary");
    EmptyState& _account_box;
    TopBar& _top_bar = add_part<TopBar>(*this, "TopBar", "Inviter des amis");

    // Copied when the screen is created, so later changes to `variant` don't affect its room.
    const std::string _variant = variant;
    // Includes the player who creates the room.
    int _party_size = 4;
    bool _is_busy = false;
    bool _is_entering_lobby = false;
};
