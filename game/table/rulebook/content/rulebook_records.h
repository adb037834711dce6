#pragma once
#include "engine/files/record.h"
#include "game/ludo/rules/board_config.h"

// The rule book as its files hold it: game/table/rulebook/records. Texts are French and may hold the tokens of
// RuleFacts, whose `format` they go through when they are shown.

/// A chapter.
struct RulebookCategory {
    /// What its page looks like: cards of rules, the map of the board, the steps of a turn, questions, situations, or
    /// everything on one page.
    enum Layout { RULES, BOARD, TURN_CYCLE, FAQ, WHAT_IF, ESSENTIALS };

    std::string id;
    std::string title;
    std::string short_title;
    std::string intro;
    std::string icon;
    Layout layout = RULES;

    void read(Record& from);
};

/// A rule, a question or a situation.
struct RulebookEntry {
    std::string id;
    std::string category;
    std::string title; ///< or the question
    std::string rule; ///< or the answer
    std::vector<std::string> details;
    std::string why;
    std::string remember;
    std::string keywords; ///< what else players call it
    std::vector<std::string> examples; ///< their ids; several entries may show one
    std::vector<std::string> see_also; ///< topics: see RulebookCatalog
    std::string place; ///< the place of RuleFacts that it is about

    void read(Record& from);
};

/// A situation and what is done in it, to be played by the rules of the match.
struct RulebookExample {
    struct Step {
        /// Play one die, or two as one move; roll; ask which pawns may play, which dice one pawn may play, whether the
        /// turn goes on.
        enum Kind { NOTE, MOVE, COMBINED, ROLL, OPTIONS, PAWN_DICE, END_CHECK };

        Kind kind = NOTE;
        std::string say;
        int player = -1; ///< whose turn it is from here on; -1: as before
        int pawn = -1;
        int die = 0;
        std::vector<int> dice; ///< rolled, or played as one
        Json expect = Json::object(); ///< what must come out, for tests: keys of the frame's verdict

        void read(Record& from);
    };

    std::string id;
    std::string title;
    std::string situation;
    std::string conclusion;
    /// The board is seen, and cells are counted, from this seat's start cell. Its turn begins.
    int viewer = 0;
    int strip_from = 0, strip_to = 6; ///< the cells shown, both included; the centre brings the sanctuary with it
    bool show_yard = false;
    std::vector<int> extra_yards; ///< of other seats, shown even when empty
    PawnList pawns; ///< only those that matter
    std::vector<int> dice; ///< rolled already
    bool double_six_active = false; ///< rolled earlier in the turn
    std::vector<Step> steps;

    void read(Record& from);
};
