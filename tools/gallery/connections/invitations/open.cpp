/*
 * Registers scenes that lay an invitation, a notice or the offer of a rematch over a screen of the
 * game. _add() registers a builder that makes the known screen and gives it a Cover. Once the
 * screen is in the tree, the Cover calls the function it was given, which opens the modal or sends
 * the notice.
 */
#include "tools/gallery/connections/invitations/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/connections/invitations/game_invitation_modal.h"
#include "game/connections/invitations/rematch_modal.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/display/notices.h"
#include "game/interface/navigation/nav_stack.h"

/// Signs up first, as only players with an account can invite.
static Task<> _offer_rematch(Node* screen)
{
    // The modal opens only after the sign-up has ended. `screen` is used again then, so it has to
    // live at least that long.
    co_await service<NetworkManager>().signup_email_async("zoe@example.com", "12345678");
    screen->add<Layer>(NavStack::LAYER)
        .add<RematchModal>()
        .open({{"naim", "Naïm"}, {"marcel", "Grand-père Marcel"}, {"ines", "Inès"}});
}

namespace {

/// Adds something over its parent screen once that is open.
class Cover : public Node {
public:
    explicit Cover(void (*cover)(Node& screen)) : _cover(cover) { }

private:
    void ready() override
    {
        // Deferred, so that nothing is added while the screen is still getting ready. The function
        // receives the Cover itself, so the layers it adds become children of the Cover and go
        // away with the screen.
        tree().defer(*this, [this] { _cover(*this); });
    }
    void (*const _cover)(Node& screen);
};

}

static const GameInvitation INVITATION{.sender_name = "Grand-père Marcel", .player_count = 2, .joinable = true};

// An empty `fault` opens the invitation without an error. Otherwise the error is shown on the
// modal after it has been opened.
static void _invite(Node& screen, bool in_game, GameInvitation invitation = INVITATION, const char* fault = "")
{
    auto& modal = screen.add<Layer>(NavStack::LAYER + 1).add<GameInvitationModal>();
    modal.open(invitation, in_game);
    if (*fault)
        modal.show_error(fault);
}

/// Adds a scene that shows a known screen with something over it.
static void _add(const char* name, std::string_view below, void (*cover)(Node& screen))
{
    // The builder runs later, when the scene is opened. `below` is only a view, so its text has to
    // last as long as the registration; the callers pass constants.
    scenes::add(std::string("scenes/test/") + name, [below, cover] {
        auto screen = scenes::build(below);
        screen->add<Cover>(cover);
        return screen;
    });
}

void open_gallery_invitations(Tree&)
{
    constexpr auto HOME = NavStack::MAIN_MENU_SCENE, MATCH = NavStack::MATCH_SCENE;
    _add("invitation", HOME, [](Node& screen) { _invite(screen, false); });
    _add("invitation_late", HOME,
        [](Node& screen) { _invite(screen, false, INVITATION, "Cette partie est complète."); });
    _add("invitation_in_match", MATCH, [](Node& screen) { _invite(screen, true); });
    _add("link_in_match", MATCH, [](Node&) {
        service<Notices>().notify_local(
            "Invitation reçue", "Elle s'ouvrira quand tu auras quitté la partie en cours.", "LOCAL");
    });
    _add("rematch", HOME, [](Node& screen) { _offer_rematch(&screen); });
}
