/*
 * Turns the settings, the game mode and match events into orders for the camera rig. setup() has
 * to run first: it stores the rig and the board and connects the signals that lead to close-ups.
 * The view meant for the match is kept in _mode_for_game, apart from the one on show, so that a
 * temporary change can be undone. Close-ups go through _play() with a priority: 8 for a barrier,
 * 20 for a special one and 40 for the winner.
 */
#include "game/table/board/camera/camera_director.h"
#include "engine/scene/tree.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/match/turns/turn_manager.h"

void CameraDirector::setup(CameraRig& rig, BoardManager& board_manager)
{
    _rig = rig;
    _board_manager = board_manager;
    auto& events = service<GameEvents>();
    events.game_over.connect(this, &CameraDirector::_show_winner);
    events.barrier_formed.connect(this, [this](const Pawn& pawn) { _show_barrier(pawn); });
    auto* settings = find_service<SettingsManager>();
    // Without settings the close-ups stay connected, but the rig keeps its own view.
    // _choose_view() uses the settings without checking for them, so it must stay below this line.
    if (!settings)
        return;
    _choose_view();
    rig.set_ortho_adjust_enabled(settings->board_pan_zoom_enabled);
    settings->board_view_mode_changed.connect(this, &CameraDirector::_choose_view);
    settings->board_pan_zoom_changed.connect(&rig, &CameraRig::set_ortho_adjust_enabled);
}

void CameraDirector::_choose_view()
{
    const int wish = service<SettingsManager>().board_view_mode;
    const bool is_shared = service<GameSetup>().mode == GameSetup::LOCAL;
    const bool is_from_above = wish == SettingsManager::TOP_DOWN || (wish == SettingsManager::AUTO && is_shared);
    // On AUTO, a local game is seen from above and any other from the side. The mode is applied at
    // once, so a change of the setting also ends a temporary view.
    _mode_for_game = is_from_above ? CameraRig::MULTI_ORTHO : CameraRig::SOLO_PERSPECTIVE;
    restore_game_view();
}

void CameraDirector::set_view(CameraRig::BaseMode mode)
{
    if (_rig)
        _rig->set_base_mode(mode);
}

void CameraDirector::toggle_view()
{
    if (_rig)
        set_view(
            _rig->get_base_mode() == CameraRig::MULTI_ORTHO ? CameraRig::SOLO_PERSPECTIVE : CameraRig::MULTI_ORTHO);
}

// Close-ups -----------------------------------------------------------------------------------------------------------

void CameraDirector::_play(const CameraShot& shot)
{
    if (_rig)
        _rig->play_cinematic(shot);
}

void CameraDirector::_show_winner(const Seats& ranking)
{
    const PawnList pawns = ranking.empty() ? PawnList() : _board_manager->pawns_of(ranking[0]);
    // An empty ranking or a winner without pawns leaves no spot to focus on, so this shot sets no
    // focus.
    if (pawns.empty())
        return _play({.priority = 40,
            .style = ShotStyle::PULL_BACK_WIDE,
            .distance = 8.5f,
            .pitch_deg = 42,
            .fov = 50,
            .height = 0.2f,
            .orbit_speed_deg = 10,
            .blend_in = 0.5,
            .hold = 2.6,
            .blend_out = 1});
    Vec3 home(0);
    // Dividing each position by the count makes the sum a mean: pawns at x = 1, 1, 3 and 3 give
    // 0.25 + 0.25 + 0.75 + 0.75 = 2. The return above keeps the count from being zero.
    for (const Pawn& pawn : pawns)
        home += _board_manager->cell_world_position(pawn) / float(pawns.size());
    _play({.priority = 40,
        .focus = home,
        .style = ShotStyle::HERO_ARC,
        .pitch_deg = 36,
        .orbit_speed_deg = 12,
        .blend_in = 0.4,
        .hold = 3,
        .blend_out = 1});
}

void CameraDirector::_show_barrier(const Pawn& pawn)
{
    // The board stands still while the player has to choose a pawn.
    if (service<TurnManager>().can_local_player_select())
        return;
    _play({.priority = 8,
        .focus = _board_manager->cell_world_position(pawn),
        .distance = 2.9f,
        .pitch_deg = 62,
        .fov = 34,
        .height = 0.28f,
        .perspective = false,
        .ortho_size = 2.6f,
        .share = 0.3f,
        .blend_in = 0.24,
        .hold = 0.45,
        .blend_out = 0.45});
}

void CameraDirector::play_special(Vec3 focus, double hold, ShotStyle style)
{
    _play({.priority = 20,
        .focus = focus,
        .style = style,
        .distance = 3.4f,
        .pitch_deg = 34,
        .fov = 46,
        .orbit_speed_deg = 16,
        .hold = hold,
        .blend_out = 0.7});
}
