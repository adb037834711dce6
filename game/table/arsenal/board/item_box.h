#pragma once
#include "game/table/arsenal/board/arsenal_shapes.h"

/// A gift that floats over its cell. While there is none, a ring tells how soon it comes back.
class ItemBox : public Node3D {
public:
    explicit ItemBox(int ring_index);

    const int ring_index;
    bool is_gift_shown() const { return _is_gift_shown; }
    void show_gift(bool animated);
    void hide_gift();
    /// It bursts open with confetti; `total` and `left` are turns.
    void open(int total, int left);
    void set_countdown(int total, int left);

    /// When the match took the gift, by the view's time; -1 unless the board has still to show that.
    double pending_since = -1;
    int total = 0; ///< turns that it takes to come back

    /// `pawn_top`: how high the pawns beneath it reach in the world, if there are any.
    void move(double time, double seconds, std::optional<float> pawn_top);

private:
    MeshInstance& _pad;
    Node3D& _cube; ///< floats and turns
    MeshInstance& _gift; ///< pops in and out
    Tween _popping;
    bool _is_gift_shown = true;
    float _lift = 0;
};
