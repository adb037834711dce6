#pragma once

class Record;

/// How a match tells of missions. Times are in seconds.
struct MissionFeedbackTuning {
    // How long notices stay: of missions that come forward, of one that is done, of several
    double progress_duration = 1.2, completion_duration = 2.5, combo_duration = 3.0;
    double reward_count_duration = 0.45; ///< until a reward is counted up
    // How long it waits for more to tell at once
    double coalesce_window_sec = 0.6, completion_batch_window_sec = 0.15;
    int max_queue = 3; ///< beyond that, what only comes forward is left out
    bool shorten_progress_on_completion = true;
    bool enable_particles = true;

    void read(Record& record);
    /// That of the game, read once.
    static const MissionFeedbackTuning& shared();
};
