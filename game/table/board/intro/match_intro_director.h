#pragma once
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/intro/board_assembly_director.h"

class IntroNameplate;
class Layer;
struct InputEvent;

/// A yard's decoration that has an intro animation of its own.
class CustomYardIntro {
public:
    /// Starts the animation. Returns its length in seconds.
    virtual double play_custom_intro() = 0;

protected:
    ~CustomYardIntro() = default;
};

/// Plays the intro between the moment when the board is ready and the first turn. It is short, and a tap ends it,
/// except online, where the players wait for each other.
class MatchIntroDirector : public Node {
public:
    enum IntroStyle {
        EMERGE, ///< all pawns rise out of the board
        HERO_FLEX, ///< the yards drop into place, one after the other
    };
    enum CameraTransition { JUMP_CUT, TRAVELLING };

    // May be set at any time; seconds and board units
    IntroStyle intro_style = EMERGE;

    // For EMERGE
    double emerge_delay = 0.22;
    double emerge_duration = 0.5;
    int emerge_settle_frames = 6; ///< before anything moves
    float emerge_depth = 0.18f;

    // For HERO_FLEX
    bool enabled = true; ///< the camera visits each yard, and a plate tells whose it is; else the yards only drop
    double hero_hold = 0.7;
    double settle_pause = 0.12;
    double pawn_reveal_stagger = 0.08;
    CameraTransition camera_transition = TRAVELLING;
    float hero_distance = 2.9f;
    float hero_pitch_deg = 34;
    float hero_fov = 44;
    float hero_orbit_speed_deg = 14;
    double hero_blend_in = 0.4;
    double hero_blend_out = 0.5;
    double nameplate_fade = 0.18;

    /// Returns the name to show for a seat. If this is not set, players without a name are called by their colour.
    std::function<std::string(int seat)> name_of;

    void setup(BoardRoot& board, CameraRig& camera, Layer& interface_layer, BoardAssemblyDirector& assembly);
    /// Plays the intro for these seats, of which `local_seat` belongs to this device (-1 for none). Ends when the whole
    /// board is in its place: at once if there are no seats, or if the player wants no motion.
    Task<> play(Seats seats, int local_seat);
    bool is_playing() const { return _steps.is_running(); }
    void skip() { _steps.cancel(); }

private:
    void enter() override;
    bool _may_skip(const InputEvent& event) const;
    Task<> _play_steps(Seats seats, int local_seat);
    Task<> _emerge();
    Task<> _drop_yards(Seats seats);
    Task<> _introduce(Seats seats, int local_seat);
    double _play_hero_shot(int seat);
    double _play_custom_intro_if_any(int seat);
    bool _is_you(int seat, int local_seat) const;

    Weak<BoardRoot> _board;
    Weak<CameraRig> _camera;
    Weak<BoardAssemblyDirector> _assembly;
    Weak<IntroNameplate> _nameplate;
    Task<> _steps;
};
