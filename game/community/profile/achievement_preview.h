#pragma once
#include "engine/ui/containers.h"

class Label;

/// Shows a few of the player's achievements, or locked places if there are none.
class AchievementPreview : public Column {
public:
    static constexpr int PLACEHOLDER_SLOTS = 3;

    struct Achievement {
        bool unlocked = false;
        std::string icon = "trophy";
    };
    AchievementPreview();
    void setup(const std::vector<Achievement>& achievements);

private:
    void _add_slot(const Achievement& achievement);

    Label& _header;
    Row& _slots;
    Label& _note;
};
