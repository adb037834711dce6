/*
 * Keeps a list of walking pawns and, for each pawn on the board, how high it is lifted. begin()
 * and end() maintain the list, and process() moves each lift a little towards what _lift_wanted()
 * asks for in that frame. That is above zero only while a walker is near and its path leads
 * through the pawn's place. Processing switches itself off once nobody walks and every lift is
 * back at 0.
 */
#include "game/table/board/effects/pawn_pass_yield.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/board/pawns/pawn_controller.h"

static constexpr float TRIGGER_CELLS = 1.5f; ///< reaches the next cell, even diagonally at the corners of the middle
static constexpr float ENDPOINT_CELLS = 0.6f;
static constexpr float HEADROOM_CELLS = 0.08f;
static constexpr float ASIDE = 0.03f; ///< pawns less far ahead than this are passed beside, not above
static constexpr double RISE_RATE = 24;
static constexpr double FALL_RATE = 10;
static constexpr float DOWN = 0.0005f; ///< a lift below this counts as none

PawnPassYield::PawnPassYield(PawnController& pawns) : _pawns(pawns)
{
    set_name("PawnPassYield");
}

// `path` needs at least one cell besides `from`, because _is_in_way() reads the first two points
// to find the direction of the walk.
bool PawnPassYield::begin(int pawn_id, Vec3 from, std::vector<Vec3> path, float height)
{
    // Drops an earlier walk of the same pawn, so that each pawn is in the list at most once.
    end(pawn_id);
    path.insert(path.begin(), from);
    _walkers.push_back({pawn_id, std::move(path), height});
    set_process(true);
    return std::ranges::any_of(
        _pawns.shown_pawns(), [this](const Pawn& pawn) { return _lift_wanted(pawn.id) > lift_of(pawn.id); });
}

void PawnPassYield::end(int pawn_id)
{
    // Lifted pawns are not put down here; process() finds that their lift is no longer wanted and
    // lowers them gradually.
    std::erase_if(_walkers, [&](const Walker& walker) { return walker.pawn_id == pawn_id; });
}

void PawnPassYield::reset()
{
    _walkers.clear();
    for (int id = 0; id < int(_lifts.size()); id++)
        if (PawnFigure* pawn = _pawns.get_pawn_body(id); pawn && lift_of(id) > 0)
            pawn->yield_lift.set_position(Vec3(0));
    _lifts.fill(0);
    set_process(false);
}

bool PawnPassYield::is_lifting() const
{
    return std::ranges::any_of(_lifts, [](float lift) { return lift > 0; });
}

static float _cells_between(Vec3 a, Vec3 b)
{
    // Height is left out, so a lifted pawn is as near to the walker as a standing one.
    return glm::length(Vec2(a.x - b.x, a.z - b.z)) / LudoBoardLayout::CELL_PITCH;
}

bool PawnPassYield::_is_in_way(Vec3 place, const std::vector<Vec3>& path)
{
    const auto lies_ahead = [](Vec3 from, Vec3 to, Vec3 direction) {
        return glm::dot(to - from, glm::normalize(direction)) > ASIDE;
    };
    const std::size_t last = path.size() - 1;
    // The first point within 0.6 cells decides. At an inner point the pawn is in the way. At the
    // start it must stand ahead of the walker, and at the end it must stand before the stopping
    // point, by more than ASIDE.
    for (std::size_t i = 0; i <= last; i++)
        if (_cells_between(place, path[i]) < ENDPOINT_CELLS)
            return (i > 0 || lies_ahead(path[0], place, path[1] - path[0]))
                && (i < last || lies_ahead(place, path[last], path[last] - path[last - 1]));
    return false;
}

float PawnPassYield::_lift_wanted(int pawn_id) const
{
    const Pawn* pawn = _pawns.shown_pawns().find(pawn_id);
    const bool is_on_way = pawn && (pawn->state == PawnState::RING || pawn->state == PawnState::HOME_LANE);
    const auto is_it = [&](const Walker& walker) { return walker.pawn_id == pawn_id; };
    // A walker is not lifted for another walker.
    if (!is_on_way || Motion::reduced() || std::ranges::any_of(_walkers, is_it))
        return 0;
    const PawnFigure& figure = *_pawns.get_pawn_body(pawn_id);
    const Vec3 place = figure.position() + figure.footing.position();
    float wanted = 0;
    for (const Walker& walker : _walkers)
        if (const PawnFigure* body = _pawns.get_pawn_body(walker.pawn_id);
            body && _cells_between(place, body->position()) <= TRIGGER_CELLS && _is_in_way(place, walker.path))
            wanted = std::max(wanted, walker.height + HEADROOM_CELLS * LudoBoardLayout::CELL_PITCH);
    return wanted;
}

void PawnPassYield::process(double seconds)
{
    for (int id = 0; id < int(_lifts.size()); id++) {
        PawnFigure* pawn = _pawns.get_pawn_body(id);
        float& lift = _lifts[std::size_t(id)];
        const float wanted = pawn ? _lift_wanted(id) : 0;
        if (!pawn || lift == wanted)
            continue;
        const double rate = wanted > lift ? RISE_RATE : FALL_RATE;
        // Covers a share of the remaining distance, so the lift slows down as it gets close.
        lift += (wanted - lift) * approach(rate, seconds);
        // Ends the fall at exactly 0, because is_lifting() counts the smallest lift and would keep
        // processing on.
        if (wanted <= 0 && lift < DOWN)
            lift = 0;
        // Divides by the figure's own scale: a lift of 0.1 on a figure scaled by 2 moves the node
        // by 0.05.
        pawn->yield_lift.set_position(UP * (lift / pawn->stature.scale().y));
    }
    if (_walkers.empty() && !is_lifting())
        set_process(false);
}
