#pragma once
#include "engine/ui/icon.h"
#include <optional>
#include <vector>

/// Something that a player can express in a match. Its kind and id make the key by which decks and messages name it:
/// "throw:throw_tomato".
struct Reaction {
    enum Kind {
        STICKER, ///< a picture over his yard
        THROW, ///< flies to another seat
        ANIM, ///< a move of his pawns
        PHRASE,
        EMOJI,
    };
    Kind kind = STICKER;
    std::string id;
    std::string label; ///< French
    Icon icon;
    bool is_owned = true;
    std::string unlock_hint = {}; ///< French

    std::string key() const;
    /// "sticker", "throw", "anim", "phrase", "emoji"
    std::string_view kind_id() const;
    /// French
    const char* kind_name() const;
};

/// All reactions there are.
struct ReactionCatalog {
    /// Nothing for a key that names none.
    static std::optional<Reaction> resolve(std::string_view key);
    /// Stickers, throws, moves, phrases, emoji.
    static std::vector<Reaction> all_entries();
};
