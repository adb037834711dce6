#include "engine/ui/theme.h"

static const Color INK = Color::hex("#22303c");
static const Color MUTED = Color::hex("#7b8794");
static const Color LINE = Color::hex("#c9d2da");
static const Color PAPER = Color::hex("#ffffff");
static const Color SHADE = Color::hex("#eef2f5");
static const Color ACCENT = Color::hex("#2f7de1");
static const Color NONE{0, 0, 0, 0};

static StyleBox _bordered(Color fill, Color line, float radius, float width = 1)
{
    StyleBox box = StyleBox::flat(fill, radius);
    box.border = Sides::all(width);
    box.border_color = line;
    return box;
}

static StyleBox _padded(StyleBox box, float across, float along)
{
    box.margin = Sides::both(across, along);
    return box;
}

/// A ring outside the edge.
static StyleBox _focus_ring(float radius)
{
    StyleBox box = _bordered(NONE, ACCENT.with_alpha(0.7f), radius + 3, 2);
    box.expand = Sides::all(3);
    return box;
}

static void _add_texts(Theme& theme)
{
    theme.type("Label").font("text", {}).color("text", INK).number("text_size", 18).color("outline", {0, 0, 0, 1});
    theme.type("Tooltip", "Label").color("text", PAPER).number("text_size", 15);
}

static void _add_surfaces(Theme& theme)
{
    StyleBox panel = _padded(_bordered(PAPER, LINE, 14), 16, 14);
    panel.shadow_size = 12;
    panel.shadow_offset = {0, 4};
    panel.shadow_color = {0, 0, 0, 0.12f};
    theme.type("Panel").box("panel", panel);
    theme.type("Tooltip").box("panel", _padded(StyleBox::flat(INK.with_alpha(0.94f), 8), 10, 6));
    theme.type("Menu", "Panel").box("panel", _padded(panel, 6, 6));
    theme.type("ScrollView").color("bar", INK.with_alpha(0.28f)).number("bar_width", 4);
}

static void _add_buttons(Theme& theme)
{
    theme.type("Button")
        .box("normal", _padded(_bordered(SHADE, LINE, 12), 18, 10))
        .box("hover", _padded(_bordered(SHADE.lightened(0.5f), ACCENT.with_alpha(0.6f), 12), 18, 10))
        .box("pressed", _padded(_bordered(ACCENT, ACCENT.darkened(0.15f), 12), 18, 10))
        .box("disabled", _padded(_bordered(SHADE.with_alpha(0.5f), LINE.with_alpha(0.5f), 12), 18, 10))
        .box("focus", _focus_ring(12))
        .font("text", {.bold = true})
        .color("text", INK)
        .color("text_pressed", PAPER)
        .color("text_disabled", MUTED.with_alpha(0.6f))
        .number("text_size", 18)
        .number("icon_size", 26)
        .number("gap", 8);
    theme.type("NumberButton", "Button").number("text_size", 22);
    theme.type("MenuRow", "Button")
        .box("normal", _padded(StyleBox::flat(NONE, 8), 12, 9))
        .box("hover", _padded(StyleBox::flat(SHADE, 8), 12, 9))
        .box("pressed", _padded(StyleBox::flat(ACCENT.with_alpha(0.16f), 8), 12, 9))
        .box("disabled", _padded(StyleBox::flat(NONE, 8), 12, 9))
        .font("text", {})
        .color("text_pressed", INK);
    theme.type("DropDown", "Button")
        .color("text_pressed", INK)
        .font("text", {})
        .box("pressed", _padded(_bordered(PAPER, ACCENT, 12, 2), 18, 10));

    const StyleBox bare = _padded(StyleBox(), 4, 10);
    theme.type("CheckBox", "Button")
        .box("normal", bare)
        .box("hover", bare)
        .box("pressed", bare)
        .box("disabled", bare)
        .box("box", _bordered(PAPER, MUTED, 6, 2))
        .box("box_on", StyleBox::flat(ACCENT, 6))
        .color("tick", PAPER)
        .color("text_pressed", INK)
        .number("box_size", 24)
        .font("text", {});
    theme.type("Switch", "CheckBox")
        .box("track", StyleBox::flat(LINE, 999))
        .box("track_on", StyleBox::flat(ACCENT, 999))
        .color("knob", PAPER)
        .box("focus", _focus_ring(999))
        .number("track_width", 52)
        .number("track_height", 30);
}

static void _add_ranges(Theme& theme)
{
    StyleBox knob = _bordered(PAPER, LINE, 999);
    knob.shadow_size = 4;
    knob.shadow_offset = {0, 1};
    knob.shadow_color = {0, 0, 0, 0.25f};
    theme.type("Slider")
        .box("track", StyleBox::flat(LINE, 999))
        .box("fill", StyleBox::flat(ACCENT, 999))
        .box("knob", knob)
        .box("focus", _focus_ring(999))
        .number("track_height", 6)
        .number("knob_size", 24);
    theme.type("ProgressBar")
        .box("track", StyleBox::flat(LINE, 999))
        .box("fill", StyleBox::flat(ACCENT, 999))
        .number("height", 10);
}

static void _add_fields(Theme& theme)
{
    theme.type("TextField")
        .box("normal", _padded(_bordered(PAPER, LINE, 10), 12, 10))
        .box("focus", _padded(_bordered(PAPER, ACCENT, 10, 2), 12, 10))
        .box("disabled", _padded(_bordered(SHADE, LINE, 10), 12, 10))
        .font("text", {})
        .color("text", INK)
        .color("placeholder", MUTED)
        .color("selection", ACCENT.with_alpha(0.28f))
        .color("caret", ACCENT)
        .number("text_size", 18);
    theme.type("TextArea", "TextField");
}

const Theme& Theme::standard()
{
    static const Theme standard = [] {
        Theme theme;
        _add_texts(theme);
        _add_surfaces(theme);
        _add_buttons(theme);
        _add_ranges(theme);
        _add_fields(theme);
        return theme;
    }();
    return standard;
}
