#pragma once
#include "game/table/arsenal/board/arsenal_shapes.h"
#include "game/table/board/pawns/pawn_figure.h"

/// A mark around a pawn that shows what was done to it. It is a child of the pawn's socket and moves with the pawn.
class PawnMark : public Node3D {
public:
    /// Sets the looping animation to `time`.
    virtual void move(double time) = 0;
    /// Adapts the mark to the pawn's size: pawns that share a cell are smaller.
    void fit(const PawnFigure& pawn);
    void pop_in();

protected:
    explicit PawnMark(std::string name);
    void set_share(double share);

private:
    float _pawn_size = 1;
    float _share = 1; ///< fraction of its full size
};

/// A bubble that protects the pawn. The preview, while the player chooses a pawn, is pale and dashed.
class ShieldMark : public PawnMark {
public:
    static constexpr std::string_view NAME = "ShieldMark", PREVIEW = "ShieldGhost";
    /// `height` is that of the pawn, in cells.
    explicit ShieldMark(float height, bool is_preview = false);
    void move(double time) override;
    /// Plays how the shield absorbs an attack, then removes the mark.
    void burst();

    /// When the match removed the shield, in seconds of the view's animation; -1 once the board has shown that, or if
    /// the shield still exists.
    double pending_since = -1;

private:
    MeshInstance& _ground;
};

/// Arrows that turn around the pawn against the direction of play: the pawn moves backwards.
class ReverseMark : public PawnMark {
public:
    static constexpr std::string_view NAME = "ReverseMark";
    explicit ReverseMark(float height);
    void move(double time) override;

private:
    MeshInstance& _dashes;
};

/// Ice around the pawn's foot and a snowflake above its head: the pawn can't move.
class FrostMark : public PawnMark {
public:
    static constexpr std::string_view NAME = "FrostMark";
    explicit FrostMark(float height);
    void move(double time) override;

private:
    MeshInstance& _badge;
    float _badge_height;
};

/// Adds or removes the mark as needed. A new mark pops in.
template <class Mark> void ensure_mark(PawnFigure& pawn, bool is_wanted)
{
    auto* mark = pawn.socket.at<Mark>(Mark::NAME);
    if (!is_wanted && mark)
        mark->queue_free();
    if (!is_wanted || mark)
        return;
    auto& added = pawn.socket.add<Mark>(pawn.head_height() / (pawn.size() * marks::CELL_PITCH));
    added.fit(pawn);
    added.pop_in();
}
