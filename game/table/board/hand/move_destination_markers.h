#pragma once
#include "engine/world/mesh_instance.h"
#include "game/table/board/hand/drag_destination.h"

/// Marks where a pawn can go: a dot on a free cell, a ring around one where it captures, in red, or joins another. The
/// one that is meant grows and turns amber.
class MoveDestinationMarkers : public Node3D {
public:
    /// In the place of those shown before, which fade away. `dot_scale` makes dots larger than on a large screen.
    void show_markers(const DragDestinations& landings, float dot_scale = 1);
    void clear_markers(bool immediate = false);
    /// -1 for none.
    void set_hover(int index);

    int get_marker_count() const { return int(_marks.size()); }
    int get_hover_index() const { return _hovered; }
    /// Nothing when there is none of that number.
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
