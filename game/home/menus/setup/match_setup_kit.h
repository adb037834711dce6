#pragma once
#include "game/ludo/match/game_setup.h"

class Control;
class Label;
class ScrollView;
class SegmentedTabs;

/// Texts and controls that the screens for setting up a match on one device share.
class MatchSetupKit {
public:
    static constexpr std::array DIFFICULTY_LABELS{"Facile", "Moyen", "Difficile"};
    static constexpr std::array PLAYER_COUNTS{2, 3, 4};

    // Difficulties by the index of their tab
    static int difficulty_index(AiDifficulty difficulty);
    static AiDifficulty difficulty_value(int index);
    static std::vector<std::string> difficulty_labels() { return {DIFFICULTY_LABELS.begin(), DIFFICULTY_LABELS.end()}; }
    /// Returns one letter for each difficulty.
    static std::vector<std::string> difficulty_short_labels();

    /// Returns the seats in play that the computer plays.
    static Seats active_ai_seats();
    /// Returns the index of the difficulty that all these seats have, or -1 if they differ or if there are none.
    static int common_difficulty(const Seats& ai_seats);
    /// Returns a text such as "4 joueurs · 3 IA (Moyen)".
    static std::string players_pill_text(int player_count, const Seats& ai_seats);

    /// Adds a caption such as "NOMBRE DE JOUEURS" above a choice.
    static Label& add_caption(Node& parent, std::string name, std::string text);
    /// Adds tabs for the number of players. The choice is written to the GameSetup at once.
    static SegmentedTabs& add_player_counts(Node& parent, std::string name);
    /// Scrolls a section to the top of the view and highlights its number.
    static void scroll_to_section(ScrollView& scroll, Control& section);
};
