#pragma once
#include "engine/world/node3d.h"

/// A camera that looks along its −z axis. Points in its picture are in the units of the `WorldView` that it belongs to,
/// counted from the upper left corner.
class Camera : public Node3D {
public:
    struct Lens {
        bool is_orthographic = false;
        float fov = 50; ///< perspective: the vertical angle in degrees, whatever the picture's shape
        float size = 10; ///< orthographic: how much of the world is visible along the kept axis
        bool keeps_width = false; ///< the kept axis is the width instead of the height
        Vec2 shift{0}; ///< moves the camera to its right and up, without turning it
        float near = 0.05f;
        float far = 200;
        bool operator==(const Lens&) const = default;
    };
    const Lens& lens() const { return _lens; }
    void set_lens(const Lens& lens);
    void set_fov(float degrees);

    /// Shows its world through this camera from now on. Otherwise, the first camera in the world is used.
    void make_current();
    bool is_current() const;

    /// Returns where a point of the world appears in the picture.
    Vec2 project(Vec3 point) const;
    bool is_behind(Vec3 point) const;
    /// Returns the ray from the camera through a point of the picture.
    Ray ray(Vec2 point) const;
    /// Returns how many units of the picture one unit of the world takes up at that point.
    float units_at(Vec3 point) const;

    /// The matrices from the world to the camera, and from there to a picture with that aspect ratio (−1 to 1, y up).
    Mat4 view_matrix() const;
    Mat4 projection_matrix(float aspect) const;

protected:
    std::unique_ptr<Node3D> copy_self() const override;

private:
    Lens _lens;
};
