#pragma once
#include "game/ludo/rules/few.h"
#include "game/table/victory/victory_intensity.h"

class MatchHighlights;

/// What a match has come to, and for whom the victory screen celebrates it: around one device for the winner, else for
/// the player whose device it is.
struct VictoryResult {
    Seats ranking; ///< the winner first; perhaps him alone, perhaps nobody
    bool is_online = false;
    bool is_spectating = false;
    bool is_hotseat = false;
    int people = 0; ///< who play on this device against the computer
    int celebrated_seat = -1; ///< -1 for a spectator
    int placement = -1; ///< of that seat, from 1; -1 when it has none
    VictoryIntensity::Level level = VictoryIntensity::DEFEAT;
    std::string departure; ///< who left the winner alone, in the player's language; "" when the match was played out

    /// `won_rewards`: during this match a mission was completed, or a tier of the pass reached.
    static VictoryResult resolve(const Seats& ranking, const MatchHighlights& highlights, bool won_rewards);

    int winner() const { return ranking.empty() ? -1 : ranking[0]; }
    bool is_win() const { return VictoryIntensity::is_win(level); }
    /// 0 when the seat is not ranked.
    int place_of(int seat) const;
    /// A ribbon hangs behind the title.
    bool has_banner() const { return !is_spectating && level != VictoryIntensity::DEFEAT; }

    // In the player's language; some are drawn among several
    std::string mode_line(int seconds) const;
    std::string title() const;
    std::string subtitle() const;
};
