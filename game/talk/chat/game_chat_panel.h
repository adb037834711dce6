#pragma once
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/long_list.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/text_field.h"
#include "game/interface/widgets/dialogs/abilities.h"
#include "game/interface/widgets/dialogs/text_panel.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/auto_tween.h"
#include "game/talk/chat/chat_tray.h"
#include "game/talk/chat/drag_handle.h"
#include "game/talk/chat/game_chat_manager.h"

class MessageBubble;
class PopupMenu;

/// The chat of an online match, over the board, where the game goes on: a sheet at the lower edge in portrait, a panel
/// at the left in landscape.
///
/// GameChatManager stores whether the panel is open. To open or close it from elsewhere, use that class.
class GameChatPanel : public Control, public Closable, public Openable {
public:
    enum Layout { SHEET, SIDE };
    static constexpr int MAX_MESSAGE_LENGTH = 500;
    static constexpr std::int64_t AUTHOR_GROUPING_WINDOW_MS = 300'000;
    static constexpr double STATUS_CLEAR_DELAY_SEC = 4;
    static constexpr float EDGE_GAP = 8;
    static constexpr float SHEET_MAX_WIDTH = 600, SHEET_MAX_VIEWPORT_SHARE = 0.5f, SHEET_SCRIM_ALPHA = 0.16f;
    static constexpr float SIDE_WIDTH_SHARE = 0.34f, SIDE_MIN_WIDTH = 296, SIDE_MAX_WIDTH = 360;
    static constexpr float THREAD_TARGET_HEIGHT = 168, THREAD_MIN_HEIGHT = 72, THREAD_FLOOR_HEIGHT = 44;
    static constexpr float DRAG_DISMISS_DISTANCE = 64;

    GameChatPanel();
    void open();
    void close() override;
    void toggle();
    bool is_open() const override;

    Layout layout() const { return _layout; }
    /// True if emotes and phrases are on one line.
    bool tray_merged() const { return _tray.is_merged(); }

protected:
    void ready() override;
    void leave() override;
    void resize() override;

private:
    // Layout
    void _lay_out();
    Task<> _lay_out_again();
    void _fit_into_height(float width, float most);
    /// The space that rails and bars take, in interface units.
    struct Avoided {
        float left = 0; ///< right edge of the rail at the left
        float top = 0; ///< lower edge of the bar at the top
        float bottom = 0; ///< height of the bar at the lower edge
    };
    Avoided _avoided() const;
    void _drag(float distance);
    void _end_drag(bool may_close);

    // Messages
    void _show(bool is_open);
    void _rebuild();
    void _add_newest();
    std::unique_ptr<Control> _make_bubble(int row);
    void _refresh_read_only();
    void _show_status(std::string status);

    // Actions of the player
    void _refresh_send_button();
    void _send();
    void _offer_moderation(Control& bubble, Vec2 at, const GameChatMessage& message);
    Task<> _block(std::string user_id, std::string name);

    static constexpr float SIDE_MARGIN = 12;

    ColorFill& _scrim = add_part<ColorFill>(*this, "Scrim", Color(0, 0, 0, SHEET_SCRIM_ALPHA));
    PanelBox& _sheet = add_part<PanelBox>(*this, "Sheet", "ChatSheet");
    AutoTween& _entrance = add_part<AutoTween>(*this, "SheetSlide");
    Margin& _margin = add_part<Margin>(_sheet, "SheetMargin");
    Column& _column = _margin.add<Column>(6);

    DragHandle& _handle = add_part<DragHandle>(_column, "HandleRow", Sides{0, 8, 0, 4});
    DragHandle& _header = add_part<DragHandle>(_column, "HeaderRow");
    Row& _head = _header.add<Row>();
    Column& _titles = _head.add<Column>(0);
    Label& _title = add_part<Label>(_titles, "TitleLabel", "Discussion", "TitleS");
    Label& _subtitle = add_part<Label>(_titles, "SubtitleLabel", "La partie est finie : tu peux relire.", "Caption");
    IconButton& _close = add_part<IconButton>(_head, "CloseButton", "close");

    ScrollView& _scroll = add_part<ScrollView>(_column, "MessageScroll");
    Column& _thread = _scroll.add<Column>(0);
    Label& _empty = add_part<Label>(_thread, "EmptyLabel", "Dis bonjour aux autres joueurs.", "BodyS");
    LongList& _list = add_part<LongList>(_thread, "MessageList", [this](int row) { return _make_bubble(row); }, 2.f);

    ChatTray& _tray = add_part<ChatTray>(_column, "ReactionTray");
    Label& _status = add_part<Label>(_column, "StatusLabel", "", "Caption");
    Row& _composer = add_part<Row>(_column, "ComposerRow", 6.f);
    TextField& _input = add_part<TextField>(_composer, "MessageInput", "Écrire un message…");
    IconButton& _send_button = add_part<IconButton>(_composer, "SendButton", "send");

    Timer _status_timer;
    Weak<PopupMenu> _moderation; ///< the open menu for a message
    Layout _layout = SHEET;
    float _dragged = 0;
};
