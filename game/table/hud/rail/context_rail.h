#pragma once
#include "engine/ui/containers.h"
#include "game/interface/widgets/dialogs/exclusive_panel_group.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/notification_badge.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/hud/history/history_panel.h"
#include "game/table/hud/rail/context_rail_auto_hide.h"
#include "game/table/hud/rail/missions_panel.h"
#include "game/table/hud/seats/seat_anchor.h"
#include "game/table/hud/seats/voice_controls.h"

/// The controls around the board: buttons that slide out over the left edge when nobody uses them, and the panels that
/// they and the history's button open, one at a time.
///
/// A button is hidden if its module is missing, or has nothing to offer in this match.
class ContextRail : public Control {
public:
    /// `history_button` is in the upper bar.
    explicit ContextRail(Button& history_button);

    /// Places everything between these heights. In landscape, the buttons are at the left edge and the panels at the
    /// right one; in portrait, the buttons are above the board and the panels over a part of it.
    void stand_between(float top, float bottom);
    /// Sets the side where the dice to play lie. The panels are on the other side of the board.
    void leave_free(SeatSide side);
    /// Hides the history in matches without turns.
    void leave_out_history();
    /// The buttons stay visible as long as one of these returns true.
    std::vector<std::function<bool()>> holders;
    void open_wardrobe();

    Column& column = add_part<Column>(*this, "ContextColumn", 6.f);
    /// A second column for the buttons of online matches, used if there is little height.
    Column& online_column = add_part<Column>(*this, "ContextColumnOnline", 6.f);
    IconButton& handle = add_part<IconButton>(*this, "RailHandle", "chevron");
    ContextRailAutoHide& auto_hide =
        add_part<ContextRailAutoHide>(*this, "RailAutoHide", std::vector<Control*>{&column, &online_column}, handle);

private:
    void ready() override;
    void _place_buttons(float top);
    void _place_panels();
    void _begin_history();
    void _begin_wardrobe();
    void _begin_chat();
    void _begin_voice();
    void _toggle_history();
    void _refresh();
    void _show_unread(int count);

    Button& _history_button;
    float _top = 0, _bottom = 0;
    SeatSide _dice_side = SeatSide::BOTTOM;
    IconButton& _missions_button = add_part<IconButton>(column, "MissionsButton", "target");
    IconButton& _wardrobe_button = add_part<IconButton>(column, "WardrobeButton", "wardrobe");
    IconButton& _chat_button = add_part<IconButton>(column, "ChatButton", "chat");
    MicrophoneButton* _microphone = nullptr; ///< of a voice chat
    NotificationBadge& _chat_badge = add_part<NotificationBadge>(_chat_button, "ChatUnreadBadge");
    NotificationBadge& _handle_badge = add_part<NotificationBadge>(handle, "RailUnreadBadge");

    HistoryPanel& _history = add_part<HistoryPanel>(*this, "HistoryPanel");
    MissionsPanel& _missions = add_part<MissionsPanel>(*this, "MissionsPanel");
    ExclusivePanelGroup& _panels = add_part<ExclusivePanelGroup>(*this, "SidebarPanels");
};
