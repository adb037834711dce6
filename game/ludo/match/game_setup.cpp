/*
 * Answers who plays each seat and what a match counts as, and lets the computer take over seats
 * while a match runs. Most answers depend on the mode first, because player_types only matters
 * against the computer. A handoff may therefore change the mode, after saving the original
 * settings for restore_seat_handoffs().
 */
#include "game/ludo/match/game_setup.h"
#include "game/ludo/rules/board_config.h"

Seats GameSetup::get_active_players() const
{
    return BoardConfig::seats_for(player_count);
}

bool GameSetup::is_ai(int seat) const
{
    return mode == VS_COMPUTER && BoardConfig::is_seat(seat) && player_types[std::size_t(seat)] == AI;
}

bool GameSetup::is_local_player(int seat) const
{
    if (mode == VS_COMPUTER)
        return BoardConfig::is_seat(seat) && player_types[std::size_t(seat)] == HUMAN;
    return is_local_seat(seat);
}

bool GameSetup::is_same_device_multiplayer() const
{
    const Seats seats = get_active_players();
    // Seats of the computer do not count, so one person against three computer seats gives false.
    return mode != ONLINE && std::count_if(seats.begin(), seats.end(), [this](int seat) { return !is_ai(seat); }) >= 2;
}

AiDifficulty GameSetup::difficulty_for(int seat) const
{
    return BoardConfig::is_seat(seat) ? ai_difficulties[std::size_t(seat)] : AiDifficulty::RANDOM;
}

bool GameSetup::counts_for_local_profile(int seat) const
{
    return is_local_seat(seat) && !_profile_excluded_seats.contains(seat);
}

OnlineMatchType::Kind GameSetup::current_online_match_type() const
{
    return mode == ONLINE ? online_match_type : OnlineMatchType::NOT_ONLINE;
}

bool GameSetup::allows_move_validation() const
{
    // Offline, moves can always wait. Online, the server must accept whole turns and the match
    // must be private.
    return mode != ONLINE || (online_server_defers_moves && online_match_type == OnlineMatchType::PRIVATE);
}

void GameSetup::end_spectating()
{
    spectating = has_come_late = false;
    spectate_live = Json::object();
    spectate_target_user_id.clear();
}

void GameSetup::hand_seat_to_ai(int seat, AiDifficulty difficulty)
{
    if (!BoardConfig::is_seat(seat))
        return;
    // Only the first handoff saves the settings. A later one would save seats that are already
    // changed.
    if (!_backup)
        _backup = {mode, player_types, ai_difficulties};
    if (mode == LOCAL) {
        // A local match ignores player_types, so old values may remain there. They must be cleared
        // before the new mode gives them a meaning.
        player_types.fill(HUMAN);
        mode = VS_COMPUTER;
    }
    player_types[std::size_t(seat)] = AI;
    ai_difficulties[std::size_t(seat)] = difficulty;
    for (Seats* seats : {&_handed_to_ai_seats, &_profile_excluded_seats})
        if (!seats->contains(seat))
            seats->add(seat);
}

void GameSetup::reclaim_seat(int seat)
{
    if (!BoardConfig::is_seat(seat))
        return;
    player_types[std::size_t(seat)] = HUMAN;
    _handed_to_ai_seats.remove(seat);
    // The mode returns with the last reclaimed seat, as is_ai() needs VS_COMPUTER while others are
    // still handed over. The backup stays for the end of the match, and the seat stays excluded
    // from the profile.
    if (_handed_to_ai_seats.empty() && _backup)
        mode = _backup->mode;
}

void GameSetup::restore_seat_handoffs()
{
    _handed_to_ai_seats.clear();
    _profile_excluded_seats.clear();
    if (!_backup)
        return;
    mode = _backup->mode;
    player_types = _backup->player_types;
    ai_difficulties = _backup->ai_difficulties;
    _backup.reset();
}
