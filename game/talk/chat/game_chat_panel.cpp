/*
 * Shows the match chat over the board and turns the player's gestures into calls to
 * GameChatManager. open(), close() and toggle() only change the manager's state; its
 * panel_visibility_changed signal then leads to _show(), which shows and fills the panel or hides
 * it. Messages aren't stored here: _make_bubble() reads the manager's vector at the index of the
 * row, so _rebuild() and _add_newest() must keep the rows in step with that vector. Changes of the
 * keyboard, the status or the read-only state lead back to _lay_out(), which computes the whole
 * geometry anew.
 */
#include "game/talk/chat/game_chat_panel.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/popup_menu.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/online/session/network_manager.h"
#include "game/connections/safety/report_modal.h"
#include "game/interface/display/keyboard_avoider.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/line_watch.h"
#include "game/ludo/match/match_people.h"
#include "game/table/hud/view_inset_keeper.h"
#include "game/talk/messages/message_bubble.h"

static GameChatManager& _chat()
{
    return service<GameChatManager>();
}

/// Returns how far the keyboard moves the sheet up while the player writes.
static float _lift()
{
    const auto* keyboard = find_service<KeyboardAvoider>();
    return keyboard ? keyboard->current_lift() : 0;
}

GameChatPanel::GameChatPanel()
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    join_group(NavStack::SHEET_GROUP);
    _scrim.place(anchors::FULL);
    _scrim.set_pointer_mode(PointerMode::IGNORE); // the board below stays usable
    for (Control* part : std::initializer_list<Control*>{&_scrim, &_sheet})
        part->join_group(DisplayMetrics::IGNORE_GROUP);
    _sheet.join_group(ViewInsetKeeper::SIDE_GROUP);
    _entrance.target = _sheet;
    _entrance.show_effect = MotionPresets::SLIDE_UP;

    auto& grip = _handle.add<Center>().add<Panel>("ChatGrip");
    grip.set_minimum_size({40, 4});
    _titles.set_horizontal(Align::FILL, 1);
    _titles.set_vertical(Align::CENTER);
    _close.set_tooltip("Fermer");
    _scroll.set_vertical(Align::FILL, 1);
    _scroll.set_follows_end(true);
    _scroll.set_bar(true, true);
    _empty.set_wrap(true);
    _status.set_wrap(true);
    _status.hide();
    _status.override_theme("text", Tokens::color("accent_warning"));
    _input.set_horizontal(Align::FILL, 1);
    _input.set_most_characters(MAX_MESSAGE_LENGTH);
    _send_button.set_tooltip("Envoyer");
    hide();
}

void GameChatPanel::ready()
{
    _close.pressed.connect(this, &GameChatPanel::close);
    _send_button.pressed.connect(this, &GameChatPanel::_send);
    _input.submitted.connect(this, &GameChatPanel::_send);
    _input.changed.connect(this, &GameChatPanel::_refresh_send_button);
    for (DragHandle* handle : {&_handle, &_header}) {
        handle->dragged.connect(this, &GameChatPanel::_drag);
        handle->released.connect(this, &GameChatPanel::_end_drag);
    }
    // The status doesn't always become blank: if the line is still waiting, _show_status() puts
    // that text back.
    _status_timer.timeout.connect(this, [this] { _show_status(""); });

    Responsive::bind(this, &GameChatPanel::_lay_out);
    if (auto* keyboard = find_service<KeyboardAvoider>())
        keyboard->lift_changed.connect(this, &GameChatPanel::_lay_out);
    GameChatManager& chat = _chat();
    chat.message_received.connect(this, &GameChatPanel::_add_newest);
    chat.history_reset.connect(this, &GameChatPanel::_rebuild);
    chat.send_failed.connect(this, &GameChatPanel::_show_status);
    chat.read_only_changed.connect(this, &GameChatPanel::_refresh_read_only);
    chat.panel_visibility_changed.connect(this, &GameChatPanel::_show);
    service<GameEvents>().net_line_waiting.connect(this, [this] { _show_status(""); });
    _refresh_send_button();
    _refresh_read_only();
}

void GameChatPanel::leave()
{
    // Otherwise the manager would take the panel for open after it has gone, and wouldn't count
    // new messages as unread.
    _chat().set_panel_open(false);
}

void GameChatPanel::open()
{
    _chat().set_panel_open(true);
}

void GameChatPanel::close()
{
    _chat().set_panel_open(false);
}

void GameChatPanel::toggle()
{
    _chat().toggle_panel();
}

bool GameChatPanel::is_open() const
{
    return _chat().is_panel_open();
}

// ---------------------------------------------------------------------------------------------------------------------
// Layout

GameChatPanel::Avoided GameChatPanel::_avoided() const
{
    Avoided avoided;
    for (const Node* node : tree().group(MatchChat::AVOID_GROUP)) {
        const auto* control = dynamic_cast<const Control*>(node);
        if (!control || !control->is_shown())
            continue;
        // A control at least half as wide as the view is a bar, and its position decides between
        // top and bottom. A narrower one counts only in the left half, as a rail. In a view of 400
        // by 800, a bar that starts at y 740 gives bottom = 800 - 740 = 60.
        const Rect rect = control->interface_rect();
        if (rect.size.x >= size().x / 2) {
            if (rect.position.y < size().y / 2)
                avoided.top = std::max(avoided.top, rect.end().y);
            else
                avoided.bottom = std::max(avoided.bottom, size().y - rect.position.y);
        } else if (rect.position.x < size().x / 2)
            avoided.left = std::max(avoided.left, rect.end().x);
    }
    return avoided;
}

void GameChatPanel::resize()
{
    _lay_out();
    if (is_in_tree())
        _lay_out_again();
}

/// The rail and the bars that the panel avoids may get their new places after the panel.
Task<> GameChatPanel::_lay_out_again()
{
    co_await next_frame();
    _lay_out();
}

/// The keyboard moves the whole sheet up by itself, so only its height has to be reduced here.
void GameChatPanel::_lay_out()
{
    // _lay_out_again() can resume after the panel has left the tree.
    if (!is_in_tree())
        return;
    constexpr float FROM_EDGE = 16; // the gap if there is no rail
    const Vec2 view = size();
    const Sides insets = Responsive::safe_insets();
    const float lift = _lift();
    const bool is_typing = lift > 0;
    _layout = view.x > view.y ? SIDE : SHEET;
    const bool is_side = _layout == SIDE;
    const Avoided avoided = _avoided();

    float width = std::min(view.x, SHEET_MAX_WIDTH), left = (view.x - width) / 2, bottom = view.y;
    float ceiling = insets.top + EDGE_GAP;
    if (is_side) {
        left = avoided.left > 0 ? std::max(insets.left, avoided.left) + EDGE_GAP : insets.left + FROM_EDGE;
        // In a view 800 wide without insets or rail, left is 16 and the share of 272 is raised to
        // the least width, 296. The outer min() lets a narrow view go below that width rather than
        // past the right edge.
        width = std::min(std::clamp(view.x * SIDE_WIDTH_SHARE, SIDE_MIN_WIDTH, SIDE_MAX_WIDTH),
            view.x - left - insets.right - EDGE_GAP);
        bottom -= EDGE_GAP + (is_typing ? 0 : insets.bottom);
        if (!is_typing)
            ceiling = std::max(ceiling, avoided.top + EDGE_GAP);
    } else if (!is_typing && avoided.bottom > 0) {
        // With a view height of 800, a bar of 60 and a small inset at the top, bottom is 732 and
        // ceiling 400, so at most 332 units remain.
        bottom -= avoided.bottom + EDGE_GAP;
        ceiling = std::max(ceiling, view.y * (1 - SHEET_MAX_VIEWPORT_SHARE)); // the board needs the rest
    }
    _handle.set_visible(!is_side);
    _scrim.set_visible(!is_side);
    _sheet.set_variation(is_side ? "ChatSide" : "ChatSheet");
    // At the side, the lower inset has already been taken off `bottom`, and while the player
    // writes, the lift raises the sheet. Only in the remaining case does the sheet need the inset
    // as padding.
    _margin.set_margins({SIDE_MARGIN, is_side ? SIDE_MARGIN / 2 : 0, SIDE_MARGIN,
        SIDE_MARGIN + (is_side || is_typing ? 0 : std::round(insets.bottom))});

    // Must precede _fit_into_height(), which may hide the tray but never shows it.
    _tray.set_visible(!is_typing && !_chat().is_read_only());
    const float most = bottom - lift - ceiling;
    _fit_into_height(width, most);
    float height = most;
    if (!is_side) {
        // `least` contains the message area at its minimum, so that part is swapped for the target
        // height: 250 with an area of 72 gives 250 - 72 + 168 = 346. The target is then cut to
        // half the view and to `most`, but `least` wins even over `most`.
        const float least = _sheet.height_for(width);
        const float target = least - _scroll.own_minimum_size().y + THREAD_TARGET_HEIGHT;
        height = std::max(least, std::min({target, view.y * SHEET_MAX_VIEWPORT_SHARE, most}));
    }
    height = std::max(0.0f, std::floor(height));
    _sheet.place(anchors::TOP_LEFT, {left, bottom - height, left + width, bottom});
}

/// If there is little height, shrinks and hides the other parts, one after the other, to leave room for the messages.
void GameChatPanel::_fit_into_height(float width, float most)
{
    // Undoes what an earlier layout shrank, so that each call starts from the full size and the
    // parts return when there is room again.
    _header.show();
    _scroll.set_minimum_size({0, THREAD_MIN_HEIGHT});
    _tray.set_merged(false);
    const auto fits = [&] { return _sheet.height_for(width) <= most; };
    if (fits())
        return;
    _tray.set_merged(true);
    if (fits())
        return;
    _scroll.set_minimum_size({0, THREAD_FLOOR_HEIGHT});
    if (fits())
        return;
    // The close button goes with the header, so this comes after the steps that only make parts
    // smaller.
    _header.hide();
    if (!fits())
        _tray.hide();
}

void GameChatPanel::_drag(float distance)
{
    if (_layout != SHEET)
        return;
    _dragged = std::max(0.0f, distance);
    // This offset also carries the keyboard's shift, so the lift has to be part of it: with a lift
    // of 300 and a drag of 40 the offset is -260. With the drag alone, the sheet would drop behind
    // the keyboard.
    _sheet.set_visual_offset({0, _dragged - _lift()});
}

void GameChatPanel::_end_drag(bool may_close)
{
    constexpr double BACK = 0.15;
    // A drag of exactly 64 still slides back, and so does one that was broken off, however long it
    // was.
    if (may_close && _dragged > DRAG_DISMISS_DISTANCE) {
        _drag(0);
        return close();
    }
    const auto follow = [this](double distance) { _drag(float(distance)); };
    tween(*this).value(_dragged, 0, follow).over(Motion::dur(BACK)).curve(CUBIC_OUT);
}

// ---------------------------------------------------------------------------------------------------------------------
// Messages

void GameChatPanel::_show(bool is_open)
{
    _drag(0);
    if (!is_open) {
        _input.release_focus();
        return hide();
    }
    _refresh_read_only();
    show();
    // Must come after show(), because _rebuild() does nothing while the panel is hidden.
    _rebuild();
    // With a hardware keyboard, what the player types now is a message, and must not roll the dice.
    if (const auto* device = find_service<Device>();
        device && !device->facts().has_screen_keyboard && !_chat().is_read_only())
        _input.grab_focus();
}

void GameChatPanel::_rebuild()
{
    if (!is_visible())
        return;
    const int count = int(_chat().get_messages().size());
    _empty.set_visible(count == 0);
    _list.reset(count);
    _list.jump({count});
}

void GameChatPanel::_add_newest()
{
    if (!is_visible())
        return;
    const int count = int(_chat().get_messages().size());
    _empty.hide();
    // At the limit the chat drops one message and adds one, so both counts are 60, and row 0 must
    // go before row 59 is inserted. Below it, with 12 rows and 13 messages, only row 12 is
    // inserted.
    if (_list.count() == count) // the chat has dropped the oldest one
        _list.remove(0);
    _list.insert(count - 1);
    _list.jump({count});
}

/// Returns the sender's current seat, and so the colour, also for messages from the lobby, where nobody had a seat yet.
static int _seat_of(const GameChatMessage& message)
{
    const auto* people = find_service<MatchPeople>();
    // A seat that the message already has is returned unchanged, because the loop condition fails
    // at once. If the sender isn't seated now, the result stays -1.
    for (int seat = 0; message.seat < 0 && people && seat < BoardConfig::PLAYER_COUNT; seat++)
        if (!message.sender_id.empty() && people->user_id(seat) == message.sender_id)
            return seat;
    return message.seat;
}

/// Returns the name that is also on the sender's name plate: players without a name of their own are called by their
/// colour.
static std::string _name_of(const GameChatMessage& message)
{
    const std::string name = service<PlayerIdentity>().resolve(message.sender_id, message.display_name);
    const int seat = _seat_of(message);
    return seat >= 0 && name == PlayerIdentity::generic_name(message.sender_id) ? name_of_seat(seat) : name;
}

std::unique_ptr<Control> GameChatPanel::_make_bubble(int row)
{
    const auto& messages = _chat().get_messages();
    // Copied, because the handlers below may run after the manager has removed the message.
    const GameChatMessage message = messages[std::size_t(row)];
    const GameChatMessage* former = row > 0 ? &messages[std::size_t(row - 1)] : nullptr;
    // The gap is measured from the message just before, not from the first of the group: messages
    // at 0, 4 and 8 minutes form one group, while a gap of exactly 5 minutes starts a new one.
    const bool continues_group = former && former->sender_id == message.sender_id
        && message.created_at_ms - former->created_at_ms < AUTHOR_GROUPING_WINDOW_MS;
    const bool is_own = service<PlayerIdentity>().is_me(message.sender_id);
    const bool is_emote = message.kind == "emote";
    auto bubble = std::make_unique<MessageBubble>();
    // Quick phrases are translated on this device, typed text is shown as it was written, and an
    // emote is shown by its `id`.
    bubble->setup({.message_id = message.message_id,
                      .sender_id = message.sender_id,
                      .username = _name_of(message),
                      .text = is_emote              ? message.id
                          : message.kind == "quick" ? tr(message.text)
                                                    : message.text,
                      .created_at_ms = message.created_at_ms},
        is_own, !continues_group);
    bubble->apply_game_chat_style(_seat_of(message), is_own, is_emote);
    if (!is_own && !message.sender_id.empty()) {
        Control& panel = bubble->bubble_panel();
        panel.pointed.connect(this, [this, &panel, message](const InputEvent& event) {
            if (event.kind == InputEvent::Kind::PRESS && event.is_double)
                _offer_moderation(panel, event.position, message);
        });
        bubble->configure_thread(true); // a long press offers the same, as in conversations
        bubble->long_pressed.connect(
            this, [this, &panel, message] { _offer_moderation(panel, panel.size() / 2.f, message); });
    }
    return bubble;
}

void GameChatPanel::_refresh_read_only()
{
    const bool is_read_only = _chat().is_read_only();
    _composer.set_visible(!is_read_only);
    _subtitle.set_visible(is_read_only);
    _lay_out();
}

void GameChatPanel::_show_status(std::string status)
{
    // Only a text given by the caller starts the timer. The text for a waiting line stays until a
    // later call replaces it.
    if (!status.empty())
        _status_timer.start(STATUS_CLEAR_DELAY_SEC);
    else if (LineWatch::is_waiting())
        status = LineWatch::TEXT;
    set_optional_text(_status, std::move(status));
    _lay_out();
}

// ---------------------------------------------------------------------------------------------------------------------
// Actions of the player

void GameChatPanel::_refresh_send_button()
{
    _send_button.set_disabled(trimmed(_input.text()).empty());
}

void GameChatPanel::_send()
{
    const std::string text = trimmed(_input.text());
    // Submitting from the text field doesn't pass through the button, so its disabled state can't
    // prevent an empty message here.
    if (text.empty())
        return;
    _input.set_text("");
    _refresh_send_button();
    _chat().send_text(text);
}

void GameChatPanel::_offer_moderation(Control& bubble, Vec2 at, const GameChatMessage& message)
{
    enum { MENU_MUTE, MENU_REPORT, MENU_BLOCK };
    if (_moderation)
        return; // a double tap that is held is also a long press
    const std::string name = _name_of(message);
    auto& menu = PopupMenu::open(bubble, {at, Vec2(0)},
        {{.text = "Rendre muet pour cette partie", .id = MENU_MUTE, .icon = IconCatalog::get_icon("speaker_off")},
            {.text = "Signaler ce message", .id = MENU_REPORT, .icon = IconCatalog::get_icon("report")},
            {.text = tr("Bloquer %s", name),
                .id = MENU_BLOCK,
                .icon = IconCatalog::get_icon("block"),
                .is_translated = false}});
    _moderation = menu;
    menu.chosen.connect(this, [this, message, name](int choice) {
        // Any choice besides the first two blocks the sender, so a new menu entry needs its own
        // branch before the last one.
        if (choice == MENU_MUTE) {
            _chat().mute_player(message.sender_id);
            _show_status(tr("%s est muet pour cette partie.", name));
        } else if (choice == MENU_REPORT)
            add<ReportModal>().open_for_message(message.sender_id, name, "match:" + service<NetworkManager>().match_id,
                message.message_id, message.kind == "emote" ? message.id : message.text);
        else
            _block(message.sender_id, name);
    });
}

// The strings are taken by value because the coroutine goes on after its caller has returned.
Task<> GameChatPanel::_block(std::string user_id, std::string name)
{
    const CallResult blocked = co_await service<SocialManager>().block_user_async(user_id);
    if (!blocked.ok) {
        _show_status("Blocage impossible pour l'instant.");
        co_return;
    }
    // A block makes the manager leave out messages that are added later; muting also removes those
    // already in the list. It waits for success, so a failed block hides nothing.
    _chat().mute_player(user_id);
    _show_status(tr("%s est bloqué.", name));
}
