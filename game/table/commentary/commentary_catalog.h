#pragma once
#include <span>
#include <string>

/// What the commentator can speak of, and the lines that there are for it.
///
/// Each line is a sound file in AUDIO_DIR, named by rule: "debut_01", or "tour_rouge_02" for one that names a colour.
struct CommentaryCatalog {
    static constexpr std::string_view AUDIO_DIR = "audio/commentary/";

    struct Situation {
        std::string id;
        int priority = 1; ///< 1 for chatter up to 5 for what nobody may miss
        int neutral_lines = 0; ///< for anybody
        int seat_lines = 0; ///< more for each seat
        int cooldown_ms = 0; ///< before it is spoken of again
        double chance = 1; ///< that it is spoken of at all

        int line_count() const { return neutral_lines + 4 * seat_lines; }
        /// `number` from 1; a neutral line for seat -1.
        std::string line_id(int number, int seat = -1) const;
    };
    static std::span<const Situation> situations();
    /// Nothing when there is none of that name.
    static const Situation* find(std::string_view id);
    static std::string path_of(std::string_view line_id) { return std::string(AUDIO_DIR).append(line_id) + ".ogg"; }
};
