/*
 * Shows one player and reports button presses as a pair of user id and action name. The context
 * given to setup() selects an entry of OFFERS, which supplies the texts and the actions of the two
 * main buttons. A press marks the row busy until its owner calls set_busy(false) or setup() again.
 * Being busy is kept apart from `_is_closed`, so that the end of an action doesn't enable a button
 * that is blocked for another reason. For friends, update_presence() can later change the status
 * and the block without a new setup().
 */
#include "game/community/people/friend_row.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/country_flag.h"
#include "game/interface/widgets/kit/part.h"

namespace {

struct Offer {
    const char *primary, *primary_action;
    const char *secondary = "", *secondary_action = "";
};

}

// Indexed by FriendRow::Context, so the entries must stay in the order of that enum. OUTGOING is 2
// and finds "Annuler" with "cancel"; its second text stays "", which means no second button.
static constexpr Offer OFFERS[] = {{"Jouer", "play", "Retirer", "remove"}, {"Accepter", "accept", "Refuser", "reject"},
    {"Annuler", "cancel"}, {"Ajouter", "add"}, {"Rejoindre", "invite_accept", "Refuser", "invite_decline"}};

static Row& _add_line(Row& row)
{
    return row.add<Column>(0).add<Row>(8);
}

/// The buttons are below the name, which may be long.
FriendRow::FriendRow()
    : _avatar(add_part<Avatar>(add<Row>(12), "Avatar")),
      _flag(add_part<CountryFlag>(_add_line(*_avatar.above<Row>()), "Flag")),
      _name(add_part<Label>(*_flag.parent(), "NameLabel", "", "RowTitle")),
      _foot(_flag.above<Column>()->add<Box>()),
      _dot(add_part<Panel>(_foot.add<Row>(6), "StatusDot", "StatusDotOffline")),
      _status(add_part<Label>(*_dot.parent(), "StatusLabel", "", "Caption")),
      _secondary(add_part<Button>(_foot.add<Flow>(Vec2(0)), "SecondaryButton", "", "FlatButton")),
      _primary(add_part<Button>(*_secondary.parent(), "PrimaryButton")),
      _more(add_part<Button>(*_secondary.parent(), "MoreButton", "", "FlatButton"))
{
    // The members above are initialised in the order in which the header declares them. Most find
    // their container through an earlier one, such as `_name` through `_flag`, so that order must
    // be kept.
    for (Control* part : std::initializer_list<Control*>{&_avatar, &_flag, &_dot, _dot.above<Row>()})
        part->set_vertical(Align::CENTER);
    for (Control* part : std::initializer_list<Control*>{_flag.above<Column>(), &_name, _dot.above<Row>(), &_status})
        part->set_horizontal(Align::FILL, 1);
    for (Label* label : {&_name, &_status}) {
        label->set_translated(false);
        label->set_cut(true);
    }
    _status.set_most_lines(2);
    _dot.set_minimum_size(Vec2(12));
    _foot.set_packing(Align::END);
    _secondary.above<Flow>()->set_packing(Align::END);
    IconCatalog::decorate_button(_more, "", "more", 24);
    // The context is read at the time of the press, so the action stays right when setup() gives
    // the row another context.
    _primary.pressed.connect(this, [this] { _act(OFFERS[_context].primary_action); });
    _secondary.pressed.connect(this, [this] { _act(OFFERS[_context].secondary_action); });
    // Doesn't pass through _act(): the row stays usable, and the owner has nothing to release.
    _more.pressed.connect(this, [this] { action_pressed.emit(_user_id, "more"); });
}

void FriendRow::enter()
{
    Responsive::bind(this, &FriendRow::_lay_out);
}

void FriendRow::_lay_out()
{
    const float edge = Responsive::is_narrow() ? 4 : 12; // otherwise, the buttons don't fit side by side
    // The third margin goes when the "more" button is shown: on a wide screen, a friend gets 12,
    // 8, 0, 8 and a search result 12, 8, 12, 8.
    set_margins({edge, 8, _more.is_visible() ? 0 : edge, 8});
    const bool is_crowded = _secondary.is_visible() && Responsive::is_compact();
    _foot.set_direction(is_crowded ? Box::COLUMN : Box::ROW);
}

void FriendRow::setup(std::string user_id, std::string display_name, Context context, PresenceManager::Status status,
    bool already_related, std::string subtitle, std::string blocked_reason)
{
    _user_id = std::move(user_id);
    _context = context;
    if (display_name.empty())
        display_name = service<PlayerIdentity>().resolve(_user_id);
    _avatar.set_identity(display_name);
    _avatar.set_user_id(_user_id);
    _flag.set_user_id(_user_id);
    _name.set_text(std::move(display_name));

    const bool is_friend = context == FRIEND, was_found = context == SEARCH_RESULT;
    const bool has_subtitle = (was_found || context == GAME_INVITATION) && !subtitle.empty();
    _status.set_text(has_subtitle ? std::move(subtitle) : "");
    _status.parent()->set_visible(is_friend || has_subtitle);
    _status.set_wrap(context == GAME_INVITATION);
    _dot.set_visible(is_friend);
    _more.set_visible(is_friend);
    set_optional_text(_secondary, OFFERS[context].secondary);
    // Reads which buttons are visible, so it has to follow the lines that show or hide them.
    _lay_out();

    const bool was_asked = was_found && already_related;
    // Requests must stay answerable or cancellable, and a player already asked shows that state
    // rather than a reason.
    if (was_asked || context == INCOMING || context == OUTGOING)
        blocked_reason.clear();
    const bool is_blocked = !blocked_reason.empty();
    _primary.set_text(was_asked ? "En attente" : was_found && is_blocked ? "Indisponible" : OFFERS[context].primary);
    _close(was_asked || is_blocked, blocked_reason);
    // Has to follow _close(), which sets the `_is_closed` that this call reads.
    set_busy(false);
    update_presence(status, blocked_reason);
}

void FriendRow::update_presence(PresenceManager::Status status, const std::string& blocked_reason)
{
    // Indexed by status, so the order must match PresenceManager::Status.
    static constexpr const char* DOTS[] = {"StatusDotOffline", "StatusDotOnline", "StatusDotAway", "StatusDotInGame"};
    if (_context != FRIEND)
        return;
    _dot.set_variation(DOTS[status]);
    _status.set_text(PresenceManager::status_label(status));
    _close(!blocked_reason.empty(), blocked_reason);
}

void FriendRow::_close(bool closed, const std::string& reason)
{
    _is_closed = closed;
    _primary.set_disabled(closed);
    _primary.set_tooltip(reason);
    _primary.set_variation(closed ? "FlatButton" : "CtaSecondary");
}

void FriendRow::set_busy(bool busy)
{
    _primary.set_disabled(busy || _is_closed);
    _secondary.set_disabled(busy);
}

const std::string& FriendRow::get_display_name() const
{
    return _name.text();
}

void FriendRow::_act(const char* action)
{
    // Comes before the signal, so that an owner who calls set_busy(false) while handling it has
    // the last word.
    set_busy(true);
    action_pressed.emit(_user_id, action);
}
