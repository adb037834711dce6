#pragma once
#include "engine/base/flow.h"
#include "engine/scene/tween.h"
#include "engine/ui/control.h"
#include "game/table/hud/seats/seat_screen_layout.h"

class BoardManager;
class CameraRig;
class TurnManager;

/// Moves the controls of a turn to the player whose turn it is, if several people share the device: beside the player's
/// yard and, on phones and tablets, rotated towards the player. The free strip of the screen along a player's side of
/// the board is the seat's band.
class SeatAnchorLayer : public Control {
public:
    static constexpr float SAFE_MARGIN = 8, BOARD_GAP = 8, OBSTACLE_GAP = 8;
    static constexpr float BAND_ALIGN = 0.5f; ///< in the middle of the band, see SeatAnchor::center_for
    static constexpr float MIN_ZONE_THICKNESS = 64; ///< of a band, from the board to the edge of the screen
    /// The least length of a band if moves can be undone: two small dice and the undo button.
    static constexpr float LENGTH_WITH_BUTTON = 168;
    static constexpr float SLIDE_DISTANCE = 56;
    static constexpr double TRANSITION_OUT = 0.14, TRANSITION_IN = 0.28;
    static constexpr float TRANSITION_SCALE = 0.9f;

    /// Whether the controls are rotated towards the players. AUTO: on phones and tablets, while the camera looks
    /// straight down on the board.
    enum class FacingPolicy { AUTO, ALWAYS, NEVER };
    FacingPolicy facing_policy = FacingPolicy::AUTO;

    SeatAnchorLayer();
    /// True if at least two people share the device.
    static bool applies_to_current_match();
    /// Starts to place the controls, which keep clear of `obstacles`.
    void setup(TurnManager& turn_manager, BoardManager& board_manager, CameraRig& camera_rig,
        std::vector<Control*> obstacles = {});
    /// Adds an obstacle that the controls keep clear of. If it `changes_sides` in landscape, its place on the other
    /// side of the screen stays free, too.
    void avoid(Control& obstacle, bool changes_sides = false);
    /// Moves a control, which has to be a child of this layer, from seat to seat. It may be a SeatFollower.
    void follow_active(Control& element);
    /// Call when the control has changed its size or its preferred place.
    void reposition(Control& element);
    /// Returns where a control is while it is visible, for controls that slide away. Default: where it is now.
    std::function<Rect(const Control&)> rest_rect;

    bool is_enabled() const { return _turn_manager != nullptr; }
    /// True if every seat has a band that is large enough. If not, this layer's controls are hidden, and the HUD's
    /// lower bar has others.
    bool is_available() const { return _is_available; }
    /// The seat at which the controls are, or -1 before and after the match.
    int shown_seat() const { return _shown_seat; }
    /// Null if the seat has no band.
    const SeatAnchor* anchor_for(int seat) const;
    const SeatAnchor* active_anchor() const { return anchor_for(_shown_seat); }
    /// True if the controls are rotated towards the players.
    bool is_facing_active() const;
    void relayout();
    /// Updates the layout once the screen has come to rest.
    Task<> relayout_soon();

    Signal<int> seat_changed; ///< the controls start to move to this seat
    Signal<> anchors_changed;
    Signal<bool> availability_changed;

private:
    struct Follower {
        Weak<Control> element;
        Tween moving;
    };

    void ready() override;
    void resize() override { relayout_soon(); }
    void _resolve_anchors();
    bool _fits_table() const;
    std::vector<Rect> _blocked() const;

    void _go_to(int seat);
    void _apply_target_when_idle();
    void _place(Control& element, const SeatAnchor& anchor, bool notify);
    void _place_all();
    void _move(Follower& follower, const SeatAnchor* from, const SeatAnchor* to);

    TurnManager* _turn_manager = nullptr;
    Weak<BoardManager> _board_manager;
    Weak<CameraRig> _camera_rig;
    std::vector<Weak<Control>> _obstacles, _changing_sides;
    std::vector<Follower> _followers;
    SeatScreenLayout::Anchors _anchors;
    int _target_seat = -1; ///< the controls move there once the board has shown the last turn
    int _shown_seat = -1;
    bool _is_available = false;
    Generation _relayouts;
};
