#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"

class Button;
class NotificationBadge;
class Panel;

/// The bar along the lower edge of the three main screens. A line marks the current tab. When a screen opens, the line
/// slides there from the tab of the previous screen.
class BottomNavBar : public Control {
public:
    enum Tab { ACCUEIL, INVENTAIRE, SOCIAL };
    static constexpr std::string_view TARGET_SCENE[] = {
        "scenes/ui/main_menu", "scenes/ui/inventory/inventory_screen", "scenes/ui/social/social_hub_screen"};
    static constexpr float HEIGHT = 64;

    explicit BottomNavBar(Tab active_tab = ACCUEIL);
    /// The tab of the screen that shows the bar.
    void set_active_tab(Tab active_tab);
    Tab active_tab() const { return _active; }

protected:
    void enter() override;
    void resize() override;
    void language_change() override { _fit_labels(); }

private:
    struct Stretch {
        float left, width;
    };

    void _fit_labels();
    void _choose(Tab tab);
    void _refresh_badges();
    Task<> _slide_indicator();
    /// The line's position under a tab, or nothing before the first layout.
    std::optional<Stretch> _place_of(int tab) const;
    void _put_indicator(const Stretch& place);
    /// Moves the line to the active tab at once, unless it is sliding there.
    void _snap_indicator();

    Row& _row;
    std::array<Button*, 3> _buttons{};
    std::array<Control*, 3> _badge_places{}; ///< above the buttons' icons
    std::array<NotificationBadge*, 3> _badges{};
    Panel& _indicator;
    Tween _slide;
    Tab _active;
};
