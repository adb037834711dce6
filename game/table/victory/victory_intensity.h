#pragma once
#include "game/interface/widgets/motion/motion_presets.h"

/// Grades the end of a match for the player whose result it is: how long the breath is held, how hard the title hits,
/// how much confetti flies.
struct VictoryIntensity {
    enum Level { DEFEAT, PODIUM, VICTORY, GRAND_VICTORY };

    /// What the match came to for him.
    struct Outcome {
        int placement = -1; ///< from 1; -1 for none
        bool hotseat = false; ///< a match around one device that has a winner
        bool online = false;
        bool full_ranking = false; ///< played on to the last place
        int player_count = 0;
        bool hard_ai = false;
        // During the match
        bool mission_completed = false;
        bool pass_tier_crossed = false;
        bool comeback = false; ///< won after many losses
        bool rare = false; ///< won, and broke a gate
    };
    static Level resolve(const Outcome& outcome);
    static bool is_grand(const Outcome& outcome);
    static bool is_win(Level level) { return level >= VICTORY; }

    struct Profile {
        // Before the result: seconds, the first of them nearly frozen, the others at that share of the usual pace
        double breath_seconds = 0, hit_stop = 0, slow_scale = 1;
        // As it lands
        bool flash = false;
        MotionPresets::Enter title_effect = MotionPresets::SLAM;
        float shake = 0;
        int confetti = 0, glints = 0;
        bool shockwave = true;
        bool crowd = false;
        bool long_jingle = false;
        // What follows
        bool side_bursts = false;
        int shower = 0;
        bool rays = false, sparks = false;
        int cannons = 0; ///< pieces from each lower corner
    };
    static const Profile& profile(Level level);
};
