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
    double progress_sfx_gain_db = -6; ///< what only comes forward is heard so much softer

    enum Anchor {
        HAUT_CENTRE, ///< in the middle, below the other notices of the match
        HAUT_DROITE, ///< among them
        BAS_CENTRE,
    };
    Anchor anchor = HAUT_CENTRE;
    float edge_margin = 12; ///< between a place in the middle and the screen's edge

    void read(Record& record);
    /// That of the game, read once.
    static const MissionFeedbackTuning& shared();
};
