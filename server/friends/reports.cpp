/*
 * Stores what one player reports about another as a row of `reports`. Both calls read the same
 * `Report` and end in `_report`; the one for messages first insists on a message id.
 * `add_report_calls` lays out the table, follows the deletion of accounts and registers the calls.
 * It uses `Accounts` at once, so that part has to exist by then.
 */
#include "server/friends/reports.h"
#include "server/accounts/accounts.h"
#include "server/accounts/secrets.h"

namespace {

struct Report {
    std::string user_id, reason, details, channel_id, message_id, message_text;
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

static constexpr std::string_view REASONS[] = {
    "HARASSMENT", "CHEATING", "INAPPROPRIATE_NAME", "INAPPROPRIATE_AVATAR", "INAPPROPRIATE_MESSAGE", "SPAM", "OTHER"};

static Reply _report(Call& call, const Report& report)
{
    // An empty or misspelt reason fails here, as `read` only limits its length. Players can't
    // report themselves, and the reported account must exist, as `user_id` references `users`.
    const bool is_known = std::ranges::find(REASONS, report.reason) != std::end(REASONS)
        && report.user_id != call.user_id() && call.back_end.part<Accounts>().find(report.user_id);
    if (!is_known)
        return refuse("invalid_payload");
    call.database().run("INSERT INTO reports (id, reporter_id, user_id, reason, details, channel_id, message_id, "
                        "message_text, created_at_ms) VALUES ($1, $2, $3, $4, $5, $6, $7, $8, $9)",
        secrets::make_id(), call.user_id(), report.user_id, report.reason, report.details, report.channel_id,
        report.message_id, report.message_text, call.now());
    return {};
}

static Reply _report_message(Call& call, const Report& report)
{
    return report.message_id.empty() ? refuse("invalid_payload") : _report(call, report);
}

void add_report_calls(BackEnd& back_end)
{
    back_end.database.lay_out("reports",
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
            "CREATE INDEX reports_of_reporter ON reports (reporter_id)"});
    // A report outlives the account of whoever made it, without his name.
    back_end.part<Accounts>().deleted.connect([&database = back_end.database](const std::string& user_id) {
        // `reporter_id` has no foreign key, unlike `user_id`, so it can become empty while the row
        // stays. Reports about a deleted player go with that account by cascade.
        database.run("UPDATE reports SET reporter_id = '' WHERE reporter_id = $1", user_id);
    });
    const CallRules rules{.who = CallRules::ACCOUNTS, .rate = {1.0 / 60, 10}};
    back_end.calls.add("rpc_report_player", _report, rules);
    back_end.calls.add("rpc_report_message", _report_message, rules);
}
