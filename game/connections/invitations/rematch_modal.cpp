/*
 * Turns the players of the last match into a new room. open() builds a row for each target and
 * ticks those who can be invited, and the button's count follows the boxes. _propose() hands the
 * ticked ones to GameInvitationManager, shows who was reached, emits the new match id and closes.
 * _is_busy spans that request: it blocks a second proposal and dismissal, and tells leave()
 * whether a room has to be given up.
 */
#include "game/connections/invitations/rematch_modal.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/check_box.h"
#include "engine/ui/widgets/label.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/kit/part.h"

static std::string _name_of(const std::string& user_id, const std::string& display_name)
{
    return service<PlayerIdentity>().resolve(user_id, display_name);
}

RematchModal::RematchModal()
    : _introduction(lay_out(640).add<Label>("Les joueurs de la partie précédente. Choisissez qui inviter.", "BodyM")),
      _rows(add_part<Grid>(*content_box(), "Rows", 1, Vec2(24, 8))),
      _status(add_part<Label>(*content_box(), "StatusLabel", "", "BodyM")),
      _countdown(add_part<Label>(*content_box(), "CountdownLabel", "", "BodyS"))
{
    _introduction.set_wrap(true);
    _status.set_wrap(true);
    set_header("Revanche");
    set_actions("Proposer", "Annuler");
    primary_pressed.connect(this, &RematchModal::_propose);
    _next_second.timeout.connect(this, &RematchModal::_count_down);
}

void RematchModal::ready()
{
    Responsive::bind(this, [this] {
        _rows.set_columns(Responsive::pick(1, 2));
        _introduction.set_visible(Responsive::height_class() != DisplayMetrics::COMPACT);
    });
}

void RematchModal::open(const std::vector<Target>& targets, std::string_view variant)
{
    if (targets.empty())
        return;
    _variant = variant;
    // The choices hold plain pointers to widgets inside the rows, so both are emptied together.
    _choices.clear();
    _rows.free_children();
    for (const Target& target : targets)
        _add_choice(target);
    // The dialog opens even if invitations are unavailable, and then gives the reason in the
    // status line.
    const bool can_invite = service<GameInvitationManager>().is_available();
    set_optional_text(
        _status, can_invite ? "" : GameInvitationManager::map_error(service<BackendTransport>().account_trouble()));
    // Has to follow the rows, because it ends in _refresh_action(), which counts the ticked boxes.
    _set_busy(false);
    show();
}

void RematchModal::_add_choice(const Target& target)
{
    const std::string name = _name_of(target.user_id, target.display_name);
    const std::string reason = service<GameInvitationManager>().invite_blocked_reason(target.user_id);
    auto& row = _rows.add<Row>(12);
    row.set_horizontal(Align::FILL, 1);
    auto& box = row.add<CheckBox>(name);
    // The text is a player's name, which must not be looked up as a phrase.
    box.set_translated(false);
    box.set_cut(true);
    box.set_horizontal(Align::FILL, 1);
    // A blocked player stays visible but unticked and disabled, so _chosen() leaves them out; the
    // reason takes the place of the state.
    box.set_on(reason.empty());
    box.set_disabled(!reason.empty());
    box.toggled.connect(this, &RematchModal::_refresh_action);
    auto& state = row.add<Label>(reason.empty() ? "En attente" : reason, "BodyS");
    _choices.push_back({target, &box, &state});
}

std::vector<RematchModal::Target> RematchModal::_chosen() const
{
    std::vector<Target> chosen;
    for (const Choice& choice : _choices)
        if (choice.box->is_on())
            chosen.push_back(choice.target);
    return chosen;
}

void RematchModal::_refresh_action()
{
    const auto count = _chosen().size();
    // Three ticked boxes give "Proposer (3)"; none gives the plain word on a disabled button.
    primary_button()->set_text(count ? tr("Proposer (%d)", count) : "Proposer");
    primary_button()->set_disabled(!count || _is_busy);
}

void RematchModal::_set_busy(bool is_busy)
{
    _is_busy = is_busy;
    tertiary_button()->set_disabled(is_busy);
    _countdown.set_visible(is_busy);
    if (is_busy) {
        // One too many, because _count_down() subtracts before it shows: 31 becomes 30, so the
        // first text ends in "0:30".
        _seconds_left = EXPIRY_SECONDS + 1;
        _count_down();
        _next_second.start(1, true);
    } else
        _next_second.stop();
    _refresh_action();
}

void RematchModal::_count_down()
{
    // Reaching 0 changes just the text. The answer awaited in _propose() decides how the attempt
    // ends.
    _seconds_left = std::max(0, _seconds_left - 1);
    _countdown.set_text(tr("Expire dans 0:%02d", _seconds_left));
}

Task<> RematchModal::_propose()
{
    const std::vector<Target> chosen = _chosen();
    if (_is_busy || chosen.empty())
        co_return;
    set_optional_text(_status, "Création du salon…");
    _set_busy(true);
    // The player needs a seat too: one chosen player makes a room for 2, three make one for 4, as
    // far as the maximum allows.
    const int size = std::clamp(int(chosen.size()) + 1, 2, NetworkManager::MAX_QUICK_MATCH_PLAYERS);
    const auto rematch = co_await service<GameInvitationManager>().start_rematch_async(chosen, size, _variant);
    if (!rematch.ok) {
        set_optional_text(_status, GameInvitationManager::map_error(rematch.error));
        _set_busy(false);
        co_return;
    }
    _show_result(rematch);
    // Leaves time to read who is missing. The dialog is still busy during this pause, so leaving
    // now gives up the room.
    if (!rematch.failed.empty())
        co_await seconds(1.6);
    // Must come before dismiss(), which does nothing while busy, and before leave(), which would
    // give up the room just created.
    _is_busy = false;
    rematch_created.emit(std::string(rematch.match_id));
    dismiss();
}

void RematchModal::_show_result(const GameInvitationManager::Rematch& rematch)
{
    const auto show_state = [this](const std::string& user_id, const std::string& state) {
        std::ranges::find(_choices, user_id, [](const Choice& choice) {
            return choice.target.user_id;
        })->state->set_text(state);
    };
    // "Invité" can mean "guest" or "invited" in French, so the context tells translators which one
    // is meant.
    for (const std::string& user_id : rematch.invited)
        show_state(user_id, tr_context("revanche", "Invité"));
    std::string missing;
    for (const auto& failed : rematch.failed) {
        show_state(failed.user_id, "Injoignable");
        missing += (missing.empty() ? "" : ", ") + _name_of(failed.user_id, failed.display_name);
    }
    if (!missing.empty())
        _status.set_text(tr("Salon créé. Non invité(s) : %s", missing));
}

void RematchModal::dismiss()
{
    if (!_is_busy)
        ModalBase::dismiss();
}

void RematchModal::_dismiss()
{
    // Hidden at once, since the deletion is merely queued.
    hide();
    queue_free();
}

void RematchModal::leave()
{
    ModalBase::leave();
    auto* invitations = find_service<GameInvitationManager>();
    // The exchange clears the flag, so a second call can't give up the room again. The service may
    // already be gone, in which case there is nothing to tell.
    if (std::exchange(_is_busy, false) && invitations)
        invitations->give_up_room();
}
