/*
 * Shows one of two club rankings, with tabs to switch between them, a podium for the first three
 * and a row for each club. Opening the screen, choosing another tab or reconnecting while nothing
 * is shown starts _load(), which stores the reply in _shown and has _render() rebuild the whole
 * page from it. _board says which ranking is wanted, and also decides the texts and the unit of
 * the scores. Loads are numbered, so a late reply can't replace that of a newer load.
 */
#include "game/community/clubs/club_leaderboard_screen.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/community/clubs/club_emblem_view.h"
#include "game/community/clubs/club_manager.h"
#include "game/community/clubs/club_page.h"
#include "game/community/clubs/club_row.h"
#include "game/community/standings/ranking/podium.h"
#include "game/connections/online/account_demand.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/widgets/kit/tray.h"

using club_page::add_button;
using club_page::add_text;

ClubLeaderboardScreen::ClubLeaderboardScreen() : ListPage("Classement des clubs"), _board(ClubManager::BOARD_WEEK)
{
    list.set_gap(12);
    empty.action_pressed.connect(this, [this] { AccountDemand::try_again(empty); });
}

void ClubLeaderboardScreen::ready()
{
    service<BackendTransport>().socket_connected.connect(this, [this] {
        // Reconnecting only matters if the screen ended up empty, for example because it was
        // opened offline. A ranking that is already visible stays as it is.
        if (empty.is_visible())
            _load();
    });
    _load();
}

void ClubLeaderboardScreen::_choose(const std::string& board)
{
    // Stores the new board and compares the old one in a single step, so pressing the tab that is
    // already chosen loads nothing.
    if (std::exchange(_board, board) != board)
        _load();
}

Task<> ClubLeaderboardScreen::_load()
{
    auto& clubs = service<ClubManager>();
    if (!clubs.is_available())
        co_return show_empty(AccountDemand::no_network());
    const auto load = _loads.begin();
    stage.hide();
    show_loading();
    ClubBoard board = co_await clubs.leaderboard_async(_board);
    // The player may have switched tabs during the wait. The older load then stops here, before it
    // touches _shown or the page, and leaves both to the newer one.
    if (!load.is_current())
        co_return;
    // A failure leaves _shown as it was, and the message takes the place of the list.
    if (!board.ok)
        co_return show_empty("alert", "Classement indisponible", clubs.map_error(board.error));
    _shown = std::move(board);
    _render();
    show_list();
}

void ClubLeaderboardScreen::_render()
{
    list.free_children();
    // _add_podium() offers the stage to the podium as a place outside the list, so it has to be
    // emptied as well, or an old podium could stay there.
    stage.free_children();
    const bool is_week = _board == ClubManager::BOARD_WEEK;
    auto& tabs = list.add<Row>(8);
    // The tabs belong to the list and are made anew each time, which is how the highlight follows
    // _board.
    for (const auto& [text, board] :
        {std::pair("Semaine", ClubManager::BOARD_WEEK), std::pair("Cote", ClubManager::BOARD_PRESTIGE)}) {
        auto& tab = add_button(tabs, text, _board == board ? "CtaPrimary" : "CtaSecondary");
        tab.set_horizontal(Align::FILL, 1);
        tab.pressed.connect(this, [this, board] { _choose(board); });
    }
    add_text(list,
        is_week ? tr("Points de la semaine. Remise à zéro dans %s.",
                      ClubManager::time_left_text(_shown.week_ends_at_ms, tree().clock().unix_milliseconds()))
                : tr("Cote : moyenne des cinq meilleures cotes Classé des membres. Il faut cinq bons joueurs pour "
                     "monter."));
    if (_shown.entries.empty())
        add_text(list, "Aucun club n'est encore classé. Joue des parties en ligne avec ton club pour y entrer.");
    else {
        _add_podium(list.add<Column>(12));
        auto& rows = list.add<Tray>();
        for (const ClubBoardEntry& entry : _shown.entries)
            rows.add_child(_make_row(entry));
    }
    const std::string& mine = _shown.mine.group_id;
    // The player's club gets a section of its own only if the entries lack it: a club in place 80
    // is added below a list of 50, while one in place 4 is just marked in its row. Without a club,
    // the id is empty.
    if (mine.empty() || std::ranges::count(_shown.entries, mine, &ClubBoardEntry::group_id) > 0)
        return;
    auto row = _make_row(_shown.mine);
    row->set_variation("PaperRow");
    row->set_theme(on_paper());
    list.add<Section>("TON CLUB").add_child(std::move(row));
}

void ClubLeaderboardScreen::_add_podium(Control& place)
{
    // With fewer than three clubs, the podium gets only those that exist.
    const std::span first = std::span(_shown.entries).first(std::min<std::size_t>(3, _shown.entries.size()));
    std::vector<LeaderboardRecord> standings;
    for (const ClubBoardEntry& entry : first)
        standings.push_back({entry.rank, entry.name, entry.score, ""});
    auto& podium = place.add<Podium>();
    podium.show_standings(standings);
    // The index matches the order of the standings passed above. A size of 0 sets no minimum,
    // which leaves the size of the emblem to the podium.
    for (std::size_t i = 0; i < first.size(); i++)
        podium.put_on(i, std::make_unique<ClubEmblemView>(0.f, first[i].emblem));
    Responsive::bind(&podium, [this, &podium, &place] { podium.find_place(stage, place); });
}

std::unique_ptr<ListRow> ClubLeaderboardScreen::_make_row(const ClubBoardEntry& entry) const
{
    // This also holds for the separate row made from _shown.mine, so the mark appears in both
    // places.
    const bool is_mine = entry.group_id == _shown.mine.group_id;
    const std::string about =
        tr("[%s]  ·  Niveau %d  ·  %d membre%s", entry.tag, entry.level, entry.members, entry.members > 1 ? "s" : "");
    auto row = std::make_unique<ClubRow>(entry.name + (is_mine ? tr("  (ton club)") : ""), about, entry.emblem,
        _board == ClubManager::BOARD_WEEK ? tr("%d pts", entry.score) : fmt::format("{}", entry.score));
    row->set_tag(fmt::format("#{}", entry.rank));
    // The id is captured by value because the entry belongs to _shown, which the next load
    // replaces. It must be handed to ClubDoor before the push, so that it is there when the scene
    // opens.
    row->pressed.connect(this, [id = entry.group_id] {
        ClubDoor::pending_group_id = id;
        service<NavStack>().push(std::string(ClubDoor::SCENE));
    });
    return row;
}
