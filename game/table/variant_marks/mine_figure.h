#pragma once
#include "game/table/variant_marks/paints.h"

/// A spiked ball in its crater, one cell wide. Its spikes and lights have the owner's colour.
class MineFigure : public Node3D {
public:
    explicit MineFigure(Color accent = marks::MINE_ACCENT);
    /// Returns the ball with its spikes, without crater and lights.
    static std::shared_ptr<Mesh> body_mesh(Color ball, Color spikes, Color edge = ink::DARK);

    MeshInstance& crater;
    MeshInstance& glow;
    Node3D& body;
    MeshInstance& beacon;

    /// Shows a moment of the endless animation: the ring breathes, the beacon blinks.
    void move(double time);
    /// Shows the mine without any animation.
    void rest();

    /// Makes the mine fall into its crater.
    void drop_in();
    /// Makes the mine go down, then deletes it.
    void sink();

private:
    Color _accent;
};
