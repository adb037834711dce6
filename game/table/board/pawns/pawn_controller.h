#pragma once
#include "game/ludo/match/turns/match_presenter.h"
#include "game/table/board/board_manager.h"
#include "game/table/board/board_tuning.h"
#include "game/table/board/pawns/pawn_figure.h"

class CameraRig;
class CaptureLocks;
class GameEvents;
class PawnDragController;
class PawnHomecoming;
class PawnPace;
class PawnPassYield;
class PawnSelection;
class SeatGestures;

/// Displays the pawns: builds a figure for each, and animates every change that the match has decided.
///
/// Keeps its own list of the pawns as they are shown, which can be a few moves behind the match. A move waits for its
/// animation, but a captured pawn emerges in its captor's prison while the match goes on.
class PawnController : public MatchPresenter {
public:
    PawnController();

    /// Set these before `setup`.
    Weak<BoardManager> board_manager;
    BoardTuning board_tuning;
    Weak<CameraRig> camera_rig;

    /// Replaces all figures with new ones, each where its pawn stands.
    void setup(const PawnList& all_pawns);
    void clear();

    PawnFigure* get_pawn_body(int pawn_id) const;
    std::vector<PawnFigure*> get_pawn_bodies_for_seat(int seat) const;
    /// Returns the node of everything visible of the pawn itself. Hiding it doesn't hide what is attached to the
    /// socket.
    Node3D* get_pawn_mesh_root(int pawn_id) const;
    /// Returns the node for attachments that move with the pawn.
    Node3D* get_pawn_socket(int pawn_id) const;
    /// Returns how high the visible pawns within `radius` of a point reach, or nothing if there are none. The radius is
    /// measured along the board.
    std::optional<float> pawn_top_world_near(Vec3 world_position, float radius) const;
    /// Returns the pawn under a point of the screen, or -1 if there is none.
    int raycast_pawn_at(Vec2 screen_position) const;
    /// Returns the pawn's scale, which is smaller if it shares its cell.
    float get_rest_scale(int pawn_id) const;
    /// True while the pawn moves, is captured, or arrives or dances in the sanctuary.
    bool is_busy(int pawn_id) const;
    PawnSelection& get_selection() const { return _selection; }
    PawnDragController& get_drag_controller() const { return _drag; }
    SeatGestures& get_gestures() const { return _gestures; }
    CaptureLocks& get_locks() const { return _locks; }
    /// The pawns as the board shows them.
    const PawnList& shown_pawns() const { return _shown; }
    /// A pawn starts to move. The argument is the pawn as it was shown until now.
    Signal<Pawn> departing;

    // Changes to animate
    Task<> move_pawn_visual(PawnMotion motion) override;
    Task<> capture_pawn_visual(CaptureInfo capture) override;
    Task<> undo_move_visual(std::vector<PawnChange> changes, int primary_pawn_id) override;
    Task<> catch_up_visual(PawnList pawns) override;
    void refresh_capture_zone(int captor_id) override;
    /// Makes the given pawns dance. Called when a seat's last pawn has reached the sanctuary.
    void celebrate_sanctuary(const Ids& pawn_ids);

    // Captures
    /// Plays the captor's emote, one step before its victim. The captor strikes once the emote has ended, in a hop of
    /// `hop` seconds. The hook has to send the shockwave, and may make the victims sink earlier.
    std::function<Task<>(ShownPawn captor, CaptureInfo capture, double hop)> capture_emote_hook;
    void begin_capture_choreography(const CaptureInfo& capture);
    /// Makes all pawns except `exclude_ids` hop, as after a heavy blow on the board. Returns their number.
    int play_impact_shockwave(Vec3 origin, const Ids& exclude_ids = {});

    // Selectable pawns
    void request_selection(int seat, const Ids& pawn_ids) override;
    void suspend_offer() override;
    void clear_offer() override;
    void set_active_pawn_visual(int pawn_id) override;

    static double compute_segment_duration(const BoardTuning& tuning, int waypoint_count);

private:
    // pawn_controller.cpp: positions and facing
    static constexpr double FACING_TURN_SECONDS = 0.14;
    static constexpr double LEAVE_SECONDS = 0.2; ///< until the pawns that stay on a cell spread out
    struct Place {
        Vec3 position{0};
        float scale = 1;
    };
    Place _place_of(const Pawn& pawn) const;
    /// Returns the pawn's offset from the middle of its cell, and its scale: both depend on who shares the cell.
    Place _compute_stack_slot(const Pawn& pawn) const;
    bool _is_taken(Vec3 place, int by_other_than) const;
    void _refresh_all_stacks();
    /// Rearranges the pawns on the cell that `mover` leaves and, after `length` seconds, on the cell that it reaches.
    void _make_room_for(const Pawn& mover, double length);
    void _regroup_hostages(int captor_id, double delay);
    /// Moves the figure to its new place at once. Only the visible part glides there.
    void _regroup(PawnFigure& figure, const Place& place, double delay = 0);
    void _show(const Pawn& pawn);
    std::optional<float> _rest_heading(const Pawn& pawn, bool is_snap) const;
    void _snap_heading(PawnFigure& figure, const Pawn& pawn);
    void _turn_to(PawnFigure& figure, std::optional<float> heading, double duration);
    void _turn_towards(PawnFigure& figure, Vec3 target, double duration);
    void _settle(PawnFigure& figure, const Pawn& pawn);

    // pawn_controller_moves.cpp
    struct Jump {
        double duration;
        float height;
        Curve curve = SINE_IN_OUT;
        bool is_drop = false; ///< the player has dropped the pawn
    };
    Jump _take_from_hand(PawnFigure& mover, const PawnMotion& motion, Vec3 target);
    std::vector<Vec3> _path_of(const PawnMotion& motion, Vec3 target) const;
    double _seconds_until_last_hop(const PawnMotion& motion) const;
    Jump _jump_of(const PawnMotion& motion, bool is_big, Vec3 from, Vec3 to) const;
    Task<> _walk_to(Weak<PawnFigure> mover, Place to, PawnMotion motion);
    Task<> _walk(Weak<PawnFigure> mover, ShownPawn pawn, std::vector<Vec3> path, double hop, float scale);
    void _hop(PawnFigure& figure, double duration, bool is_high);
    Task<> _jump(Weak<PawnFigure> mover, Place to, Jump jump);
    void _land(PawnFigure& figure);

    // pawn_controller_captures.cpp
    /// The jump onto a victim's head is long and high enough for the victim to duck.
    static constexpr double STOMP_SECONDS = 0.4;
    static constexpr float STOMP_HEIGHT = 0.3f;
    /// Assigns the victims to the captor's prison, but leaves their figures standing until they are struck.
    void _doom(const CaptureInfo& capture);
    /// Makes the captor land on its victims, which sink meanwhile.
    Task<> _strike(Weak<PawnFigure> mover, Place to, Jump jump, double hop, PawnMotion motion);
    /// Moves the captor to where it is visible beside its victim, and turns it towards the victim.
    Task<> _face(Weak<PawnFigure> captor, Vec3 victim, Jump jump, ShownPawn pawn);
    Vec3 _place_before(const Pawn& captor, Vec3 victim) const;
    /// Shows dust and stars, and makes the pawns nearby hop.
    void _hit_board(PawnFigure& captor, const CaptureInfo& capture);
    int _shake_pawns(Vec3 origin, const Ids& exclude_ids, const std::function<double(double)>& amplitude_at);
    Task<> _sink(Weak<PawnFigure> victim);

    GameEvents& _events;
    PawnList _shown;
    std::array<Weak<PawnFigure>, PawnList::CAPACITY> _figures;
    /// Where a pawn stood before moves that are not animated. The next jump in the same frame starts there.
    struct {
        int pawn_id = -1;
        Vec3 from{0};
        std::int64_t at = 0; ///< the frame's clock time, in microseconds
    } _take_off;

    /// Victims that have begun to sink before `capture_pawn_visual` is called for them.
    Ids _fallen;

    PawnDragController& _drag;
    PawnSelection& _selection;
    PawnPassYield& _yield;
    PawnPace& _pace;
    PawnHomecoming& _homecoming;
    SeatGestures& _gestures;
    CaptureLocks& _locks;
};
