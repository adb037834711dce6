#pragma once
#include "game/navigation/bottom_nav_bar.h"

/// Stands for a screen that the game does not have yet.
class ComingSoonScreen : public Control {
public:
    static constexpr std::string_view SCENE = "scenes/ui/coming_soon_screen";

    static constexpr char SOON[] = "Bientôt disponible";

    /// `title_text`: what will be here. Above the bar of the main screens when it is one of them.
    explicit ComingSoonScreen(std::string title_text = SOON, std::string icon = "emoji_dice",
        std::optional<BottomNavBar::Tab> tab = std::nullopt);
};
