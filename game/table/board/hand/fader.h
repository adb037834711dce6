#pragma once
#include "engine/world/mesh_instance.h"

/// Makes a node and everything below it more or less transparent. The destructor restores the former opacity.
class Fader {
public:
    explicit Fader(Node3D& root);
    ~Fader() { set_opacity(1); }
    Fader(const Fader&) = delete;

    /// Sets the opacity as a share of what each part had before.
    void set_opacity(float share);

private:
    std::vector<std::pair<Weak<MeshInstance>, float>> _parts;
};
