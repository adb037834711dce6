#pragma once
#include "engine/ui/control.h"
#include "engine/world/world_view.h"

/// A control that shows a 3D world.
class WorldPicture : public Control {
public:
    WorldPicture();
    /// Shows the picture of `view`, which may be anywhere in the tree. The picture gets the size of this control.
    void set_world(WorldView* view);
    WorldView* world() const { return _world.get(); }
    /// Creates a new world below this control, and shows it.
    WorldView& make_world();
    /// A colour that the picture is multiplied with at a height from 0 (its upper edge) to 1. Tints make the picture
    /// calmer behind other controls. Without any, it is shown as it is.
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

/// Shows `world` behind all controls of the window, and keeps the world's picture as large as the window.
void show_behind_all(WorldView& world);
