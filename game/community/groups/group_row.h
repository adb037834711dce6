#pragma once
#include "engine/ui/containers.h"
#include "game/connections/online/calls/records.h"

class Button;
class GlyphBox;
class Label;
class NotificationBadge;

/// One of the player's groups, or an invitation to one, with its own buttons. The row only reports which button was
/// pressed: its owner performs the action, and calls `set_busy(false)` afterwards. Rows lie on a `Tray`.
class GroupRow : public Margin {
public:
    enum Context { GROUP, INVITATION };

    GroupRow();
    void setup(const GroupSummary& group);
    void setup(const GroupInvitation& invitation);
    /// Doesn't enable the button of a group that can't be joined any more.
    void set_busy(bool busy);

    /// The group's id, and "open", "accept" or "decline".
    Signal<std::string, std::string> action_pressed;

    // Texts that are the same everywhere
    static std::string name_of(const std::string& group_name);
    /// `silence` is returned for a group without messages.
    static std::string preview_of(const GroupSummary& group, const char* silence);

private:
    void enter() override;
    void _lay_out();
    void _show(Context context, std::string group_id, std::string avatar, const std::string& name);

    std::string _group_id;
    bool _is_joinable = true;
    GlyphBox& _avatar;
    Label& _name;
    NotificationBadge& _badge;
    Label& _subtitle;
    Box& _foot;
    Label& _meta;
    Button& _open;
    Button& _decline;
    Button& _accept;
};
