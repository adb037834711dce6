/*
 * Builds the widget tree of the waiting room while its members are initialised, each widget added
 * to one that is declared above it. The table, its captions and the choices go into the main
 * column, the chat into the side column. What is known about the room lives in one WaitingRoom,
 * apart from the widgets, and a second set of fields holds what was last announced. The message in
 * the static string can be left before a screen exists, as the way back into a room does just
 * before it enters the lobby.
 */
#pragma once
#include "engine/base/flow.h"
#include "engine/scene/timer.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/switch.h"
#include "game/community/lobby/lobby_chat_dock.h"
#include "game/community/lobby/lobby_invite_panel.h"
#include "game/community/lobby/lobby_modals.h"
#include "game/community/lobby/room_code_card.h"
#include "game/community/lobby/table_top.h"
#include "game/community/lobby/waiting_room.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/dialogs/abilities.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"

/// Keeps its minimum width, however long its lines are.
class SideColumn : public Column {
public:
    SideColumn() : Column(10) { }

protected:
    // The natural width is the same figure as the content width, so a long line can't ask the
    // layout for more room than that.
    float content_natural_width() const override { return content_width(); }
};

/// The room in which players wait for their match: friends in a private room, or players found by the back end.
class PrivateLobbyScreen : public Control, public ConfirmsLeaving {
public:
    static constexpr double NOTICE_SECONDS = 3.5, KICKED_LEAVE_DELAY_SECONDS = 1.8;

    /// A message that the screen shows the next time it opens.
    static std::string pending_notice;

    PrivateLobbyScreen();
    void confirm_leave() override;

private:
    void ready() override;
    void leave() override;
    void resize() override { _lay_out(); }
    void _lay_out();
    void _listen();

    // Display
    bool _can_invite() const;
    std::string _status_text() const;
    void _take_state();
    void _refresh();
    // `TableTop::seat` may add tags that have no pawn height yet, so `TableTop::lay_out` has to
    // follow it.
    void _refresh_seats();
    void _announce_changes();
    void _refresh_status();
    void _refresh_controls();
    // Takes the text by value, so that the task has its own copy if it goes on after the caller's
    // string is gone.
    Task<> _notify(std::string text);

    // Events
    void _offer_invitations();
    void _offer_actions(const std::string& user_id);
    void _on_invitation_answered(const std::string& user_id, std::string name, bool is_accepted);
    // The pointer has to stay valid for as long as the task uses it. A literal such as the default
    // does.
    Task<> _on_kicked(const char* why = "L'hôte t'a retiré du salon.");
    void _lose_connection();
    Task<> _return();
    Task<bool> _search_again();
    void _enter_match();
    void _go_back();

    Panel& _background = add_part<Panel>(*this, "Background", "Surface0"); ///< until the board is shown
    Margin& _content = add_part<Margin>(*this, "Content");
    // Bound by the constructor, as it has no initialiser here. It has to stay above `_main` and
    // `_side`, which are built from it: members are initialised in the order of their declaration.
    Box& _layout;
    Column& _main = _layout.add<Column>(10);
    Column& _side = _layout.add<SideColumn>();
    RoomCodeCard& _code = _main.add<RoomCodeCard>();
    Flow& _captions = _main.add<Flow>(Vec2(12, 0));
    Label& _caption = add_part<Label>(_captions, "SeatsCaption", "", "Caption");
    Label& _rules = add_part<Label>(_captions, "RuleLine", "", "Caption");
    TableTop& _table = _main.add<TableTop>();
    PanelBox& _decisions = add_part<PanelBox>(_main, "Decisions", "Surface1");
    Box& _choices = _decisions.add<Margin>(Sides::both(12, 8)).add<Box>(Box::COLUMN, 12.f);
    Column& _status_column = _choices.add<Column>(2);
    Label& _status = add_part<Label>(_status_column, "StatusLabel", "", "BodyM");
    Row& _auto_start_row = _status_column.add<Row>(10);
    Box& _buttons = _choices.add<Box>(Box::ROW, 10.f);
    Button& _leave_button = add_part<Button>(_buttons, "LeaveButton", "", "FlatButton");
    Button& _start = add_part<Button>(_buttons, "StartButton", "", "CtaPrimary");
    Switch& _auto_start;
    PanelBox& _chat_panel = _side.add<PanelBox>("Surface1");
    LobbyChatDock& _chat = _chat_panel.add<Margin>(10.f).add<LobbyChatDock>();
    // Has to stay above `_invite`, which is placed among its actions.
    TopBar& _top_bar = add_part<TopBar>(*this, "TopBar", "Salon");
    Button& _invite = add_part<IconButton>(_top_bar.actions(), "InviteButton", "account-plus");
    // This panel and the two dialogs belong to the screen itself and not to a column, so they take
    // no room from the table or the chat.
    LobbyInvitePanel& _invite_panel = add<LobbyInvitePanel>();
    LobbySeatActionsModal& _seat_actions = add<LobbySeatActionsModal>();
    LeaveLobbyConfirmModal& _leave_confirm = add<LeaveLobbyConfirmModal>();

    // Its texts are worked out at each call, so the labels have to be set again after it has taken
    // over a new state.
    WaitingRoom _room;
    Timer _second; ///< for the countdown
    Timer _next_end; ///< when an unanswered invitation ends
    std::string _notice;
    Generation _notices;

    // State as last announced
    bool _has_announced = false;
    std::vector<std::string> _former_occupants;
    std::string _former_host;
    std::map<std::string, std::string> _names;

    Generation _returns;
    bool _is_leaving_for_match = false, _is_kicked = false, _is_lost = false;
    std::string _why_kicked;
    std::string _why_lost; ///< set once it is certain that the player can't return
};
