#pragma once
#include "engine/ui/draw/style_box.h"
#include "engine/world/camera.h"
#include "game/board/camera/camera_tuning.h"
#include <span>

/// The match's camera: from where the board is seen, and how it answers the player's hands and the game's jolts.
///
/// When nothing moves it, it costs nothing. Points and insets are in the units of the picture.
class CameraRig : public Node {
public:
    enum BaseMode {
        SOLO_PERSPECTIVE, ///< from a seat's side, for who has the device to himself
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

    // Room for panels around the board, in the view from above
    /// `keep_bands`: seats have their panels in bands along two sides of the board.
    void set_view_insets(const Sides& insets, bool keep_bands = false);
    void clear_view_insets();
    Sides get_view_insets() const;
    /// The least that is kept free anyway.
    Sides base_view_insets(Vec2 view, bool keep_bands) const;
    Sides band_floor_insets(Vec2 view) const;
    static Rect free_rect_for(Vec2 view, const Sides& insets);
    static Rect board_square_in(const Rect& free);
    /// Insets that keep the board clear of all `obstacles` and as large as can be.
    static Sides solve_view_insets(Vec2 view, std::span<const Rect> obstacles, const Sides& base = {});
    /// What the insets left at the last fit.
    Rect get_free_rect() const;

    // Where things appear when the camera has come to rest
    Vec2 project_at_rest(Vec3 point) const;
    Rect board_rect_at_rest() const;
    Rect board_frame_rect_at_rest() const;
    Vec2 get_rest_center_offset() const;
    /// The board has another size or place in the view from above.
    Signal<> framing_changed;

    // The player's hands
    /// Whether the view from above may be moved and zoomed.
    void set_ortho_adjust_enabled(bool enabled);
    /// The last press stopped a view in motion: it means nothing else.
    bool is_press_catching_spin() const;
    bool is_spinning() const;
    bool is_idle_drifting() const;

    // Jolts and hints
    /// Shakes the camera, from 0 to 1 in all.
    void add_trauma(float amount);
    /// Leans a little towards what lies under that point of the picture; several times lean more.
    void nudge_toward_screen(Vec2 point);
    void release_assist();

private:
    Camera& _camera;
    BaseMode _base_mode = SOLO_PERSPECTIVE;
};
