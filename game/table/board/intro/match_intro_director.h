#pragma once
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/intro/board_assembly_director.h"

class IntroNameplate;
class Layer;
struct InputEvent;

/// A yard's decoration that arrives in a way of its own.
class CustomYardIntro {
public:
    /// Gives the seconds that it takes.
    virtual double play_custom_intro() = 0;

protected:
    ~CustomYardIntro() = default;
};

/// What players see between the moment when the board is ready and the first turn. It is short, and a tap ends it, but
/// for those who wait for each other online.
class MatchIntroDirector : public Node {
public:
    enum IntroStyle {
        EMERGE, ///< all pawns rise out of the board
        HERO_FLEX, ///< the yards drop into place, one after the other
    };
    enum CameraTransition { JUMP_CUT, TRAVELLING };

    // May be set at any time; seconds and board units
    IntroStyle intro_style = EMERGE;
    double emerge_delay = 0.22;
    double emerge_duration = 0.5;
    int emerge_settle_frames = 6; ///< before anything moves
    float emerge_depth = 0.18f;

    bool enabled = true; ///< the camera visits each yard and tells whose it is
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

    /// Who sits there. Unless somebody knows better, people are told by their colour.
    std::function<std::string(int seat)> name_of;

    void setup(BoardRoot& board, CameraRig& camera, Layer& interface_layer, BoardAssemblyDirector& assembly);
    /// For those seats, of which `local_seat` belongs to this device (-1: none does). Done when it is over, with the
    /// whole board in its place; at once when there is nobody to introduce, or the player wants no motion.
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
    double _show_yard(int seat);
    double _play_custom_intro(int seat);
    bool _is_you(int seat, int local_seat) const;

    Weak<BoardRoot> _board;
    Weak<CameraRig> _camera;
    Weak<BoardAssemblyDirector> _assembly;
    Weak<IntroNameplate> _nameplate;
    Task<> _steps;
};
