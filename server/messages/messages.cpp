/*
 * Stores chat messages in the database and passes them on to the players concerned. write()
 * refuses or numbers a message, stores it and reads it back; the copy read back goes to both
 * players of a conversation of two, or to the readers of a circle and then to the circle's own
 * announcement. Reading goes through _find(), whose joins leave out senders and channels that no
 * longer exist, and mostly through _find_visible(), which also hides blocked players. Three things
 * are kept in memory beside the tables: who has which channel open, the latest message of open
 * channels, and read marks that wait to be stored. Deleting is done in small portions that an
 * alarm continues until a run finds nothing more to delete.
 */
#include "server/messages/messages.h"
#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "server/accounts/accounts.h"
#include "server/accounts/silences.h"
#include "server/friends/friends.h"
#include "server/notifications/notifications.h"

// Stands for "no upper limit" where _find() asks for messages up to a number.
static constexpr std::int64_t NEWEST = std::numeric_limits<std::int64_t>::max();

Json as_json(const ChatMessage& message)
{
    return {{"id", message.id}, {"channel_id", message.channel_id}, {"group_id", message.circle_id},
        {"sender_id", message.sender_id}, {"username", message.sender_name}, {"content", {{"text", message.text}}},
        {"create_time", iso_time(message.created_at_ms)}, {"code", 0}, {"reference", message.reference},
        {"number", message.number}};
}

// Counts the ellipsis as part of the limit: 100 characters stay as they are, while 101 become the
// first 99 and "…". Each line break or tab becomes one space, so the replacement doesn't change
// the length.
std::string preview_of(const std::string& text)
{
    constexpr int LONGEST = 100;
    const std::string line = replaced(replaced(text, "\n", " "), "\t", " ");
    return text_length(line) <= LONGEST ? line : text_part(line, 0, LONGEST - 1) + "…";
}

Messages::Messages(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    // The second script builds on the tables of the first. It copies the messages into a table
    // without foreign keys; the index has to be created again because it disappears with the old
    // table. Channels and read marks keep their foreign keys and still go together with their
    // player. In a circle's channel, one_id and other_id are null, and `written` is both the count
    // of messages written and the number of the last one.
    _database.lay_out("messages",
        {R"(
        CREATE TABLE channels (
            id TEXT PRIMARY KEY,
            one_id TEXT REFERENCES users (id) ON DELETE CASCADE,
            other_id TEXT REFERENCES users (id) ON DELETE CASCADE,
            written BIGINT NOT NULL DEFAULT 0,
            last_at_ms BIGINT NOT NULL DEFAULT 0);
        CREATE INDEX channels_of_one ON channels (one_id);
        CREATE INDEX channels_of_other ON channels (other_id);
        CREATE TABLE messages (
            channel_id TEXT NOT NULL REFERENCES channels (id) ON DELETE CASCADE,
            number BIGINT NOT NULL,
            sender_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            reference TEXT NOT NULL,
            text TEXT NOT NULL,
            created_at_ms BIGINT NOT NULL,
            PRIMARY KEY (channel_id, number));
        CREATE UNIQUE INDEX messages_of_sender ON messages (sender_id, reference);
        CREATE TABLE messages_read (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            channel_id TEXT NOT NULL REFERENCES channels (id) ON DELETE CASCADE,
            number BIGINT NOT NULL,
            at_ms BIGINT NOT NULL,
            PRIMARY KEY (user_id, channel_id));
        CREATE INDEX messages_read_in_channel ON messages_read (channel_id);)",
            // Messages are no longer deleted by the same statement as their sender or channel: there may be 100,000.
            R"(
        CREATE TABLE new_messages (
            channel_id TEXT NOT NULL,
            number BIGINT NOT NULL,
            sender_id TEXT NOT NULL,
            reference TEXT NOT NULL,
            text TEXT NOT NULL,
            created_at_ms BIGINT NOT NULL,
            PRIMARY KEY (channel_id, number));
        INSERT INTO new_messages (channel_id, number, sender_id, reference, text, created_at_ms)
            SELECT channel_id, number, sender_id, reference, text, created_at_ms FROM messages;
        DROP TABLE messages;
        ALTER TABLE new_messages RENAME TO messages;
        CREATE UNIQUE INDEX messages_of_sender ON messages (sender_id, reference);
        CREATE TABLE left_messages (of_id TEXT PRIMARY KEY);)"});
    auto& accounts = back_end.part<Accounts>();
    // This has to run while the player's channels are still in the table: _mark_deleted() looks
    // them up there, and they disappear together with the player's row.
    accounts.leaves.connect(this, &Messages::_mark_deleted);
    // What is in memory isn't reached by the database's cascades. Without this, find() would still
    // return a deleted player's message from _latest.
    accounts.deleted.connect(this, [this](const std::string& user_id) {
        _marks.erase(user_id);
        std::erase_if(_latest, [&](const auto& entry) { return entry.second.sender_id == user_id; });
    });
    _delete_marked(); // messages that were still to be deleted when the previous back end ended
}

Messages::~Messages()
{
    cut_ties();
    // Marks may have waited in memory for some seconds and would be lost here.
    _store_marks();
}

// ---------------------------------------------------------------------------------------------------------------------
// Channels

std::string Messages::channel_of_two(const std::string& one, const std::string& other) const
{
    // The channel's name must not reveal the players, as it may outlive them in a report.
    return secrets::fingerprint(std::min(one, other) + " " + std::max(one, other)).substr(0, 20);
}

// Both orders of the two players give the same id, since channel_of_two() sorts them. A second
// call therefore meets the existing row and changes nothing; one_id and other_id stay in the order
// of the first call.
std::string Messages::open_channel_of_two(const std::string& one, const std::string& other)
{
    const std::string id = channel_of_two(one, other);
    _database.run(
        "INSERT INTO channels (id, one_id, other_id) VALUES ($1, $2, $3) ON CONFLICT (id) DO NOTHING", id, one, other);
    return id;
}

// Empty for a circle's channel, where one_id is null, as well as for a channel that doesn't exist.
// Callers then go on to look for a circle.
std::optional<Messages::Two> Messages::_two_of(const std::string& channel_id) const
{
    return _database.first<std::string, std::string>(
        "SELECT one_id, other_id FROM channels WHERE id = $1 AND one_id IS NOT NULL", channel_id);
}

// Asks each kind of circle in turn, as the id doesn't tell which one it belongs to. Null if none
// of them knows it.
Circles* Messages::_circles_of(const std::string& channel_id) const
{
    for (Circles* circles : _back_end.all<Circles>())
        if (circles->is_there(channel_id))
            return circles;
    return nullptr;
}

bool Messages::may_read(const std::string& channel_id, const std::string& user_id) const
{
    // The two players of a channel are settled here, without asking the circles. An id that is
    // neither a channel of two nor a known circle gives false.
    if (const auto two = _two_of(channel_id))
        return std::get<0>(*two) == user_id || std::get<1>(*two) == user_id;
    const Circles* circles = _circles_of(channel_id);
    return circles && circles->is_member(channel_id, user_id);
}

void Messages::forget_circle(const std::string& circle_id)
{
    // The messages have no foreign key to the channel, so they have to be marked for deletion
    // separately. Once the channel's row is gone, _find() no longer returns them, even if many
    // still wait to be deleted. The read marks go with the row.
    _mark_deleted(channel_of_circle(circle_id));
    _database.run("DELETE FROM channels WHERE id = $1", channel_of_circle(circle_id));
    _readers.erase(channel_of_circle(circle_id));
    _latest.erase(channel_of_circle(circle_id));
}

/// Marks the messages of a player or channel that is being deleted. Nobody finds them any more, and they are deleted a
/// few at a time.
void Messages::_mark_deleted(const std::string& id)
{
    // left_messages holds ids of players and of channels without telling them apart. For a player,
    // this adds their conversations of two, so that the other player's messages there are deleted
    // too. For a circle's channel, it finds nothing.
    _database.run("INSERT INTO left_messages (of_id) SELECT id FROM channels WHERE one_id = $1 OR other_id = $1 "
                  "ON CONFLICT DO NOTHING",
        id);
    // For a player, this entry covers what they have written in circles.
    _database.run("INSERT INTO left_messages (of_id) VALUES ($1) ON CONFLICT DO NOTHING", id);
    _delete_marked();
}

void Messages::_delete_marked()
{
    constexpr int AT_ONCE = 500;
    constexpr double PAUSE_SECONDS = 0.1;
    // The budget of one run, shared by all marked ids. If the first id has 300 messages, 200
    // remain for the next; if that one has 700, 200 of them are deleted now and its entry stays
    // for the next run.
    int remaining = AT_ONCE;
    _back_end.calls.together([&] {
        for (const std::string& id : _database.all<std::string>("SELECT of_id FROM left_messages LIMIT $1", AT_ONCE)) {
            // The id may be a channel's or a player's, so both columns are tried. If the first
            // statement uses up the budget, the second runs with a limit of 0 and deletes nothing.
            for (const char* sql : {"DELETE FROM messages WHERE (channel_id, number) IN "
                                    "(SELECT channel_id, number FROM messages WHERE channel_id = $1 LIMIT $2)",
                     "DELETE FROM messages WHERE (channel_id, number) IN "
                     "(SELECT channel_id, number FROM messages WHERE sender_id = $1 LIMIT $2)"})
                remaining -= _database.run(sql, id, remaining);
            // The id may still have messages, so its entry must stay. If the budget ran out
            // exactly with its last message, the next run finds none and removes the entry.
            if (remaining == 0)
                break;
            _database.run("DELETE FROM left_messages WHERE of_id = $1", id);
        }
        return Reply();
    });
    // A run that has deleted something is followed by another, even if it didn't use up its
    // budget; the chain ends with a run that deletes nothing. 100,000 messages take 200 full runs.
    if (remaining < AT_ONCE)
        _next_deletion.set(PAUSE_SECONDS);
}

// ---------------------------------------------------------------------------------------------------------------------
// Writing

/// Line breaks are allowed, but no characters that change the direction of writing, and no other control characters.
static bool _is_readable(const std::string& text)
{
    const Json values{{"text", text}};
    Given given(values);
    std::string read;
    given.lines("text", read, 1, Messages::LONGEST_TEXT);
    // The second condition refuses texts of nothing but white space: write() stores the text
    // trimmed, which would leave it empty.
    return given.refusal().empty() && !trimmed(text).empty();
}

// Returns the reason for a refusal, or "" if the message may be written. The allowance is taken
// last, so that a message refused for another reason doesn't use it up.
std::string Messages::_why_not(const std::string& sender_id, const std::string& text)
{
    if (std::string silence = Silences::why(_back_end, sender_id); !silence.empty())
        return silence;
    if (!_is_readable(text))
        return "invalid_message";
    return _allowances.take(sender_id, _back_end.clock.milliseconds()) ? "" : "rate_limited";
}

Messages::Written Messages::write(
    const std::string& channel_id, const std::string& sender_id, const std::string& text, const std::string& reference)
{
    // Comes before the checks, so that a client that repeats a request after losing the reply gets
    // its message back, even if it has reached its rate or been silenced meanwhile. References are
    // unique per sender, not per channel: one used elsewhere returns the message from that other
    // channel.
    if (const auto found = _database.first<std::string, std::int64_t>(
            "SELECT channel_id, number FROM messages WHERE sender_id = $1 AND reference = $2", sender_id, reference))
        return {"", _find(std::get<0>(*found), std::get<1>(*found), 1).at(0)};
    if (std::string refusal = _why_not(sender_id, text); !refusal.empty())
        return {std::move(refusal), {}};

    // The message's time is cut to whole seconds: 12.9 seconds become 12,000 ms. The channel's
    // last_at_ms keeps the milliseconds, so that conversations written to within the same second
    // can still be sorted.
    const std::int64_t now = _back_end.clock.unix_seconds() * 1000;
    // Raises the counter and returns it in one statement, so that two messages can't get the same
    // number: if `written` was 7, this message is number 8. A circle's channel comes into being
    // here with its first message. A channel of two must have been opened before, as a row created
    // here names no players and would be taken for a circle's.
    const std::int64_t number = _database
                                    .all<std::int64_t>("INSERT INTO channels (id, written, last_at_ms) "
                                                       "VALUES ($1, 1, $2) ON CONFLICT (id) DO UPDATE "
                                                       "SET written = channels.written + 1, last_at_ms = "
                                                       "excluded.last_at_ms RETURNING written",
                                        channel_id, _back_end.clock.unix_milliseconds())
                                    .at(0);
    _database.run("INSERT INTO messages (channel_id, number, sender_id, reference, text, created_at_ms) "
                  "VALUES ($1, $2, $3, $4, $5, $6)",
        channel_id, number, sender_id, reference, trimmed(text), now);
    // Read back rather than put together here, so that the recipients get the same id, name and
    // trimmed text as those who load the message later.
    Written written{"", _find(channel_id, number, 1).at(0)};
    // Only channels that somebody has open have an entry in _latest; leave() removes it with the
    // last reader.
    if (_readers.contains(channel_id))
        _latest[channel_id] = written.message;
    if (const auto two = _two_of(channel_id))
        _send_to_both(*two, written.message);
    else
        _send_to_circle(written.message);
    return written;
}

/// Sends the message to all devices of both players, so that their conversation lists stay the same.
void Messages::_send_to_both(const Two& two, const ChatMessage& message)
{
    const auto& [one, other] = two;
    for (const std::string& id : {one, other})
        _back_end.lines.tell(id, "channel_message", as_json(message));
    const std::string& reader = message.sender_id == one ? other : one;
    // Whoever has the conversation open on one device gets no notification on the others either.
    if (is_reading(message.channel_id, reader))
        return;
    auto& notifications = _back_end.part<Notifications>();
    // The earlier notification about this sender is withdrawn first, so that several messages in a
    // row don't pile up.
    notifications.take_back(reader, NotificationCode::PRIVATE_MESSAGE, message.sender_id);
    notifications.send(reader,
        {.code = NotificationCode::PRIVATE_MESSAGE,
            .subject = message.sender_name + " t'a écrit",
            .content = {{"actorId", message.sender_id}, {"actorName", message.sender_name},
                {"actionType", "OPEN_CONVERSATION"}, {"category", "MESSAGES"}, {"body", preview_of(message.text)},
                {"groupKey", "CONVERSATION:" + message.channel_id},
                {"data", {{"conversation_id", message.channel_id}, {"user_id", message.sender_id}}}},
            .sender_id = message.sender_id});
}

void Messages::_send_to_circle(const ChatMessage& message)
{
    Circles* circles = _circles_of(message.channel_id);
    if (!circles)
        return;
    if (const auto found = _readers.find(message.channel_id); found != _readers.end()) {
        const auto members = circles->members(message.channel_id);
        // Having the channel open doesn't end with the membership, so lines of players who have
        // left the circle are taken out before anything is sent. Their entry in _current_channels
        // stays; leave() copes with a line that is no longer in the list.
        std::erase_if(found->second,
            [&](const Line* reader) { return std::ranges::find(members, reader->asker.user_id) == members.end(); });
        // The event is turned into text once and shared by all readers.
        const SharedText text = Lines::event("channel_message", as_json(message));
        const auto& friends = _back_end.part<Friends>();
        for (Line* reader : found->second)
            if (!friends.is_blocked(message.sender_id, reader->asker.user_id))
                _back_end.lines.tell(*reader, text);
    }
    circles->announce(message.channel_id, message);
}

// ---------------------------------------------------------------------------------------------------------------------
// Reading

static std::string _id_of(const std::string& channel_id, std::int64_t number)
{
    // For example "abc:7" for message 7 of channel "abc". find() splits it at the last colon, so a
    // channel's id may contain colons itself.
    return fmt::format("{}:{}", channel_id, number);
}

// The number is an upper limit: if there is no such message, the result begins with the next older
// one, so callers that want exactly one message have to compare. Fewer than `most` means that the
// channel has no older ones. The inner joins drop messages whose sender or channel has been
// deleted.
std::vector<ChatMessage> Messages::_find(const std::string& channel_id, std::int64_t number, int most) const
{
    std::vector<ChatMessage> found;
    for (auto& [place, is_of_two, id, username, display_name, text, reference, created_at_ms] : _database
             .all<std::int64_t, bool, std::string, std::string, std::string, std::string, std::string, std::int64_t>(
                 "SELECT m.number, c.one_id IS NOT NULL, u.id, u.username, u.display_name, "
                 "m.text, m.reference, m.created_at_ms FROM messages m JOIN channels c ON c.id = m.channel_id "
                 "JOIN users u ON u.id = m.sender_id WHERE m.channel_id = $1 AND m.number <= $2 "
                 "ORDER BY m.number DESC LIMIT $3",
                 channel_id, number, most))
        found.push_back({_id_of(channel_id, place), channel_id, is_of_two ? "" : channel_id, id,
            KnownPlayer{id, username, display_name}.name(), text, reference, created_at_ms, place});
    return found;
}

/// In a circle, two players don't see each other's messages if one has blocked the other.
bool Messages::_can_see(const std::string& reader_id, const std::string& sender_id, bool is_of_two) const
{
    return is_of_two || reader_id == sender_id || !_back_end.part<Friends>().is_blocked(reader_id, sender_id);
}

/// Only searches a limited number of messages. A reader who has blocked those who write most may therefore get fewer.
std::vector<ChatMessage> Messages::_find_visible(
    const std::string& channel_id, const std::string& reader_id, std::int64_t number, int most) const
{
    const int most_looked_at = most == 1 ? 200 : 1000;
    std::vector<ChatMessage> visible;
    std::unordered_map<std::string, bool> senders;
    // The first step takes just what is wanted, later ones at least 100, as hidden messages may be
    // in between. With `most` = 1, the steps are 1, 100 and 100, so up to 201 messages are looked
    // at; with 21, they are 21 and then ten times 100. The limit is checked before a step, which
    // is why it can be exceeded.
    for (int looked_at = 0, step = most; looked_at < most_looked_at; looked_at += step, step = std::max(step, 100)) {
        std::vector<ChatMessage> found = _find(channel_id, number, step);
        for (ChatMessage& message : found) {
            // Remembers the answer for each sender, so that blocking is looked up once per sender
            // and not once per message.
            const auto [sender, is_new] = senders.try_emplace(message.sender_id);
            if (is_new)
                sender->second = _can_see(reader_id, message.sender_id, message.circle_id.empty());
            // Moves on for hidden messages too, so that the next step begins right below the last
            // one looked at, without repeating or skipping any.
            number = message.number - 1;
            if (sender->second)
                visible.push_back(std::move(message));
            if (int(visible.size()) == most)
                return visible;
        }
        // Fewer than requested: the beginning of the channel is reached.
        if (int(found.size()) < step)
            break;
    }
    return visible;
}

std::optional<ChatMessage> Messages::find(const std::string& message_id) const
{
    const std::size_t end = message_id.rfind(':');
    if (end == message_id.npos)
        return {};
    // Saves the query for the newest message of an open channel, which many readers may ask for at
    // the same time.
    if (const auto latest = _latest.find(message_id.substr(0, end));
        latest != _latest.end() && latest->second.id == message_id)
        return latest->second;
    // Text that isn't a number becomes 0, and as numbers begin at 1, nothing is found.
    const auto found = _find(message_id.substr(0, end), std::atoll(message_id.c_str() + end + 1), 1);
    // _find() may return an older message if this one doesn't exist. The comparison also refuses
    // other spellings: "abc:07" finds message 7, whose id is "abc:7".
    return found.empty() || found[0].id != message_id ? std::nullopt : std::optional(found[0]);
}

Json Messages::page(
    const std::string& channel_id, const std::string& reader_id, int limit, const std::string& cursor) const
{
    Json messages = Json::array();
    // One more than the page holds is requested. It isn't returned, but its number becomes the
    // cursor, and the next page begins with it. With 50 visible messages and a limit of 20, the
    // first page has 50 to 31 and the cursor is "30".
    for (const ChatMessage& message :
        _find_visible(channel_id, reader_id, cursor.empty() ? NEWEST : std::atoll(cursor.c_str()), limit + 1)) {
        if (int(messages.size()) == limit) // there are older ones
            return {{"messages", std::move(messages)}, {"next_cursor", std::to_string(message.number)}};
        messages.push_back(as_json(message));
    }
    return {{"messages", std::move(messages)}, {"next_cursor", ""}};
}

Messages::News Messages::news(const std::string& channel_id, const std::string& reader_id) const
{
    // The newest message that this reader can see; one from a blocked member of a circle is passed
    // over. If there is none, the empty result also says that nothing is unread.
    const auto last = _find_visible(channel_id, reader_id, NEWEST, 1);
    if (last.empty())
        return {};
    const bool is_of_two = last[0].circle_id.empty();
    int unread = 0;
    // The limit applies before the grouping, so counting stays cheap in long channels. The
    // reader's own and hidden messages take up places in it: if 130 are newer and 10 of the latest
    // 100 are the reader's own, 90 are unread.
    for (const auto& [sender_id, count] : _database.all<std::string, int>(
             "SELECT sender_id, COUNT(*) FROM (SELECT sender_id FROM messages WHERE channel_id = $1 AND number > $2 "
             "ORDER BY number DESC LIMIT $3) AS newer GROUP BY sender_id",
             channel_id, _read_up_to(channel_id, reader_id), MOST_COUNTED))
        if (sender_id != reader_id && _can_see(reader_id, sender_id, is_of_two))
            unread += count;
    return {last[0].created_at_ms, preview_of(last[0].text), last[0].sender_id, last[0].sender_name, unread};
}

// A mark in memory is newer than the stored one and takes precedence. 0 if the player has read
// nothing there, so that all messages, numbered from 1, count as unread.
std::int64_t Messages::_read_up_to(const std::string& channel_id, const std::string& user_id) const
{
    if (const auto marks = _marks.find(user_id); marks != _marks.end())
        if (const auto mark = marks->second.find(channel_id); mark != marks->second.end())
            return mark->second.number;
    return _database
        .first<std::int64_t>(
            "SELECT number FROM messages_read WHERE user_id = $1 AND channel_id = $2", user_id, channel_id)
        .value_or(0);
}

// The time is that at which the message was written, as mark_read() notes it, not the moment of
// reading.
static Json _read_mark(const std::string& channel_id, std::int64_t number, std::int64_t at_ms)
{
    return {{"lastReadMessageId", _id_of(channel_id, number)}, {"lastReadAtMs", at_ms}};
}

void Messages::mark_read(const std::string& user_id, const ChatMessage& message)
{
    constexpr double SECONDS_IN_MEMORY = 5;
    // Marks only move forward. Reading an older message again, or the same one on a second device,
    // changes nothing and isn't announced.
    if (_read_up_to(message.channel_id, user_id) >= message.number)
        return;
    _marks[user_id][message.channel_id] = {message.number, message.created_at_ms};
    // An alarm that is already set isn't put off; otherwise, players who keep reading could delay
    // the storing again and again.
    if (!_next_storing.is_set())
        _next_storing.set(SECONDS_IN_MEMORY);
    _back_end.lines.tell(user_id, "channel_read",
        {{"channel_id", message.channel_id},
            {"read", _read_mark(message.channel_id, message.number, message.created_at_ms)}});
}

void Messages::_store_marks()
{
    if (_marks.empty())
        return;
    _back_end.calls.together([this] {
        // Users and channels are selected instead of inserting the ids directly: for a missing
        // one, the statement then writes no row, where the foreign keys would make a direct insert
        // fail.
        for (const auto& [user_id, marks] : _marks)
            for (const auto& [channel_id, mark] : marks) // the player or the channel may have been deleted since
                _database.run("INSERT INTO messages_read (user_id, channel_id, number, at_ms) "
                              "SELECT u.id, c.id, $1, $2 FROM users u, channels c WHERE u.id = $3 AND c.id = $4 "
                              "ON CONFLICT (user_id, channel_id) DO UPDATE "
                              "SET number = excluded.number, at_ms = excluded.at_ms",
                    mark.number, mark.at_ms, user_id, channel_id);
        return Reply();
    });
    // Comes after the writing, so that the marks are kept if it throws an exception.
    _marks.clear();
}

Json Messages::read_state(const std::string& user_id)
{
    // The query below only sees the table, so marks that are still in memory have to be stored
    // first.
    _store_marks();
    Json channels = Json::object();
    for (const auto& [channel_id, number, at_ms] : _database.all<std::string, std::int64_t, std::int64_t>(
             "SELECT channel_id, number, at_ms FROM messages_read WHERE user_id = $1", user_id))
        channels[channel_id] = _read_mark(channel_id, number, at_ms);
    return channels;
}

std::vector<Messages::Conversation> Messages::conversations_of(const std::string& user_id) const
{
    constexpr int MOST = 200;
    std::vector<Conversation> conversations;
    // The join picks whichever of the two isn't this player. Channels that were opened but never
    // written to are left out, and the id settles the order of equal times.
    for (auto& [channel_id, id, username, display_name] :
        _database.all<std::string, std::string, std::string, std::string>(
            "SELECT c.id, u.id, u.username, u.display_name FROM channels c "
            "JOIN users u ON u.id = CASE WHEN c.one_id = $1 THEN c.other_id ELSE c.one_id END "
            "WHERE (c.one_id = $1 OR c.other_id = $1) AND c.written > 0 ORDER BY c.last_at_ms DESC, c.id LIMIT $2",
            user_id, MOST))
        conversations.push_back({std::move(channel_id), id, KnownPlayer{id, username, display_name}.name()});
    return conversations;
}

// ---------------------------------------------------------------------------------------------------------------------
// Open conversations

void Messages::join(Line& line, const std::string& channel_id)
{
    // leave() empties a line's entry but doesn't remove it, so an existing entry means that
    // `closed` is already connected. It is thus connected once per line, however often the player
    // changes conversations.
    if (!_current_channels.contains(&line))
        line.closed.connect(this, [this, &line] {
            // Has to come before the entry is erased, as leave() learns from it which channel the
            // line is in. Without both steps, pointers to a line that is gone would remain.
            leave(line);
            _current_channels.erase(&line);
        });
    // Takes the line out of its previous channel, so that it is in one list at a time.
    leave(line);
    _readers[channel_id].push_back(&line);
    _current_channels[&line] = channel_id;
}

void Messages::leave(const Line& line)
{
    const auto current = _current_channels.find(&line);
    // The end iterator covers a line that never joined, one that has already left, and a channel
    // that forget_circle() has removed meanwhile.
    const auto found =
        current == _current_channels.end() ? _readers.end() : _readers.find(std::exchange(current->second, ""));
    if (found == _readers.end())
        return;
    std::erase(found->second, &line);
    if (!found->second.empty())
        return;
    // Has to precede the next line, which destroys the entry that `found->first` belongs to.
    _latest.erase(found->first);
    _readers.erase(found);
}

std::string Messages::current_channel(const Line& line) const
{
    const auto current = _current_channels.find(&line);
    return current == _current_channels.end() ? "" : current->second;
}

bool Messages::is_reading(const std::string& channel_id, const std::string& user_id) const
{
    // Compares players, not lines: one device with the channel open is enough.
    const auto found = _readers.find(channel_id);
    return found != _readers.end()
        && std::ranges::any_of(found->second, [&](const Line* reader) { return reader->asker.user_id == user_id; });
}
