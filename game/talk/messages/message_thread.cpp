/*
 * Keeps a conversation as a deque with sent messages first, in ascending number, and unsent ones
 * behind them, beside a list whose row n is built from message n. _insert and _erase change the
 * deque before the list, then refit the neighbouring rows, whose grouping and day heading depend
 * on adjacent messages. show_all and insert_older_page do the same for many messages at once. An
 * unsent message is found by its reference until _mark_sent gives it a number and a place among
 * the sent ones. Scrolling and size changes feed the distance to the end, which drives the jump
 * button, the count of new messages and the request for older ones.
 */
#include "game/talk/messages/message_thread.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/interface/display/screen_frame.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/notification_badge.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/talk/messages/days.h"
#include "game/talk/messages/thread_row.h"

/// Rows only exist this far beyond the view's edge, so the view can't glide over more than that.
static constexpr float FARTHEST_GLIDE = 400;
/// The view is this much wider on each side, so that its scroll bar is at the edge of the screen.
static constexpr float EDGE = ScreenFrame::SCREEN_MARGIN;

// The nesting matters: the constructor goes up from the label through its margin to this column,
// to add the list below the header.
static Label& _add_history_header(Column& column)
{
    auto& label = column.add<Margin>(Sides{0, 12, 0, 2}).add<Label>("", "ChatMeta");
    label.set_text_align(HorizontalAlign::CENTER);
    label.set_wrap(true);
    return label;
}

// The initializers build on each other: the header needs the view, the list needs the header's
// column, and the badge needs the button. Members are initialized in the order of their
// declaration, so keep that order in the class.
MessageThread::MessageThread()
    : _view(add<ScrollView>()),
      _history_label(_add_history_header(_view.add<Margin>(Sides::both(EDGE, 4)).add<Column>(0))),
      _list(_history_label.parent()->parent()->add<LongList>([this](int row) { return _make_row(row); }, 0.f)),
      _jump_button(add<IconButton>("chevron_down", "ChatJumpButton")),
      _jump_badge(_jump_button.add<NotificationBadge>())
{
    // The margin inside the view is as wide as the excess, so the rows still line up with the rest
    // of the screen.
    _view.place(anchors::FULL, {-EDGE, 0, EDGE, 0});
    _view.set_follows_end(true);
    _view.scrolled.connect(this, &MessageThread::_on_scrolled);
    _view.range_changed.connect(this, &MessageThread::_on_scroll_range_changed);
    _jump_button.place(anchors::BOTTOM_RIGHT, {-IconButton::TOUCH, -IconButton::TOUCH - 12, 0, -12});
    _jump_button.set_tooltip("Derniers messages");
    _jump_button.set_focus_mode(FocusMode::NONE);
    _jump_button.hide();
    _jump_button.pressed.connect(this, [this] {
        scroll_to_bottom(true);
        // Emitted here because scroll_to_bottom sets the count to 0 before it moves the view, and
        // _on_scrolled only emits this while the count is above 0.
        caught_up.emit();
    });
}

void MessageThread::set_history_header(std::string text)
{
    _history_label.set_text(std::move(text));
}

// Messages ------------------------------------------------------------------------------------------------------------

static bool _is_mine(const ChannelMessage& message)
{
    return message.sender_id == service<BackendTransport>().get_user_id();
}

/// Returns false for messages of the back end about the channel itself.
static bool _is_chat_message(const ChannelMessage& message)
{
    return message.code == 0;
}

// Walks back from the end over the unsent messages, so it costs little in a long conversation.
// With SENT, SENT, FAILED, PENDING it returns 2, which is also the index of the first unsent
// message.
std::size_t MessageThread::_sent_count() const
{
    std::size_t count = _messages.size();
    while (count > 0 && _messages[count - 1].delivery != MessageBubble::SENT)
        count--;
    return count;
}

/// Returns the index of the message with that number, or where it would be inserted.
std::size_t MessageThread::_place_of(std::int64_t number) const
{
    // The binary search needs ascending numbers, so it ends before the unsent messages. With sent
    // numbers 4, 7, 9, it returns 1 for 7, 2 for 8 and 3 for 12, which is just before the first
    // unsent one.
    const auto end = _messages.begin() + std::ptrdiff_t(_sent_count());
    return std::size_t(
        std::ranges::lower_bound(_messages.begin(), end, number, {}, &ThreadMessage::number) - _messages.begin());
}

// Searches only the unsent tail and returns -1 otherwise. Once a message is sent, its reference no
// longer finds it, which makes late calls to set_delivery, confirm and remove harmless no-ops.
int MessageThread::_unsent(const std::string& reference) const
{
    for (std::size_t at = _messages.size(); at > _sent_count(); at--)
        if (_messages[at - 1].reference == reference)
            return int(at - 1);
    return -1;
}

// The pointer leads into the deque, so use it before the messages change again.
const ThreadMessage* MessageThread::newest_sent() const
{
    const std::size_t count = _sent_count();
    return count == 0 ? nullptr : &_messages[count - 1];
}

std::int64_t MessageThread::newest_number() const
{
    const ThreadMessage* newest = newest_sent();
    return newest ? newest->number : 0;
}

// Compares neighbours from the newest one back to `number`. Since 5, the numbers 3, 6, 7 are
// whole, because 6 directly follows max(3, 5). With 3, 6, 8 the result is false, because 7 is
// missing.
bool MessageThread::is_whole_since(std::int64_t number) const
{
    for (std::size_t at = _sent_count(); at > 1 && _messages[at - 1].number > number; at--)
        if (_messages[at - 1].number > std::max(_messages[at - 2].number, number) + 1)
            return false;
    return true;
}

void MessageThread::show_all(Messages messages)
{
    // The messages must be in place before the list is reset, because it builds its rows from
    // them.
    _messages = std::move(messages);
    _first_unread = 0;
    _list.reset(int(_messages.size()));
    scroll_to_bottom(false);
}

// The page has its newest message first, so pushing each one to the front gives ascending order.
// If the page holds 12, 11, 10 and the thread 11, 13 and an unsent message, the result is 10, 11,
// 12, 13 and the unsent one.
void MessageThread::begin_with(const std::vector<ChannelMessage>& page)
{
    Messages messages;
    for (const ChannelMessage& message : page)
        if (_is_chat_message(message))
            messages.push_front({message});
    const std::int64_t newest = messages.empty() ? 0 : messages.back().number;
    // The back end may have stored a message whose confirmation hasn't arrived here. Its copy in
    // the page then replaces the unsent one, so that it doesn't show up twice.
    const auto server_has_copy_of = [&](const ThreadMessage& unsent) {
        return std::ranges::any_of(messages, [&](const ThreadMessage& message) {
            return message.reference == unsent.reference && message.sender_id == unsent.sender_id;
        });
    };
    for (const ThreadMessage& message : _messages)
        if (message.delivery == MessageBubble::SENT ? message.number > newest : !server_has_copy_of(message))
            messages.push_back(message);
    show_all(std::move(messages));
}

int MessageThread::insert_older_page(const std::vector<ChannelMessage>& page)
{
    // Without any sent message there is no limit, as the front one would be unsent and not yet
    // have its place in the order. Otherwise the limit drops what overlaps: with 20 in front, a
    // page of 21, 20, 19, 18 adds only 19 and 18.
    const std::int64_t first = _messages.empty() || _sent_count() == 0 ? INT64_MAX : _messages.front().number;
    int count = 0;
    for (const ChannelMessage& message : page)
        if (_is_chat_message(message) && message.number < first) {
            _messages.push_front({message});
            count++;
        }
    if (count == 0)
        return 0;
    // The day above the former first message may disappear. Keep that message's bubble at its place on the screen.
    const ThreadRow* former = _row(0);
    const auto y_of = [](const ThreadRow& row) { return row.bubble().bubble_panel().interface_rect().position.y; };
    const float y = former ? y_of(*former) : 0;
    // Until this call the list still has its former rows, so _row(0) above was the former first
    // message although the deque already begins with older ones. From here on, that message is row
    // `count`.
    _list.insert(0, count);
    _fit_rows_around(std::size_t(count));
    if (former && is_shown()) {
        // Positions are only current after a layout. If the bubble was at 120 and is now at 870,
        // the offset grows by 750 and the bubble stays where the player saw it.
        interface().lay_out();
        if (const ThreadRow* now = _row(count))
            _view.set_offset(_view.offset() + Vec2(0, y_of(*now) - y));
    }
    return count;
}

void MessageThread::_insert(std::size_t at, ThreadMessage message)
{
    // The deque comes first: the list may ask for the new row at once, and _make_row reads it from
    // there.
    _messages.insert(_messages.begin() + std::ptrdiff_t(at), std::move(message));
    _list.insert(int(at));
    _fit_rows_around(at);
    if (!_heads(at).day.empty()) // it may be the first one after midnight, when "today" becomes "yesterday"
        for (std::size_t row = 0; row < at; row++)
            _fit_row(row);
}

void MessageThread::_erase(std::size_t at)
{
    _messages.erase(_messages.begin() + std::ptrdiff_t(at));
    _list.remove(int(at));
    // `at` is now the message that followed the erased one, and its group and day heading may have
    // depended on it.
    _fit_rows_around(at);
}

void MessageThread::receive(const ChannelMessage& message, bool is_live)
{
    // Anything with a known number is a duplicate and ignored, for example an own message that
    // confirm has already handled.
    const std::size_t at = _place_of(message.number);
    if (!_is_chat_message(message) || (at < _sent_count() && _messages[at].number == message.number))
        return;
    const bool is_mine = _is_mine(message);
    // An own message can arrive here before its confirmation. It then turns the unsent one into a
    // sent one, and the later confirm finds nothing left to do.
    if (is_mine && _unsent(message.reference) >= 0)
        return _mark_sent(_unsent(message.reference), message);
    // Both must be read before the insertion, which changes the content's height and with it the
    // distance to the end.
    const bool follows = is_near_bottom();
    const float offset = _view.offset().y;
    _insert(at, {message});
    // At the end, the player sees the message at once, so nothing is counted. Further up, the view
    // stays and only messages of others raise the number on the button.
    if (follows) {
        if (is_live)
            _animate_entry(at, offset);
        caught_up.emit();
    } else if (!is_mine)
        _count_new(_new_while_away + 1);
}

/// Marks an unsent message as sent, and moves it to its place in the back end's order.
void MessageThread::_mark_sent(int unsent, const ChannelMessage& sent)
{
    const auto from = std::size_t(unsent);
    const std::size_t to = _place_of(sent.number);
    const std::size_t sent_count = _sent_count();
    // There are three outcomes. The message stays if its place is its own index, it moves in front
    // of other unsent ones, or it is only erased: because its number is there already, or because
    // it is older than the first loaded message and belongs to a page that insert_older_page can
    // add.
    const bool is_there = to < sent_count && _messages[to].number == sent.number;
    const bool is_older_than_all = to == 0 && sent_count > 0;
    if (from == to) {
        // The new value has the default delivery, SENT, so _sent_count includes this message from
        // now on.
        _messages[from] = {sent};
        if (const ThreadRow* row = _row(unsent)) {
            row->bubble().update_message(sent);
            row->bubble().set_delivery_state(MessageBubble::SENT);
        }
        _fit_rows_around(from);
        return;
    }
    // `to` is never behind `from`, so erasing doesn't shift it. With sent 4, 7, 9 and unsent A, B,
    // a 10 for B moves it from index 4 to 3, before A, while a 10 for A leaves it at 3.
    _erase(from);
    if (!is_there && !is_older_than_all)
        _insert(to, {sent});
}

// A reference that is already waiting is ignored, so writing the same message twice adds one row.
// If it isn't new, it is added without moving the view on purpose or removing the separator.
void MessageThread::write(ThreadMessage message, bool is_new)
{
    if (_unsent(message.reference) >= 0)
        return;
    if (is_new)
        remove_unread_separator();
    const float offset = _view.offset().y;
    _insert(_messages.size(), std::move(message));
    if (!is_new)
        return;
    // Jumps without gliding, because _animate_entry glides from the former offset. Two glides
    // would add up to twice the distance.
    scroll_to_bottom(false);
    _animate_entry(_messages.size() - 1, offset);
}

bool MessageThread::set_delivery(const std::string& reference, MessageBubble::Delivery delivery)
{
    const int at = _unsent(reference);
    if (at < 0)
        return false;
    _messages[std::size_t(at)].delivery = delivery;
    // Only existing rows need the update. Others get the state from the message when _make_row
    // builds them.
    if (const ThreadRow* row = _row(at))
        row->bubble().set_delivery_state(delivery);
    return true;
}

void MessageThread::confirm(const std::string& reference, const SentMessage& sent)
{
    const int at = _unsent(reference);
    if (at < 0)
        return;
    // A copy, because _mark_sent may erase the original. Text and author stay as written, while
    // id, time and number come from the back end.
    ChannelMessage message = _messages[std::size_t(at)];
    message.message_id = sent.message_id;
    message.created_at_ms = sent.created_at_ms;
    message.number = sent.number;
    _mark_sent(at, message);
}

void MessageThread::remove(const std::string& reference)
{
    if (const int at = _unsent(reference); at >= 0)
        _erase(std::size_t(at));
}

// Unread messages -----------------------------------------------------------------------------------------------------

/// Returns the number of the first unread message, or 0 if none is unread. Also returns 0 if all known messages are
/// unread: older ones may be, too, so the place of the separator is unknown.
std::int64_t MessageThread::_find_first_unread(std::int64_t last_read_at_ms) const
{
    const auto first = std::ranges::find_if(_messages,
        [&](const ThreadMessage& message) { return message.created_at_ms > last_read_at_ms && !_is_mine(message); });
    // With messages of others at 100, 200 and 300, a last read time of 150 gives the one at 200. A
    // time of 50 would give the very first one, and 0 means that no time is known, so both return
    // 0.
    const bool is_known = last_read_at_ms > 0 && first != _messages.begin() && first != _messages.end();
    return is_known ? first->number : 0;
}

void MessageThread::add_unread_separator(std::int64_t last_read_at_ms)
{
    // Clears the former separator first, so that its row is refitted, too, and not left with a
    // line.
    remove_unread_separator();
    _first_unread = _find_first_unread(last_read_at_ms);
    if (_first_unread > 0)
        _fit_rows_around(_place_of(_first_unread));
}

void MessageThread::remove_unread_separator()
{
    // The number is set to 0 before the rows are refitted, because _heads and _continues read it.
    if (const std::int64_t number = std::exchange(_first_unread, 0))
        _fit_rows_around(_place_of(number));
}

// Rows ----------------------------------------------------------------------------------------------------------------

bool MessageThread::_is_first_unread(std::size_t at) const
{
    return _first_unread > 0 && _messages[at].number == _first_unread;
}

/// Returns true if the message belongs to the same group as the one before it.
bool MessageThread::_continues(std::size_t at) const
{
    // Five minutes, measured from the message directly before, so a group can last longer in
    // total. At 14:00:00 and 14:04:59 two messages are grouped, at 14:00:00 and 14:05:00 they
    // aren't.
    constexpr std::int64_t AUTHOR_GROUPING_WINDOW_MS = 300'000;
    // An index past the end is allowed, so that callers can ask about `at + 1` for the last
    // message, which thereby ends its group.
    if (at == 0 || at >= _messages.size() || _is_first_unread(at))
        return false;
    const ThreadMessage &message = _messages[at], &before = _messages[at - 1];
    // The order follows the numbers and not the times, so the difference can be negative.
    return message.sender_id == before.sender_id
        && day_number(message.created_at_ms) == day_number(before.created_at_ms)
        && std::abs(message.created_at_ms - before.created_at_ms) < AUTHOR_GROUPING_WINDOW_MS;
}

ThreadRow::Heads MessageThread::_heads(std::size_t at) const
{
    const std::int64_t time = _messages[at].created_at_ms;
    const bool begins_day = at == 0 || day_number(time) != day_number(_messages[at - 1].created_at_ms);
    return {begins_day ? day_label(time) : "", _is_first_unread(at)};
}

// Called by the list for a row it needs, possibly long after the message came. It therefore takes
// everything from the current state, and `row` must be a valid index of the deque.
std::unique_ptr<Control> MessageThread::_make_row(int row)
{
    const auto at = std::size_t(row);
    const ThreadMessage& message = _messages[at];
    auto result = std::make_unique<ThreadRow>(_heads(at));
    MessageBubble& bubble = result->bubble();
    bubble.setup(message, _is_mine(message), false, _names_authors);
    bubble.configure_thread(_names_authors);
    bubble.set_group_position(!_continues(at), !_continues(at + 1));
    bubble.set_delivery_state(message.delivery);
    bubble.tapped.connect(this, [this](MessageBubble* one) { tapped.emit(one); });
    bubble.long_pressed.connect(this, [this](MessageBubble* one) { long_pressed.emit(one); });
    return result;
}

// Returns null for a row that the list hasn't built, so callers check it. The cast holds because
// _make_row makes only this type.
ThreadRow* MessageThread::_row(int row) const
{
    return static_cast<ThreadRow*>(_list.row(row));
}

// A change at 5 refits 4, 5 and 6: the message before may now end its group, and the one after may
// begin a group or a day. Indices outside the deque are skipped.
void MessageThread::_fit_rows_around(std::size_t at)
{
    for (std::size_t row = at == 0 ? 0 : at - 1; row <= at + 1 && row < _messages.size(); row++)
        _fit_row(row);
}

void MessageThread::_fit_row(std::size_t at)
{
    const ThreadRow* row = _row(int(at));
    if (!row)
        return;
    // With the same heads, the bubble is kept and only its place in the group changes. Heads are
    // given to the row when it is made, so different ones go through the list.
    if (row->heads() == _heads(at))
        row->bubble().set_group_position(!_continues(at), !_continues(at + 1));
    else
        _list.change(int(at));
}

// The view ------------------------------------------------------------------------------------------------------------

bool MessageThread::is_near_bottom() const
{
    return _view.is_at_end();
}

void MessageThread::scroll_to_bottom(bool smooth)
{
    const float offset = _view.offset().y;
    _count_new(0);
    // The row count is one past the last row, which stands for the end. The view jumps there at
    // once, and a smooth scroll only animates the content over the same distance.
    _list.jump({_list.count()});
    if (smooth && is_shown()) {
        interface().lay_out();
        _glide(_view.offset().y - offset);
    }
}

void MessageThread::scroll_to_unread()
{
    constexpr float BELOW_EDGE = 12;
    if (_first_unread > 0)
        _list.jump({int(_place_of(_first_unread)), BELOW_EDGE});
    else
        scroll_to_bottom(false);
}

// Identifies the place by a message number, because row indices shift when older pages are added.
// There is no place if the first visible message is unsent, as it can't be found by number.
std::optional<MessageThread::Place> MessageThread::place() const
{
    const LongList::Spot spot = _list.spot();
    if (is_near_bottom() || spot.row >= int(_sent_count()))
        return {};
    return Place{_messages[std::size_t(spot.row)].number, spot.y};
}

void MessageThread::scroll_to(const Place& place)
{
    // If that message isn't there, this goes to the next newer sent one, or to just after the last
    // sent one.
    _list.jump({int(_place_of(place.number)), place.y});
}

/// Animates a message that has just appeared in the view: it grows from its corner, and the others make room.
void MessageThread::_animate_entry(std::size_t at, float former_offset)
{
    if (!is_shown())
        return;
    // The layout gives the view its new offset and builds the new row, both of which are needed
    // below.
    interface().lay_out();
    _glide(_view.offset().y - former_offset);
    const ThreadRow* row = _row(int(at));
    if (!row || Motion::reduced())
        return;
    MessageBubble& bubble = row->bubble();
    Control& speech = bubble.bubble_panel();
    bubble.set_opacity(0);
    tween(bubble).opacity(1).over(MotionPresets::quick(0.14));
    // The pivot is the lower corner on the author's side: right for the player's own bubbles, left
    // for others.
    speech.set_pivot({bubble.is_own() ? 1 : 0, 1});
    speech.set_scale(0.9f);
    tween(speech).scale(1).over(MotionPresets::quick(0.18)).curve(BACK_OUT);
}

/// Moves the content to its place, from `distance` below it.
void MessageThread::_glide(float distance)
{
    constexpr double SCROLL_SECONDS = 0.22;
    if (distance <= 0 || Motion::reduced())
        return;
    // Moves the column that contains the list, so the header above the first message glides along.
    Control& content = static_cast<Control&>(*_list.parent());
    _scroll_tween.kill();
    // Starts from what is left of a glide in progress, so that quick messages don't make the
    // content jump. With 30 left and a distance of 60 it begins at 90. Only the drawing is
    // shifted, as the scroll offset already has its final value.
    content.set_visual_offset({0, std::min(content.visual_offset().y + distance, FARTHEST_GLIDE)});
    _scroll_tween = tween(content).offset(Vec2(0)).over(SCROLL_SECONDS).curve(CUBIC_OUT);
}

void MessageThread::_on_scrolled()
{
    _distance_to_bottom = _view.largest_offset().y - _view.offset().y;
    if (_new_while_away > 0 && is_near_bottom()) {
        // Reset before the signal, so that further scrolling at the end doesn't emit it again.
        _count_new(0);
        caught_up.emit();
    }
    _refresh_jump_button();
    _look_for_older();
}

/// Keeps the distance to the end if the keyboard or a longer text makes the view smaller, so that the last lines stay
/// visible.
void MessageThread::_on_scroll_range_changed()
{
    const Vec2 former = std::exchange(_view_size, _view.page());
    // Leaves out the first layout, which has no former height, and changes of width, which can
    // wrap the texts anew. If 1600 of content is in a view that shrinks from 600 to 350, the
    // largest offset grows from 1000 to 1250, and a distance of 40 puts the view at 1210.
    if (former.y > 0 && former.y != _view_size.y && former.x == _view_size.x)
        _view.set_offset(_view.largest_offset() - Vec2(0, _distance_to_bottom));
    _distance_to_bottom = _view.largest_offset().y - _view.offset().y;
    _refresh_jump_button();
    _look_for_older();
}

/// Asks for older messages when the beginning is less than one view away, so that they arrive in time. Deferred until
/// the layout is done, during which the view may pass the beginning.
void MessageThread::_look_for_older()
{
    // The key merges several requests into one check. The conditions are tested when it runs, not
    // when it is requested.
    tree().defer_once(*this, "older", [this] {
        // This can be emitted repeatedly while the view stays near the beginning, so listeners
        // must expect repeats.
        if (is_shown() && !_messages.empty() && _view.offset().y <= _view_size.y)
            beginning_near.emit();
    });
}

void MessageThread::_count_new(int count)
{
    _new_while_away = count;
    _jump_badge.set_count(count);
    _refresh_jump_button();
}

void MessageThread::_refresh_jump_button()
{
    constexpr float JUMP_SHOW_DISTANCE = 320;
    // New messages show the button even close to the end: at a distance of 200 it is hidden with
    // none and visible with one.
    const bool is_far = _distance_to_bottom > JUMP_SHOW_DISTANCE || (_new_while_away > 0 && !is_near_bottom());
    // Returns if nothing changes, since this runs on every scroll and would otherwise restart the
    // animation.
    if (_jump_button.is_visible() == (is_far && !_messages.empty()))
        return;
    _jump_button.set_visible(!_jump_button.is_visible());
    if (_jump_button.is_visible())
        MotionPresets::play_enter(_jump_button, MotionPresets::SCALE,
            {.seconds = MotionPresets::POPUP_CLOSE_SECONDS, .rest_alpha = 1.f, .rest_scale = Vec2(1)});
}
