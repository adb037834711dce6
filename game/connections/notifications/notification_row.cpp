/*
 * Builds one row of the inbox from an entry and puts its times into words. The constructor settles
 * the texts, the icon, the unread mark and whether a press does anything, so a changed entry needs
 * a new row. The time functions use the tree's clock, and the day functions compare local calendar
 * days, not spans of 24 hours: at 00:10, an entry from 23:50 is already "Hier".
 */
#include "game/connections/notifications/notification_row.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "game/connections/notifications/notification_manager.h"
#include "game/connections/notifications/notification_router.h"
#include "game/interface/theme/tokens.h"

// The type has to match exactly; an unlisted one gets the general icon.
static const char* _icon_of(std::string_view type)
{
    static constexpr std::pair<std::string_view, const char*> ICONS[] = {{"FRIEND_REQUEST", "group"},
        {"FRIEND_REQUEST_ACCEPTED", "handshake"}, {"PRIVATE_MESSAGE", "chat"}, {"GAME_INVITATION", "dice"},
        {"GAME_RESULT", "trophy"}, {"GAME_FINISHED", "finish_flag"}, {"GROUP_INVITATION", "flag"},
        {"GROUP_MESSAGE", "chat"}, {"GROUP_MEMBER_JOINED", "flag"}, {"GROUP_MEMBER_LEFT", "flag"},
        {"GROUP_ROLE_CHANGED", "flag"}, {"REWARD", "gift"}, {"EVENT", "megaphone"}, {"SYSTEM", "settings"}};
    for (const auto& [key, icon] : ICONS)
        if (key == type)
            return icon;
    return "notification";
}

NotificationRow::NotificationRow(NotificationEntry entry)
    : ListRow(entry.title, entry.body, format_relative_time(entry.created_at_ms))
{
    title_label().set_translated(false);
    find<Label>("SubtitleLabel")->set_translated(false);
    title_label().set_cut(false);
    title_label().set_wrap(true);
    set_icon_name(_icon_of(entry.type));
    set_unread(!entry.read);
    set_rail(entry.read ? Color{0, 0, 0, 0} : Tokens::color("accent_primary"));
    // The handler keeps its own copy of the entry, because the parameter is gone by the time of a
    // press.
    if (NotificationRouter::can_open(entry.action_type))
        pressed.connect(this, [entry] { service<NotificationManager>().handle_notification_action(entry); });
    else
        make_inert();
}

// ---------------------------------------------------------------------------------------------------------------------

std::string NotificationRow::format_relative_time(std::int64_t created_at_ms)
{
    if (created_at_ms <= 0)
        return "";
    // Units are rounded down: 3,599 seconds give 59 min, and 90,000 seconds give 1 j. If the entry
    // is ahead of this clock, the span is negative and counts as just now.
    const std::int64_t passed = Tree::current().clock().unix_seconds() - created_at_ms / 1000;
    if (passed < 60)
        return tr("À l'instant");
    if (passed < 3600)
        return tr("Il y a %d min", passed / 60);
    return passed < 86'400 ? tr("Il y a %d h", passed / 3600) : tr("Il y a %d j", passed / 86'400);
}

static LocalTime _day_of(std::int64_t at_ms)
{
    return Tree::current().clock().local_at(at_ms / 1000);
}

std::string NotificationRow::day_key(std::int64_t at_ms)
{
    const LocalTime day = _day_of(at_ms);
    return at_ms <= 0 ? "" : filled("%04d-%02d-%02d", day.year, day.month, day.day);
}

std::string NotificationRow::format_day_label(std::int64_t at_ms)
{
    if (at_ms <= 0)
        return tr("Plus tôt");
    const std::int64_t now = Tree::current().clock().unix_milliseconds();
    if (day_key(at_ms) == day_key(now))
        return tr("Aujourd'hui");
    // At 15:40, this goes back 27 hours, to 12:40 of the day before. If the clocks changed by an
    // hour in between, the result is 11:40 or 13:40, which is still the same day.
    constexpr std::int64_t HOUR_MS = 3600 * 1000;
    // Noon of the day before, since a day can have 23 or 25 hours.
    if (day_key(at_ms) == day_key(now - (_day_of(now).hour + 12) * HOUR_MS))
        return tr("Hier");
    const LocalTime day = _day_of(at_ms);
    return filled("%02d/%02d/%04d", day.day, day.month, day.year);
}
