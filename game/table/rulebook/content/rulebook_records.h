#pragma once
#include "engine/files/record.h"
#include "game/ludo/rules/board_config.h"

// The records of the rule book, from game/table/rulebook/records. Texts are French and may contain the tokens of
// RuleFacts. Use `RuleFacts::format` to show them.

/// A chapter.
struct RulebookCategory {
    /// The layout of the page: cards of rules, the map of the board, the steps of a turn, questions, situations, or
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
    std::string keywords; ///< other words that players may search for
    std::vector<std::string> examples; ///< ids; several entries may show the same example
    std::vector<std::string> see_also; ///< topics: see RulebookCatalog
    std::string place; ///< the place of RuleFacts that the entry explains

    void read(Record& from);
};

/// A situation on the board and the steps that follow. They are played by the rules of the match.
struct RulebookExample {
    struct Step {
        /// MOVE plays one die, COMBINED two dice as one move. OPTIONS shows which pawns can play, PAWN_DICE which dice
        /// a pawn can play, END_CHECK whether the turn goes on.
        enum Kind { NOTE, MOVE, COMBINED, ROLL, OPTIONS, PAWN_DICE, END_CHECK };

        Kind kind = NOTE;
        std::string say;
        int player = -1; ///< who has the turn from this step on; -1 for no change
        int pawn = -1; ///< id
        int die = 0; ///< value
        std::vector<int> dice; ///< values: rolled, or played as one
        Json expect = Json::object(); ///< the outcome that tests expect: keys of the frame's verdict

        void read(Record& from);
    };

    std::string id;
    std::string title;
    std::string situation;
    std::string conclusion;
    /// The board is shown, and cells are counted, from the start cell of this seat, which has the first turn.
    int viewer = 0;
    int strip_from = 0, strip_to = 6; ///< first and last cell shown; with the centre, the sanctuary is shown, too
    bool show_yard = false;
    std::vector<int> extra_yards; ///< of other seats, shown even if empty
    PawnList pawns; ///< only those that matter
    std::vector<int> dice; ///< values that were rolled before the first step
    bool double_six_active = false; ///< a double six was rolled earlier in the turn
    std::vector<Step> steps;

    void read(Record& from);
};
