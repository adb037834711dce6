#pragma once
#include "engine/gpu/texture.h"
#include "engine/world/meshes/mesh.h"
#include "engine/world/node3d.h"

/// Whether a flat picture turns towards the camera: not at all, only about the vertical axis, or completely.
enum class Facing { NONE, UPRIGHT, CAMERA };

/// A flat picture in the world, without light or shadow. Its front is towards +z.
class Sprite3D : public Node3D {
public:
    struct Picture {
        std::shared_ptr<Texture> texture;
        float pixel_size = 0.01f; ///< world units per pixel of the texture
        Vec2 pivot{0.5f, 0.5f}; ///< the point of the picture that is at the node's position, from the upper left
        Facing facing = Facing::NONE;
        Color tint;
        int columns = 1, rows = 1; ///< of frames in the texture, in reading order
        int frame = 0;
        bool is_seen_through_walls = false;
        int priority = 0; ///< sprites and other transparent surfaces are drawn in ascending order
        bool operator==(const Picture&) const = default;
    };
    const Picture& picture() const { return _picture; }
    void set_picture(Picture picture);
    void set_frame(int frame);
    void set_opacity(float opacity);

    /// The size in the world.
    Vec2 size() const;
    Bounds own_bounds() const override;

    /// Used by the renderer. Null without a texture.
    const std::shared_ptr<Mesh>& drawn_mesh() const { return _mesh; }
    const std::shared_ptr<Material>& drawn_material() const { return _material; }

protected:
    std::unique_ptr<Node3D> copy_self() const override;

private:
    Picture _picture;
    std::shared_ptr<Mesh> _mesh;
    std::shared_ptr<Material> _material;
};

/// A line of text in the world.
class Text3D : public Sprite3D {
public:
    struct Writing {
        std::string text;
        float font_size = 32; ///< in pixels
        Color color;
        float outline = 0; ///< in pixels
        Color outline_color{0, 0, 0, 1};
        bool operator==(const Writing&) const = default;
    };
    const Writing& writing() const { return _writing; }
    void set_writing(Writing writing);
    void set_text(std::string text);

protected:
    std::unique_ptr<Node3D> copy_self() const override;

private:
    Writing _writing;
};
