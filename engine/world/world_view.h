#pragma once
#include "engine/gpu/texture.h"
#include "engine/world/camera.h"

class Environment;
class WorldRenderer;

/// How much work it may be to draw a world. Changes take effect at once.
struct ViewQuality {
    float scale = 1; ///< share of the full resolution; the picture is enlarged smoothly
    int msaa = 4; ///< samples for each pixel: 1, 2 or 4
    bool fxaa = false; ///< smooths edges in the finished picture
    bool debanding = true; ///< hides the steps in soft gradients
    bool operator==(const ViewQuality&) const = default;
};

/// A 3D world, and the picture that its current camera takes. The world consists of everything below this node. The
/// window's view is a service, whose world consists of everything that isn't below another view.
///
/// The interface shows `texture()`, behind everything or inside a control. The picture is only drawn again when
/// something in the world has changed.
class WorldView : public Node {
public:
    enum class Update { ALWAYS, ONCE, OFF };

    WorldView();
    ~WorldView() override;
    /// Returns the view whose world contains `node`, or null.
    static WorldView* around(const Node& node);
    /// Returns the camera that `node` is seen through, or null.
    static Camera* camera_on(const Node& node);
    /// The node from which to walk through this world. Leave out what is below other views.
    const Node& top() const;

    /// The size is in interface units. The picture has `density` pixels per unit.
    void set_size(Vec2 size, float density = 1);
    Vec2 size() const { return _size; }
    Signal<> resized;
    /// ALWAYS: whenever something in the world has changed. ONCE turns into OFF after one picture. The last picture
    /// stays.
    void set_update(Update update);
    Update update() const { return _update; }
    /// Makes the background transparent, instead of showing the environment's.
    void set_transparent(bool transparent);
    void set_quality(const ViewQuality& quality);
    const ViewQuality& quality() const { return _quality; }

    /// Returns the camera that was set, else the first one in this world, or null.
    Camera* camera() const;
    void set_camera(Camera& camera);
    /// Returns the first one in this world, or null.
    Environment* environment() const;

    /// Updates the picture, and returns true if it has changed. Call this before showing `texture`.
    bool draw();
    /// Null before the first `draw`, and if there is no GPU.
    std::shared_ptr<Texture> texture() const;
    /// Returns the current picture, or an empty one if there is no GPU.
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
