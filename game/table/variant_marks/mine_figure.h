#pragma once
#include "game/table/variant_marks/paints.h"

/// A spiked ball in its crater; what shines on it has the colour of whom it belongs to. One cell wide.
class MineFigure : public Node3D {
public:
    explicit MineFigure(Color accent = ink::PINK);
    /// Ball and spikes alone.
    static std::shared_ptr<Mesh> body_mesh(Color ball, Color spikes, Color edge = ink::DARK);

    MeshInstance& crater;
    MeshInstance& glow;
    Node3D& body;
    MeshInstance& beacon;

    /// At that moment of its endless movement: the ring breathes, the beacon blinks.
    void move(double time);
    /// As it looks where nothing may move.
    void rest();

    /// It falls into its crater.
    void drop_in();
    /// It goes down and is freed.
    void sink();

private:
    Color _accent;
};
