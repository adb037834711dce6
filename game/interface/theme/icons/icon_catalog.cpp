/*
 * Turns a name into an icon, whatever its source: icons added at run time, currencies, emoji,
 * drawn outlines or the icon font. The public lookups all lead to _resolve, which checks the name,
 * looks in the cache and otherwise lets _make try the sources in turn. They differ in what they
 * accept beforehand and in whether they log a failure. Two maps are shared by all calls: the added
 * icons, which _make reads, and the cache of finished icons. Icons should therefore be added
 * before they are first requested, since a cached one is returned without another look at the
 * sources.
 */
#include "game/interface/theme/icons/icon_catalog.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/gpu/texture.h"
#include "engine/images/codec.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/text/fonts.h"
#include "engine/ui/widgets/button.h"
#include "game/interface/theme/icons/currency_icons.h"
#include "game/interface/theme/icons/outline.h"

namespace {

// One row of a lookup table. The views point to string literals, which live as long as the
// program.
struct Named {
    std::string_view name, value;
};

}

// Returns the value of the first row with exactly this name, or an empty view if there is none.
// Callers take an empty view for a miss, so no table may contain an empty value.
static std::string_view _find(std::span<const Named> table, std::string_view name)
{
    const auto found = std::ranges::find(table, name, &Named::name);
    return found == table.end() ? std::string_view() : found->value;
}

// ---------------------------------------------------------------------------------------------------------------------
// Icons of one colour

/// The names of these icons in the icon font. All others have the same name there.
static constexpr Named FONT_NAMES[] = {
    {"ad", "play-box-outline"},
    {"add", "plus"},
    {"antenna", "radio-tower"},
    {"back", "arrow-left"},
    {"block", "block-helper"},
    {"bolt", "flash"},
    {"build", "wrench"},
    {"cancel", "close-circle"},
    {"chart", "chart-bar"},
    {"chat", "forum"},
    {"chevron", "chevron-right"},
    {"dice", "dice-5"},
    {"die", "dice-5"},
    {"dot", "checkbox-blank-circle"},
    {"edit", "pencil"},
    {"emote", "emoticon"},
    {"emote_burst", "emoticon-happy"},
    {"energy_off", "flash-off"},
    {"exit", "exit-to-app"},
    {"finish_flag", "flag-checkered"},
    {"friends", "account-multiple"},
    {"gamepad", "gamepad-variant"},
    {"globe", "earth"},
    {"hourglass", "timer-sand"},
    {"human", "account"},
    {"id_card", "account-card-details"},
    {"info", "information"},
    {"link", "link-variant"},
    {"megaphone", "bullhorn"},
    {"message", "message-text"},
    {"mic", "microphone"},
    {"mic_off", "microphone-off"},
    {"more", "dots-vertical"},
    {"music", "music-note"},
    {"notification", "bell"},
    {"profile", "account-circle"},
    {"refresh", "refresh"},
    {"report", "flag-variant"},
    {"save", "content-save"},
    {"search", "magnify"},
    {"shop", "cart"},
    {"shopping_bag", "shopping"},
    {"signature", "lead-pencil"},
    {"social", "account-multiple"},
    {"speaker_off", "volume-off"},
    {"swap", "swap-horizontal"},
    {"touch", "cursor-pointer"},
    {"trash", "delete"},
    {"unlock", "lock-open"},
    {"view_2d", "view-grid"},
    {"view_3d", "cube-outline"},
    {"volume_on", "volume-high"},
    {"wardrobe", "tshirt-crew"},
    {"wave", "human-greeting"},
};

// Stands apart from the table because two names, "backpack" and "inventory", share the drawing.
static constexpr std::string_view BACKPACK =
    "M 8.5 5.5 C 8.5 1.2 15.5 1.2 15.5 5.5 C 18.2 6.4 19.5 8.7 19.5 11.5 L 19.5 20 C 19.5 21.1 18.6 22 17.5 22 L "
    "6.5 22 C 5.4 22 4.5 21.1 4.5 20 L 4.5 11.5 C 4.5 8.7 5.8 6.4 8.5 5.5 Z M 10.5 5.1 L 13.5 5.1 C 13.3 3.5 10.7 "
    "3.5 10.5 5.1 Z M 8 9.5 L 16 9.5 L 16 11.3 L 8 11.3 Z M 8 14.5 L 16 14.5 L 16 19.5 L 8 19.5 Z";

/// Icons that the font lacks, drawn in its style.
static constexpr Named OUTLINES[] = {
    {"backpack", BACKPACK},
    {"bot",
        "M 6.5 7.5 L 11 7.5 L 11 5.8 C 9.3 4.9 9.8 2 12 2 C 14.2 2 14.7 4.9 13 5.8 L 13 7.5 L 17.5 7.5 C 19.7 7.5 21 "
        "8.8 21 11 L 21 17 C 21 19.2 19.7 20.5 17.5 20.5 L 6.5 20.5 C 4.3 20.5 3 19.2 3 17 L 3 11 C 3 8.8 4.3 7.5 6.5 "
        "7.5 Z O 8.4 12.3 1.7 O 15.6 12.3 1.7 M 8.5 16 L 15.5 16 L 15.5 17.6 L 8.5 17.6 Z"},
    {"burst",
        "M 12 1 L 14 4.7 L 17.5 2.5 L 17.4 6.6 L 21.5 6.5 L 19.3 10 L 23 12 L 19.3 14 L 21.5 17.5 L 17.4 17.4 L 17.5 "
        "21.5 L 14 19.3 L 12 23 L 10 19.3 L 6.5 21.5 L 6.6 17.4 L 2.5 17.5 L 4.7 14 L 1 12 L 4.7 10 L 2.5 6.5 L 6.6 "
        "6.6 L 6.5 2.5 L 10 4.7 Z"},
    {"clover",
        "M 12.6 11.4 C 11.9 8.2 11.7 5.5 13.6 3.7 C 15.3 2 18.5 3.5 17.8 6.2 C 20.5 5.5 22 8.7 20.3 10.4 C 18.5 12.3 "
        "15.8 12.1 12.6 11.4 Z M 12.6 12.6 C 15.8 11.9 18.5 11.7 20.3 13.6 C 22 15.3 20.5 18.5 17.8 17.8 C 18.5 20.5 "
        "15.3 22 13.6 20.3 C 11.7 18.5 11.9 15.8 12.6 12.6 Z M 11.4 12.6 C 12.1 15.8 12.3 18.5 10.4 20.3 C 8.7 22 5.5 "
        "20.5 6.2 17.8 C 3.5 18.5 2 15.3 3.7 13.6 C 5.5 11.7 8.2 11.9 11.4 12.6 Z M 11.4 11.4 C 8.2 12.1 5.5 12.3 3.7 "
        "10.4 C 2 8.7 3.5 5.5 6.2 6.2 C 5.5 3.5 8.7 2 10.4 3.7 C 12.3 5.5 12.1 8.2 11.4 11.4 Z"},
    {"group",
        "O 12 6.6 3.4 O 4.9 9 2.5 O 19.1 9 2.5 M 5.8 19 C 5.8 14.2 8.2 11.6 12 11.6 C 15.8 11.6 18.2 14.2 18.2 19 Z M "
        "0.8 18 C 0.8 14.6 2.3 12.7 4.9 12.7 C 5.6 12.7 6.2 12.8 6.7 13.1 C 5.2 14.4 4.4 16.1 4.3 18 Z M 23.2 18 C "
        "23.2 14.6 21.7 12.7 19.1 12.7 C 18.4 12.7 17.8 12.8 17.3 13.1 C 18.8 14.4 19.6 16.1 19.7 18 Z"},
    {"handshake",
        "M 1 6.5 L 4.6 5.6 L 6.6 14.2 L 3 15.4 Z M 23 6.5 L 19.4 5.6 L 17.4 14.2 L 21 15.4 Z M 6 6.4 L 10.4 6 L 8.2 "
        "9.4 C 7.6 11.9 10.2 12.6 11.4 11 L 12.6 9.6 L 17.4 14 C 18.4 15 17.2 16.8 15.8 15.9 C 16.2 17.4 14.6 18.4 "
        "13.4 17.5 C 13.4 18.8 11.8 19.3 10.8 18.3 L 7.4 14.8 Z M 11.8 6.2 L 18 6.4 L 16.6 12 L 12.7 8.2 L 10.4 10.3 "
        "C 9.6 10.8 9.2 10.2 9.6 9.4 Z"},
    {"inventory", BACKPACK},
    {"leaderboard",
        "M 9.5 3 L 14.5 3 C 15.1 3 15.5 3.4 15.5 4 L 15.5 21 L 8.5 21 L 8.5 4 C 8.5 3.4 8.9 3 9.5 3 Z M 2.5 9 L 7 9 L "
        "7 21 L 1.5 21 L 1.5 10 C 1.5 9.4 1.9 9 2.5 9 Z M 17 13 L 21.5 13 C 22.1 13 22.5 13.4 22.5 14 L 22.5 21 L 17 "
        "21 Z"},
    {"medal",
        "M 5 2 L 9.5 2 L 12 6.5 L 14.5 2 L 19 2 L 15 8.6 C 13 7.8 11 7.8 9 8.6 Z O 12 15.2 6.8 M 12 11.4 L 12.9 13.9 "
        "L 15.6 14 L 13.5 15.6 L 14.2 18.2 L 12 16.7 L 9.8 18.2 L 10.5 15.6 L 8.4 14 L 11.1 13.9 Z"},
    {"party",
        "M 7.6 9 C 9.8 9.4 14.6 14.2 15 16.4 L 4.4 21.6 C 3.1 22.2 1.8 20.9 2.4 19.6 Z O 11 4 1.6 O 20.4 8 1.5 O 19 "
        "17.4 1.5 M 12.6 9.6 C 15.2 8.4 16.2 6 15.4 2.4 L 17.2 2 C 18.4 6.4 16.8 9.6 13.6 11 Z M 15 12.4 C 17 11.2 "
        "19.4 "
        "11 22 12 L 21.3 13.8 C 19.2 13 17.5 13.1 16 14 Z"},
    {"pawn",
        "O 12 6.2 4.4 M 9 11.4 C 10.8 12.3 13.2 12.3 15 11.4 C 15.6 14.6 17 17 18.6 18.8 C 19.8 20.2 19 22 17.2 22 L "
        "6.8 22 C 5 22 4.2 20.2 5.4 18.8 C 7 17 8.4 14.6 9 11.4 Z"},
    {"rewards",
        "M 8 4 L 16 4 C 19.3 4 21.5 6 21.5 9 L 21.5 11 L 15 11 L 15 9.5 L 9 9.5 L 9 11 L 2.5 11 L 2.5 9 C 2.5 6 4.7 4 "
        "8 4 Z M 2.5 12.5 L 9 12.5 L 9 15.5 L 15 15.5 L 15 12.5 L 21.5 12.5 L 21.5 20 L 2.5 20 Z M 10.7 11 L 13.3 11 L "
        "13.3 13.9 L 10.7 13.9 Z"},
    {"sparkle",
        "M 9.5 5 C 10.9 10.5 12.5 12.1 18 13.5 C 12.5 14.9 10.9 16.5 9.5 22 C 8.1 16.5 6.5 14.9 1 13.5 C 6.5 12.1 8.1 "
        "10.5 9.5 5 Z M 18.6 1.2 C 19.3 4.1 20.1 4.9 23 5.6 C 20.1 6.3 19.3 7.1 18.6 10 C 17.9 7.1 17.1 6.3 14.2 5.6 "
        "C 17.1 4.9 17.9 4.1 18.6 1.2 Z"},
    {"swords",
        "M 2.5 2.7 L 3.2 5.4 L 12.6 14.7 L 10.2 17 L 11.8 18.6 L 14.4 16 L 17.1 18.7 L 16.5 19.3 L 18.4 21.3 L 21.3 "
        "18.4 L 19.3 16.5 L 18.7 17.1 L 16 14.4 L 18.6 11.8 L 17 10.2 L 14.7 12.6 L 5.4 3.2 L 2.7 2.5 Z M 21.5 2.7 L "
        "20.8 5.4 L 15.1 11 L 13 8.9 L 18.6 3.2 L 21.3 2.5 Z M 9 12.9 L 11.1 15 L 8 18.1 L 8.6 18.7 Z"},
    {"wheel",
        "O 12 13.2 9.6 M 14.7 14.3 L 19.1 16.1 L 18.3 18 L 16.8 19.5 L 14.9 20.3 L 13.1 15.9 Z M 10.9 15.9 L 9.1 20.3 "
        "L 7.2 19.5 L 5.7 18 L 4.9 16.1 L 9.3 14.3 Z M 9.3 12.1 L 4.9 10.3 L 5.7 8.4 L 7.2 6.9 L 9.1 6.1 L 10.9 10.5 Z "
        "M 13.1 10.5 L 14.9 6.1 L 16.8 6.9 L 18.3 8.4 L 19.1 10.3 L 14.7 12.1 Z M 9.6 0.6 L 14.4 0.6 L 12 5 Z"},
};

// The outline is built once and kept behind a shared pointer, so copies of the icon share it
// instead of parsing the path again. Unlike currencies and emoji, it is painted in the full colour
// that the caller passes.
static Icon _drawn(std::string_view path)
{
    Icon icon;
    icon.paint = [outline = std::make_shared<Outline>(path)](
                     Canvas& canvas, const Rect& rect, Color color) { outline->draw(canvas, rect, color); };
    return icon;
}

/// Converts a character of up to 16 bits to UTF-8.
static std::string _text_of(char32_t character)
{
    std::string text;
    const auto add = [&](char32_t byte) { text += char(byte); };
    if (character < 0x80)
        add(character);
    else if (character < 0x800) {
        // Two bytes hold 5 and 6 bits. For example, 0xE9 becomes 0xC3 0xA9.
        add(0xC0 | character >> 6);
        add(0x80 | (character & 0x3F));
    } else {
        // Three bytes hold 4, 6 and 6 bits. For example, 0x2764 becomes 0xE2 0x9D 0xA4. Shifts
        // bind more tightly than & and |, so the middle term is shifted first and masked
        // afterwards.
        add(0xE0 | character >> 12);
        add(0x80 | (character >> 6 & 0x3F));
        add(0x80 | (character & 0x3F));
    }
    return text;
}

// Last source for a name. A name in the table is translated, such as "mic_off" to
// "microphone-off"; any other only has its underscores turned into hyphens, as in "arrow_up" to
// "arrow-up". The result is empty if the font is absent or has no character of that name.
static Icon _from_font(std::string_view name)
{
    static const Font FONT{.family = "icons"};
    const int face = fonts::family(FONT);
    const std::string_view other_name = _find(FONT_NAMES, name);
    const std::string font_name = other_name.empty() ? replaced(name, "_", "-") : std::string(other_name);
    // Zero stands for both failures, a missing font and an unknown name, so that one check below
    // handles them.
    const char32_t character = face == fonts::NONE ? 0 : fonts::face(face).character_named(font_name);
    if (!character)
        return {};
    Icon icon;
    icon.paint = [text = _text_of(character)](Canvas& canvas, const Rect& rect, Color color) {
        // The font's icons are as high as the font size, with an eighth of it below the baseline.
        const float size = std::min(rect.size.x, rect.size.y);
        // Text is placed by the left end of its baseline. At size 24 that is 12 left of the centre
        // and 9 below it; the eighth below the baseline adds 3, so the icon ends 12 below the
        // centre and is centred.
        canvas.text(text, rect.center() + size * Vec2(-0.5f, 0.375f), FONT, size, color);
    };
    return icon;
}

// ---------------------------------------------------------------------------------------------------------------------
// Emoji

static constexpr Named EMOJI[] = {
    {"emoji_bow", "🙇"},
    {"emoji_bucket", "🪣"},
    {"emoji_clap", "👏"},
    {"emoji_clover", "🍀"},
    {"emoji_cool", "😎"},
    {"emoji_crown", "👑"},
    {"emoji_dance", "💃"},
    {"emoji_dice", "🎲"},
    {"emoji_eyes", "👀"},
    {"emoji_fire", "🔥"},
    {"emoji_gamepad", "🎮"},
    {"emoji_gem", "💎"},
    {"emoji_grin", "😀"},
    {"emoji_heart", "❤️"},
    {"emoji_joy", "😂"},
    {"emoji_kiss", "😘"},
    {"emoji_label", "🏷️"},
    {"emoji_medal_bronze", "🥉"},
    {"emoji_medal_gold", "🥇"},
    {"emoji_medal_silver", "🥈"},
    {"emoji_neutral", "😐"},
    {"emoji_party", "🎉"},
    {"emoji_rage", "😡"},
    {"emoji_rocket", "🚀"},
    {"emoji_shrug", "🤷"},
    {"emoji_shush", "🤫"},
    {"emoji_skull", "💀"},
    {"emoji_smile", "🙂"},
    {"emoji_smirk", "😏"},
    {"emoji_sob", "😭"},
    {"emoji_spin", "💫"},
    {"emoji_star", "⭐"},
    {"emoji_target", "🎯"},
    {"emoji_tease", "😜"},
    {"emoji_tomato", "🍅"},
    {"emoji_triumph", "😤"},
    {"emoji_trophy", "🏆"},
    {"emoji_wave", "👋"},
};

/// The emoji that records contain instead of an icon's name.
static constexpr Named CHARACTERS[] = {
    {"🎮", "emoji_gamepad"},
    {"🎲", "emoji_dice"},
    {"🔥", "emoji_fire"},
    {"🏆", "emoji_trophy"},
    {"⭐", "emoji_star"},
    {"👑", "emoji_crown"},
    {"🚀", "emoji_rocket"},
    {"🎯", "emoji_target"},
    {"🍀", "emoji_clover"},
    {"💎", "emoji_gem"},
    {"😀", "emoji_grin"},
    {"😂", "emoji_joy"},
    {"😡", "emoji_rage"},
    {"😎", "emoji_cool"},
    {"😭", "emoji_sob"},
    {"👏", "emoji_clap"},
    {"💀", "emoji_skull"},
    {"❤", "emoji_heart"},
    {"😤", "emoji_triumph"},
    {"😏", "emoji_smirk"},
    {"👀", "emoji_eyes"},
    {"😐", "emoji_neutral"},
    {"🙂", "emoji_smile"},
    {"👋", "emoji_wave"},
    {"🎉", "emoji_party"},
    {"🏷", "emoji_label"},
    {"🪙", "coin"},
};

// Keeps a copy of the character for later painting. The colour passed in only contributes its
// opacity; white leaves the emoji's own colours unchanged.
static Icon _emoji(std::string_view character)
{
    Icon icon;
    icon.paint = [text = std::string(character)](Canvas& canvas, const Rect& rect, Color color) {
        // The proportions of the emoji font: wider than the font size, and about a fifth of it below the baseline.
        constexpr float WIDTH = 1.245f, BELOW = 0.23f;
        // Dividing by the width makes the emoji, not the font size, fit the shorter side. A side
        // of 24.9 gives size 20.
        const float size = std::min(rect.size.x, rect.size.y) / WIDTH;
        // Centres the square that the emoji fills. At size 20 the baseline is 7.85 below the
        // centre, and the 4.6 below it reach 12.45, half of 24.9.
        const Vec2 corner = rect.center() + size * Vec2(-WIDTH / 2, WIDTH / 2 - BELOW);
        canvas.text(text, corner, {}, size, Color{1, 1, 1, color.a});
    };
    return icon;
}

// ---------------------------------------------------------------------------------------------------------------------

using Currency = Icon (*)();
// Holds functions rather than icons, so the table can be constexpr and a currency is only built
// when someone asks for it.
static constexpr std::pair<std::string_view, Currency> CURRENCIES[] = {
    {"coin", CurrencyIcons::coin},
    {"gem", CurrencyIcons::gem},
    {"xp", CurrencyIcons::xp},
    {"energy", CurrencyIcons::energy},
    {"fragment", CurrencyIcons::fragment},
};

namespace {

// What a module has added. The source is an outline's path for a sign and an asset's name for a
// picture; is_picture tells which, and _make must check it before using the source.
struct AddedIcon {
    std::string source;
    bool is_picture = false;
};

}

// A static inside a function exists from the first call on, so icons can be added at any time,
// even during the start of other modules. std::less<> allows lookups by string_view without
// creating a string.
static std::map<std::string, AddedIcon, std::less<>>& _added_icons()
{
    static std::map<std::string, AddedIcon, std::less<>> icons;
    return icons;
}

// Adding a name again replaces its entry, and an added icon takes precedence over a built-in one
// of the same name. Neither affects an icon that is already cached. The name must satisfy _is_name
// and be given without "ic_", because _resolve removes that prefix before searching.
void IconCatalog::add_sign(std::string name, std::string path)
{
    _added_icons()[std::move(name)] = {std::move(path), false};
}

// Only stores the asset's name. The image is loaded by _make when the icon is first requested, so
// adding many pictures costs little.
void IconCatalog::add_picture(std::string name, std::string asset)
{
    _added_icons()[std::move(name)] = {std::move(asset), true};
}

/// Names may come from records and from other players, so they are checked.
static bool _is_name(std::string_view text)
{
    // The check for empty text is needed because all_of is true for an empty range. Capitals,
    // spaces and the bytes of emoji all fail, so "AB" is rejected while "x2" passes.
    return !text.empty() && std::ranges::all_of(text, [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_' || c == '-';
    });
}

// Tries the sources in a fixed order, and the first that knows the name wins. Added icons come
// first so that modules can replace built-in ones. The font comes last because it is searched with
// any name that is left, and may return an empty icon.
static Icon _make(std::string_view name)
{
    if (const auto added = _added_icons().find(name); added != _added_icons().end()) {
        if (!added->second.is_picture)
            return _drawn(added->second.source);
        const Image image = load_image(added->second.source);
        // Mipmaps keep a large picture smooth when it is drawn at the size of an icon.
        return {.texture = std::make_shared<Texture>(image, TextureOptions{.has_mipmaps = true})};
    }
    for (const auto& [currency, icon] : CURRENCIES)
        if (currency == name)
            return icon();
    if (const std::string_view character = _find(EMOJI, name); !character.empty())
        return _emoji(character);
    if (const std::string_view path = _find(OUTLINES, name); !path.empty())
        return _drawn(path);
    return _from_font(name);
}

/// Each icon is created once and then kept.
static std::map<std::string, Icon, std::less<>>& _icon_cache()
{
    static std::map<std::string, Icon, std::less<>> icons;
    return icons;
}

// Lists the cache, so the names are sorted, lack the prefix "ic_" and include only icons that were
// found.
std::vector<std::string> IconCatalog::known()
{
    std::vector<std::string> names;
    for (const auto& [name, icon] : _icon_cache())
        names.push_back(name);
    return names;
}

// The common path of all lookups; it never logs, which is left to the callers. The name is checked
// before anything else, so text that can't be a name reaches neither the cache nor the sources.
static Icon _resolve(std::string_view name)
{
    auto& cache = _icon_cache();
    if (!_is_name(name))
        return {};
    // Removed before the cache is searched, so "ic_alert" and "alert" share one entry.
    if (name.starts_with("ic_"))
        name.remove_prefix(3);
    if (const auto cached = cache.find(name); cached != cache.end())
        return cached->second;
    Icon icon = _make(name);
    icon.name = name;
    // Failures aren't cached. A name that is unknown now can thus be found later, once a module
    // has added it, at the price of a new search on each request until then.
    return icon ? cache.emplace(name, std::move(icon)).first->second : Icon();
}

// Logs through the variant for repeated errors, since the same icon may be requested again and
// again. The message is French for "unknown icon".
static void _log_unknown(std::string_view icon_name)
{
    log_error_once("IconCatalog: icône inconnue '{}'", icon_name);
}

Icon IconCatalog::get_icon(std::string_view icon_name)
{
    Icon icon = _resolve(icon_name);
    if (!icon)
        _log_unknown(icon_name);
    return icon;
}

// An emoji character is first translated to a name, which may also be a currency: "🪙" leads to
// "coin". Anything else is tried as a name itself, so initials such as "AB" give an empty icon
// without an error.
Icon IconCatalog::glyph_texture(std::string_view glyph)
{
    const std::string_view name = _find(CHARACTERS, glyph);
    return _resolve(name.empty() ? glyph : name);
}

Icon IconCatalog::expect_glyph(std::string_view glyph)
{
    Icon icon = glyph_texture(glyph);
    // A failed name is only logged if it has three or more characters and starts with three
    // letters. "trophi" is logged as a likely typing error, while "x2", "vs" and "100" pass as
    // plain text.
    const auto is_letter = [](char c) { return c >= 'a' && c <= 'z'; };
    // Short texts such as "x2" and "vs" are no icon names.
    if (!icon && _is_name(glyph) && glyph.size() > 2 && std::ranges::all_of(glyph.substr(0, 3), is_letter))
        _log_unknown(glyph);
    return icon;
}

// Builds and caches the icon if it exists, so a later request is quick and the name appears in
// known(). Unlike get_icon, it doesn't log a missing one.
bool IconCatalog::has_icon(std::string_view icon_name)
{
    return bool(_resolve(icon_name));
}

// Decides by the name alone and creates no icon. The prefix "emoji_" is enough, whether or not
// there is such an emoji. Added signs don't count by themselves, since they take the colour of the
// text.
bool IconCatalog::is_colored(std::string_view glyph)
{
    const auto added = _added_icons().find(glyph);
    return (added != _added_icons().end() && added->second.is_picture) || glyph.starts_with("emoji_")
        || !_find(CHARACTERS, glyph).empty()
        || std::ranges::any_of(CURRENCIES, [&](const auto& currency) { return currency.first == glyph; });
}

Icon IconCatalog::medal(int place)
{
    static constexpr std::string_view NAMES[] = {"emoji_medal_gold", "emoji_medal_silver", "emoji_medal_bronze"};
    // The place is checked before it becomes an index: place 1 reads entry 0, the gold medal, and
    // place 0 or 4 never reaches the array.
    return place >= 1 && place <= 3 ? get_icon(NAMES[place - 1]) : Icon();
}

void IconCatalog::decorate_button(Button& button, std::string label, std::string_view icon_name, float size_dp)
{
    button.set_text(std::move(label));
    button.override_theme("icon_size", size_dp);
    // An empty name gives an empty icon without an error, since _is_name rejects it. A misspelt
    // one is logged, and the button still gets its text.
    button.set_icon(expect_glyph(icon_name));
}
