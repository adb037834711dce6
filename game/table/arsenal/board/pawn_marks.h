#pragma once
#include "game/table/arsenal/board/arsenal_shapes.h"
#include "game/table/board/pawns/pawn_figure.h"

/// Something around a pawn that tells what was done to it. It hangs on the pawn's socket and goes where it goes.
class PawnMark : public Node3D {
public:
    /// As it is at that moment of its endless movement.
    virtual void move(double time) = 0;
    /// Pawns that share a cell are smaller, and so are their marks.
    void fit(const PawnFigure& pawn);
    void pop_in();

protected:
    explicit PawnMark(std::string name);
    void set_share(double share);

private:
    float _pawn_size = 1;
    float _share = 1; ///< of its full size
};

/// A bubble that takes a blow for the pawn; pale and dashed while the player only thinks of it.
class ShieldMark : public PawnMark {
public:
    static constexpr std::string_view NAME = "ShieldMark", PREVIEW = "ShieldGhost";
    /// `height`: that of the pawn, in cells.
    explicit ShieldMark(float height, bool is_preview = false);
    void move(double time) override;
    /// It has taken its blow and is gone.
    void burst();

    /// When the match took it, by the view's time; -1 unless the board has still to show that.
    double pending_since = -1;

private:
    MeshInstance& _ground;
};

/// Arrows that run around the pawn against the way of the ring: it moves backwards.
class ReverseMark : public PawnMark {
public:
    static constexpr std::string_view NAME = "ReverseMark";
    explicit ReverseMark(float height);
    void move(double time) override;

private:
    MeshInstance& _dashes;
};

/// Ice around the pawn's foot and a snowflake over its head: it has to stay.
class FrostMark : public PawnMark {
public:
    static constexpr std::string_view NAME = "FrostMark";
    explicit FrostMark(float height);
    void move(double time) override;

private:
    MeshInstance& _badge;
    float _badge_height;
};

/// Sees to it that the pawn has such a mark or none; a new one pops in.
template <class Mark> void ensure_mark(PawnFigure& pawn, bool is_wanted)
{
    auto* mark = pawn.socket.at<Mark>(Mark::NAME);
    if (!is_wanted && mark)
        mark->queue_free();
    if (!is_wanted || mark)
        return;
    auto& added = pawn.socket.add<Mark>(pawn.head_height() / (pawn.size() * marks::PITCH));
    added.fit(pawn);
    added.pop_in();
}
