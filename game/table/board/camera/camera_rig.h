#pragma once
#include "game/table/board/camera/camera_shake.h"
#include "game/table/board/camera/gestures.h"
#include "game/table/board/camera/orbit_view.h"
#include "game/table/board/camera/shot_slot.h"
#include "game/table/board/camera/tap_assist.h"
#include "game/table/board/camera/top_view.h"

/// The match's camera: from where the board is seen, and how it answers the player's hands and the game's jolts.
///
/// When nothing moves it, it costs nothing. Points and insets are in the units of the picture.
class CameraRig : public Node {
public:
    enum BaseMode {
        SOLO_PERSPECTIVE, ///< from a seat's side, for whoever has the device to himself
        MULTI_ORTHO, ///< from above, for all who sit around it
    };

    CameraRig();

    // Set these before it enters the tree
    CameraTuning tuning;
    Weak<Node3D> target; ///< the middle of the board
    Weak<Node3D> yards_root; ///< holds a "Player%d" for each seat, with marks of where it sits

    Camera& camera() const { return _camera; }
    BaseMode get_base_mode() const { return _base_mode; }
    void set_base_mode(BaseMode mode);
    Signal<BaseMode> base_mode_changed;
    /// Turns the view from the side towards a seat.
    void focus_on_player(int seat, bool instant = false);
    /// From where the board is or will be seen: 0 is the near side, a quarter turn on the right one.
    float yaw_at_rest() const;

    // Room for panels around the board; see view_insets.h
    /// How much they cover on each side. `keep_bands`: seats have theirs in bands along two sides of the board. Changes
    /// that hardly show are ignored.
    void set_view_insets(const Sides& insets, bool keep_bands = false);
    void clear_view_insets();
    Sides get_view_insets() const { return _panels ? _panels->insets : Sides(); }
    /// What is kept free anyway.
    Sides base_view_insets(Vec2 view, bool keep_bands) const;
    /// The bands alone.
    Sides band_floor_insets(Vec2 view) const { return _top.band_insets(view); }
    /// What the last fit left for the board from above.
    const Rect& get_free_rect() const { return _top.free_rect(); }
    /// The board has another size or place in the picture.
    Signal<> framing_changed;

    // Where things appear when the camera has come to rest
    Vec2 project_at_rest(Vec3 point) const;
    Rect board_rect_at_rest() const;
    /// With the frame around the board.
    Rect board_frame_rect_at_rest() const;
    /// How far from the view's middle the board's lies.
    Vec2 get_rest_center_offset() const { return _base_mode == MULTI_ORTHO ? _top.center_offset() : Vec2(0); }

    // The player's hands
    /// Whether the view from above may be moved and zoomed.
    void set_ortho_adjust_enabled(bool enabled);
    /// The last press stopped a view in motion: it means nothing else.
    bool is_press_catching_spin() const { return _press_caught_spin; }
    bool is_spinning() const { return _orbit.is_spinning(); }
    bool is_idle_drifting() const { return _orbit.is_drifting(); }

    // Close-ups, one at a time. A hand on the board ends any, and none begins while it is there
    /// Refused while a more important one is shown, and for players who want their camera still.
    void play_cinematic(CameraShot shot);
    /// Ends the close-up of that owner, of any when it is empty.
    void end_cinematic(std::string_view owner = {}, double blend_out = 0.6);
    /// Behind the pawn that captures.
    void begin_capture_shot(Vec3 focus_position, Vec3 facing);
    void end_capture_shot();
    /// The board is seen at once, as if nobody had touched it.
    void reset_capture_shot();
    /// Begins with what another camera shows, stays there for `delay` seconds, and glides to the board.
    void begin_handoff(const Camera& from, double duration, double delay = 0);
    bool is_handing_off() const { return _handoff.is_running(); }

    // Jolts and hints
    /// Shakes the camera, 1 at most in all.
    void add_trauma(float amount);
    /// Leans a little towards the spot of the board that lies under that point of the picture. What is `offered` stays
    /// clear of the panels.
    void nudge_toward_screen(Vec2 point, std::span<const Vec3> offered = {});
    void release_assist();

private:
    void enter() override;
    void ready() override;
    void leave() override;
    void process(double delta) override;

    struct Panels {
        Sides insets;
        bool keep_bands = false;
    };

    BoardView& _view();
    Vec2 _view_size() const;
    Vec3 _board_center() const;
    void _begin_mode();
    void _refit();
    void _fit();
    Rect _free_from_the_side(const std::optional<Panels>& panels) const;
    std::optional<Panels> _present_panels() const;
    Panels _usual_bars() const;
    Sides _raised(const Panels& panels) const;
    bool _hardly_moves_board(const Panels& panels) const;
    CameraPose _pose_at_rest() const;
    Vec2 _project(const CameraPose& pose, Vec3 point) const;
    bool _lean_hides(std::span<const Vec3> points) const;
    void _find_seats();
    Task<> _follow_turn(int next_player);

    void _on_any_input(const InputEvent& event);
    void _on_free_input(const InputEvent& event);
    void _follow(const Gesture& gesture);
    void _hold_pointer(bool holds);
    /// Whatever the hand was doing.
    void _let_go();
    void _drift();
    /// The player's hand is on the board, for good or for a moment.
    void _take_in_hand(bool stays);

    double _now() const;
    /// Something moves from now on.
    void _wake() { set_process(true); }
    void _compose();

    Camera& _camera;
    BaseMode _base_mode = SOLO_PERSPECTIVE;
    OrbitView _orbit{tuning};
    TopView _top{tuning};
    std::vector<float> _player_yaw; ///< for each seat, from where it looks at the board
    std::optional<Panels> _panels;

    Gestures _gestures;
    bool _ortho_adjust_enabled = true;
    bool _press_caught_spin = false;
    bool _holds_pointer = false;
    double _active_at = 0; ///< the player did something last
    Timer _next_drift;
    double _drifted_at = 0;
    TapAssist _assist;
    ShotSlot _shots;
    CameraGlide _handoff;
    bool _is_in_hand = false;
    CameraShake _shake{tuning};
};
