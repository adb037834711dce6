#pragma once
#include <span>
#include <string>

/// The situations on which the commentator can comment, and the number of lines for each.
///
/// Each line is a sound file in AUDIO_DIR, such as "debut_01", or "tour_rouge_02" for a line that names a colour.
struct CommentaryCatalog {
    static constexpr std::string_view AUDIO_DIR = "audio/commentary/";

    struct Situation {
        std::string id;
        int priority = 1; ///< from 1 for chatter to 5 for what everybody should hear
        int neutral_lines = 0; ///< lines that fit every seat
        int seat_lines = 0; ///< additional lines for each seat
        int cooldown_ms = 0; ///< before the next comment on the same situation
        double chance = 1; ///< probability of a comment

        int line_count() const { return neutral_lines + 4 * seat_lines; }
        /// `number` starts at 1. Seat -1 is for neutral lines.
        std::string line_id(int number, int seat = -1) const;
    };
    static std::span<const Situation> situations();
    /// Null if there is no such situation.
    static const Situation* find(std::string_view id);
    static std::string path_of(std::string_view line_id) { return std::string(AUDIO_DIR).append(line_id) + ".ogg"; }
};
