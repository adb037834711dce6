/*
 * Shows the inbox of NotificationManager in sections by day. _begin() synchronizes and then marks
 * what is listed as read; changes to the inbox come back through notifications_updated and lead to
 * _render(), which copies the list into _days and fills the sections from there. _is_loaded tells
 * an inbox that is still loading from an empty one. enter() and leave() must stay paired, since
 * suppressions are counted.
 */
#include "game/connections/notifications/notification_center_screen.h"
#include "engine/scene/tree.h"
#include "game/connections/notifications/notification_manager.h"
#include "game/connections/notifications/notification_row.h"
#include "game/connections/online/account_demand.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/row_section.h"

// Must equal the fallback of _suppression_key() in the notification manager, or notices would pop
// up over this list.
static constexpr char SUPPRESSION_KEY[] = "NOTIFICATIONS";

static NotificationManager& _inbox()
{
    return service<NotificationManager>();
}

NotificationCenterScreen::NotificationCenterScreen()
    : ListPage("Notifications"),
      _mark_all(add_part<IconButton>(bar.actions(), "MarkAllButton", "check")),
      _all_days(list.add<Column>(20)),
      _more(list.add<DashedRow>("Charger les notifications plus anciennes", "history"))
{
    _mark_all.set_tooltip("Tout marquer comme lu");
    _mark_all.pressed.connect(this, &NotificationCenterScreen::_read_all);
    _more.pressed.connect(this, &NotificationCenterScreen::_load_more);
    empty.action_pressed.connect(this, [this] { AccountDemand::answer(empty); });
}

void NotificationCenterScreen::enter()
{
    _inbox().push_suppression(SUPPRESSION_KEY);
}

void NotificationCenterScreen::leave()
{
    _inbox().pop_suppression(SUPPRESSION_KEY);
}

void NotificationCenterScreen::ready()
{
    _inbox().notifications_updated.connect(this, &NotificationCenterScreen::_render);
    auto& transport = service<BackendTransport>();
    transport.player_changed.connect(this, &NotificationCenterScreen::_begin);
    transport.socket_connected.connect(this, [this] { _more.show(); }); // only the newest were fetched again
    _begin();
}

Task<> NotificationCenterScreen::_begin()
{
    _is_loaded = false;
    // Shows the cached entries during the wait, or the loading state if there are none.
    _render();
    co_await _inbox().synchronize_async();
    _is_loaded = true;
    _render();
    // Collects ids instead of marking everything, so notifications that arrive during the request
    // stay unread.
    std::vector<std::string> unread;
    for (const NotificationEntry& entry : _inbox().get_notifications())
        if (!entry.read)
            unread.push_back(entry.id);
    co_await _inbox().mark_many_as_read_async(std::move(unread));
}

void NotificationCenterScreen::_render()
{
    _mark_all.set_visible(_inbox().is_available());
    _mark_all.set_disabled(_inbox().get_unread_count() == 0);
    if (!_inbox().is_available())
        return show_empty(AccountDemand::words("Connectez-vous pour recevoir vos notifications."));
    _days.clear();
    // The list is this loop's own copy, so its entries can be moved out.
    for (NotificationEntry& entry : _inbox().get_notifications()) {
        const std::string day = NotificationRow::day_key(entry.created_at_ms);
        // The list is sorted by time, so comparing with the latest group is enough: entries from
        // Tuesday, Tuesday and Monday give groups of 2 and 1.
        if (_days.empty() || NotificationRow::day_key(_days.back()[0].created_at_ms) != day)
            _days.emplace_back();
        _days.back().push_back(std::move(entry));
    }
    if (_days.empty() && !_is_loaded)
        return show_loading();
    if (_days.empty())
        return show_empty("notification", "Aucune notification",
            "Les demandes d'ami, les invitations et les résultats de partie arriveront ici.");
    // Sections are reused and their number doesn't shrink. Each captures its index, not its
    // entries, so it reads what _days holds when a row is built. With 3 sections and 5 days, this
    // adds those for indexes 3 and 4.
    while (_sections.size() < _days.size())
        _sections.push_back(&_all_days.add<RowSection>([this, day = _sections.size()](int row) {
            return std::make_unique<NotificationRow>(_days[day][std::size_t(row)]);
        }));
    // Sections beyond the last day get no rows, which keeps their callbacks from reading past the
    // end of _days.
    for (std::size_t i = 0; i < _sections.size(); i++)
        if (i < _days.size())
            _sections[i]->set_rows(NotificationRow::format_day_label(_days[i][0].created_at_ms), int(_days[i].size()));
        else
            _sections[i]->set_rows("", 0);
    show_list();
}

Task<> NotificationCenterScreen::_read_all()
{
    _mark_all.set_disabled(true);
    co_await _inbox().mark_all_as_read_async();
    // Needed after a failure too: no update is signalled then, and the button would stay disabled.
    _render();
}

Task<> NotificationCenterScreen::_load_more()
{
    // Prevents a second request for the same page while this one runs.
    _more.set_disabled(true);
    const bool has_more = co_await _inbox().load_more_async();
    _more.set_disabled(false);
    _more.set_visible(has_more);
    _render();
}
