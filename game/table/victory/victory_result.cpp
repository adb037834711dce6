/*
 * Works out whose result is shown, which place and level it has, and which texts suit it.
 * resolve() chooses the seat first, then its placement, and passes both on to VictoryIntensity.
 * The text methods read the finished result, so the caller can still change the level or set a
 * departure before asking for them. Titles of wins and lines for defeats are drawn anew at each
 * call.
 */
#include "game/table/victory/victory_result.h"
#include "engine/base/random.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/feedback/ordinal.h"
#include "game/table/victory/match_highlights.h"

static constexpr std::string_view TITLE_VARIANTS[] = {"VICTOIRE !", "IMBATTABLE !", "CHAMPION !"};
static constexpr std::string_view DEFEAT_LINES[] = {
    "La prochaine est pour toi.", "Pas loin ! On remet ça ?", "Tout se joue à un dé. Revanche ?"};

int VictoryResult::place_of(int seat) const
{
    // In the ranking {2, 0, 3}, seat 0 gets place 2, and seat 1 gets 0 because it is missing.
    const int* place = std::ranges::find(ranking, seat);
    return place == ranking.end() ? 0 : int(place - ranking.begin()) + 1;
}

VictoryResult VictoryResult::resolve(const Seats& ranking, const MatchHighlights& highlights, bool won_rewards)
{
    const auto& setup = service<GameSetup>();
    VictoryResult result{.ranking = ranking,
        .is_online = setup.mode == GameSetup::ONLINE,
        .is_spectating = setup.spectating,
        .is_hotseat = setup.mode == GameSetup::LOCAL};
    // Without a ranking, the level stays DEFEAT and no seat is celebrated; the text methods handle
    // that case themselves.
    if (ranking.empty())
        return result;
    const Seats seats = setup.get_active_players();
    const auto is_own = [&](int seat) { return setup.is_local_player(seat); };
    result.people = int(std::ranges::count_if(seats, is_own));
    if (!result.is_hotseat && result.people == 0) // also if the player has let the computer take over
        result.is_spectating = true;
    // The ranking is searched from the front, so of several own seats the best one counts. The
    // last branch is for a ranking without them, such as one with just the winner; placement then
    // stays -1.
    if (result.is_hotseat)
        result.celebrated_seat = ranking[0];
    else if (const int* best = std::ranges::find_if(ranking, is_own); best != ranking.end())
        result.celebrated_seat = *best;
    else if (const int* first = std::ranges::find_if(seats, is_own); first != seats.end())
        result.celebrated_seat = *first;
    if (const int place = result.place_of(result.celebrated_seat))
        result.placement = place;

    const bool has_won = result.placement == 1;
    // The players are counted from the setup, as the ranking may be shorter.
    result.level = VictoryIntensity::resolve({.placement = result.placement,
        .hotseat = result.is_hotseat,
        .online = result.is_online,
        .full_ranking = setup.win_mode() == GameSetup::FULL_RANKING,
        .player_count = seats.size(),
        .hard_ai = std::ranges::any_of(seats,
            [&](int seat) { return setup.is_ai(seat) && setup.difficulty_for(seat) == AiDifficulty::HEURISTIC; }),
        .mission_completed = won_rewards,
        .comeback = highlights.is_comeback(result.celebrated_seat, has_won),
        .rare = has_won && highlights.has_rare(result.celebrated_seat)});
    return result;
}

std::string VictoryResult::mode_line(int seconds) const
{
    const std::string mode = tr(is_online ? "PARTIE EN LIGNE" : is_hotseat ? "PARTIE LOCALE" : "CONTRE L'ORDINATEUR");
    // 125 seconds are shown as 2 and 05. A duration of 0 stands for an unknown one and is left
    // out.
    return seconds > 0 ? mode + tr(" · %d MIN %02d", seconds / 60, seconds % 60) : mode;
}

template <std::size_t count> static std::string _any_of(const std::string_view (&texts)[count])
{
    return tr(texts[chance().below(count)]);
}

std::string VictoryResult::title() const
{
    if (ranking.empty() || is_spectating)
        return tr("PARTIE TERMINÉE");
    if (is_win())
        return _any_of(TITLE_VARIANTS);
    // A placement of -1 ends up here too and counts as a defeat without a number.
    return placement > 1 ? tr("%s PLACE", ordinal(placement)) : tr("DÉFAITE");
}

std::string VictoryResult::subtitle() const
{
    if (ranking.empty())
        return "";
    if (!departure.empty())
        return departure;
    // If several people share the device, the title alone wouldn't tell which of them has won.
    if (is_spectating || (is_win() && (is_hotseat || people > 1)))
        return tr("%s l'emporte", PlayerPalette::shared().player_name(winner()));
    return level == VictoryIntensity::DEFEAT ? _any_of(DEFEAT_LINES) : "";
}
