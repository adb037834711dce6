#pragma once
#include "engine/ui/control.h"
#include "engine/world/world_view.h"

/// Shows a 3D world as one widget among others.
class WorldPicture : public Control {
public:
    WorldPicture();
    /// Shows the world that `view` takes pictures of; it may stand anywhere. Its picture is made as large as this
    /// control.
    void set_world(WorldView* view);
    WorldView* world() const { return _world.get(); }
    /// Makes a world of its own below this control.
    WorldView& make_world();
    /// Colours that the picture is multiplied with, at heights from 0 (its upper edge) to 1, where it must be calmer
    /// for what lies over it; as it is when empty.
    struct Tint {
        float height;
        Color color;
        bool operator==(const Tint&) const = default;
    };
    void set_tints(std::vector<Tint> tints);

protected:
    void draw(Canvas& canvas) override;
    void resize() override;

private:
    void _bring_up_to_date();

    Weak<WorldView> _world;
    std::shared_ptr<Texture> _texture;
    std::vector<Tint> _tints;
};

/// Shows `world` behind all controls of the window; it is as large as they have room from now on.
void show_behind_all(WorldView& world);
