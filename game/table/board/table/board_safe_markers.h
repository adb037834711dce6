#pragma once
#include "engine/world/node3d.h"
#include "game/ludo/rules/match_rules.h"

/// Marks the ring cells that the rules of this match protect: a gold star on safe cells, a ring on start cells.
class BoardSafeMarkers : public Node3D {
public:
    struct Marked {
        std::vector<int> safe;
        std::vector<int> start;
    };
    static Marked marked_ring_indices(const MatchRules& rules);

    BoardSafeMarkers();
    void refresh(const MatchRules& rules);
    int get_marker_count() const { return child_count(); }

private:
    void ready() override;
    void _add(std::string name, int ring_index, std::shared_ptr<class Mesh> mesh);
};
