/*
 * Caches the countries of other players by user id, and reads the player's own from the account.
 * country_for() answers at once from the cache and notes missing or outdated ids in _wanted. A
 * short timer then lets _flush() request them together. The answers, and the countries found in
 * friend, lobby and match data, go through learn(), which emits country_changed if the code
 * differs. learn() skips the player's own id, whose changes are found by _sync_my_country().
 */
#include "game/connections/countries/player_country_manager.h"
#include "engine/base/text.h"
#include "engine/files/assets.h"
#include "engine/gpu/texture.h"
#include "engine/images/codec.h"
#include "engine/scene/tree.h"
#include "game/connections/countries/flag_picture.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/shared/identity/country_catalog.h"

static NetworkManager& _network()
{
    return service<NetworkManager>();
}

void PlayerCountryManager::ready()
{
    _last_my_country = my_country();
    _next_flush.timeout.connect(this, [this] { _flush(); });
    NetworkManager& network = _network();
    network.account_refreshed.connect(this, &PlayerCountryManager::_sync_my_country);
    network.player_changed.connect(this, [this] {
        // Makes a running _flush() drop its answer, which was requested for the former player. The
        // cached countries stay, as they don't depend on who asks.
        _player.end_all();
        _wanted.clear();
        _failed_until.clear();
        _sync_my_country();
    });
    network.socket_connected.connect(this, [this] {
        // Marks the entries as outdated instead of erasing them, so that country_for() can still
        // return the old code until the new one arrives.
        for (auto& [user_id, entry] : _countries)
            entry.at_ms = 0;
        _failed_until.clear();
        _flush_soon();
    });
    service<SocialManager>().friends_updated.connect(this, &PlayerCountryManager::_learn_friends);
    auto& events = service<GameEvents>();
    events.net_match_started.connect(this, &PlayerCountryManager::_learn_from_match_start);
    events.net_lobby_state.connect(this, &PlayerCountryManager::_learn_from_lobby_state);
    events.net_country_updated.connect(this, &PlayerCountryManager::learn);
}

std::int64_t PlayerCountryManager::_now() const
{
    return tree().clock().milliseconds();
}

// ---------------------------------------------------------------------------------------------------------------------
// Asking

std::string PlayerCountryManager::country_for(const std::string& user_id)
{
    if (user_id.empty())
        return "";
    if (user_id == _network().get_user_id())
        return my_country();
    // country_for() may be called again and again for the same player, so an id that is already
    // waiting isn't added twice.
    if (_is_due(user_id) && std::ranges::find(_wanted, user_id) == _wanted.end()) {
        _wanted.push_back(user_id);
        _flush_soon();
    }
    const auto found = _countries.find(user_id);
    return found == _countries.end() ? "" : found->second.code;
}

bool PlayerCountryManager::_is_due(const std::string& user_id) const
{
    // A recent failure counts more than a missing or old entry. Otherwise each call of
    // country_for() would lead to another request while the back end fails.
    if (const auto failed = _failed_until.find(user_id); failed != _failed_until.end() && _now() < failed->second)
        return false;
    const auto found = _countries.find(user_id);
    // The test for 0 is needed because the clock counts from the start: two minutes in, 120,000 -
    // 0 is below REF_TTL_MS, and the entry would pass as fresh.
    return found == _countries.end() || found->second.at_ms <= 0 || _now() - found->second.at_ms > REF_TTL_MS;
}

/// Waits a moment, so that several players are asked for in one request.
void PlayerCountryManager::_flush_soon()
{
    if (!_next_flush.is_running())
        _next_flush.start(FLUSH_DELAY_SEC, false, Pace::REAL);
}

Task<> PlayerCountryManager::_flush()
{
    // The ids stay in _wanted. The running request starts the timer again when it ends, and a new
    // connection does so too.
    if (_flushing || !_network().is_authenticated())
        co_return;
    std::vector<std::string> ids = std::exchange(_wanted, {});
    // Since an id was queued, its country may have come from other data, or the id may have become
    // the player's own.
    std::erase_if(ids, [this](const std::string& id) { return !_is_due(id) || id == _network().get_user_id(); });
    if (ids.empty())
        co_return;
    Raised flushing(_flushing);
    const auto player = _player.now();
    const UserCountries answer = co_await _network().fetch_user_countries_async(ids);
    flushing.lower();
    if (!_wanted.empty())
        _flush_soon();
    // Checked only after the flag is lowered and the timer started, so that ids which the new
    // player needs are still requested.
    if (!player.is_current())
        co_return;
    for (const std::string& id : ids) {
        const auto found = answer.countries.find(id);
        if (found != answer.countries.end())
            learn(id, found->second);
        else if (answer.ok)
            learn(id, ""); // there is no such player
        // Has to follow learn(), which erases this entry. After a failed request nothing is
        // learned, and the id is due again in 30 seconds if someone asks for it.
        if (found == answer.countries.end())
            _failed_until[id] = _now() + RETRY_BACKOFF_MS;
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Learning

void PlayerCountryManager::learn(const std::string& user_id, std::string_view raw_code)
{
    if (user_id.empty() || user_id == _network().get_user_id())
        return;
    const std::string code = CountryCatalog::normalize(raw_code);
    // A player seen for the first time gets an entry with an empty former code. So "FR" is
    // announced as a change, but an empty code isn't.
    const std::string former = std::exchange(_countries[user_id], {code, _now()}).code;
    std::erase(_wanted, user_id);
    _failed_until.erase(user_id);
    _trim();
    // Emitted last, so that a handler that calls country_for() gets the new code and doesn't queue
    // the player again.
    if (code != former)
        country_changed.emit(user_id);
}

void PlayerCountryManager::_trim()
{
    if (_countries.size() <= MAX_ENTRIES)
        return;
    std::vector<std::pair<std::int64_t, std::string>> by_age;
    for (const auto& [user_id, entry] : _countries)
        by_age.emplace_back(entry.at_ms, user_id);
    // Drops a tenth at once, so that not every new player causes a sort: at 2001 entries the 200
    // oldest go, and the next trim comes 200 new players later.
    const auto oldest = by_age.begin() + MAX_ENTRIES / 10;
    std::ranges::nth_element(by_age, oldest);
    for (const auto& [at_ms, user_id] : std::ranges::subrange(by_age.begin(), oldest))
        _countries.erase(user_id);
}

void PlayerCountryManager::_learn_friends()
{
    // Goes through a copy, because learn() runs the handlers of country_changed during the loop.
    for (const FriendRecord& other : std::vector(service<SocialManager>().get_relations()))
        if (other.state != FriendRecord::BLOCKED)
            learn(other.id, other.country);
}

void PlayerCountryManager::_learn_from_match_start()
{
    const Json start = _network().last_match_start();
    const Json& countries = dictionary_in(start, "countries");
    // The countries are stored by seat and the seats by user id. dump() turns seat 2 into the key
    // "2". A seat without a country is skipped, so that a known code isn't overwritten with an
    // empty one.
    for (const auto& [user_id, seat] : dictionary_in(start, "seatOfUser").items())
        if (countries.contains(seat.dump()))
            learn(user_id, text_in(countries, seat.dump()));
}

void PlayerCountryManager::_learn_from_lobby_state()
{
    const Json countries = dictionary_in(_network().last_lobby_state, "countries");
    for (const auto& [user_id, code] : countries.items())
        learn(user_id, text_in(countries, user_id));
}

// ---------------------------------------------------------------------------------------------------------------------
// The player's own country

std::string PlayerCountryManager::my_country() const
{
    return CountryCatalog::normalize(_network().get_account_country());
}

std::string PlayerCountryManager::edit_block_reason() const
{
    return _network().is_authenticated() ? "" : "not_authenticated";
}

Task<CallResult> PlayerCountryManager::set_my_country_async(std::string code)
{
    const std::string country = CountryCatalog::normalize(code);
    if (_busy)
        co_return CallResult{false, "busy"};
    // An unknown code also normalizes to an empty one. Without this check it would remove the
    // player's country instead of being refused.
    if (country.empty() && !trimmed(code).empty())
        co_return CallResult{false, "invalid_country"};
    if (const std::string reason = edit_block_reason(); !reason.empty())
        co_return CallResult{false, reason};
    if (country == my_country())
        co_return CallResult{true};
    Raised busy(_busy);
    busy_changed.emit(true);
    const CountryChange change = co_await _network().set_account_country_async(country);
    // Lowered before the signal, so that a handler that calls is_busy() gets the same answer as
    // the signal's value.
    busy.lower();
    busy_changed.emit(false);
    if (!change.ok)
        co_return CallResult{false, change.error.empty() ? "network" : change.error};
    // Emits nothing if a refresh of the account has already reported the new country.
    _sync_my_country();
    _network().send_profile_refresh();
    co_return CallResult{true};
}

void PlayerCountryManager::_sync_my_country()
{
    // exchange() returns the former code, while the right side refers to the field, which holds
    // the new code by the time the two are compared.
    if (std::exchange(_last_my_country, my_country()) == _last_my_country)
        return;
    if (const std::string me = _network().get_user_id(); !me.empty())
        country_changed.emit(me);
    my_country_changed.emit();
}

// ---------------------------------------------------------------------------------------------------------------------

static std::string _flag_path(const std::string& country_code)
{
    // For MF, the French half of Saint Martin, the package has the flag of the Dutch half.
    return fmt::format("pictures/flags/{}.png", country_code == "MF" ? "fr" : lower(country_code));
}

Icon PlayerCountryManager::flag_icon(const std::string& country_code)
{
    if (!CountryCatalog::is_valid(country_code))
        return {};
    const auto [place, is_new] = _flags.try_emplace(country_code);
    Icon& flag = place->second;
    const std::string picture = _flag_path(country_code);
    // Tried only once per code. If there is no picture, the empty icon stays in _flags and the
    // files aren't searched again.
    if (is_new && assets::exists(picture)) {
        flag.texture =
            std::make_shared<Texture>(flag_picture(load_image(picture)), TextureOptions{.has_mipmaps = true});
        flag.size = flag.texture->size();
    }
    // Set at each call, so that a cached flag also gets the name that the catalog gives now.
    flag.name = CountryCatalog::display_name(country_code);
    return flag;
}
