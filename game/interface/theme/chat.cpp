/*
 * Registers the looks of the chat in a theme: bubbles, labels, the sheet for a match and its
 * buttons. Control enters at add_chat, which runs the three helpers and then adds the text types.
 * The helpers build style boxes from the shared ingredients and store them under a type name,
 * beside the name of the type that it varies. Some variants come from changing one local box
 * between two registrations, so the order of those lines matters.
 */
#include "game/interface/theme/ingredients.h"

/// Speech bubbles: round, with a pointed corner on the author's side.
static void _add_bubbles(Theme& theme)
{
    constexpr float ROUND = 16, POINTED = 4;
    StyleBox received = lit(Color::hex("#2B3C98"), ROUND);
    theme.type("ChatBubbleInStack", "Panel").box("panel", received);
    // The stack type above was registered with four equal corners. Only now does this corner
    // shrink from 16 to 4; set any earlier, it would make both types pointed.
    received.radii[3] = POINTED;
    theme.type("ChatBubbleIn", "Panel").box("panel", received);

    // A pale yellow, since full gold is reserved for buttons.
    StyleBox sent = StyleBox::flat(Color::hex("#FFEFC0"), ROUND);
    sent.has_gradient = true;
    sent.fill_below = Color::hex("#FFE091");
    theme.type("ChatBubbleOutStack", "Panel").box("panel", sent);
    // Sent bubbles change index 2 and received ones index 3, which puts the pointed corner on
    // opposite sides.
    sent.radii[2] = POINTED;
    theme.type("ChatBubbleOut", "Panel").box("panel", sent);

    theme.type("ChatBubbleBare", "Panel").box("panel", {});
    theme.type("ChatSkeletonBubble", "Panel").box("panel", StyleBox::flat(ink::WHITE.with_alpha(0.1f), ROUND));
}

/// Labels between the bubbles and above them.
static void _add_labels(Theme& theme)
{
    const Sides margin = Sides::both(12, 4);
    theme.type("ChatDayPill", "Panel").box("panel", padded(StyleBox::flat(ink::WHITE.with_alpha(0.1f), 999), margin));
    theme.type("ChatUnreadPill", "Panel")
        .box("panel", padded(bordered(ink::SURFACES[2], ink::GOLD.with_alpha(0.55f), 999, 1), margin));

    // The shadow repeats the numbers of elevation 2 in the tokens: 16, 6 and 0.28. They are
    // written out in both places, so a change to one doesn't reach the other.
    const auto floating = [](float light, float radius, const Sides& margin) {
        return padded(raised(lit(ink::SURFACES[3].lightened(light), radius), 16, 6, 0.28f), margin);
    };
    theme.type("ChatBanner", "Panel").box("panel", floating(0, 14, Sides::both(14, 9)));
    const auto round = [&](float light) { return floating(light, 999, Sides::all(12)); };
    theme.type("ChatJumpButton", "Button")
        .box("normal", round(0))
        .box("hover", round(0.06f))
        .box("pressed", round(0.12f))
        .box("focus", focus_ring(999));
}

/// The sheet with the chat of a match: its handle, and the buttons for quick replies.
static void _add_sheet(Theme& theme)
{
    // Size and opacity are those of elevation 3, but the offset is -4 instead of 12, which moves
    // the shadow up rather than down.
    StyleBox sheet = raised(lit(ink::SURFACES[1], 20), 28, -4, 0.36f);
    theme.type("ChatSide", "Panel").box("panel", sheet);
    sheet.radii = {20, 20, 0, 0};
    theme.type("ChatSheet", "Panel").box("panel", sheet);
    // Being constexpr, the radius can be read in the lambda without a capture. The focus ring
    // takes it too and so follows the chip's corners.
    constexpr float CHIP = 20;
    const auto chip = [](const Color& fill) {
        return padded(bordered(fill, ink::WHITE.with_alpha(0.14f), CHIP, 1), Sides::both(14, 0));
    };
    theme.type("ChatChip", "Button")
        .box("normal", chip(ink::SURFACES[2]))
        .box("hover", chip(ink::SURFACES[3]))
        .box("pressed", chip(ink::BLUE))
        .box("focus", focus_ring(CHIP))
        .number("text_size", 14);
    const auto disc = [](float light) { return StyleBox::flat(ink::WHITE.with_alpha(light), 999); };
    theme.type("ChatEmote", "Button")
        .box("normal", disc(0))
        .box("hover", disc(0.06f))
        .box("pressed", disc(0.12f))
        .box("focus", focus_ring(999));
    theme.type("ChatGrip", "Panel").box("panel", disc(0.3f));
}

void add_chat(Theme& theme)
{
    _add_bubbles(theme);
    _add_labels(theme);
    _add_sheet(theme);
    const Font bold{.bold = true};
    theme.type("ChatAuthor", "Label").font("text", bold).number("text_size", 14).color("text", ink::GOLD);
    theme.type("ChatText", "BodyM").font("text", {});
    theme.type("ChatMeta", "Caption").number("text_size", 12);
    theme.type("ChatDayLabel", "Caption").font("text", bold);
    theme.type("ChatUnreadLabel", "ChatDayLabel").color("text", ink::GOLD);
}
