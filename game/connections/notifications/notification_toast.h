#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"
#include "game/connections/notifications/notification_entry.h"

class GlyphBox;
class Label;

/// A card that tells something in passing. A press leads to what it is about.
class NotificationToast : public PanelBox {
public:
    static constexpr double LIFETIME_SEC = 4.5, LIFETIME_COMPACT_SEC = 2.5, FADE_SEC = 0.35;

    NotificationToast();
    /// `compact`: short and small, as the player is busy with a match.
    void setup(NotificationEntry entry, bool compact);
    /// Another one of the same group takes its place, and they are counted. It goes no later for that.
    void update_grouped(NotificationEntry entry);
    const std::string& group_key() const { return _entry.group_key; }
    const std::string& title() const { return _entry.title; }

    /// It has said enough.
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
