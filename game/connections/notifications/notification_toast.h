#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"
#include "game/connections/notifications/notification_entry.h"

class GlyphBox;
class Label;

/// A notice: a card that is shown for a few seconds. Pressing it closes it and emits `pressed`.
class NotificationToast : public PanelBox {
public:
    static constexpr double LIFETIME_SEC = 4.5, LIFETIME_COMPACT_SEC = 2.5, FADE_SEC = 0.35;

    NotificationToast();
    /// With `compact`, the notice is smaller and shorter, because the player is busy with a match.
    void setup(NotificationEntry entry, bool compact);
    /// Replaces the entry with a newer one of the same group and shows their number. This doesn't prolong the notice.
    void update_grouped(NotificationEntry entry);
    const std::string& group_key() const { return _entry.group_key; }
    const std::string& title() const { return _entry.title; }

    /// Fades the notice out and deletes it.
    void dismiss();
    bool is_dismissed() const { return _is_dismissed; }
    Signal<NotificationEntry> pressed;

private:
    bool pointer_event(const InputEvent& event) override;
    void _show(const std::string& body);
    void _wait_for_reader();

    PanelBox& _badge;
    GlyphBox& _icon;
    Label& _title;
    Label& _body;
    NotificationEntry _entry;
    int _count = 1;
    Timer _lifetime;
    bool _is_dismissed = false;
};
