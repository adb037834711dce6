#pragma once
#include "game/table/arsenal/board/arsenal_shapes.h"

/// A gift that floats above its cell. After it was opened, a ring shows how soon the next one comes.
class ItemBox : public Node3D {
public:
    explicit ItemBox(int ring_index);

    const int ring_index;
    bool is_gift_shown() const { return _is_gift_shown; }
    void show_gift(bool animated);
    void hide_gift();
    /// Opens with confetti and starts the countdown. `total` and `left` are in turns.
    void open(int total, int left);
    void set_countdown(int total, int left);

    /// When the match removed the gift, in seconds of the view's animation; -1 once the board has shown that, or if the
    /// gift still exists.
    double pending_since = -1;
    int total = 0; ///< turns until an opened box returns

    /// `pawn_top` is the height that the pawns below the box reach in the world, if there are any.
    void move(double time, double seconds, std::optional<float> pawn_top);

private:
    MeshInstance& _pad;
    Node3D& _cube; ///< floats and turns
    MeshInstance& _gift; ///< pops in and out
    Tween _popping;
    bool _is_gift_shown = true;
    float _lift = 0;
};
