/*
 * Lays out one row for either a group or an invitation, and supplies name and preview texts that
 * other lists can use. Both `setup` methods go through `_show`, which stores the id, switches the
 * buttons and redoes the layout, and then fill in their own texts. A button press makes the row
 * busy and emits its id with an action, and the owner ends this with `set_busy(false)`.
 */
#include "game/community/groups/group_row.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/connections/online/live_stats.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/notification_badge.h"
#include "game/interface/widgets/kit/part.h"
#include "game/shared/identity/group_rules.h"

std::string GroupRow::name_of(const std::string& group_name)
{
    return group_name.empty() ? tr("Groupe") : group_name;
}

// Without a preview the result is `silence`, without a sender's name the bare preview, and
// otherwise both, as in "Ami : Salut".
std::string GroupRow::preview_of(const GroupSummary& group, const char* silence)
{
    if (group.last_message_preview.empty())
        return tr(silence);
    return group.last_message_sender_name.empty()
        ? group.last_message_preview
        : tr("%s : %s", PlayerIdentity::translated(group.last_message_sender_name), group.last_message_preview);
}

// Turns a time in milliseconds into elapsed time, or into a date from seven days on. Days are
// spans of 86,400 seconds, not calendar days: 100,000 seconds give "hier", and 200,000 give
// 200,000 / 86,400 = 2, so "il y a 2 j".
static std::string _relative_time(std::int64_t at_ms)
{
    constexpr std::int64_t DAY = 86'400;
    const Clock& clock = Tree::current().clock();
    // A message time ahead of the local clock counts as 0 seconds ago instead of giving a negative
    // span.
    const std::int64_t passed = std::max<std::int64_t>(0, clock.unix_seconds() - at_ms / 1000);
    if (passed < DAY)
        return LiveStats::ago_text(int(passed));
    if (passed < 2 * DAY)
        return tr("hier");
    if (passed < 7 * DAY)
        return tr("il y a %d j", passed / DAY);
    const LocalTime day = clock.local_at(at_ms / 1000);
    return filled("%02d/%02d", day.day, day.month);
}

/// Adds the group's picture on the same disc as players' pictures.
static GlyphBox& _add_avatar(Row& row)
{
    auto& disc = row.add<PanelBox>("AvatarSurface");
    disc.set_minimum_size(Vec2(Avatar::S40));
    disc.set_vertical(Align::CENTER);
    return add_part<GlyphBox>(disc, "AvatarLabel");
}

// Each part is reached through parts made before it, for instance the badge through the parent of
// `_name`. Members are initialized in the order of their declaration, so moving the reference
// fields in the header can break this.
GroupRow::GroupRow()
    : _avatar(_add_avatar(add<Row>(12))),
      _name(add_part<Label>(_avatar.above<Row>()->add<Column>(0).add<Row>(8), "NameLabel", "", "RowTitle")),
      _badge(add_part<NotificationBadge>(*_name.parent(), "UnreadBadge")),
      _subtitle(add_part<Label>(*_name.above<Column>(), "SubtitleLabel", "", "Caption")),
      _foot(_name.above<Column>()->add<Box>()),
      _meta(add_part<Label>(_foot, "MetaLabel", "", "Caption")),
      _open(add_part<Button>(_foot.add<Flow>(Vec2(0)), "OpenButton", "Ouvrir", "CtaSecondary")),
      _decline(add_part<Button>(*_open.parent(), "DeclineButton", "Refuser", "FlatButton")),
      _accept(add_part<Button>(*_open.parent(), "AcceptButton", "Rejoindre", "CtaSecondary"))
{
    for (Control* part : std::initializer_list<Control*>{_name.above<Column>(), &_name, &_meta})
        part->set_horizontal(Align::FILL, 1);
    for (Label* label : {&_name, &_subtitle}) {
        label->set_translated(false);
        label->set_cut(true);
    }
    _meta.set_wrap(true);
    _badge.set_floating(false);
    _badge.set_vertical(Align::CENTER);
    _open.above<Flow>()->set_packing(Align::END);
    for (const auto& [button, action] :
        {std::pair(&_open, "open"), std::pair(&_accept, "accept"), std::pair(&_decline, "decline")})
        button->pressed.connect(this, [this, action] {
            // Comes before the signal, so a second press can't start the action twice, and a
            // handler that finishes at once can still enable the buttons again.
            set_busy(true);
            action_pressed.emit(_group_id, action);
        });
}

void GroupRow::enter()
{
    Responsive::bind(this, &GroupRow::_lay_out);
}

void GroupRow::_lay_out()
{
    const float edge = Responsive::is_narrow() ? 4 : 12; // otherwise, the buttons don't fit side by side
    set_margins({edge, 8, edge, 8});
    // An invitation shows two buttons and a group only one, so they use different tests for
    // stacking the foot. `_decline` is visible for invitations only.
    const bool is_crowded = _decline.is_visible() ? Responsive::is_compact() : Responsive::is_narrow();
    _foot.set_direction(is_crowded ? Box::COLUMN : Box::ROW);
}

void GroupRow::_show(Context context, std::string group_id, std::string avatar, const std::string& name)
{
    _group_id = std::move(group_id);
    _avatar.set_glyph(avatar.empty() ? GroupRules::DEFAULT_AVATAR : std::move(avatar));
    _name.set_text(name_of(name));
    _open.set_visible(context == GROUP);
    _accept.set_visible(context == INVITATION);
    _decline.set_visible(context == INVITATION);
    // `_lay_out` reads whether `_decline` is visible, so it has to run after the buttons have been
    // switched.
    _lay_out();
}

void GroupRow::setup(const GroupSummary& group)
{
    _show(GROUP, group.group_id, group.avatar, group.name);
    _subtitle.set_text(preview_of(group, "Aucun message — lance la conversation !"));
    std::string meta = tr("%d membre%s", group.member_count, group.member_count > 1 ? "s" : "");
    // Without a message time, this part is left out; a full line reads "5 membres · hier · Admin".
    if (group.last_message_at_ms > 0)
        meta += " · " + _relative_time(group.last_message_at_ms);
    if (group.role == GroupRules::ROLE_OWNER)
        meta += " · " + tr("Propriétaire");
    else if (group.role == GroupRules::ROLE_ADMIN)
        meta += " · " + tr("Admin");
    _meta.set_text(std::move(meta));
    _badge.set_count(group.unread_count);
}

void GroupRow::setup(const GroupInvitation& invitation)
{
    _show(INVITATION, invitation.group_id, "", invitation.group_name);
    _subtitle.set_text(invitation.invited_by_name.empty() ? tr("Vous avez été invité")
                                                          : tr("%s vous a invité", invitation.invited_by_name));
    _meta.set_text(invitation.joinable ? tr("%d / %d membres", invitation.member_count, GroupRules::MAX_GROUP_MEMBERS)
                                       : tr("Groupe indisponible"));
    _badge.set_count(0);
    _is_joinable = invitation.joinable;
    _accept.set_disabled(!_is_joinable);
    _accept.set_variation(_is_joinable ? "CtaSecondary" : "FlatButton");
}

void GroupRow::set_busy(bool busy)
{
    _open.set_disabled(busy);
    _accept.set_disabled(busy || !_is_joinable);
    _decline.set_disabled(busy);
}
