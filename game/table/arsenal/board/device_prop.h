#pragma once
#include "game/table/arsenal/board/arsenal_shapes.h"

/// Splinters of ice that fly up, turn and fall.
void throw_shards(Node& stage, Vec3 place, int count);

/// A device as it stands on one cell of the ring: the toy itself on a pad, with a ring in the colour of whose it is and
/// one that tells how long it stays.
class DeviceProp : public Node3D {
public:
    static std::unique_ptr<DeviceProp> make(ItemId kind, int owner, int ring_index);

    const int ring_index;
    void set_gauge(arsenal_shapes::Gauge gauge);
    void drop_in();
    /// Flat while a pawn stands on it.
    void move(double time, double seconds, bool is_occupied);
    /// What it does to the pawn that has landed; `power` is less when a shield took the blow. Waves and sparks go to
    /// `stage`.
    void trigger(float power, Node& stage);
    /// It shrinks away.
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
    float _squash = 1;
    bool _is_playing = false;
};
