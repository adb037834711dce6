/*
 * Stores reports about players and takes them in from clients. A call is read into a `ReportWish`,
 * checked by `_report`, completed with the reporter and the time, and compared with what the back
 * end itself knows before `Reports::add` writes it. If `_text_of` finds the real text, it replaces
 * the one that the client sent and the report counts as proven; otherwise the client's text is
 * kept, unproven. The operator's side reads the rows back through `since`.
 */
#include "server/safety/reports.h"
#include "engine/base/secrets.h"
#include "server/accounts/accounts.h"
#include "server/matches/matches.h"
#include "server/messages/messages.h"

Reports::Reports(BackEnd& back_end) : _database(back_end.database)
{
    // The steps build on each other: the last one alters the table that the first one creates, and
    // its default marks existing rows as unproven. Reports about a player vanish with that
    // player's account. `reporter_id` has no such reference, so it can be emptied instead.
    _database.lay_out("reports",
        {R"(
        CREATE TABLE reports (
            id TEXT PRIMARY KEY,
            reporter_id TEXT NOT NULL,
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            reason TEXT NOT NULL,
            details TEXT NOT NULL,
            channel_id TEXT NOT NULL,
            message_id TEXT NOT NULL,
            message_text TEXT NOT NULL,
            created_at_ms BIGINT NOT NULL);
        CREATE INDEX reports_of_user ON reports (user_id);)",
            "CREATE INDEX reports_of_reporter ON reports (reporter_id)", R"(
        ALTER TABLE reports ADD COLUMN is_proven BIGINT NOT NULL DEFAULT 0;
        CREATE INDEX reports_by_time ON reports (created_at_ms);)"});
    // A report stays when the reporter's account is deleted, but without their name.
    back_end.part<Accounts>().deleted.connect([this](const std::string& user_id) {
        _database.run("UPDATE reports SET reporter_id = '' WHERE reporter_id = $1", user_id);
    });
}

// Gives the report a new id each time, so the same report sent twice makes two rows.
void Reports::add(const Report& report)
{
    _database.run("INSERT INTO reports (id, reporter_id, user_id, reason, details, channel_id, message_id, "
                  "message_text, created_at_ms, is_proven) VALUES ($1, $2, $3, $4, $5, $6, $7, $8, $9, $10)",
        secrets::make_id(), report.reporter_id, report.user_id, report.reason, report.details, report.channel_id,
        report.message_id, report.message_text, report.created_at_ms, int(report.is_proven));
}

// Compares the channel exactly, and one row is enough, whatever its reason or whoever it is about.
bool Reports::has_reported(const std::string& reporter_id, const std::string& channel_id) const
{
    return _database
        .first<int>("SELECT 1 FROM reports WHERE reporter_id = $1 AND channel_id = $2", reporter_id, channel_id)
        .has_value();
}

// The given moment itself is included. Reports of the same millisecond are ordered by id, so that
// the list comes out the same each time.
std::vector<Reports::Report> Reports::since(std::int64_t unix_milliseconds) const
{
    std::vector<Report> reports;
    // The columns, the types and the names here must stay in the same order as the members of
    // `Report`, which is filled by position. Most are strings, so swapping two of them would still
    // compile.
    for (auto& [user_id, reason, details, channel_id, message_id, message_text, reporter_id, created_at_ms, is_proven] :
        _database.all<std::string, std::string, std::string, std::string, std::string, std::string, std::string,
            std::int64_t, int>(
            "SELECT user_id, reason, details, channel_id, message_id, message_text, reporter_id, created_at_ms, "
            "is_proven FROM reports WHERE created_at_ms >= $1 ORDER BY created_at_ms DESC, id",
            unix_milliseconds))
        reports.push_back({user_id, reason, details, channel_id, message_id, message_text, reporter_id, created_at_ms,
            is_proven == 1});
    return reports;
}

// ---------------------------------------------------------------------------------------------------------------------
// Reporting

namespace {

// Reads just what a client may say. `reporter_id`, `created_at_ms` and `is_proven` keep their
// defaults here, and `_report` sets them from what the back end knows.
struct ReportWish : Reports::Report {
    void read(Given& given)
    {
        given.text("user_id", user_id, 0, 64);
        given.text("reason", reason, 0, 64);
        given.lines("details", details, 0, 300);
        given.text("channel_id", channel_id, 0, 128);
        given.text("message_id", message_id, 0, 128);
        given.lines("message_text", message_text, 0, 1000);
    }
};

}

// The reasons that `_report` accepts, compared letter by letter. `_text_of` also relies on the
// spelling of "INAPPROPRIATE_NAME".
static constexpr std::string_view REASONS[] = {
    "HARASSMENT", "CHEATING", "INAPPROPRIATE_NAME", "INAPPROPRIATE_AVATAR", "INAPPROPRIATE_MESSAGE", "SPAM", "OTHER"};

/// Returns what the player has really written there, whatever the report says, or nothing if that is no longer known.
static std::optional<std::string> _text_of(const Call& call, const Reports::Report& report)
{
    constexpr std::string_view IN_MATCH = "match:";
    // `_report` has already made sure that this account exists, so the result can be dereferenced.
    // An empty name still counts as a text that was found.
    if (report.message_id.empty() && report.reason == "INAPPROPRIATE_NAME") // the player may have another name tomorrow
        return call.back_end.part<Accounts>().find(report.user_id)->display_name;
    if (!report.channel_id.starts_with(IN_MATCH)) {
        const auto& messages = call.back_end.part<Messages>();
        const auto message = messages.find(report.message_id);
        // The message must come from the reported player, and the reporter must be allowed to read
        // it. The channel asked about is the one stored with the message, not the one named in the
        // report.
        const bool is_theirs =
            message && message->sender_id == report.user_id && messages.may_read(message->channel_id, call.user_id());
        return is_theirs ? std::optional(message->text) : std::nullopt;
    }
    // The rest after the prefix is the match's id: "match:abc" gives "abc". Once the match can't
    // be found, nothing can be proven.
    const OnlineMatch* match = call.back_end.part<Matches>().find(report.channel_id.substr(IN_MATCH.size()));
    return match ? match->talk().text_of(report.user_id, report.message_id) : std::nullopt;
}

static Reply _report(Call& call, const ReportWish& wish)
{
    // The reason must be in the list, nobody can report themselves, and the reported account must
    // exist.
    const bool is_known = std::ranges::find(REASONS, wish.reason) != std::end(REASONS) && wish.user_id != call.user_id()
        && call.back_end.part<Accounts>().find(wish.user_id);
    if (!is_known)
        return refuse("invalid_payload");
    // Copies the `Report` part of the wish, so that the fields below can be filled in.
    Reports::Report report = wish;
    report.reporter_id = call.user_id();
    report.created_at_ms = call.now();
    if (const auto text = _text_of(call, report)) {
        report.message_text = *text;
        report.is_proven = true;
    }
    call.back_end.part<Reports>().add(report);
    return {};
}

// A report about a message needs the message's id. With one, `_text_of` looks for the message even
// if the reason is the player's name.
static Reply _report_message(Call& call, const ReportWish& wish)
{
    return wish.message_id.empty() ? refuse("invalid_payload") : _report(call, wish);
}

void add_report_calls(BackEnd& back_end)
{
    // Written as 1.0 / 60 because 1 / 60 would be an integer division and give 0.
    const CallRules rules{.who = CallRules::ACCOUNTS, .rate = {1.0 / 60, 10}};
    back_end.calls.add("rpc_report_player", _report, rules);
    back_end.calls.add("rpc_report_message", _report_message, rules);
}
