#pragma once
#include "engine/ui/containers.h"

class Button;
class ButtonGroup;

/// All drawn faces to choose one of.
class AvatarPickerGrid : public Flow {
public:
    static constexpr float TILE = 52, GAP = 8, PHOTO_INSET = 5;

    AvatarPickerGrid();
    /// Makes the faces; before, there are none.
    void ensure_built();
    int tile_count() const { return child_count(); }
    Button* tile_at(int index) const;
    int tiles_in_first_row() const;

    /// -1 when none is.
    int selected_index() const;
    /// As if the player had pressed it.
    void select(int index);
    void clear_selection();
    void set_interactive(bool interactive);

    Signal<int> selected;

private:
    std::shared_ptr<ButtonGroup> _group;
};
