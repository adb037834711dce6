/*
 * Shows one entry as a card that closes itself. The owner adds it to the tree and calls setup()
 * once, which fills in the texts and starts the lifetime; update_grouped() then swaps the entry in
 * place. A timeout and a press both end in dismiss(), which marks the card at once but deletes it
 * only after the fade. Until then it is still a child of its container, so others have to ask
 * is_dismissed().
 */
#include "game/connections/notifications/notification_toast.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/display/notices.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/elevation.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/hasty_tap.h"
#include "game/interface/widgets/motion/motion_presets.h"

namespace {

// How a kind of notice looks. `accent` is the name of a color token, which is resolved when the
// notice is filled in.
struct ToastLook {
    std::string_view kind;
    const char *icon, *accent;
};

}

// Returns null for an unknown kind, so that the caller can try the next one.
static const ToastLook* _find_look(std::string_view kind)
{
    static constexpr ToastLook LOOKS[] = {
        {"MESSAGES", "ic_message", "accent_info"},
        {"SOCIAL", "ic_friends", "accent_success"},
        {"GROUP", "ic_group", "accent_success"},
        {"GAME", "ic_die", "accent_primary"},
        {"REWARD", "ic_gift", "accent_primary"},
        {"MISSION", "ic_rewards", "accent_primary"},
        {"SYSTEM", "ic_notification", "accent_warning"},
        {"LOCAL", "ic_check", "accent_success"},
        {Notices::ERROR, "ic_alert", "accent_danger"},
        {Notices::MATCH_LOST, "ic_alert", "accent_danger"},
    };
    const auto found = std::ranges::find(LOOKS, kind, &ToastLook::kind);
    return found == std::end(LOOKS) ? nullptr : found;
}

// Tries the entry's own kind first, then one derived from its type, then its category. An entry of
// type GROUP_ROLE_CHANGED whose kind isn't in the table gets the look of "GROUP", whatever its
// category. The last resort has to stay in the table, since its result is used without a check.
static const ToastLook& _look_of(const NotificationEntry& entry)
{
    // GROUP_MESSAGE has to be tested before the prefix, which it shares. An empty result matches
    // no look and is passed over.
    const char* by_type = entry.type == "GROUP_MESSAGE" ? "MESSAGES"
        : entry.type.starts_with("GROUP")               ? "GROUP"
        : entry.type == "REWARD"                        ? "REWARD"
                                                        : "";
    for (const std::string_view kind :
        {std::string_view(entry.kind), std::string_view(by_type), std::string_view(entry.category)})
        if (const ToastLook* look = _find_look(kind))
            return *look;
    return *_find_look("LOCAL");
}

static Row& _add_row(PanelBox& toast)
{
    return toast.add<Margin>(Sides::both(14, 10)).add<Row>(12);
}

// The members are built in the order of their declaration, and each needs the one before: the
// title's column goes into the row that holds the badge, and the body goes into the title's
// column. Reordering the fields in the header would break this.
NotificationToast::NotificationToast()
    : PanelBox("Surface2"),
      _badge(add_part<PanelBox>(_add_row(*this), "IconBadge")),
      _icon(add_part<GlyphBox>(_badge.add<Margin>(6.f), "Icon")),
      _title(add_part<Label>(_badge.parent()->add<Column>(0), "TitleLabel", "", "BodyM")),
      _body(add_part<Label>(*_title.parent(), "BodyLabel", "", "Caption"))
{
    set_pointer_shape(PointerShape::HAND);
    _badge.set_vertical(Align::CENTER);
    auto& texts = *_title.above<Column>();
    texts.set_horizontal(Align::FILL, 1);
    texts.set_vertical(Align::CENTER);
    for (Label* label : {&_title, &_body}) {
        label->set_translated(false); // they may contain players' names
        label->set_wrap(true);
        label->set_most_lines(2);
    }
    _lifetime.timeout.connect(this, &NotificationToast::dismiss);
}

void NotificationToast::setup(NotificationEntry entry, bool compact)
{
    _entry = std::move(entry);
    _body.set_most_lines(compact ? 1 : 2);
    _show(_entry.body);
    MotionPresets::play_enter(*this, MotionPresets::SLIDE_DOWN);
    ignore_hasty_taps(*this);
    // A lost match starts no timer here, so this notice stays until somebody reacts.
    if (_entry.kind == Notices::MATCH_LOST)
        _wait_for_reader();
    else
        _lifetime.start(compact ? LIFETIME_COMPACT_SEC : LIFETIME_SEC, false, Pace::REAL);
}

void NotificationToast::update_grouped(NotificationEntry entry)
{
    // The count starts at 1 for the entry from setup(), so the first update already speaks of 2.
    // The title becomes that of the newest entry, while the body gives way to the number.
    _entry = std::move(entry);
    _count++;
    const bool is_message = _look_of(_entry).kind == "MESSAGES";
    _show(tr(is_message ? "%d nouveaux messages" : "%d nouvelles notifications", _count));
}

void NotificationToast::_show(const std::string& body)
{
    // Looked up again on each call, because a newer entry of the group can have another look.
    const ToastLook& look = _look_of(_entry);
    const Color accent = Tokens::color(look.accent);
    _title.set_text(_entry.title);
    set_optional_text(_body, body);
    _icon.set_icon_name(look.icon);
    _icon.set_tint(accent);
    _badge.override_theme("panel", StyleBox::flat(accent.with_alpha(0.18f), 18));
    Elevation::apply(*this, "Surface2", 2, "radius_m");
    StyleBox box = theme_box("panel");
    box.border = {4, 1, 1, 1};
    box.border_color = accent;
    override_theme("panel", box);
}

/// Keeps the notice until the next press or key, since nobody may be there to read it. Its time only starts then.
void NotificationToast::_wait_for_reader()
{
    tree().input().listen(*this, Input::FIRST, [this](const InputEvent& event) {
        const bool is_there = event.kind == InputEvent::Kind::PRESS || event.kind == InputEvent::Kind::KEY_DOWN;
        // Further presses don't restart a running time. One during the fade can start it again,
        // but dismiss() ignores the second timeout.
        if (is_there && !_lifetime.is_running())
            _lifetime.start(LIFETIME_SEC);
        return false;
    });
}

bool NotificationToast::pointer_event(const InputEvent& event)
{
    if (!event.is_tap_down() || _is_dismissed)
        return false;
    // Dismissing comes first, so the notice is already marked when the listeners run, and another
    // tap during the fade can't emit again.
    dismiss();
    pressed.emit(_entry);
    return true;
}

void NotificationToast::dismiss()
{
    // The order matters: outside the tree, the mark isn't set, so a later call can still dismiss
    // the notice.
    if (!is_in_tree() || std::exchange(_is_dismissed, true))
        return;
    tween(*this).opacity(0).over(FADE_SEC).finished().connect_once(this, [this] { queue_free(); });
}
