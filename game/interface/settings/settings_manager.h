#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/interface/settings/pawn_motion_style.h"
#include "game/interface/settings/setting.h"

/// All preferences of the player, stored in the file `settings.cfg`.
///
///     settings.music_volume = 0.5;              // checked, announced at once, on disk when the frame ends
///     if (settings.reduce_motion_enabled) …
///
/// If the file can't be read or written, the player is told, and the game tries again every half minute and when it is
/// closed. Once the file can be read, its values are used, except where the player has changed a setting meanwhile.
class SettingsManager : public Node {
public:
    enum BoardViewMode : int { AUTO, IMMERSIVE, TOP_DOWN };
    enum DragMagnetLevel : int { NORMAL, STRONG, MAXIMAL };
    enum CommentatorMode : int { OFF, DISCREET, CHATTY };
    enum GraphicsQuality : int { LOW, MEDIUM, HIGH };

    static constexpr std::string_view SETTINGS_PATH = "settings.cfg";
    static constexpr std::string_view SECTION = "gameplay";
    static constexpr std::string_view AUDIO_SECTION = "audio";
    static constexpr std::string_view VIDEO_SECTION = "video";
    static constexpr std::string_view NETWORK_SECTION = "network";
    static constexpr std::array<std::string_view, 3> DRAG_MAGNET_LEVEL_LABELS = {"Normale", "Forte", "Maximale"};

    /// `arguments` are those of the command line: "--server=HOST" sets the address of the back end.
    explicit SettingsManager(const std::vector<std::string>& arguments = {});

    PawnMotionStyle get_pawn_motion_style() const { return {pawn_motion_mode, pawn_motion_speed}; }
    /// Returns the name of a level. Negative: of the current one.
    std::string drag_magnet_level_label(int level = -1) const;
    /// The quality that a device gets until its player chooses one.
    static GraphicsQuality detect_default_graphics_quality(
        std::string_view system, std::string_view adapter, int cores);

    // Emitted at each assignment, even of the same value
    Signal<bool> camera_auto_focus_changed;
    Signal<bool> camera_shake_changed;
    Signal<bool> reduce_motion_changed;
    Signal<bool> mission_feedback_changed;
    Signal<BoardViewMode> board_view_mode_changed;
    Signal<bool> board_pan_zoom_changed;
    Signal<bool> pie_menu_changed;
    Signal<bool> validate_moves_changed;
    Signal<PawnMotionStyle> pawn_motion_changed;
    Signal<int> drag_magnet_level_changed;
    Signal<double> music_volume_changed;
    Signal<double> sfx_volume_changed;
    Signal<bool> music_muted_changed;
    Signal<bool> sfx_muted_changed;
    Signal<CommentatorMode> commentator_mode_changed;
    Signal<double> commentator_volume_changed;
    Signal<bool> voice_chat_enabled_changed;
    Signal<double> voice_volume_changed;
    Signal<double> voice_mic_gain_changed;
    Signal<int> voice_input_mode_changed;
    Signal<double> voice_vad_sensitivity_changed;
    Signal<bool> voice_echo_reduction_changed;
    Signal<GraphicsQuality> graphics_quality_changed;
    // Emitted only if the value has changed
    Signal<std::string> language_changed;
    Signal<std::string> server_host_changed;

private:
    friend class StoredSetting;
    std::vector<StoredSetting*> _stored; ///< in the order of the file

    static std::function<double(double)> _between(double min, double max);
    static std::function<int(int)> _int_between(int min, int max);

public:
    // The game
    Setting<bool> camera_auto_focus_enabled{*this, SECTION, "camera_auto_focus", false, camera_auto_focus_changed};
    Setting<bool> camera_shake_enabled{*this, SECTION, "camera_shake", true, camera_shake_changed};
    Setting<bool> reduce_motion_enabled{*this, SECTION, "reduce_motion", false, reduce_motion_changed};
    /// The board turns slowly while nothing happens.
    Setting<bool> idle_drift_setting_enabled{*this, SECTION, "idle_drift", false};
    Setting<bool> mission_feedback_enabled{*this, SECTION, "mission_feedback", true, mission_feedback_changed};
    Setting<bool> friend_online_notifications_enabled{*this, SECTION, "friend_online_notifications", true};
    Setting<BoardViewMode> board_view_mode{*this, SECTION, "board_view_mode", AUTO, board_view_mode_changed};
    Setting<bool> board_pan_zoom_enabled{*this, SECTION, "board_pan_zoom", true, board_pan_zoom_changed};
    Setting<bool> pie_menu_enabled{*this, SECTION, "pie_menu", false, pie_menu_changed};
    Setting<bool> validate_moves_enabled{*this, SECTION, "validate_moves", false, validate_moves_changed};
    Setting<bool> history_panel_open{*this, SECTION, "history_panel_open", false};
    Setting<int> pawn_motion_mode;
    Setting<double> pawn_motion_speed;
    Setting<int> drag_magnet_level;

    // Sound
    Setting<double> music_volume{*this, AUDIO_SECTION, "music_volume", 0.8, music_volume_changed, _between(0, 1)};
    Setting<double> sfx_volume{*this, AUDIO_SECTION, "sfx_volume", 0.8, sfx_volume_changed, _between(0, 1)};
    Setting<bool> music_muted{*this, AUDIO_SECTION, "music_muted", false, music_muted_changed};
    Setting<bool> sfx_muted{*this, AUDIO_SECTION, "sfx_muted", false, sfx_muted_changed};
    Setting<CommentatorMode> commentator_mode{
        *this, AUDIO_SECTION, "commentator_mode", CHATTY, commentator_mode_changed};
    Setting<double> commentator_volume{
        *this, AUDIO_SECTION, "commentator_volume", 1.0, commentator_volume_changed, _between(0, 1)};
    Setting<bool> voice_chat_enabled{*this, AUDIO_SECTION, "voice_chat_enabled", true, voice_chat_enabled_changed};
    Setting<double> voice_volume{*this, AUDIO_SECTION, "voice_volume", 1.0, voice_volume_changed, _between(0, 1)};
    Setting<double> voice_mic_gain{
        *this, AUDIO_SECTION, "voice_mic_gain", 1.0, voice_mic_gain_changed, _between(0.25, 2)};
    /// 0: whenever the player speaks, 1: while they hold a button.
    Setting<int> voice_input_mode{
        *this, AUDIO_SECTION, "voice_input_mode", 0, voice_input_mode_changed, _int_between(0, 1)};
    Setting<double> voice_vad_sensitivity{
        *this, AUDIO_SECTION, "voice_vad_sensitivity", 0.5, voice_vad_sensitivity_changed, _between(0, 1)};
    Setting<bool> voice_echo_reduction{
        *this, AUDIO_SECTION, "voice_echo_reduction", true, voice_echo_reduction_changed};
    Setting<bool> voice_mic_enabled{*this, AUDIO_SECTION, "voice_mic_enabled", false};

    // Graphics, and the language ("fr" or "en")
    Setting<GraphicsQuality> graphics_quality{*this, VIDEO_SECTION, "graphics_quality", LOW, graphics_quality_changed};
    Setting<std::string> language_code;

    /// The back end's address from the command line; never stored.
    const std::string& server_host() const { return _server_host; }
    void set_server_host(std::string_view host);

private:
    void enter() override;
    void ready() override;
    void leave() override;
    void _load();
    void _save();
    void _save_soon();
    void _announce_pawn_motion();
    void _announce_language();

    std::string _server_host;
    std::string _announced_language = "fr";
    bool _is_loading = true;
    bool _is_unread = false; ///< the file exists, but couldn't be read so far
    bool _is_unsaved = true;
    Timer _retry_timer;
};
