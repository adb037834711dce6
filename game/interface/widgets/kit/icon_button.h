#pragma once
#include "engine/ui/widgets/button.h"
#include "game/interface/theme/icons/icon_catalog.h"

/// A button that only shows an icon. Large enough for a finger.
class IconButton : public Button {
public:
    static constexpr float TOUCH = 48, ICON = 24;

    explicit IconButton(std::string_view icon = "", std::string variation = "IconButton")
        : Button("", std::move(variation))
    {
        IconCatalog::decorate_button(*this, "", icon, ICON);
        set_minimum_size(Vec2(TOUCH));
    }
};
