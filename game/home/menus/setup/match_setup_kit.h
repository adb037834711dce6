#pragma once
#include "game/ludo/match/game_setup.h"

class Control;
class Label;
class ScrollView;
class SegmentedTabs;

/// What the screens that prepare a match on one device share: how they name its players and levels, and how they lead
/// the eye.
class MatchSetupKit {
public:
    static constexpr std::array DIFFICULTY_LABELS{"Facile", "Moyen", "Difficile"};
    static constexpr std::array PLAYER_COUNTS{2, 3, 4};

    // Levels by the place of their tab
    static int difficulty_index(AiDifficulty difficulty);
    static AiDifficulty difficulty_value(int index);
    static std::vector<std::string> difficulty_labels() { return {DIFFICULTY_LABELS.begin(), DIFFICULTY_LABELS.end()}; }
    /// One letter each.
    static std::vector<std::string> difficulty_short_labels();

    /// The seats in play that the computer has.
    static Seats active_ai_seats();
    /// The level that all of them have; -1 when they differ, or when there is none.
    static int common_difficulty(const Seats& ai_seats);
    /// "4 joueurs · 3 IA (Moyen)"
    static std::string players_pill_text(int player_count, const Seats& ai_seats);

    /// "NOMBRE DE JOUEURS": above what can be chosen there.
    static Label& add_caption(Node& parent, std::string name, std::string text);
    /// How many play; chosen in the set-up at once.
    static SegmentedTabs& add_player_counts(Node& parent, std::string name);
    /// Brings a section to the top of the view, and draws the eye to its number.
    static void scroll_to_section(ScrollView& scroll, Control& section);
};
