#pragma once
#include "engine/ui/containers.h"
#include "game/interface/widgets/motion/container_cascade.h"
#include "game/table/victory/victory_result.h"

class PawnController;
class VictoryPawn;

/// The first three places, the winner in the middle with a copy of his pawn.
class VictoryPodium : public Row {
public:
    static constexpr float COLUMN_WIDTH = 96;

    VictoryPodium();
    /// `pawns`: where the winner's is copied from; without them he has none.
    void build(const VictoryResult& result, const PawnController* pawns);
    /// For screens with little height.
    void set_low(bool low);
    /// Three places fit into that width.
    void set_room(float width);

    VictoryPawn* pawn() const { return _pawn.get(); }
    /// Of the winner; nothing when nobody has won.
    Control* winners_place() const { return at<Control>("Place1"); }
    Control* crown() const { return _crown.get(); }

    ContainerCascade& cascade = add<ContainerCascade>();

protected:
    void resize() override { _fit_pawn(); }

private:
    void _add_pawn(int seat, const PawnController& pawns);
    void _fit_pawn();

    Weak<VictoryPawn> _pawn;
    Weak<Control> _crown;
    bool _is_low = false;
};
