#pragma once
#include "engine/ui/containers.h"
#include "game/connections/notifications/notification_entry.h"

class NotificationToast;

/// The notices on the screen, in its upper right corner, with the newest at the bottom. There are at most two; a third
/// replaces the oldest.
class NotificationToastLayer : public Control {
public:
    static constexpr int MAX_VISIBLE_TOASTS = 2;
    static constexpr float MAX_WIDTH = 320, SIDE_GUTTER = 32; ///< of a notice

    NotificationToastLayer();
    /// Updates the notice of the same group, if there is one.
    void show_notification(const NotificationEntry& entry, bool compact);
    void withdraw(const std::string& title);
    bool has_live_group(const std::string& group_key) const { return _of_group(group_key) != nullptr; }

private:
    void ready() override;
    void resize() override { _place(); }
    void _place();
    NotificationToast* _of_group(const std::string& group_key) const;

    Margin& _margin;
    Column& _toasts;
};
