#pragma once
#include "engine/scene/node.h"
#include "game/ludo/rules/pawn.h"
#include "game/table/board/board_tuning.h"

class PawnController;

/// Lifts standing pawns out of the way of a pawn that walks past, so that it passes below them.
class PawnPassYield : public Node {
public:
    explicit PawnPassYield(PawnController& pawns);

    /// Call when a pawn starts to walk. `height` is that of its head. Pawns on its first and last cell stay where they
    /// are, unless they stand in its way. Returns true if a pawn has to be lifted at once.
    bool begin(int pawn_id, Vec3 from, std::vector<Vec3> path, float height);
    void end(int pawn_id);
    /// Puts all pawns down at once.
    void reset();

    bool is_lifting() const;
    float lift_of(int pawn_id) const { return _lifts[std::size_t(pawn_id)]; }

private:
    struct Walker {
        int pawn_id;
        std::vector<Vec3> path; ///< starts where the pawn stood
        float height;
    };
    void process(double seconds) override;
    static bool _is_in_way(Vec3 place, const std::vector<Vec3>& path);
    float _lift_wanted(int pawn_id) const;

    PawnController& _pawns;
    std::vector<Walker> _walkers;
    std::array<float, PawnList::CAPACITY> _lifts{}; ///< by pawn id
};
