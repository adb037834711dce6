/*
 * Shows the player's online matches, loaded page by page through a cursor, below a row with their
 * statistics. _begin clears everything and loads the first page; it runs when the screen gets
 * ready, when the player changes, and when the socket connects while the empty message is up.
 * _load_page appends to _entries and _matches together, and _refresh then chooses between the list
 * and the empty message. The statistics come separately from PlayerStatsManager, whose signal
 * updates their row.
 */
#include "game/community/standings/matches/match_history_screen.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/long_list.h"
#include "game/community/standings/match_history_manager.h"
#include "game/community/standings/matches/match_row.h"
#include "game/community/standings/player_stats_manager.h"
#include "game/connections/online/account_demand.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/tray.h"

MatchHistoryScreen::MatchHistoryScreen()
    : ListPage("Historique"),
      _figures(list.add<Tray>().add<ListRow>("Vos statistiques", "Chargement…")),
      _matches(add_part<LongList>(
          list.add<Tray>(), "Matches",
          [this](int index) {
              // The list asks for a row by its index, so an entry must be in _entries before
              // _matches counts it.
              auto row = std::make_unique<MatchRow>(_entries[std::size_t(index)]);
              row->match_pressed.connect(this, &MatchRow::open);
              return row;
          },
          0.f)),
      _more(list.add<DashedRow>("Charger les parties précédentes", "history")),
      _note(list.add<Label>("", "Caption"))
{
    _figures.set_icon_name("chart");
    _figures.make_inert();
    _note.set_wrap(true);
    // _cursor only moves on once a page has arrived, so a press during a load would request the
    // same page again.
    _more.pressed.connect(this, [this] {
        if (!_is_loading)
            _load_page();
    });
    empty.action_pressed.connect(this, [this] { AccountDemand::answer(empty); });
}

void MatchHistoryScreen::ready()
{
    service<BackendTransport>().player_changed.connect(this, &MatchHistoryScreen::_begin);
    // A list that is already shown keeps its loaded pages. An empty screen may be showing an
    // error, so it starts over.
    service<BackendTransport>().socket_connected.connect(this, [this] {
        if (empty.is_visible())
            _begin();
        else
            service<PlayerStatsManager>().refresh_async(); // the statistics may have changed in the meantime
    });
    service<PlayerStatsManager>().stats_updated.connect(this, &MatchHistoryScreen::_show_figures);
    _begin();
}

void MatchHistoryScreen::_begin()
{
    // A load that is still waiting would otherwise add its page to the cleared list. It returns
    // without touching _is_loading, which is why the flag is reset here.
    _pages.end_all();
    _is_loading = false;
    _entries.clear();
    _matches.reset(0);
    _cursor.clear();
    // Checked after clearing, so that the matches of a former player don't stay behind the
    // message.
    if (!service<MatchHistoryManager>().is_available())
        return show_empty(AccountDemand::words("Connectez-vous pour retrouver vos parties et vos statistiques."));
    show_loading();
    _show_figures();
    service<PlayerStatsManager>().refresh_async();
    _load_page();
}

Task<> MatchHistoryScreen::_load_page()
{
    const auto load = _pages.begin();
    _is_loading = true;
    const MatchHistoryPage page = co_await service<MatchHistoryManager>().fetch_page_async(_cursor);
    if (!load.is_current())
        co_return;
    _is_loading = false;
    // After a failure, the entries and the cursor stay as they were, so the next press asks for
    // the same page again.
    _error = page.ok ? "" : "Historique indisponible pour le moment.";
    if (page.ok) {
        _entries.insert(_entries.end(), page.entries.begin(), page.entries.end());
        // Adds rows at the end: with 20 rows and a page of 10, the new ones are 20 to 29.
        _matches.insert(_matches.count(), int(page.entries.size()));
        _cursor = page.cursor;
    }
    _refresh();
}

// An error replaces the list only if there are no entries. If a later page fails, the list stays
// and the error goes into the note.
void MatchHistoryScreen::_refresh()
{
    if (_entries.empty()) {
        // In landscape, there is no message, so the title shows the error.
        const bool shows_error_as_title = !_error.empty() && Responsive::is_landscape();
        return show_empty("trophy", shows_error_as_title ? _error : "Aucune partie en ligne",
            _error.empty() ? "Jouez une partie en ligne pour commencer votre historique." : _error);
    }
    _more.set_visible(!_cursor.empty());
    set_optional_text(_note, _error);
    show_list();
}

void MatchHistoryScreen::_show_figures()
{
    const auto& stats = service<PlayerStatsManager>().get_my_stats();
    if (!stats)
        return _figures.set_row("Vos statistiques", "Chargement…");
    // 1 never takes an "s" and 2 always does. 0 takes none in French ("0 partie"), but does in
    // other languages.
    const auto plural = [](int count) { return count > 1 || (count == 0 && !locale().starts_with("fr")) ? "s" : ""; };
    _figures.set_row(tr("%d partie%s", stats->games_played, plural(stats->games_played)),
        tr("%d victoire%s  ·  %s", stats->wins, plural(stats->wins),
            PlayerStatsManager::format_win_rate(stats->win_rate)));
}
