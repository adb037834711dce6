/*
 * Keeps the player's deck in a file on the device and in step with the back end. `_load` reads,
 * migrates and repairs the file. After that, new states of the economy go through `_follow`, which
 * syncs until that has worked once since signing in, and then pushes what is still unsent.
 * `_is_dirty` ties this together: it marks a deck that the back end may lack, is saved with the
 * deck, and makes the local deck win. Slots are changed by swapping, so that no key is in the deck
 * twice.
 */
#include "game/talk/reactions/reaction_deck.h"
#include "engine/base/flow.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/talk/reactions/reaction.h"

static constexpr char SAVE_PATH[] = "reactions.json";
static constexpr int DECK_VERSION = 3;

const ReactionDeck::Deck ReactionDeck::DEFAULT_DECK{"sticker:sticker_laugh", "phrase:easy", "sticker:sticker_watching",
    "phrase:seriously", "anim:anim_dance", "phrase:nice", "throw:throw_tomato", "phrase:gg"};

void ReactionDeck::ready()
{
    // Loaded before connecting, so that `_follow` finds the saved deck and its dirty flag.
    _load();
    service<EconomyManager>().server_state_applied.connect(this, &ReactionDeck::_follow);
}

bool ReactionDeck::set_slot(int slot, const std::string& key)
{
    const auto reaction = ReactionCatalog::resolve(key);
    if (slot < 0 || slot >= int(DECK_SIZE) || !reaction || !reaction->is_owned)
        return false;
    std::string& place = _deck[std::size_t(slot)];
    if (place == key)
        return true;
    // With A in slot 0 and B in slot 3, putting B in slot 0 moves A to slot 3. This has to happen
    // before `place` is overwritten.
    if (const auto elsewhere = std::ranges::find(_deck, key); elsewhere != _deck.end())
        *elsewhere = place;
    place = key;
    // Set before saving, so that a change that couldn't be sent is still known as unsent after a
    // restart.
    _is_dirty = true;
    _save();
    deck_changed.emit();
    _push();
    return true;
}

// ---------------------------------------------------------------------------------------------------------------------
// On this device

/// Adds a throw and a move to decks that were saved before these kinds of reactions existed.
static void _migrate(std::vector<std::string>& deck, int version)
{
    const auto end = deck.begin() + std::ptrdiff_t(std::min(deck.size(), ReactionDeck::DECK_SIZE));
    // If `old` isn't in the deck, a required reaction takes the last slot.
    const auto replace = [&](const char* fresh, const char* old, bool is_required) {
        auto place = std::find(deck.begin(), end, old);
        if (place == end && is_required && !deck.empty())
            place = end - 1;
        if (place != end && std::ranges::find(deck, fresh) == deck.end())
            *place = fresh;
    };
    if (version < 2)
        replace("throw:throw_tomato", "sticker:provocation_default", true);
    if (version < 3)
        replace("anim:anim_dance", "emoji:😭", false);
}

/// Replaces unknown and repeated reactions with those of the default deck.
static ReactionDeck::Deck _completed(const std::vector<std::string>& saved)
{
    ReactionDeck::Deck deck;
    const auto is_free = [&](const std::string& key) { return std::ranges::find(deck, key) == deck.end(); };
    for (std::size_t i = 0; i < std::min(saved.size(), deck.size()); i++)
        if (is_free(saved[i]) && ReactionCatalog::resolve(saved[i]))
            deck[i] = saved[i];
    for (std::size_t i = 0; i < deck.size(); i++)
        if (deck[i].empty()) {
            const auto& own = ReactionDeck::DEFAULT_DECK[i];
            // There is always a free default: the default deck has eight different keys, and while
            // this slot is empty, at most seven of them can be in use.
            deck[i] = is_free(own) ? own : *std::ranges::find_if(ReactionDeck::DEFAULT_DECK, is_free);
        }
    return deck;
}

void ReactionDeck::_load()
{
    const auto saved = user_folder().read_json(SAVE_PATH);
    if (!saved)
        return;
    _is_dirty = bool_in(*saved, "deck_dirty");
    const int version = int32_in(*saved, "version", 1);
    std::vector<std::string> deck;
    // A value that isn't a string becomes "", which keeps the later keys in their slots.
    // `_completed` fills the gap.
    for (const Json& key : list_in(*saved, "deck"))
        deck.push_back(key.is_string() ? key.get<std::string>() : "");
    _migrate(deck, version);
    _deck = _completed(deck);
    // Stores the new version, so that the migration doesn't run again on a deck that the player
    // has changed since.
    if (version < DECK_VERSION)
        _save();
}

void ReactionDeck::_save() const
{
    user_folder().write_json(SAVE_PATH, {{"version", DECK_VERSION}, {"deck", _deck}, {"deck_dirty", _is_dirty}});
}

// ---------------------------------------------------------------------------------------------------------------------
// On other devices

void ReactionDeck::_follow(const Json& view)
{
    if (view.empty()) { // the player has signed out
        _deck = DEFAULT_DECK;
        _is_dirty = _is_synced = false;
        user_folder().remove(SAVE_PATH);
    } else if (_is_synced)
        _push(); // the last attempt may have failed
    else
        _sync();
    deck_changed.emit();
}

/// Called once after signing in. Changes on this device win over those on others.
Task<> ReactionDeck::_sync()
{
    auto& transport = service<BackendTransport>();
    if (_is_synced || _is_syncing || !transport.is_authenticated())
        co_return;
    Raised syncing(_is_syncing);
    // Remembered to notice a change of account during the call. The reply mustn't touch the next
    // player's deck.
    const std::string player = transport.get_user_id();
    if (!_is_dirty) {
        const Json reply = co_await transport.economy_rpc_async("reactions_deck_get");
        if (!bool_in(reply, "ok") || player != transport.get_user_id())
            co_return; // the next state of the economy tries again
        const Json deck = reply.value("deck", Json());
        // The player may have changed the deck during the call, so the flag is checked again. If
        // the back end has no deck of the right size, the local one is marked as unsent and
        // `_push` uploads it.
        if (!_is_dirty && deck.is_array() && deck.size() == DECK_SIZE)
            _apply_remote_deck(deck);
        else
            _is_dirty = true;
    }
    _is_synced = true;
    syncing.lower();
    _push();
}

Task<> ReactionDeck::_push()
{
    auto& transport = service<BackendTransport>();
    if (_is_pushing || !transport.is_authenticated())
        co_return;
    Raised pushing(_is_pushing);
    const std::string player = transport.get_user_id();
    while (_is_dirty) {
        // The copy shows whether the deck was changed during the call. If so, the flag stays up
        // and the loop sends the newer deck. It also stays up if the call fails, and `_follow`
        // leads to another attempt.
        const Deck sent = _deck;
        const Json reply = co_await transport.economy_rpc_async("reactions_deck_set", {{"deck", sent}});
        if (!bool_in(reply, "ok") || player != transport.get_user_id())
            co_return;
        _is_dirty = _deck != sent;
        _save();
    }
}

void ReactionDeck::_apply_remote_deck(const Json& remote)
{
    const Deck before = _deck;
    for (std::size_t i = 0; i < DECK_SIZE; i++) {
        const std::string key = remote[i].is_string() ? remote[i].get<std::string>() : "";
        // An unknown key leaves the slot as it is, so the deck has no gaps.
        if (!ReactionCatalog::resolve(key))
            continue;
        if (const auto elsewhere = std::ranges::find(_deck, key); elsewhere != _deck.end())
            *elsewhere = _deck[i];
        _deck[i] = key;
    }
    _save();
    if (_deck != before)
        deck_changed.emit();
}
