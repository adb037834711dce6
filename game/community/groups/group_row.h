#pragma once
#include "engine/ui/containers.h"
#include "game/connections/online/calls/records.h"

class Button;
class GlyphBox;
class Label;
class NotificationBadge;

/// A group of the player, or one that he is invited to, with buttons of its own. It only tells which was pressed: its
/// owner does it, and calls `set_busy(false)` afterwards. Rows lie on a `Tray`.
class GroupRow : public Margin {
public:
    enum Context { GROUP, INVITATION };

    GroupRow();
    void setup(const GroupSummary& group);
    void setup(const GroupInvitation& invitation);
    /// A group that can't be joined any more stays so.
    void set_busy(bool busy);

    /// The group's id, and "open", "accept" or "decline".
    Signal<std::string, std::string> action_pressed;

    // The same texts everywhere
    static std::string name_of(const std::string& group_name);
    /// `silence` is for a group in which nobody has written yet.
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
