#pragma once
#include "engine/world/mesh_instance.h"

/// Makes all that a node shows more or less transparent, and puts it back when it goes.
class Fader {
public:
    explicit Fader(Node3D& root);
    ~Fader() { set_opacity(1); }
    Fader(const Fader&) = delete;

    /// A share of the opacity that each part had.
    void set_opacity(float share);

private:
    std::vector<std::pair<Weak<MeshInstance>, float>> _parts;
};
