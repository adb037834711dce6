/*
 * Translates between the values in the GameSetup service and the tabs, pills and captions that
 * show them. The functions keep no state of their own: they read the service at each call, and the
 * tabs for the number of players write straight back to it. Difficulties pass through a tab index,
 * which also selects their label.
 */
#include "game/home/menus/setup/match_setup_kit.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/scene/tween.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/interface/widgets/kit/setup_section.h"
#include "game/interface/widgets/motion/motion.h"

// The result indexes DIFFICULTY_LABELS and must follow its order: HEURISTIC gives 2, "Difficile".
// Values other than GREEDY and HEURISTIC give 0.
int MatchSetupKit::difficulty_index(AiDifficulty difficulty)
{
    return difficulty == AiDifficulty::GREEDY ? 1 : difficulty == AiDifficulty::HEURISTIC ? 2 : 0;
}

AiDifficulty MatchSetupKit::difficulty_value(int index)
{
    // Reverses difficulty_index(). An index other than 1 or 2, even a negative one, gives RANDOM.
    return index == 1 ? AiDifficulty::GREEDY : index == 2 ? AiDifficulty::HEURISTIC : AiDifficulty::RANDOM;
}

std::vector<std::string> MatchSetupKit::difficulty_short_labels()
{
    // A single letter is ambiguous as a translation key, so the context tells what it abbreviates.
    constexpr std::string_view CONTEXT = "initiale de difficulté";
    return {tr_context(CONTEXT, "F"), tr_context(CONTEXT, "M"), tr_context(CONTEXT, "D")};
}

Seats MatchSetupKit::active_ai_seats()
{
    const auto& setup = service<GameSetup>();
    Seats seats;
    // Goes through the active players only, since player_types also has entries for seats that are
    // not in play.
    for (const int seat : setup.get_active_players())
        if (setup.player_types[std::size_t(seat)] == GameSetup::AI)
            seats.add(seat);
    return seats;
}

int MatchSetupKit::common_difficulty(const Seats& ai_seats)
{
    // Here -1 means that no seat has been seen yet, so an empty set returns it too. Indices 1, 1
    // give 1; 1, 2 give -1 at the second seat.
    int common = -1;
    for (const int seat : ai_seats) {
        const int index = difficulty_index(service<GameSetup>().difficulty_for(seat));
        if (common >= 0 && common != index)
            return -1;
        common = index;
    }
    return common;
}

std::string MatchSetupKit::players_pill_text(int player_count, const Seats& ai_seats)
{
    const std::string players = tr("%d joueurs", player_count);
    if (ai_seats.empty())
        return players;
    const int common = common_difficulty(ai_seats);
    // For 4 players and three computer seats, index 1 for all gives "4 joueurs · 3 IA (Moyen)",
    // and mixed levels give "4 joueurs · 3 IA". The check for -1 also keeps it from being used as
    // an index.
    return players
        + (common < 0 ? tr(" · %d IA", ai_seats.size())
                      : tr(" · %d IA (%s)", ai_seats.size(), tr(DIFFICULTY_LABELS[std::size_t(common)])));
}

Label& MatchSetupKit::add_caption(Node& parent, std::string name, std::string text)
{
    return add_part<Label>(parent, std::move(name), std::move(text), "Caption");
}

SegmentedTabs& MatchSetupKit::add_player_counts(Node& parent, std::string name)
{
    std::vector<std::string> labels, short_labels;
    for (const int count : PLAYER_COUNTS) {
        labels.push_back(tr("%d joueurs", count));
        short_labels.push_back(fmt::format("{}", count));
    }
    auto& tabs = add_part<SegmentedTabs>(parent, std::move(name), std::move(labels));
    tabs.set_short_tabs(std::move(short_labels));
    tabs.set_fill(true);
    tabs.set_background(true); // the board is visible behind the tabs
    auto& setup = service<GameSetup>();
    const auto chosen = std::ranges::find(PLAYER_COUNTS, setup.player_count);
    // Selected before the handler below is connected, so showing the current choice does not write
    // to the setup. A count of 3 selects tab 1.
    tabs.set_selected(chosen == PLAYER_COUNTS.end() ? 0 : int(chosen - PLAYER_COUNTS.begin()));
    tabs.tab_selected.connect(
        &tabs, [&setup](int index) { setup.player_count = PLAYER_COUNTS[std::size_t(std::clamp(index, 0, 2))]; });
    return tabs;
}

void MatchSetupKit::scroll_to_section(ScrollView& scroll, Control& section)
{
    constexpr float MARGIN = 8;
    constexpr double LENGTH = 0.35;
    scroll.stop();
    // The goal is clamped below to what the view can reach: a section at 0 gives -8 and so 0, and
    // one at 500 gives 492, or 400 if that is the largest offset.
    const float goal = scroll.place_in_content(section).y - MARGIN;
    tween(&scroll)
        .track<float>([&scroll] { return scroll.offset().y; },
            [&scroll](float offset) { scroll.set_offset({0, offset}); },
            std::clamp(goal, 0.f, scroll.largest_offset().y))
        .over(Motion::dur(LENGTH))
        .curve(CUBIC_OUT);
    // Other controls are only scrolled to, as they have no number to highlight.
    if (auto* numbered = dynamic_cast<SetupSection*>(&section))
        numbered->pulse();
}
