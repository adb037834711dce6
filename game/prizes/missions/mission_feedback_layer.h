#pragma once
#include "engine/scene/timer.h"
#include "game/prizes/missions/mission_manager.h"

class Column;
class GameToastLayer;
class MissionNotice;

/// Tells during a match which missions come forward and which are done: what happens together in one notice, one at a
/// time, the most important first, and never in the player's own turn, when he has to decide something. What the end of
/// the match brings is told by its result.
class MissionFeedbackLayer : public Node {
public:
    /// `toasts`: the other notices of the match.
    explicit MissionFeedbackLayer(GameToastLayer& toasts);

    /// So far a mission of that many must come to be worth a word: half of the way, then nearly all of it.
    static std::vector<int> thresholds_for(int target);
    /// The highest of them that lies after `before` and not after `now`; 0 when none does.
    static int crossed_threshold(int before, int now, int target);

private:
    using Progress = MissionManager::Progress;
    struct Notice {
        std::vector<Progress> missions;
        bool is_done = false;
        int threshold = 0; ///< of one that only comes forward

        int priority() const { return is_done ? 1 + (missions.size() > 1) : 0; }
    };

    void ready() override;
    void _compare();
    void _tell_moved();
    void _tell_done();
    void _enqueue(Notice notice);
    void _show_next();
    Column& _place();
    void _forget();

    GameToastLayer& _toasts;
    Weak<Column> _own_place; ///< unless notices stand among the others
    std::map<std::string, Progress> _known; ///< as they were last
    std::map<std::string, std::pair<Progress, int>> _moved; ///< with the threshold
    std::vector<Progress> _done;
    std::vector<Notice> _queue;
    Weak<MissionNotice> _shown;
    bool _shows_progress = false;
    bool _is_over = false;
    Timer _moved_pause, _done_pause;
};
