#pragma once
#include "engine/scene/timer.h"
#include "game/prizes/missions/mission_manager.h"

class Column;
class GameToastLayer;
class MissionNotice;

/// Announces during a match which missions have progressed or been completed. Events at the same time share a notice.
/// Notices appear one at a time, the most important first, and never during the player's own turn, when they have to
/// make a decision. Missions that the end of the match completes are shown with its result.
class MissionFeedbackLayer : public Node {
public:
    /// `toasts` shows the match's other notices.
    explicit MissionFeedbackLayer(GameToastLayer& toasts);

    /// Returns the progress at which a mission is announced: at half of its target, and shortly before it.
    static std::vector<int> thresholds_for(int target);
    /// Returns the highest threshold above `before` and up to `now`, or 0 if there is none.
    static int crossed_threshold(int before, int now, int target);

private:
    using Progress = MissionManager::Progress;
    struct Notice {
        std::vector<Progress> missions;
        bool is_done = false;
        int threshold = 0; ///< for missions in progress

        int priority() const { return is_done ? 1 + (missions.size() > 1) : 0; }
    };

    void ready() override;
    void _compare();
    void _announce_progress();
    void _announce_completed();
    void _enqueue(Notice notice);
    void _show_next();
    Column& _place();
    void _forget();

    GameToastLayer& _toasts;
    Weak<Column> _own_place; ///< null if notices are shown among those of `_toasts`
    std::map<std::string, Progress> _known; ///< as last seen
    std::map<std::string, std::pair<Progress, int>> _in_progress; ///< missions in progress, with their threshold
    std::vector<Progress> _completed;
    std::vector<Notice> _queue;
    Weak<MissionNotice> _shown;
    bool _shows_progress = false; ///< `_shown` is about missions in progress, not completed ones
    bool _is_over = false;
    Timer _progress_pause, _completion_pause;
};
