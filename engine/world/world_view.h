#pragma once
#include "engine/gpu/texture.h"
#include "engine/world/camera.h"

class Environment;
class WorldRenderer;

/// How much work the drawing of a world may be. Changes show at once.
struct ViewQuality {
    float scale = 1; ///< share of the full resolution, blown up smoothly
    int samples = 4; ///< for each pixel: 1, 2 or 4
    bool has_fxaa = false; ///< smooths edges in the finished picture
    bool has_debanding = true; ///< hides the steps in soft gradients
    bool operator==(const ViewQuality&) const = default;
};

/// A 3D world and the picture that its current camera takes. The world is all that stands below this node; that of the
/// window, whose view is a service, is all that stands below no other.
///
/// The interface shows `texture()`, behind everything or inside a control. The picture is drawn anew only when
/// something in the world has changed.
class WorldView : public Node {
public:
    enum class Update { ALWAYS, ONCE, OFF };

    WorldView();
    ~WorldView() override;
    /// The one whose world holds `node`, if any.
    static WorldView* around(const Node& node);
    /// The camera through which `node` is seen, if any.
    static Camera* camera_on(const Node& node);
    /// Where a walk through its world begins. What stands below another view is none of it.
    const Node& top() const;

    /// In interface units; the picture has `density` pixels for each.
    void set_size(Vec2 size, float density = 1);
    Vec2 size() const { return _size; }
    Signal<> resized;
    /// ONCE turns into OFF when that one picture is there. The last picture stays.
    void set_update(Update update);
    Update update() const { return _update; }
    /// Clear where nothing stands, instead of the environment's background.
    void set_transparent(bool transparent);
    void set_quality(const ViewQuality& quality);
    const ViewQuality& quality() const { return _quality; }

    Camera* camera() const;
    void set_camera(Camera& camera);
    /// The first one in this world, if any.
    Environment* environment() const;

    /// Brings the picture up to date; true when it has changed. Whoever shows it calls this first.
    bool draw();
    /// Nothing before the first `draw`, or without a graphics card.
    std::shared_ptr<Texture> texture() const;
    /// What the picture shows now; empty without a graphics card.
    Image read();

private:
    void _changed();
    template <class T> T* _first() const;

    std::unique_ptr<WorldRenderer> _renderer;
    Weak<Camera> _camera;
    Vec2 _size{0};
    float _density = 1;
    Update _update = Update::ALWAYS;
    bool _is_transparent = false;
    ViewQuality _quality;
};
