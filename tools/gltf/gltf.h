#pragma once
#include "engine/base/geometry.h"
#include "engine/base/json.h"
#include "engine/world/space.h"
#include <filesystem>

/// A model or a motion from a 3D program, in glTF 2.0: `.glb`, or `.gltf` with what it names beside it.
class Gltf {
public:
    /// Triangles of one material, as they stand in the model.
    struct Part {
        std::string material;
        Color color;
        Mat4 place{1}; ///< with all that its node stands in
        std::vector<Vec3> positions, normals; ///< as many normals, or none
        std::vector<std::uint32_t> triangles; ///< three indices each
    };
    /// How a node moves, as keys: moments in seconds, each with its value.
    struct Track {
        std::string node;
        std::vector<double> times;
        std::vector<Vec4> values; ///< of a turn, a quaternion as x y z w
        bool is_empty() const { return times.empty(); }
        /// Between two keys, straight for a place and along the shorter way for a turn.
        Vec3 place_at(double time) const;
        Quat turn_at(double time) const;
    };

    explicit Gltf(const std::filesystem::path& path);
    bool is_readable() const { return _is_readable; }

    /// A node before those in it, in their order. Points and lines are left out.
    std::vector<Part> parts() const;
    /// The first ones of the first motion; empty when there is none.
    Track first_track(std::string_view path) const; ///< "translation", "rotation"

private:
    /// Rows of this many numbers; empty when the file is not as it says.
    std::vector<float> _numbers(int accessor, int& width) const;
    std::vector<Vec3> _points(int accessor) const;
    void _collect(int node, const Mat4& place, int depth, std::vector<Part>& parts) const;
    Part _part(const Json& primitive) const;

    Json _document;
    std::vector<std::string> _buffers;
    bool _is_readable = false;
};
