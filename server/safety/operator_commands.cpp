/*
 * Turns an operator's requests into database lookups and sanctions, and their results into plain
 * English. Reports are listed with the readable names of both players, and a ruling is carried out
 * on the player whom `player_named` finds, then described in one sentence.
 */
#include "server/safety/operator_commands.h"
#include "engine/base/text.h"
#include "server/accounts/accounts.h"
#include "server/safety/plain_names.h"
#include "server/safety/reports.h"
#include "server/safety/sanctions.h"

// Its 64 bits also make `days * DAY_MS` a 64-bit product. In a 32-bit int, 25 days would already
// overflow.
static constexpr std::int64_t DAY_MS = 24 * 3600 * 1000;

std::string player_named(BackEnd& back_end, const std::string& name)
{
    return back_end.database.first<std::string>("SELECT id FROM users WHERE id = $1 OR username = $1", name)
        .value_or("");
}

std::string full_name_of(const BackEnd& back_end, const std::string& user_id)
{
    const auto found = back_end.part<Accounts>().find(user_id);
    if (!found)
        return "a deleted account";
    return found->display_name.empty() ? found->username : fmt::format("{} ({})", found->display_name, found->username);
}

std::string reports_as_text(BackEnd& back_end, int days)
{
    std::string text;
    // Further lines of a quoted text are indented too, so that none of them looks like the start
    // of another report, which stands at the margin. Empty texts are left out with their label.
    const auto add_quoted = [&text](const char* label, const std::string& lines) {
        if (!lines.empty())
            text += fmt::format("    {}: {}\n", label, replaced(lines, "\n", "\n    "));
    };
    for (const Reports::Report& report :
        back_end.part<Reports>().since(back_end.clock.unix_milliseconds() - days * DAY_MS)) {
        text += fmt::format("{}  {}, reported by {}: {}\n",
            replaced(iso_time(report.created_at_ms).substr(0, 16), "T", " "), full_name_of(back_end, report.user_id),
            full_name_of(back_end, report.reporter_id), report.reason);
        add_quoted(report.is_proven ? "text" : "text (not verified)", report.message_text);
        add_quoted("comment", report.details);
        if (report.reason == "INAPPROPRIATE_NAME") // clubs and groups can't be reported in another way
            add_quoted("owns", trimmed(owned_circles_as_text(back_end, report.user_id)));
    }
    return text.empty() ? "No reports.\n" : text;
}

std::optional<std::string> carry_out(BackEnd& back_end, const Ruling& ruling)
{
    // Comes before the search for a player, because the name may be that of a club or group, which
    // the search wouldn't find.
    if (ruling.kind == Ruling::PLAIN)
        return make_plain(back_end, ruling.player, ruling.reason);
    const std::string id = player_named(back_end, ruling.player);
    if (id.empty())
        return {};
    const std::string name = full_name_of(back_end, id);
    auto& sanctions = back_end.part<Sanctions>();
    if (ruling.kind == Ruling::LIFT)
        return name
            + (sanctions.lift(id) ? " may write and play online again." : " was neither silenced nor suspended.");
    const bool is_suspended = ruling.kind == Ruling::SUSPEND;
    sanctions.impose(id, is_suspended ? Silences::SUSPENDED : Silences::MUTED, ruling.days, ruling.reason);
    // The first ten characters of the time are its date, so the hour at which the sanction ends
    // isn't mentioned.
    const std::string end = iso_time(back_end.clock.unix_milliseconds() + ruling.days * DAY_MS).substr(0, 10);
    return fmt::format("{} is {} until {}.", name, is_suspended ? "suspended" : "silenced", end);
}
