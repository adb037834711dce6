#pragma once
#include "game/table/board/camera/camera_shake.h"
#include "game/table/board/camera/gestures.h"
#include "game/table/board/camera/orbit_view.h"
#include "game/table/board/camera/shot_slot.h"
#include "game/table/board/camera/tap_assist.h"
#include "game/table/board/camera/top_view.h"

/// The match's camera. It chooses the view of the board, responds to gestures, and shakes on impacts.
///
/// It costs nothing while it doesn't move. Points and insets are in the units of the picture.
class CameraRig : public Node {
public:
    enum BaseMode {
        SOLO_PERSPECTIVE, ///< from a seat's side, for a single player at the device
        MULTI_ORTHO, ///< from above, for several people who sit around the device
    };

    CameraRig();

    // Set these before the rig enters the tree
    CameraTuning tuning;
    Weak<Node3D> target; ///< the middle of the board
    Weak<Node3D> sides_root; ///< has a child "Player%d" for each seat, with marks where the player sits

    Camera& camera() const { return _camera; }
    BaseMode get_base_mode() const { return _base_mode; }
    void set_base_mode(BaseMode mode);
    Signal<BaseMode> base_mode_changed;
    /// Shows the board from a seat's side, in both views. The player can turn it away again.
    void take_side(int seat);
    /// Turns the view from the side towards a seat.
    void focus_on_player(int seat, bool instant = false);
    /// Returns the angle from which the board is seen once the camera has come to rest, in radians: 0 is the near side,
    /// a quarter turn the right side.
    float yaw_at_rest() const;

    // Room for panels around the board; see view_insets.h
    /// Sets how much the panels cover on each side. With `keep_bands`, bands along two sides of the board stay free for
    /// the seats' panels. Changes that would hardly be visible are ignored.
    void set_view_insets(const Sides& insets, bool keep_bands = false);
    void clear_view_insets();
    Sides get_view_insets() const { return _panels ? _panels->insets : Sides(); }
    /// Returns the insets that are always kept free.
    Sides base_view_insets(Vec2 view, bool keep_bands) const;
    /// Returns the insets of the bands alone.
    Sides band_floor_insets(Vec2 view) const { return _top.band_insets(view); }
    /// The area that the last layout has left free for the view from above.
    const Rect& get_free_rect() const { return _top.free_rect(); }
    /// The board's size or position in the picture has changed.
    Signal<> framing_changed;

    // Positions in the picture once the camera has come to rest
    Vec2 project_at_rest(Vec3 world_point) const;
    Rect board_rect_at_rest() const;
    /// Includes the frame around the board.
    Rect board_frame_rect_at_rest() const;
    /// Returns the offset from the view's middle to the board's middle.
    Vec2 get_rest_center_offset() const { return _base_mode == MULTI_ORTHO ? _top.center_offset() : Vec2(0); }

    // Gestures
    /// Sets whether the player may move and zoom the view from above.
    void set_ortho_adjust_enabled(bool enabled);
    /// True if the last press only stopped a moving view and must have no other effect.
    bool is_press_catching_spin() const { return _press_caught_spin; }
    bool is_spinning() const { return _orbit.is_spinning(); }
    bool is_idle_drifting() const { return _orbit.is_drifting(); }

    // Close-ups, one at a time. Touching the board ends them, and none begins during the touch
    /// Does nothing while a more important close-up is shown, or if the player's settings keep the camera still.
    void play_cinematic(CameraShot shot);
    /// Ends the close-up if it belongs to `owner`, or any close-up if `owner` is empty.
    void end_cinematic(std::string_view owner = {}, double blend_out = 0.6);
    /// Starts a close-up from behind the capturing pawn.
    void begin_capture_shot(Vec3 focus_position, Vec3 facing);
    void end_capture_shot();
    /// Returns to the plain view of the board at once, without any movement or change made by the player.
    void reset_capture_shot();
    /// Starts with what another camera shows, stays there for `delay` seconds, then glides to the board.
    void begin_handoff(const Camera& from, double duration, double delay = 0);
    bool is_handing_off() const { return _handoff.is_running(); }

    // Shaking and leaning
    /// Shakes the camera. Amounts add up to 1 at most.
    void add_trauma(float amount);
    /// Leans the camera a little towards the spot of the board at this point of the picture. The `offered` positions
    /// stay clear of the panels.
    void nudge_toward_screen(Vec2 screen_position, std::span<const Vec3> offered = {});
    /// Ends the leaning.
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
    void _abort_gesture();
    void _drift();
    /// Called when the player moves the view. `stays` is true if a finger or button stays pressed.
    void _yield_to_player(bool stays);

    double _now() const;
    /// Resumes the updates in each frame, because something moves.
    void _wake() { set_process(true); }
    void _compose();

    Camera& _camera;
    BaseMode _base_mode = SOLO_PERSPECTIVE;
    OrbitView _orbit{tuning};
    TopView _top{tuning};
    std::vector<float> _player_yaw; ///< for each seat, the angle from which it sees the board
    std::optional<Panels> _panels;

    Gestures _gestures;
    bool _ortho_adjust_enabled = true;
    bool _press_caught_spin = false;
    bool _holds_pointer = false;
    double _active_at = 0; ///< when the player last did something, in seconds
    Timer _next_drift;
    double _drifted_at = 0; ///< when `_drift` last turned the view, in seconds
    TapAssist _assist;
    ShotSlot _shots;
    CameraGlide _handoff;
    bool _is_held = false; ///< the player touches the board, so no close-up begins
    CameraShake _shake{tuning};
};
