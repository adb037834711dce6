/*
 * Fetches the player's match history from the back end and turns its raw values into texts, icons
 * and colours. Each fetch checks is_available() first; without a full account it sends no request
 * and returns a failed result with the transport's account error, so callers handle both kinds of
 * failure alike. The label, icon and colour of a result come from one table, read through
 * _look_of().
 */
#include "game/community/standings/match_history_manager.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/interface/theme/tokens.h"
#include "game/ludo/match/game_events.h"

void MatchHistoryManager::ready()
{
    // Tells listeners that pages they have already fetched may lack the match that has just ended.
    service<GameEvents>().game_over.connect(this, [this] { history_invalidated.emit(); });
}

bool MatchHistoryManager::is_available() const
{
    const auto& transport = service<BackendTransport>();
    // Guests can be authenticated too, so both checks are needed.
    return transport.is_authenticated() && !transport.is_guest();
}

Task<MatchHistoryPage> MatchHistoryManager::fetch_page_async(std::string cursor)
{
    if (!is_available())
        co_return MatchHistoryPage{{false, service<BackendTransport>().account_trouble()}};
    co_return co_await service<BackendTransport>().fetch_match_history_async(PAGE_SIZE, std::move(cursor));
}

Task<MatchDetailsResult> MatchHistoryManager::fetch_details_async(std::string match_id, std::string cursor)
{
    if (!is_available())
        co_return MatchDetailsResult{{false, service<BackendTransport>().account_trouble()}};
    co_return co_await service<BackendTransport>().fetch_match_details_async(std::move(match_id), std::move(cursor));
}

Task<HeadToHeadResult> MatchHistoryManager::fetch_head_to_head_async(std::string user_id)
{
    if (!is_available())
        co_return HeadToHeadResult{{false, service<BackendTransport>().account_trouble()}};
    // An empty id or the player's own is refused here, without a request.
    if (user_id.empty() || user_id == service<BackendTransport>().get_user_id())
        co_return HeadToHeadResult{{false, "invalid_payload"}};
    co_return co_await service<BackendTransport>().fetch_head_to_head_async(std::move(user_id));
}

// ---------------------------------------------------------------------------------------------------------------------
// Texts, icons and colours

namespace {
struct ResultLook {
    std::string_view result;
    const char *label, *icon, *color;
};
}

static const ResultLook& _look_of(std::string_view result)
{
    // The last entry doubles as the fallback and must stay last. "DRAW" gives "Égalité", while a
    // result that isn't listed gives "Terminée", just as an empty one does.
    static constexpr ResultLook LOOKS[] = {
        {"WIN", "Victoire", "trophy", "accent_success"},
        {"LOSS", "Défaite", "cancel", "accent_danger"},
        {"DRAW", "Égalité", "cancel", "text_muted"},
        {"ABANDONED", "Abandon", "exit", "neutral_muted"},
        {"DISCONNECTED", "Déconnexion", "exit", "neutral_muted"},
        {"", "Terminée", "cancel", "text_muted"},
    };
    const auto found = std::ranges::find(LOOKS, result, &ResultLook::result);
    return found == std::end(LOOKS) ? LOOKS[std::size(LOOKS) - 1] : *found;
}

std::string MatchHistoryManager::mode_label(const std::string& game_mode)
{
    if (game_mode == "quick")
        return tr("Partie rapide");
    if (game_mode == "ranked")
        return tr("Classé");
    // Any mode that isn't listed gets the neutral "Partie".
    return tr(game_mode == "private" ? "Salon privé" : "Partie");
}

std::string MatchHistoryManager::result_label(const std::string& result)
{
    return tr(_look_of(result).label);
}

std::string_view MatchHistoryManager::result_icon(const std::string& result)
{
    return _look_of(result).icon;
}

Color MatchHistoryManager::result_color(const std::string& result)
{
    return Tokens::color(_look_of(result).color);
}

std::string MatchHistoryManager::format_duration(std::int64_t duration_ms)
{
    // 725,000 ms is 725 s, shown as "12:05". Minutes don't roll over into hours: 3,900,000 ms
    // gives "65:00".
    const std::int64_t seconds = duration_ms / 1000;
    return duration_ms <= 0 ? "—" : filled("%02d:%02d", seconds / 60, seconds % 60);
}

std::string MatchHistoryManager::format_when(std::int64_t unix_ms) const
{
    constexpr std::int64_t DAY = 86'400;
    if (unix_ms <= 0)
        return "";
    const Clock& clock = tree().clock();
    // Adds the zone's offset before dividing, so that days change at local midnight. Each moment
    // uses its own offset, which matters when the clocks have changed in between.
    const auto day_of = [&](std::int64_t at) { return (at + clock.zone_minutes_at(at) * 60) / DAY; };
    // Counts calendar days, not spans of 24 hours: at 00:10, a match from 23:50 is one day ago and
    // shows "Hier".
    const std::int64_t then = unix_ms / 1000, days_ago = day_of(clock.unix_seconds()) - day_of(then);
    const LocalTime when = clock.local_at(then);
    const std::string hour = filled("%02d:%02d", when.hour, when.minute);
    if (days_ago == 0)
        return tr("Aujourd'hui · %s", hour);
    if (days_ago == 1)
        return tr("Hier · %s", hour);
    // Also covers a time on a later day than the clock's, where days_ago is negative.
    return filled("%02d/%02d/%d", when.day, when.month, when.year);
}
