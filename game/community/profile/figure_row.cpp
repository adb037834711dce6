/*
 * Lays out figures in columns of equal width, each above its caption. show_career turns statistics
 * into three such figures and leaves the drawing to show_figures, which replaces the whole row.
 */
#include "game/community/profile/figure_row.h"
#include "engine/ui/widgets/label.h"
#include "game/community/standings/player_stats_manager.h"

void FigureRow::show_figures(const std::vector<Figure>& figures)
{
    free_children();
    for (const Figure& figure : figures) {
        auto& column = add<Column>(2);
        column.set_horizontal(Align::FILL, 1);
        auto& value = column.add<Label>(figure.value, "HudTurnLabel");
        value.override_theme("text_size", _text_size);
        auto& caption = column.add<Label>(figure.caption, "HudTurnHelper");
        // Captions are translated unless they are a player's name.
        caption.set_translated(!figure.is_player);
        for (Label* text : {&value, &caption}) {
            text->set_text_align(HorizontalAlign::CENTER);
            text->set_cut(true);
        }
    }
}

void FigureRow::show_career(const std::optional<PlayerStats>& stats)
{
    // Without statistics, -1 is passed as the rate, and format_win_rate chooses the text.
    show_figures({{stats ? std::to_string(stats->games_played) : "—", "Parties"},
        {stats ? std::to_string(stats->wins) : "—", "Victoires"},
        {PlayerStatsManager::format_win_rate(stats ? stats->win_rate : -1), "Taux"}});
}
