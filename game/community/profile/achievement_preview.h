#pragma once
#include "engine/ui/containers.h"

class Label;

/// A few of the player's feats; locked places until there are any.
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
