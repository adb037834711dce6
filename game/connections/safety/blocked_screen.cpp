/*
 * Lists the blocked players, one row each, and lets the player unblock them after a question.
 * ready() subscribes to friends_updated and starts _load(), which refreshes the friends and then
 * calls _render(). _render() picks one of four views (account demand, loading, empty or list) and
 * copies the blocked players into _players, from which the rows are built by index. _unblock()
 * sends the request but doesn't redraw the list; that happens when friends_updated arrives.
 */
#include "game/connections/safety/blocked_screen.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/long_list.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/account_demand.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/safety/privacy_screen.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/kit/tray.h"

BlockedScreen::BlockedScreen()
    : ListPage("Joueurs bloqués"),
      _rows(list.add<Tray>().add<LongList>(
          [this](int index) {
              // The index counts into _players, so _render() has to replace _players before it
              // resets the list.
              const FriendRecord& player = _players[std::size_t(index)];
              const std::string name = service<PlayerIdentity>().resolve_entry(player);
              auto row = std::make_unique<ListRow>("", "Bloqué");
              row->set_player(name, player.id);
              row->set_tag("Débloquer"); // phones would leave out a meta text
              // The id and the name are captured by value, because `player` refers into _players,
              // which the next _render() overwrites.
              row->pressed.connect(this, [this, id = player.id, name] { _unblock(id, name); });
              return row;
          },
          0.f)),
      _status(add_part<Label>(deck, "StatusLabel", "Le déblocage n'a pas abouti. Réessayez.", "BodyS")),
      _question(add_part<ConfirmModal>(*this, "ConfirmModal"))
{
    _status.set_wrap(true);
    _status.set_text_align(HorizontalAlign::CENTER);
    empty.action_pressed.connect(this, &BlockedScreen::_handle_action);
}

void BlockedScreen::ready()
{
    service<SocialManager>().friends_updated.connect(this, &BlockedScreen::_render);
    _load();
}

Task<> BlockedScreen::_load()
{
    _render();
    co_await service<SocialManager>().refresh_friends_async();
    // Set whatever the refresh led to, so that the loading view ends in any case.
    _is_loaded = true;
    _render();
}

void BlockedScreen::_render()
{
    const auto& social = service<SocialManager>();
    if (!social.is_available())
        return show_empty(AccountDemand::words("Connectez-vous pour gérer les joueurs que vous avez bloqués."));
    if (!_is_loaded)
        return show_loading();
    _players = social.get_blocked();
    _rows.reset(int(_players.size()));
    if (_players.empty())
        return show_empty("block", "Vous n'avez bloqué personne",
            "Un joueur bloqué ne peut plus vous écrire, vous inviter, ni vous retrouver dans la recherche.",
            "Régler ma confidentialité");
    show_list();
}

Task<> BlockedScreen::_unblock(std::string user_id, std::string name)
{
    const auto answer = co_await _question.ask(tr("Débloquer %s ?", name),
        "Vous ne redeviendrez PAS amis : il faudra renvoyer une demande d'ami pour pouvoir rejouer ou discuter "
        "ensemble.",
        "Débloquer");
    if (answer != ConfirmModal::CONFIRMED)
        co_return;
    const CallResult freed = co_await service<SocialManager>().unblock_user_async(user_id);
    // The failure text is in the deck, so the deck appears after a failed call and hides again
    // after one that works.
    deck.set_visible(!freed.ok);
}

/// Opens the privacy settings, or returns to them if they are the previous screen: the two screens lead to each other,
/// and the way back should stay short.
void BlockedScreen::_handle_action()
{
    // The button of the empty view has two meanings: it answers the account demand while social
    // features are unavailable, and otherwise leads to the privacy settings.
    auto& nav = service<NavStack>();
    if (!service<SocialManager>().is_available())
        AccountDemand::answer(empty);
    else if (nav.peek() == PrivacyScreen::SCENE)
        nav.back();
    else
        nav.push(std::string(PrivacyScreen::SCENE));
}
