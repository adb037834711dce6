/*
 * Gives club tests a back end whose call limits are out of reach and whose clock starts at
 * midnight (UTC) on a Monday, so that weeks can be counted from MONDAY. Tests move the clock with
 * go_to() or wait(), and play() hands the facts of a finished match straight to every MatchExtra.
 */
#pragma once
#include "server/clubs/club_weeks.h"
#include "tests/server/client.h"

/// A back end for tests with clubs. Matches are only recorded, not played.
struct ClubTown : Direct {
    // Calculated with 64 bits, because 20,822 days in milliseconds are far too many for an int.
    static constexpr std::int64_t DAY_MS = 24 * 3600 * std::int64_t(1000);
    static constexpr std::int64_t MONDAY = 20'822 * DAY_MS; ///< 4 January 2027

    ClubTown()
        : Direct([] {
              ServerSettings settings;
              settings.calls = {1e9, 1e9};
              return settings;
          }())
    {
        back_end.clock.set_unix_milliseconds(MONDAY);
    }

    /// Records a match that the first player wins.
    void play(const std::vector<std::string>& user_ids, const char* mode = "quick")
    {
        MatchFacts match{.id = std::to_string(++match_number), .mode = mode};
        for (const std::string& id : user_ids) {
            // The order of the list decides: the first id gets seat 0 and place 1.
            const int place = int(match.players.size()) + 1;
            match.players.push_back({.user_id = id, .seat = place - 1, .place = place, .turns = 20});
        }
        for (MatchExtra* extra : back_end.all<MatchExtra>())
            extra->ended(match);
    }
    void go_to(std::int64_t time_ms) { back_end.clock.set_unix_milliseconds(time_ms); }
    void wait(std::int64_t days) { go_to(back_end.clock.unix_milliseconds() + days * DAY_MS); }

    static std::string why(const Json& answer) { return bool_in(answer, "ok") ? "" : text_in(answer, "error"); }
    Worth purse(const Client& player) const { return back_end.part<Economy>().purse(player.user_id); }

    int match_number = 0;
};
