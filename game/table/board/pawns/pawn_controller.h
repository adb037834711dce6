#pragma once
#include "game/ludo/match/turns/match_presenter.h"
#include "game/table/board/board_manager.h"
#include "game/table/board/board_tuning.h"
#include "game/table/board/pawns/pawn_figure.h"

class CameraRig;
class GameEvents;
class PawnDragController;
class PawnHomecoming;
class PawnPace;
class PawnPassYield;
class PawnSelection;
class SeatGestures;

/// Shows the pawns: builds a figure for each, and plays every change that the match decided.
///
/// It keeps the pawns as they are shown, which can be a few moves behind the match. A move waits for its motion; a
/// captured pawn comes up again at its captor's while the match goes on.
class PawnController : public MatchPresenter {
public:
    PawnController();

    /// To be set before `setup`.
    Weak<BoardManager> board_manager;
    BoardTuning board_tuning;
    Weak<CameraRig> camera_rig;

    /// Builds the figures anew, each where its pawn stands.
    void setup(const PawnList& all_pawns);
    void clear();

    PawnFigure* get_pawn_body(int pawn_id) const;
    std::vector<PawnFigure*> get_pawn_bodies_for_seat(int seat) const;
    /// All that is seen of the pawn itself: hidden, it leaves what hangs on its socket.
    Node3D* get_pawn_mesh_root(int pawn_id) const;
    /// Where others hang what goes with the pawn.
    Node3D* get_pawn_socket(int pawn_id) const;
    /// How high the visible pawns reach that stand within `radius` of a point, measured along the board.
    std::optional<float> pawn_top_world_near(Vec3 world_position, float radius) const;
    /// The pawn under a point of the screen, -1 for none.
    int raycast_pawn_at(Vec2 screen_position) const;
    /// Its size among those who share its cell.
    float get_rest_scale(int pawn_id) const;
    /// On its way, captured, coming home or dancing there.
    bool is_busy(int pawn_id) const;
    PawnSelection& get_selection() const { return _selection; }
    PawnDragController& get_drag_controller() const { return _drag; }
    SeatGestures& get_gestures() const { return _gestures; }
    /// The pawns as the board shows them.
    const PawnList& shown_pawns() const { return _shown; }
    /// A pawn sets out from where it is given.
    Signal<Pawn> departing;

    // What has happened
    Task<> move_pawn_visual(PawnMotion motion) override;
    Task<> capture_pawn_visual(CaptureInfo capture) override;
    Task<> undo_move_visual(std::vector<PawnChange> changes, int primary_pawn_id) override;
    Task<> catch_up_visual(PawnList pawns) override;
    void refresh_capture_zone(int captor_id) override;
    /// A seat's last pawn is home: they dance.
    void celebrate_sanctuary(const Ids& pawn_ids);

    // Captures
    /// What a captor shows off with, one step before its victim; it strikes when that is over, in a hop of `hop`
    /// seconds. Whoever plays it may have the victim sink ahead of time, and sends the shockwave.
    std::function<Task<>(ShownPawn captor, CaptureInfo capture, double hop)> capture_emote_hook;
    void begin_capture_choreography(const CaptureInfo& capture);
    /// A heavy blow on the board: all but `exclude_ids` hop. Gives their number.
    int play_impact_shockwave(Vec3 origin, const Ids& exclude_ids = {});

    // What may be chosen
    void request_selection(int seat, const Ids& pawn_ids) override;
    void suspend_offer() override;
    void clear_offer() override;
    void set_active_pawn_visual(int pawn_id) override;

    static double compute_segment_duration(const BoardTuning& tuning, int waypoint_count);

private:
    // pawn_controller.cpp: where pawns stand and look
    static constexpr double FACING_TURN_SECONDS = 0.14;
    static constexpr double LEAVE_SECONDS = 0.2; ///< until those who stay behind take the room
    struct Place {
        Vec3 position{0};
        float scale = 1;
    };
    Place _place_of(const Pawn& pawn) const;
    bool _is_taken(Vec3 place, int by_other_than) const;
    void _refresh_all_stacks();
    /// For a pawn that sets out and joins those on its new cell after `length` seconds.
    void _make_room_for(const Pawn& mover, double length);
    void _regroup_hostages(int captor_id, double delay);
    /// It belongs there from now on; the eye sees it glide.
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
        bool is_drop = false; ///< out of the player's hand
    };
    Jump _take_from_hand(PawnFigure& mover, const PawnMotion& motion, Vec3 target);
    std::vector<Vec3> _way_of(const PawnMotion& motion, Vec3 target) const;
    /// Before the last hop.
    double _length_of_way(const PawnMotion& motion) const;
    Jump _jump_of(const PawnMotion& motion, bool is_big, Vec3 from, Vec3 to) const;
    Task<> _go(Weak<PawnFigure> mover, Place to, PawnMotion motion);
    Task<> _walk(Weak<PawnFigure> mover, ShownPawn pawn, std::vector<Vec3> way, double hop, float scale);
    void _hop(PawnFigure& figure, double duration, bool is_high);
    Task<> _jump(Weak<PawnFigure> mover, Place to, Jump jump);
    void _land(PawnFigure& figure);

    // pawn_controller_captures.cpp
    /// Onto a victim's head, high enough for it to duck.
    static constexpr double STOMP_SECONDS = 0.4;
    static constexpr float STOMP_HEIGHT = 0.3f;
    /// The victims belong where they are held from now on, but stand until they are struck.
    void _doom(const CaptureInfo& capture);
    /// Lands on the victims, which give way meanwhile.
    Task<> _strike(Weak<PawnFigure> mover, Place to, Jump jump, double hop, PawnMotion motion);
    /// Goes where it is seen before its victim, and looks at it.
    Task<> _face(Weak<PawnFigure> captor, Vec3 victim, Jump jump, ShownPawn pawn);
    Vec3 _place_before(const Pawn& captor, Vec3 victim) const;
    /// Dust, stars, and a jolt for those who stand near.
    void _hit_board(PawnFigure& captor, const CaptureInfo& capture);
    int _shake_pawns(Vec3 origin, const Ids& exclude_ids, const std::function<double(double)>& amplitude_at);
    Task<> _sink(Weak<PawnFigure> victim);

    GameEvents& _events;
    PawnList _shown;
    std::array<Weak<PawnFigure>, PawnList::CAPACITY> _figures;
    /// Where a pawn stood before the legs that are not shown.
    struct {
        int pawn_id = -1;
        Vec3 from{0};
        std::int64_t at = 0;
    } _take_off;

    /// Victims that have sunk ahead of what is to be shown of them.
    Ids _fallen;

    PawnDragController& _drag;
    PawnSelection& _selection;
    PawnPassYield& _yield;
    PawnPace& _pace;
    PawnHomecoming& _homecoming;
    SeatGestures& _gestures;
};
