#pragma once
#include "engine/ui/containers.h"

class Button;
class ButtonGroup;

/// Lets the player choose one of the drawn avatars.
class AvatarPickerGrid : public Flow {
public:
    static constexpr float TILE = 52, GAP = 8, PHOTO_INSET = 5;

    AvatarPickerGrid();
    /// Creates the avatars; before, there are none.
    void ensure_built();
    int tile_count() const { return child_count(); }
    Button* tile_at(int index) const;
    int tiles_in_first_row() const;

    /// Returns -1 if none is selected.
    int selected_index() const;
    /// Has the same effect as if the player had pressed the avatar.
    void select(int index);
    void clear_selection();
    void set_interactive(bool interactive);

    Signal<int> selected;

private:
    std::shared_ptr<ButtonGroup> _group;
};
