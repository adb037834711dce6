#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"

/// The eight reactions that the player has at hand, by their keys. The back end keeps them for his other devices.
///
/// One that is not his, or not any more, keeps its place: it is shown, but cannot be used.
class ReactionDeck : public Node {
public:
    static constexpr std::size_t DECK_SIZE = 8;
    using Deck = std::array<std::string, DECK_SIZE>;
    static const Deck DEFAULT_DECK;

    const Deck& get_deck() const { return _deck; }
    /// False when it is not his. One that lies elsewhere changes places with what was there.
    bool set_slot(int slot, const std::string& key);
    /// Also when he owns something that he did not.
    Signal<> deck_changed;

private:
    void ready() override;
    void _load();
    void _save() const;
    void _follow(const Json& view);
    Task<> _sync();
    Task<> _push();
    void _take_over(const Json& remote);

    Deck _deck = DEFAULT_DECK;
    bool _is_dirty = false; ///< the back end does not know it yet
    bool _is_synced = false; ///< since the player has come
    bool _is_syncing = false, _is_pushing = false;
};
