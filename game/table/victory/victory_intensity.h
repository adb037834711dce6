#pragma once
#include "game/interface/widgets/motion/motion_presets.h"

/// Decides how much a result is celebrated: how long the slow motion lasts, how hard the title lands, how much confetti
/// there is.
struct VictoryIntensity {
    enum Level { DEFEAT, PODIUM, VICTORY, GRAND_VICTORY };

    /// The result of the player for whom it is celebrated.
    struct Outcome {
        int placement = -1; ///< from 1; -1 for none
        bool hotseat = false; ///< a match on a shared device that has a winner
        bool online = false;
        bool full_ranking = false; ///< played on to the last place
        int player_count = 0;
        bool hard_ai = false;
        // During the match
        bool mission_completed = false;
        bool pass_tier_crossed = false;
        bool comeback = false; ///< won after losing many pawns
        bool rare = false; ///< won, and broke through a gate with a double six
    };
    static Level resolve(const Outcome& outcome);
    static bool is_grand(const Outcome& outcome);
    static bool is_win(Level level) { return level >= VICTORY; }

    struct Profile {
        // Before the result: seconds of slow motion, the first `hit_stop` of them almost frozen, the rest at
        // `slow_scale`
        double breath_seconds = 0, hit_stop = 0, slow_scale = 1;
        // When the title lands
        bool flash = false;
        MotionPresets::Enter title_effect = MotionPresets::SLAM;
        float shake = 0;
        int confetti = 0, glints = 0;
        bool shockwave = true;
        bool crowd = false;
        bool long_jingle = false;
        // Afterwards
        bool side_bursts = false;
        int shower = 0;
        bool rays = false, sparks = false;
        int cannons = 0; ///< pieces from each lower corner
    };
    static const Profile& profile(Level level);
};
