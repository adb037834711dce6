/*
 * Measures how well the texts of the theme stand out from their grounds and requires a minimum for
 * each pair. Colours are first reduced to their brightness as seen by the eye, then compared as a
 * ratio. Translucent texts and fills are blended with what lies beneath them, since only the
 * resulting colour is visible. The pairs are listed by name, so a new style is covered only once
 * it is added to a list.
 */
#include "game/interface/theme/game_theme.h"
#include "game/interface/theme/tokens.h"
#include <gtest/gtest.h>

// Colour parts are stored on a curve, so they are made linear before they are weighted. A part of
// 0.5 becomes about 0.21, and the dark end below 0.04045 is simply divided.
static float _light(const Color& color)
{
    const auto linear = [](float part) {
        return part <= 0.04045f ? part / 12.92f : std::pow((part + 0.055f) / 1.055f, 2.4f);
    };
    return Color{linear(color.r), linear(color.g), linear(color.b)}.luminance();
}

/// Returns the contrast ratio of WCAG: from 1 for the same colour to 21 for black on white.
static float _contrast(const Color& text, const Color& ground)
{
    // A text with an opacity of 0.6 counts as 60 percent text and 40 percent ground. Its own alpha
    // is set to 1 first so that it isn't applied twice.
    const float a = _light(ground.mixed(text.with_alpha(1), text.a)), b = _light(ground);
    // The lighter colour is always on top, so the order of text and ground doesn't matter. White
    // and black give 1.05 / 0.05 = 21.
    return (std::max(a, b) + 0.05f) / (std::min(a, b) + 0.05f);
}

// The minimum that level AA of WCAG sets for text of normal size.
static constexpr float READABLE = 4.5f;

TEST(Theme, TextsAreReadableOnEverySurface)
{
    for (int level = 0; level < 4; level++) {
        const std::string surface = fmt::format("Surface{}", level);
        // Both ends of the fill are tested below, since a text may lie on either.
        const StyleBox& box = *game_theme()->find<StyleBox>(surface, "panel");
        for (const char* token : {"text_primary", "text_secondary", "text_muted", "accent_primary", "accent_success",
                 "accent_info", "accent_warning", "accent_danger", "neutral_muted", "rarity_common", "rarity_rare",
                 "rarity_super_rare", "rarity_epic", "rarity_legendary", "rarity_mythic"})
            for (const Color& ground : {box.fill, box.fill_below})
                EXPECT_GE(_contrast(Tokens::color(token), ground), READABLE) << token << " on " << surface;
    }
    for (const char* role : {"DisplayXL", "DisplayL", "TitleM", "TitleS", "BodyM", "BodyS", "Caption", "Numeric"})
        EXPECT_GE(_contrast(*game_theme()->find<Color>(role, "text"), Tokens::color("surface_3")), READABLE) << role;
    EXPECT_GE(_contrast(Tokens::color("text_on_accent"), Tokens::color("accent_primary")), READABLE);
}

TEST(Theme, PaperIsReadable)
{
    // The paper theme is measured against the default colour, not against a surface of the game
    // theme.
    for (const auto& [type, name] : {std::pair("Label", "text"), std::pair("Caption", "text"),
             std::pair("RowTag", "text"), std::pair("Tokens", "text_secondary"), std::pair("Tokens", "accent_primary"),
             std::pair("Tokens", "accent_success")})
        EXPECT_GE(_contrast(*on_paper()->find<Color>(type, name), Color()), READABLE) << type << " " << name;
}

TEST(Theme, ButtonsAreReadableInEveryState)
{
    const Theme& theme = *game_theme();
    for (const char* role : {"CtaPrimary", "CtaSecondary", "CtaTertiary", "CtaDestructive", "IconButton", "DieButton",
             "SegmentedTab", "ListRowButton", "CardButton", "CardHighlight", "MenuRow", "DropDown"})
        for (const char* state : {"normal", "hover", "pressed"}) {
            const StyleBox& box = *theme.find<StyleBox>(role, state);
            const Color* own = theme.find<Color>(role, fmt::format("text_{}", state));
            // A state may bring its own text colour. Otherwise the common one of the role applies.
            const Color text = own ? *own : *theme.find<Color>(role, "text");
            // Without a gradient the lower colour has no meaning, so the fill is used again.
            for (const Color& fill : {box.fill, box.has_gradient ? box.fill_below : box.fill}) {
                // A translucent button shows what lies behind it, here assumed to be surface_2. An
                // opaque fill hides it completely.
                const Color ground = Tokens::color("surface_2").mixed(fill.with_alpha(1), fill.a);
                EXPECT_GE(_contrast(text, ground), READABLE) << role << " " << state;
            }
        }
}

TEST(Theme, AConversationIsReadable)
{
    // Names the style box behind the text, then the theme type and the item that hold the text
    // colour. Outgoing bubbles take theirs from the general tokens.
    struct Case {
        const char *ground, *text, *item;
    };
    const Theme& theme = *game_theme();
    for (const Case& one : {Case{"ChatBubbleIn", "BodyM", "text"}, Case{"ChatBubbleIn", "ChatAuthor", "text"},
             Case{"ChatBubbleIn", "ChatMeta", "text"}, Case{"ChatBubbleOut", "Tokens", "text_on_accent"},
             Case{"ChatDayPill", "ChatDayLabel", "text"}, Case{"ChatUnreadPill", "ChatUnreadLabel", "text"},
             Case{"ChatBanner", "BodyS", "text"}}) {
        const StyleBox& box = *theme.find<StyleBox>(one.ground, "panel");
        for (const Color& fill : {box.fill, box.has_gradient ? box.fill_below : box.fill}) {
            // Conversations are assumed to lie on surface_0, the ground that shows through
            // translucent bubbles.
            const Color ground = Tokens::color("surface_0").mixed(fill.with_alpha(1), fill.a);
            EXPECT_GE(_contrast(*theme.find<Color>(one.text, one.item), ground), READABLE)
                << one.text << " on " << one.ground;
        }
    }
}
