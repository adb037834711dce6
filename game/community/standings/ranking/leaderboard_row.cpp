/*
 * Fills one row of the ranking with badge, name and score, and marks the player's own.
 */
#include "game/community/standings/ranking/leaderboard_row.h"
#include "engine/base/amount.h"
#include "engine/base/translation.h"
#include "game/interface/theme/tokens.h"

std::string LeaderboardRow::rank_badge(int rank)
{
    // Rank 2 reads index 1, "2e". Any rank outside 1 to 3 gets the number form, such as "#4".
    constexpr const char* FIRST[] = {"1er", "2e", "3e"};
    return rank >= 1 && rank <= 3 ? tr(FIRST[rank - 1]) : fmt::format("#{}", rank);
}

void LeaderboardRow::setup(int rank, const std::string& name, std::int64_t score, bool is_own)
{
    set_player(name);
    set_title(rank_badge(rank) + "  " + name);
    set_subtitle(tr("%d points", amount_text(score)));
    // Tag and rail are set in both cases, so a row that is set up again loses its former marks.
    set_tag(is_own ? "vous" : "");
    set_rail(is_own ? Tokens::color("accent_primary") : Color{0, 0, 0, 0});
}
