#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"

/// The keys of the eight reactions that the player has chosen for the wheel, see `Reaction`. The back end stores them
/// for the player's other devices.
///
/// A reaction that the player doesn't own, or not any more, stays in the deck. It is shown, but can't be used.
class ReactionDeck : public Node {
public:
    static constexpr std::size_t DECK_SIZE = 8;
    using Deck = std::array<std::string, DECK_SIZE>;
    static const Deck DEFAULT_DECK;

    const Deck& get_deck() const { return _deck; }
    /// Returns false if the player doesn't own the reaction. If it is in another slot, the two are swapped.
    bool set_slot(int slot, const std::string& key);
    /// Also emitted when the player owns something new.
    Signal<> deck_changed;

private:
    void ready() override;
    void _load();
    void _save() const;
    void _follow(const Json& view);
    Task<> _sync();
    Task<> _push();
    void _apply_remote_deck(const Json& remote);

    Deck _deck = DEFAULT_DECK;
    bool _is_dirty = false; ///< the back end doesn't have the latest deck yet
    bool _is_synced = false; ///< since the player has signed in
    bool _is_syncing = false, _is_pushing = false;
};
