#pragma once
#include "engine/world/node3d.h"

/// An eye that looks along its −z. Points of its picture are in the units of the `WorldView` that it stands in, from
/// the upper left corner.
class Camera : public Node3D {
public:
    struct Lens {
        bool is_orthographic = false;
        float fov = 50; ///< perspective: the vertical angle in degrees, whatever the picture's shape
        float size = 10; ///< orthographic: how much it sees along the kept axis
        bool keeps_width = false; ///< the kept axis is the width, else the height
        Vec2 shift{0}; ///< moves the eye to its own right and up, without turning it
        float near = 0.05f;
        float far = 200;
        bool operator==(const Lens&) const = default;
    };
    const Lens& lens() const { return _lens; }
    void set_lens(const Lens& lens);
    void set_fov(float degrees);

    /// What its world is seen with from now on. Otherwise it is the first camera that came.
    void make_current();
    bool is_current() const;

    /// Where a point of the world appears.
    Vec2 project(Vec3 point) const;
    bool is_behind(Vec3 point) const;
    /// From the eye through a point of the picture.
    Ray ray(Vec2 point) const;
    /// How many units of the picture one unit of the world takes up, at that point.
    float units_at(Vec3 point) const;

    /// From the world to the camera, and from there to the picture (−1 to 1, y up), for a picture of that shape.
    Mat4 view_matrix() const;
    Mat4 projection_matrix(float aspect) const;

protected:
    std::unique_ptr<Node3D> copy_self() const override;

private:
    Lens _lens;
};
