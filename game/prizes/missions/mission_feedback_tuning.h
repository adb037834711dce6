#pragma once

class Record;

/// How missions are announced during a match. Times are in seconds.
struct MissionFeedbackTuning {
    // How long notices stay: for progress, for one completed mission, for several
    double progress_duration = 1.2, completion_duration = 2.5, combo_duration = 3.0;
    double reward_count_duration = 0.45; ///< the time in which a reward is counted up
    // How long to wait for more missions that fit into the same notice
    double coalesce_window_sec = 0.6, completion_batch_window_sec = 0.15;
    int max_queue = 3; ///< if there are more, notices about progress are dropped
    bool shorten_progress_on_completion = true;
    bool enable_particles = true;
    double progress_sfx_gain_db = -6; ///< volume of the sounds for progress, relative to the others

    enum Anchor {
        HAUT_CENTRE, ///< in the middle, below the other notices of the match
        HAUT_DROITE, ///< among those notices
        BAS_CENTRE,
    };
    Anchor anchor = HAUT_CENTRE;
    float edge_margin = 12; ///< between a notice in the middle and the screen's edge

    void read(Record& record);
    /// Returns the game's settings, which are read only once.
    static const MissionFeedbackTuning& shared();
};
