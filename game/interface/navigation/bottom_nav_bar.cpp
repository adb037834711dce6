/*
 * Builds the row of tab buttons with their badges and the line that marks the active tab. A tap
 * resets the navigation history to the chosen tab's scene, which has its own bar, so this bar's
 * line doesn't move. The bars hand over through `NavStack::last_tab`: a new bar reads the former
 * tab there, stores its own and slides its line across. Positions need a layout, so the line stays
 * hidden until `_slide_indicator`, started by `enter`, finds the button's width.
 */
#include "game/interface/navigation/bottom_nav_bar.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/navigation/nav_badges.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/notification_badge.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"

static constexpr float ICON = 24;
static constexpr float INDICATOR_HEIGHT = 4, INDICATOR_INSET = 20, INDICATOR_BOTTOM_GAP = 4;

namespace {

struct TabLook {
    const char *button, *badge, *label, *icon;
};

}

// Indexed by `Tab`, so the order must match the enum and `TARGET_SCENE`.
static constexpr TabLook LOOKS[] = {
    {"AccueilButton", "AccueilBadge", "Accueil", "home"},
    {"InventaireButton", "InventaireBadge", "Inventaire", "inventory"},
    {"SocialButton", "SocialBadge", "Social", "social"},
};

static Row& _add_row(Control& bar)
{
    add_part<Panel>(bar, "Surface", "NavBarPanel").place(anchors::FULL);
    auto& row = add_part<Row>(bar, "TabRow", 0);
    row.place(anchors::FULL);
    return row;
}

BottomNavBar::BottomNavBar(Tab active_tab)
    : _row(_add_row(*this)),
      _indicator(add_part<Panel>(*this, "ActiveIndicator", "NavIndicator")),
      _active(active_tab)
{
    place(anchors::BOTTOM_WIDE, {0, -HEIGHT, 0, 0});
    _indicator.set_pointer_mode(PointerMode::IGNORE);
    _indicator.hide();
    const auto group = std::make_shared<ButtonGroup>();
    for (int i = 0; i < 3; i++) {
        _buttons[i] = &add_part<Button>(_row, LOOKS[i].button, "", "NavTabButton");
        _buttons[i]->set_horizontal(Align::FILL, 1);
        _buttons[i]->set_group(group);
        _buttons[i]->set_tooltip(LOOKS[i].label);
        _buttons[i]->pressed.connect(this, [this, i] { _choose(Tab(i)); });
        _badge_places[i] = &_buttons[i]->add<Control>();
        _badge_places[i]->set_floating(true);
        _badge_places[i]->set_pointer_mode(PointerMode::IGNORE);
        _badges[i] = &add_part<NotificationBadge>(*_badge_places[i], LOOKS[i].badge);
    }
    _fit_labels();
    // The bar isn't in the tree yet, so this only sets the tab and its button. Badges and line
    // wait for `enter`.
    set_active_tab(active_tab);
}

void BottomNavBar::enter()
{
    NavBadges::watch_rewards(this, &BottomNavBar::_refresh_badges);
    NavBadges::watch_friend_requests(this, &BottomNavBar::_refresh_badges);
    _refresh_badges();
    _slide_indicator();
}

void BottomNavBar::set_active_tab(Tab active_tab)
{
    _active = active_tab;
    _buttons[active_tab]->set_on(true);
    _refresh_badges();
    _snap_indicator();
}

void BottomNavBar::_choose(Tab tab)
{
    if (tab == _active)
        return;
    _buttons[_active]->set_on(true); // until the other screen opens, which has a bar of its own
    if (auto* nav = find_service<NavStack>())
        nav->reset(std::string(TARGET_SCENE[tab]));
}

void BottomNavBar::_refresh_badges()
{
    if (!is_in_tree())
        return;
    // The count stands first in the condition so that it is read, and a rise is heard, on the
    // Accueil tab too, where the dot stays off.
    _badges[ACCUEIL]->set_dot(NavBadges::rewards_count() > 0 && _active != ACCUEIL);
    _badges[SOCIAL]->set_count(NavBadges::friend_requests_count());
}

void BottomNavBar::resize()
{
    _fit_labels();
    _snap_indicator();
}

/// Shows only the icons if there is no space for the names.
void BottomNavBar::_fit_labels()
{
    const auto set_labels_shown = [this](bool shown) {
        for (int i = 0; i < 3; i++)
            IconCatalog::decorate_button(*_buttons[i], shown ? LOOKS[i].label : "", LOOKS[i].icon, ICON);
    };
    // The names must be set before measuring, even if they were hidden: in a wider bar they may
    // fit again.
    set_labels_shown(true);
    // A width of 0 means that there is no layout yet, and the names stay. The right offset is
    // negative for an inset: a bar of 360 with offsets 10 and -10 leaves 340.
    if (size().x > 0 && _row.minimum_width() > size().x - _row.offsets().left + _row.offsets().right)
        set_labels_shown(false);
    for (int i = 0; i < 3; i++) {
        // The content is centred and begins with the icon. A natural width of 100 with margins of
        // 20 in total gives (20 - 100) / 2 = -40 from the middle, so the badge's place spans -40
        // to -13, slightly wider than the icon.
        const float left = (_buttons[i]->theme_box("normal").margin.total().x - _buttons[i]->natural_width()) / 2;
        _badge_places[i]->place(anchors::CENTER, {left, -ICON / 2 - 5, left + ICON + 3, 0});
    }
}

// ---------------------------------------------------------------------------------------------------------------------

std::optional<BottomNavBar::Stretch> BottomNavBar::_place_of(int tab) const
{
    const Control& button = *_buttons[std::size_t(tab)];
    if (button.size().x <= 0)
        return {};
    // A button of 120 gets a line of 80, with 20 left on each side. One of 30 would get -10, so
    // the line becomes 4 wide, still centred.
    const float width = std::max(button.size().x - 2 * INDICATOR_INSET, 4.f);
    return Stretch{_row.position().x + button.position().x + (button.size().x - width) / 2, width};
}

void BottomNavBar::_put_indicator(const Stretch& place)
{
    const float below = _row.offsets().bottom - INDICATOR_BOTTOM_GAP;
    _indicator.place(anchors::BOTTOM_LEFT, {place.left, below - INDICATOR_HEIGHT, place.left + place.width, below});
}

void BottomNavBar::_snap_indicator()
{
    if (const auto place = _place_of(_active); place && _indicator.is_visible() && !_slide.is_running())
        _put_indicator(*place);
}

Task<> BottomNavBar::_slide_indicator()
{
    co_await frames(2);
    const auto target = _place_of(_active);
    if (!target)
        co_return;
    auto* nav = find_service<NavStack>();
    // Stored even if nothing slides, so that the next bar knows this tab.
    const int former = nav ? std::exchange(nav->last_tab, _active) : -1;
    const auto origin = former >= 0 && !Motion::reduced() ? _place_of(former) : target;
    _put_indicator(origin.value_or(*target));
    _indicator.show();
    if (!origin || former == _active)
        co_return;
    // The lambda holds copies of both places, because the coroutine ends before the slide does.
    _slide = tween(this)
                 .value(0, 1,
                     [this, from = *origin, to = *target](double k) {
                         _put_indicator(
                             {std::lerp(from.left, to.left, float(k)), std::lerp(from.width, to.width, float(k))});
                     })
                 .over(MotionPresets::time(MotionPresets::TAB_CHANGE))
                 .curve(MotionPresets::curve_of(MotionPresets::TAB_CHANGE));
    _slide.finished().connect_once(this, [this] { _snap_indicator(); }); // the bar's width may have changed
}
