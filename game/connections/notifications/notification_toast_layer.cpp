/*
 * Keeps the stack of notices and decides whether an entry updates a card, joins the others or
 * pushes out the oldest. The cards time and delete themselves, so the layer only ever asks them to
 * dismiss. A press comes back through their signal and is passed on to the manager if the player
 * isn't busy.
 */
#include "game/connections/notifications/notification_toast_layer.h"
#include "game/connections/notifications/notification_manager.h"
#include "game/connections/notifications/notification_toast.h"
#include "game/connections/online/matches/match_link.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/part.h"

NotificationToastLayer::NotificationToastLayer()
    : _margin(add_part<Margin>(*this, "Margin")),
      _toasts(add_part<Column>(_margin, "ToastColumn"))
{
    // The layer covers the whole screen, so it and its containers must let presses through to what
    // lies beneath; only the cards take them.
    for (Control* part : std::initializer_list<Control*>{this, &_margin, &_toasts})
        part->set_pointer_mode(PointerMode::IGNORE);
    place(anchors::FULL);
    _margin.place(anchors::FULL);
}

void NotificationToastLayer::ready()
{
    Responsive::bind(this, &NotificationToastLayer::_place);
}

void NotificationToastLayer::_place()
{
    constexpr float GAP = 12;
    const Sides safe = Responsive::safe_insets();
    const float right = std::floor(safe.right) + GAP;
    // On a layer 320 wide without insets, the width is 288, the right margin 12 and the left one
    // 20. From a width of 352 on, the notice stays at 320.
    const float width = std::min(MAX_WIDTH, size().x - SIDE_GUTTER);
    _margin.set_margins({size().x - width - right, std::floor(safe.top) + GAP, right, 0});
}

/// Opens what the notice is about, but not during a match or while the player waits for one: an accidental press must
/// not end these. The notification stays in the inbox.
static void _open_screen(const NotificationEntry& entry)
{
    const auto state = service<NavStack>().read_state();
    const auto& matches = service<MatchLink>();
    // Once the match is won or lost, the connection may still exist but no longer holds the player
    // back.
    const bool is_waiting = !state.victory && (matches.is_connected_to_match() || matches.is_searching_ranked());
    if (!state.match && !state.confirm && !is_waiting)
        service<NotificationManager>().handle_notification_action(entry);
}

void NotificationToastLayer::show_notification(const NotificationEntry& entry, bool compact)
{
    if (NotificationToast* same = _of_group(entry.group_key))
        return same->update_grouped(entry);
    auto live = _toasts.all<NotificationToast>();
    // Fading notices no longer count. Otherwise the oldest could be one of them, and dismissing it
    // again would make no room.
    std::erase_if(live, std::mem_fn(&NotificationToast::is_dismissed));
    if (live.size() >= MAX_VISIBLE_TOASTS)
        live.front()->dismiss();
    auto& toast = _toasts.add<NotificationToast>();
    toast.pressed.connect(this, _open_screen);
    toast.setup(entry, compact);
}

void NotificationToastLayer::withdraw(const std::string& title)
{
    for (NotificationToast* toast : _toasts.all<NotificationToast>())
        if (toast->title() == title)
            toast->dismiss();
}

// An empty key means no group; without this check, all notices without a group would merge into
// one.
NotificationToast* NotificationToastLayer::_of_group(const std::string& group_key) const
{
    if (!group_key.empty())
        for (NotificationToast* toast : _toasts.all<NotificationToast>())
            if (toast->group_key() == group_key)
                return toast;
    return nullptr;
}
