#pragma once
#include "game/ludo/rules/few.h"
#include "game/table/victory/victory_intensity.h"

class MatchHighlights;

/// The result of a match, and for whom the victory screen celebrates it: for the winner on a shared device, otherwise
/// for the player on this device.
struct VictoryResult {
    Seats ranking; ///< the winner first; sometimes only the winner, or nobody
    bool is_online = false;
    bool is_spectating = false;
    bool is_hotseat = false;
    int people = 0; ///< players on this device, without computers
    int celebrated_seat = -1; ///< -1 for a spectator
    int placement = -1; ///< of that seat, from 1; -1 if it has none
    VictoryIntensity::Level level = VictoryIntensity::DEFEAT;
    std::string departure; ///< who left the winner alone, in the player's language; empty if nobody did

    /// `won_rewards` is true if a mission was completed or a tier of the pass reached during this match.
    static VictoryResult resolve(const Seats& ranking, const MatchHighlights& highlights, bool won_rewards);

    int winner() const { return ranking.empty() ? -1 : ranking[0]; }
    bool is_win() const { return VictoryIntensity::is_win(level); }
    /// Returns 0 if the seat isn't ranked.
    int place_of(int seat) const;
    /// True if there is a ribbon behind the title.
    bool has_banner() const { return !is_spectating && level != VictoryIntensity::DEFEAT; }

    // Texts in the player's language; some are chosen at random
    std::string mode_line(int seconds) const;
    std::string title() const;
    std::string subtitle() const;
};
