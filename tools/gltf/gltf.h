#pragma once
#include "engine/base/geometry.h"
#include "engine/base/json.h"
#include "engine/world/space.h"
#include <filesystem>

/// A model or an animation from a 3D program, in glTF 2.0: a `.glb` file, or a `.gltf` file with the files that it
/// refers to.
class Gltf {
public:
    /// Triangles that share a material, in the coordinates of their node.
    struct Part {
        std::string material;
        Color color;
        Mat4 place{1}; ///< includes the transforms of all parent nodes
        std::vector<Vec3> positions, normals; ///< either no normals or as many as positions
        std::vector<std::uint32_t> triangles; ///< three indices each
    };
    /// An animation of a node as keyframes: times in seconds, each with a value.
    struct Track {
        std::string node;
        std::vector<double> times;
        std::vector<Vec4> values; ///< a rotation is stored as a quaternion x y z w
        bool is_empty() const { return times.empty(); }
        /// Interpolate between two keys: positions linearly, rotations along the shorter way.
        Vec3 place_at(double time) const;
        Quat turn_at(double time) const;
    };

    explicit Gltf(const std::filesystem::path& path);
    bool is_readable() const { return _is_readable; }

    /// Returns parents before their children, in the file's order. Points and lines are left out.
    std::vector<Part> parts() const;
    /// Returns the first track of that path in the first animation, or an empty one.
    Track first_track(std::string_view path) const; ///< "translation", "rotation"

private:
    /// Returns rows of `width` numbers, or nothing if the file contradicts itself.
    std::vector<float> _numbers(int accessor, int& width) const;
    std::vector<Vec3> _points(int accessor) const;
    void _collect(int node, const Mat4& place, int depth, std::vector<Part>& parts) const;
    Part _part(const Json& primitive) const;

    Json _document;
    std::vector<std::string> _buffers;
    bool _is_readable = false;
};
