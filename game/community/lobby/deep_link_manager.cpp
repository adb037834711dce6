/*
 * Turns an address from outside into at most one pending link and opens it once the player is
 * free. submit_url finds out the kind of link and _note stores it; neither opens anything.
 * try_open_pending does that and can be called at any time: it is triggered by the main menu, a
 * new connection, a return to the game and the retry timer. Each call opens the link, drops it, or
 * leaves it for a later trigger.
 */
#include "game/community/lobby/deep_link_manager.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/platform/device.h"
#include "game/community/lobby/link_targets.h"
#include "game/connections/invitations/invite_link.h"
#include "game/home/menus/online/mode_select_online.h"
#include "game/home/menus/terms/terms_acceptance.h"
#include "game/interface/display/notices.h"
#include "game/interface/navigation/nav_stack.h"

void DeepLinkManager::ready()
{
    _retry.timeout.connect(this, &DeepLinkManager::try_open_pending);
    // The player has accepted the terms, or has reconnected.
    service<NetworkManager>().online_ready.connect(this, &DeepLinkManager::try_open_pending);
    tree().scene_changed.connect(this, [this] {
        if (service<NavStack>().current_scene_path() == NavStack::MAIN_MENU_SCENE)
            try_open_pending();
    });
    if (auto* device = find_service<Device>())
        device->resumed.connect(this, &DeepLinkManager::_poll_intent);
    // `resumed` covers links that arrive while the game is running; this first poll covers the one
    // that started it.
    tree().defer(*this, [this] { _poll_intent(); });
}

static constexpr char SIGNS_OF_ADDRESSES[] = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789"
                                             "-._~:/?#[]@!$&'()*+,;=%";

/// False if the text contains more than one address: any address may contain one of the game's links.
static bool _is_one_address(const std::string& url)
{
    // If "://" occurs once, both searches find the same place; if it occurs twice, they differ and
    // the text is refused. Without any, both return npos, so an address without a scheme passes.
    // Blanks and line breaks aren't among the allowed signs.
    return url.find_first_not_of(SIGNS_OF_ADDRESSES) == url.npos && url.find("://") == url.rfind("://");
}

/// True for links to clubs and tournaments. They contain codes, too, even if the modules for them are missing.
static bool _leads_elsewhere(const std::string& url)
{
    const std::string address = lower(url);
    return std::ranges::any_of(std::array{"club", "tournoi"}, [&](const char* place) {
        return address.find(fmt::format("{}://{}", InviteLink::APP_SCHEME, place)) != address.npos;
    });
}

/// Returns null for rooms, and if the module for that kind of link is missing.
LinkTarget* DeepLinkManager::_target_of(Kind kind)
{
    if (kind == TOURNAMENT)
        return find_service<TournamentLinks>();
    return kind == CLUB ? find_service<ClubLinks>() : nullptr;
}

bool DeepLinkManager::submit_url(const std::string& url)
{
    if (!_is_one_address(url))
        return false;
    // Rooms come last. An address that a target recognises but finds no valid code in is refused
    // here, so that its code isn't taken for a room's.
    for (const Kind kind : {TOURNAMENT, CLUB}) {
        const LinkTarget* target = _target_of(kind);
        const std::string code = target ? target->code_in(url) : "";
        if (!code.empty())
            return _note(kind, code, url);
        if (target && target->looks_like_link(url))
            return false;
    }
    const std::string code = InviteLink::looks_like_link(url) ? InviteLink::extract_code(url) : "";
    // _leads_elsewhere matters if a module is missing: the loop has then skipped that kind, and
    // its link could pass for a room.
    return !code.empty() && !_leads_elsewhere(url) && _note(ROOM, code, url);
}

bool DeepLinkManager::_note(Kind kind, const std::string& code, const std::string& url)
{
    static constexpr const char* NAMES[] = {"le salon", "le club", "le tournoi"};
    // Compared before the fields are overwritten. The same link again renews its time and its
    // retries but keeps _is_announced, so the player isn't notified twice.
    const bool is_known = pending_code == code && _kind == kind;
    _kind = kind;
    _url = url;
    pending_code = code;
    if (!is_known) {
        _is_announced = false;
        log_info("DeepLinkManager: invitation reçue pour {} {}.", NAMES[kind], code);
    }
    _pending_since = tree().clock().milliseconds();
    _retries = 0;
    return true;
}

/// Phones report the same link each time they are asked, so only react to new ones.
void DeepLinkManager::_poll_intent()
{
    const Intent intent = intent_reader ? intent_reader() : Intent();
    // Without a key, the address itself identifies the event, so the same address twice in a row
    // counts as one.
    const std::string& key = intent.key.empty() ? intent.url : intent.key;
    // The exchange stores the key before the address is examined, so an unusable link is also
    // handled and logged just once.
    if (!key.empty() && key != std::exchange(_last_intent, key) && !intent.url.empty() && !submit_url(intent.url))
        log_info(
            "DeepLinkManager: Intent reçu, adresse sans code de salon ignorée : {}", text_part(intent.url, 0, 200));
    try_open_pending();
}

bool DeepLinkManager::pending_expired() const
{
    // The limit is 600 * 1000 = 600000 ms; a link of exactly that age is still valid.
    return double(tree().clock().milliseconds() - _pending_since) > PENDING_TTL_SEC * 1000;
}

std::string DeepLinkManager::busy_reason() const
{
    if (TermsAcceptance::is_required())
        return BUSY_TERMS;
    const auto state = service<NavStack>().read_state();
    if (state.busy)
        return BUSY_NAVIGATING;
    if (state.match)
        return BUSY_MATCH;
    const auto& network = service<NetworkManager>();
    return network.match_id.empty() && !network.is_searching_ranked() ? "" : BUSY_ONLINE;
}

void DeepLinkManager::try_open_pending()
{
    if (pending_code.empty() || _is_opening)
        return;
    // The player is already in the room that the link leads to.
    const bool is_there = _kind == ROOM && pending_code == service<NetworkManager>().private_match_code;
    if (is_there || pending_expired())
        return pending_code.clear();
    const std::string reason = busy_reason();
    // Changing screens is brief, so a timer tries again. A match or a search can last long, so the
    // player is told instead. For the terms nothing is done here, as online_ready calls this
    // method again.
    if (reason.empty())
        _get_online_and_open();
    else if (reason == BUSY_NAVIGATING)
        _try_later();
    else if (reason != BUSY_TERMS)
        _announce_wait();
}

/// If there is no connection, the screen that opens informs the player.
Task<> DeepLinkManager::_get_online_and_open()
{
    // While this is raised, other triggers return early from try_open_pending, so that the link
    // isn't opened twice.
    Raised opening(_is_opening);
    co_await service<NetworkManager>().ensure_online_ready_async();
    // Lowered before the check below, as try_open_pending would otherwise return at once. During
    // the wait, the link may have expired or been replaced, or the player may have become busy.
    opening.lower();
    if (has_pending() && busy_reason().empty())
        _open();
    else
        try_open_pending();
}

void DeepLinkManager::_open()
{
    static constexpr const char* NAMES[] = {"salon", "club", "tournoi"};
    log_info("DeepLinkManager: ouverture du {} {}.", NAMES[_kind], pending_code);
    _is_announced = false;
    _retries = 0;
    // Emptied before the screen changes, because that change can trigger try_open_pending again.
    const std::string code = std::exchange(pending_code, "");
    if (LinkTarget* target = _target_of(_kind))
        return target->open_link(_url);
    ModeSelectOnline::pending_join_code = code;
    service<NavStack>().reset(std::string(ModeSelectOnline::SCENE), {std::string(NavStack::MAIN_MENU_SCENE)});
}

void DeepLinkManager::_try_later()
{
    // At most 20 retries of 0.5 s each, so about 10 seconds. After that, the link waits for one of
    // the other triggers.
    if (_retry.is_running() || _retries >= RETRY_MAX)
        return;
    _retries++;
    _retry.start(RETRY_DELAY_SEC);
}

void DeepLinkManager::_announce_wait()
{
    if (std::exchange(_is_announced, true))
        return;
    if (auto* notices = find_service<Notices>())
        notices->notify_local("Invitation reçue", "Elle s'ouvrira quand tu auras quitté la partie en cours.", "LOCAL");
}
