/*
 * Turns the facts of a match into a level, and a level into the effects that go with it. resolve()
 * looks for a win first, and what is left becomes a podium or a defeat. The level is also the
 * index into the table of profiles.
 */
#include "game/table/victory/victory_intensity.h"

VictoryIntensity::Level VictoryIntensity::resolve(const Outcome& outcome)
{
    if (outcome.hotseat || outcome.placement == 1)
        return is_grand(outcome) ? GRAND_VICTORY : VICTORY;
    // Second place in an online match is therefore a DEFEAT, and so is a placement of -1.
    const bool is_on_podium = outcome.placement == 2 || outcome.placement == 3;
    return is_on_podium && outcome.full_ranking && !outcome.online ? PODIUM : DEFEAT;
}

bool VictoryIntensity::is_grand(const Outcome& outcome)
{
    return outcome.player_count >= 4 || outcome.hard_ai || outcome.mission_completed || outcome.pass_tier_crossed
        || outcome.comeback || outcome.rare;
}

const VictoryIntensity::Profile& VictoryIntensity::profile(Level level)
{
    // The rows follow the order of Level, so a new level needs its row at the same position.
    // Fields left out keep the defaults of Profile: the last two rows land with SLAM.
    static const Profile PROFILES[] = {
        {.breath_seconds = 0.35, .slow_scale = 0.75, .title_effect = MotionPresets::SLIDE_DOWN, .shockwave = false},
        {.breath_seconds = 0.45, .slow_scale = 0.6, .title_effect = MotionPresets::STAMP, .confetti = 28, .glints = 6},
        {.breath_seconds = 0.6,
            .hit_stop = 0.07,
            .slow_scale = 0.45,
            .flash = true,
            .shake = 9,
            .confetti = 54,
            .glints = 10,
            .crowd = true,
            .side_bursts = true,
            .shower = 34},
        {.breath_seconds = 0.9,
            .hit_stop = 0.1,
            .slow_scale = 0.3,
            .flash = true,
            .shake = 16,
            .confetti = 70,
            .glints = 14,
            .crowd = true,
            .long_jingle = true,
            .side_bursts = true,
            .shower = 44,
            .rays = true,
            .sparks = true,
            .cannons = 26},
    };
    return PROFILES[level];
}
