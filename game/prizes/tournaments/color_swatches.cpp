/*
 * Shows a button for each tournament colour and marks the chosen one with a ring. `choose` changes
 * the choice silently; a press also emits `changed`, once the new index is stored.
 */
#include "game/prizes/tournaments/color_swatches.h"
#include "engine/ui/widgets/button.h"
#include "game/interface/theme/ingredients.h"
#include "game/prizes/tournaments/community_tournaments.h"

ColorSwatches::ColorSwatches() : Flow(Vec2(10))
{
    for (int i = 0; i < int(std::size(CommunityTournaments::THEME_COLORS)); i++) {
        auto& swatch = add<Button>();
        swatch.set_minimum_size(Vec2(SIDE));
        swatch.pressed.connect(this, [this, i] {
            choose(i);
            changed.emit(i);
        });
        _swatches.push_back(&swatch);
    }
    choose(0);
}

void ColorSwatches::choose(int index)
{
    _chosen = index;
    for (std::size_t i = 0; i < _swatches.size(); i++) {
        const Color color = Color::hex(CommunityTournaments::THEME_COLORS[i]);
        // Each state gets the same style, so the chosen button keeps its white ring of 4 under the
        // pointer too.
        for (const char* state : {"normal", "hover", "pressed"})
            _swatches[i]->override_theme(
                state, bordered(color, int(i) == index ? ink::WHITE : ink::NONE, SIDE / 2, int(i) == index ? RING : 0));
    }
}
