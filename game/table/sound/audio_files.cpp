#include "game/table/sound/audio_files.h"

static AudioManager::Files _in(std::string_view folder, std::initializer_list<std::string_view> names)
{
    AudioManager::Files files;
    for (const std::string_view name : names)
        files.push_back(fmt::format("{}/{}.ogg", folder, name));
    return files;
}

std::map<std::string, AudioManager::Files, std::less<>> audio_files::slots()
{
    const auto sounds = [](auto... names) { return _in("sounds", {names...}); };
    return {
        // The match
        {"sfx_roll", sounds("sfx_roll", "sfx_roll_2", "sfx_roll_3", "sfx_roll_4")},
        {"sfx_roll_quick", sounds("sfx_roll_quick", "sfx_roll_quick_2")},
        {"sfx_capture", sounds("sfx_capture", "sfx_capture_2")},
        {"sfx_victory", sounds("victory_bell")},
        {"sfx_defeat", sounds("sfx_defeat")},
        {"sfx_no_move", sounds("sfx_no_move")},
        {"sfx_move_blocked", sounds("sfx_move_blocked")},
        {"sfx_barrier_formed", sounds("sfx_barrier_formed")},
        {"sfx_pawn_finished", sounds("sfx_pawn_finished")},
        {"sfx_sanctuary_completed", sounds("sfx_pawn_finished")},
        {"sfx_moving", sounds("sfx_moving", "sfx_moving_2", "sfx_moving_3")},
        {"sfx_spawn", sounds("sfx_spawn")},
        {"sfx_board_assembly_toc", sounds("sfx_barrier_formed")},
        {"sfx_sticker_pop", sounds("sfx_ui_toggle_on_2")},
        // Rewards and missions
        {"sfx_coin_collect_pool", sounds("sfx_coin_collect", "sfx_coin_collect_2", "sfx_coin_collect_3")},
        {"sfx_xp_gain_pool", sounds("sfx_xp_gain", "sfx_xp_gain_2", "sfx_xp_gain_3")},
        {"sfx_reward_claim", sounds("sfx_reward_claim")},
        {"sfx_stamp", sounds("capture_hammer_lot2_04")}, // not a tune, because each stamp sounds higher than the last
        {"sfx_mission_progress_pool", sounds("sfx_mission_progress", "sfx_mission_progress_2")},
        {"sfx_mission_complete", sounds("sfx_mission_complete")},
        {"sfx_mission_combo", sounds("sfx_mission_combo")},
        {"sfx_tier_up", sounds("sfx_tier_up")},
        // The interface; hovering makes no sound
        {"sfx_ui_click_pool", sounds("sfx_ui_click", "sfx_ui_click_2", "sfx_ui_click_3")},
        {"sfx_ui_hover_pool", {}},
        {"sfx_ui_toggle_on_pool", sounds("sfx_ui_toggle_on", "sfx_ui_toggle_on_2")},
        {"sfx_ui_toggle_off", sounds("sfx_ui_toggle_off")},
        {"sfx_ui_confirm", sounds("sfx_ui_confirm")},
        {"sfx_ui_error_pool", sounds("sfx_ui_error", "sfx_ui_error_2")},
        {"sfx_notification", sounds("sfx_notification")},
        // The fortune wheel
        {"sfx_wheel_start", sounds("sfx_wheel_start")},
        {"sfx_wheel_tick", sounds("sfx_ui_click_2")},
        {"sfx_wheel_slowdown", sounds("sfx_wheel_slowdown")},
        {"sfx_wheel_stop", sounds("sfx_barrier_formed")},
        {"sfx_wheel_reward_common", sounds("sfx_reward_claim")},
        {"sfx_wheel_reward_rare", sounds("sfx_reward_rare")},
        {"sfx_wheel_reward_epic", sounds("sfx_victory")},
        {"sfx_wheel_reward_legendary", sounds("sfx_reward_legendary")},
        {"sfx_wheel_jackpot", sounds("sfx_gem_collect")},
        {"sfx_wheel_duplicate", sounds("sfx_coin_collect_3")},
    };
}

std::map<AudioManager::MusicContext, AudioManager::Files> audio_files::music()
{
    const auto tracks = [](auto... names) { return _in("music", {names...}); };
    const auto contest = tracks("leaderboard_lock_in", "leaderboard_lock_in_mod");
    return {
        {AudioManager::ACCUEIL, tracks("loop_de_calle_atmospheric")},
        {AudioManager::JEU,
            tracks("loop_de_calle_melodic_chill", "loop_de_calle_melodic_chill_pop", "loop_de_calle_acoustic_chill",
                "loop_de_calle_acoustic_chill_soft", "lobby_reverie", "loop_de_calle_atmospheric")},
        {AudioManager::BOUTIQUE, tracks("loop_de_calle_acoustic_session", "loop_de_calle_acoustic_session_mod")},
        {AudioManager::PASS_DE_COMBAT, contest},
        {AudioManager::RECOMPENSES, tracks("loop_de_calle_lofi", "loop_de_calle_lofi_2")},
        {AudioManager::CLASSEMENT, contest},
    };
}

AudioManager::Files audio_files::music_fallback()
{
    return _in("music", {"endless_dash", "graffiti_dash", "loop_de_calle", "loop_de_calle_remastered"});
}
