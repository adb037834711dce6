#pragma once
#include "game/table/arsenal/board/arsenal_shapes.h"

/// Throws splinters of ice that fly up, turn and fall.
void throw_shards(Node& stage, Vec3 place, int count);

/// A device on a single cell of the ring: a symbol on a pad, with a ring in the owner's colour and a gauge that shows
/// how long the device stays.
class DeviceProp : public Node3D {
public:
    static std::unique_ptr<DeviceProp> make(ItemId kind, int owner, int ring_index);

    const int ring_index;
    void set_gauge(arsenal_shapes::Gauge gauge);
    void drop_in();
    /// Animates the symbol, which is flat while a pawn stands on it. `time` is the animation's clock, `seconds` the
    /// time since the last frame.
    void move(double time, double seconds, bool is_occupied);
    /// Plays the effect on a pawn that has landed. `power` is 1, or less if a shield absorbed the effect. Waves
    /// and sparks are added to `stage`.
    void trigger(float power, Node& stage);
    /// Shrinks to nothing.
    void vanish(double seconds);

protected:
    DeviceProp(int owner, int ring_index);
    virtual void move_symbol(double time) = 0;
    virtual void play(float power, Node& stage) = 0;
    Vec3 effect_place() const { return marks::place_on_ring(ring_index); }

    Node3D& symbol;

private:
    int _owner;
    MeshInstance& _pad;
    float _squash = 1; ///< the symbol's height: 1 unless a pawn stands on it
    bool _is_playing = false; ///< the device's effect or its end is shown, and `move` does nothing
};
