#pragma once
#include "engine/ui/control.h"

/// Where the player chooses what stands beside his name: his country.
class CustomizationScreen : public Control {
public:
    static constexpr std::string_view SCENE = "scenes/ui/customization/customization_screen";

    CustomizationScreen();
};
