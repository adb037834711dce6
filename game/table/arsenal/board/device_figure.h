#pragma once
#include "engine/world/mesh_layer.h"
#include "game/ludo/arsenal_rules/board_objects.h"
#include "game/table/arsenal/board/device_prop.h"

/// A device on all its cells. An arc of dots connects two portals.
class DeviceFigure : public Node3D {
public:
    explicit DeviceFigure(const BoardObjects::Device& device);
    /// Identifies a device by kind, owner and cells, as in "portails:0:5,14".
    static std::string device_key(ItemId kind, int owner, const Few<int, 2>& cells);

    const ItemId kind;
    const int owner;
    const Few<int, 2> cells;
    bool stands_on(int ring_index) const;

    void drop_in();
    void set_gauge(int total, int left);
    void move(double time, double seconds, const std::vector<Vec3>& pawn_feet);
    /// Plays the device's effect and removes the device. Waves and sparks are added to `stage`.
    void trigger(int ring_index, bool is_blocked, Node& stage);
    void vanish(double seconds = 0.35);

    /// When the match removed the device, in seconds of the view's animation; -1 if the device still exists. A removed
    /// device stays visible until the board has shown what became of it.
    double pending_since = -1;

private:
    void _make_link();
    void _light_link(double time);

    std::vector<DeviceProp*> _props;
    MeshLayer* _link = nullptr; ///< only for portals
};
