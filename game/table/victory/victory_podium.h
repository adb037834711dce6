#pragma once
#include "engine/ui/containers.h"
#include "game/interface/widgets/motion/container_cascade.h"
#include "game/table/victory/victory_result.h"

class PawnController;
class VictoryPawn;

/// The first three places, with the winner in the middle beside a copy of the winning pawn.
class VictoryPodium : public Row {
public:
    static constexpr float COLUMN_WIDTH = 96;

    VictoryPodium();
    /// The winner's pawn is copied from `pawns`; if null, there is none.
    void build(const VictoryResult& result, const PawnController* pawns);
    /// For screens with little height.
    void set_low(bool low);
    /// Makes three places fit into that width.
    void set_room(float width);

    VictoryPawn* pawn() const { return _pawn.get(); }
    /// Null if nobody has won.
    Control* winners_place() const { return at<Control>("Place1"); }
    Control* crown() const { return _crown.get(); }

    ContainerCascade& cascade = add<ContainerCascade>();

protected:
    void resize() override { _fit_victory_pawn(); }

private:
    void _add_victory_pawn(int seat, const PawnController& pawns);
    void _fit_victory_pawn();

    Weak<VictoryPawn> _pawn;
    Weak<Control> _crown;
    bool _is_low = false;
};
