/*
 * Turns a key such as "phrase:gg" into a full reaction with label, icon and ownership, and builds
 * the key of a reaction. Stickers, throws and moves come from their own catalogs, and the economy
 * says whether the player owns them. Phrases and emoji come from the chat catalog and count as
 * owned. `resolve` and `all_entries` share the same small builders, so a reaction looks the same
 * whichever way it was obtained.
 */
#include "game/talk/reactions/reaction.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/shared/goods/looks.h"
#include "game/shared/identity/game_chat_catalog.h"

// In the order of `Reaction::Kind`, because `kind_id` uses the kind as an index and `resolve`
// turns the place back into a kind. "throw" is at place 1, which is THROW.
static constexpr std::string_view KINDS[] = {"sticker", "throw", "anim", "phrase", "emoji"};
static constexpr const char* EMOJI_NAMES[] = {
    "Grimace", "Mort de rire", "Colère", "Trop cool", "En larmes", "En feu", "Bravo", "Crâne"};
// `_emoji` uses one place for both arrays, so a new emote needs a name here too.
static_assert(std::size(EMOJI_NAMES) == GameChatCatalog::EMOTES.size());

std::string_view Reaction::kind_id() const
{
    return KINDS[kind];
}

std::string Reaction::key() const
{
    return fmt::format("{}:{}", kind_id(), id);
}

const char* Reaction::kind_name() const
{
    switch (kind) {
    case STICKER:
        return "Sticker";
    case THROW:
        return "Projectile";
    case ANIM:
        return "Émote";
    default:
        return "Message";
    }
}

// ---------------------------------------------------------------------------------------------------------------------

static Reaction _of_good(Reaction::Kind kind, const Good& good)
{
    // Ownership is looked up when the reaction is built. A reaction that is kept doesn't notice a
    // later purchase.
    return {kind, good.id, good.display_name, IconCatalog::glyph_texture(good.id),
        service<EconomyManager>().owns(good.id), good.unlock_hint};
}

static Reaction _phrase(const GameChatCatalog::QuickChat& phrase)
{
    return {Reaction::PHRASE, std::string(phrase.id), phrase.label, IconCatalog::glyph_texture(phrase.icon)};
}

static Reaction _emoji(std::size_t place)
{
    const auto emoji = GameChatCatalog::EMOTES[place];
    return {Reaction::EMOJI, std::string(emoji), EMOJI_NAMES[place], IconCatalog::glyph_texture(emoji)};
}

/// Returns null if there is no such good of that kind.
static const Good* _find_good(Reaction::Kind kind, std::string_view id)
{
    switch (kind) {
    case Reaction::STICKER:
        return StickerCatalog::shared().find(id);
    case Reaction::THROW:
        return ThrowableCatalog::shared().find(id);
    default:
        return AnimatedEmoteCatalog::shared().find(id);
    }
}

/// Returns the kind and the id. Both are "" if the key has no colon.
static std::pair<std::string_view, std::string_view> _split_key(std::string_view key)
{
    // Only the first colon counts. Both views point into `key`, so they mustn't outlive it.
    const auto colon = key.find(':');
    if (colon == key.npos)
        return {};
    return {key.substr(0, colon), key.substr(colon + 1)};
}

std::optional<Reaction> ReactionCatalog::resolve(std::string_view key)
{
    const auto [kind_id, id] = _split_key(key);
    const auto* found = std::ranges::find(KINDS, kind_id);
    // Also catches a key without a colon, since its kind "" isn't in the list.
    if (found == std::end(KINDS))
        return {};
    const auto kind = Reaction::Kind(found - KINDS);
    if (kind == Reaction::PHRASE) {
        const auto* phrase = GameChatCatalog::find(id);
        return phrase ? std::optional(_phrase(*phrase)) : std::nullopt;
    }
    if (kind == Reaction::EMOJI) {
        const auto* emoji = std::ranges::find(GameChatCatalog::EMOTES, id);
        return emoji == GameChatCatalog::EMOTES.end()
            ? std::nullopt
            : std::optional(_emoji(std::size_t(emoji - GameChatCatalog::EMOTES.begin())));
    }
    // Only the three kinds of goods get this far, which is why `_find_good` can treat ANIM as its
    // default.
    const Good* good = _find_good(kind, id);
    return good ? std::optional(_of_good(kind, *good)) : std::nullopt;
}

std::vector<Reaction> ReactionCatalog::all_entries()
{
    // Of the stickers, only the provocations are listed. `resolve` has no such filter.
    std::vector<Reaction> all;
    for (const auto* sticker : StickerCatalog::shared().by_category(StickerDefinition::Category::PROVOCATION))
        all.push_back(_of_good(Reaction::STICKER, *sticker));
    for (const ThrowableDefinition& throwable : ThrowableCatalog::shared().all())
        all.push_back(_of_good(Reaction::THROW, throwable));
    for (const AnimatedEmoteDefinition& emote : AnimatedEmoteCatalog::shared().all())
        all.push_back(_of_good(Reaction::ANIM, emote));
    for (const auto& phrase : GameChatCatalog::QUICK_CHATS)
        all.push_back(_phrase(phrase));
    for (std::size_t place = 0; place < GameChatCatalog::EMOTES.size(); place++)
        all.push_back(_emoji(place));
    return all;
}
