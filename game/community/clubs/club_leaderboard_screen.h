#pragma once
#include "engine/base/flow.h"
#include "game/community/clubs/club_records.h"
#include "game/interface/navigation/list_page.h"

class ListRow;

/// The best clubs of the week, and the clubs with the best players.
class ClubLeaderboardScreen : public ListPage {
public:
    static constexpr std::string_view SCENE = "scenes/ui/clubs/club_leaderboard_screen";

    ClubLeaderboardScreen();

private:
    void ready() override;
    void _choose(const std::string& board);
    Task<> _load();
    void _render();
    /// Shows the emblems of the first three clubs.
    void _add_podium(Control& place);
    std::unique_ptr<ListRow> _make_row(const ClubBoardEntry& entry) const;

    std::string _board; ///< `ClubManager::BOARD_WEEK` or `BOARD_PRESTIGE`
    ClubBoard _shown;
    Generation _loads;
};
