#pragma once
#include "engine/world/mesh_instance.h"
#include "game/table/board/hand/drag_destination.h"

/// Marks where a pawn can go: with a dot on a free cell, a ring around a pawn that it joins, and a red ring around one
/// that it captures. The mark at which the player aims grows and turns amber.
class MoveDestinationMarkers : public Node3D {
public:
    /// Replaces the former marks, which fade out. `dot_scale` enlarges the dots on small screens.
    void show_markers(const DragDestinations& landings, float dot_scale = 1);
    void clear_markers(bool immediate = false);
    /// Highlights a mark; -1 for none.
    void set_hover(int index);

    int get_marker_count() const { return int(_marks.size()); }
    int get_hover_index() const { return _hovered; }
    /// Returns null if there is no such mark.
    MeshInstance* get_marker_node(int index) const;

private:
    struct Mark {
        Weak<MeshInstance> node;
        Color color;
        float scale;
        float hover_scale;
        Tween motion;
    };
    void _look(Mark& mark, Color color, float scale);

    std::vector<Mark> _marks;
    int _hovered = -1;
};
