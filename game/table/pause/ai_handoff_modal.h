#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"
#include "game/ludo/match/game_setup.h"

class SegmentedTabs;

/// Asks which seat the computer takes over, and how well it plays; or which player takes a seat back.
class AiHandoffModal : public ModalBase {
public:
    struct Choice {
        int seat = -1;
        AiDifficulty difficulty = AiDifficulty::GREEDY; ///< only used when the computer takes over
    };

    AiHandoffModal();

    /// `humans` are the seats that people play now. Returns nothing if the player cancels.
    Task<std::optional<Choice>> ask(Seats candidates, Seats humans, int default_seat);
    Task<std::optional<Choice>> ask_reclaim(Seats candidates, int default_seat);
    /// Emitted once for each question.
    Signal<std::optional<Choice>> answered;

    bool is_reclaiming() const { return _is_reclaiming; }
    int selected_seat() const;
    AiDifficulty selected_difficulty() const;

    static std::string summary_text(int seat, int difficulty_index, int humans_after);
    static std::string reclaim_summary_text(int seat);

private:
    void _begin(Seats candidates, int default_seat, bool is_reclaiming);
    void _answer();
    void _refresh_summary();
    void _fit_height();

    Label& _single; ///< names the seat if there is only one to choose from
    Label& _seat_caption;
    SegmentedTabs& _seat_tabs;
    Label& _level_caption;
    SegmentedTabs& _difficulty_tabs;
    Label& _summary_label;

    Seats _candidates, _humans;
    std::optional<Choice> _choice;
    bool _is_pending = false;
    bool _is_reclaiming = false;
};
