#pragma once
#include "engine/ui/icon.h"

class Button;

/// Finds an icon by its name, however it is drawn.
///
/// There are three kinds. Icons of one colour take that of the text beside them ("back", "trophy"). Currencies ("coin",
/// "gem", "xp", "energy", "fragment") and emoji ("emoji_dice") have their own colours. Emoji characters that records
/// contain instead of names lead to the same pictures. Names are in lower case: "AB" stands for a player's initials,
/// never for an icon. "ic_alert" is the same as "alert".
class IconCatalog {
public:
    // Modules add icons of their own when they are opened
    /// An icon of one colour, in the format of `Outline`.
    static void add_sign(std::string name, std::string path);
    /// A picture in its own colours: drawings/sticker_laugh.svg becomes "pictures/stickers/sticker_laugh.png".
    static void add_picture(std::string name, std::string asset);

    /// Returns an empty icon and logs an error if there is none of that name.
    static Icon get_icon(std::string_view icon_name);
    /// For a name that may also be plain text. Returns an empty icon if it isn't one; the caller then shows the text.
    static Icon glyph_texture(std::string_view glyph);
    /// The same for names written in the code: a word that isn't an icon is logged as an error.
    static Icon expect_glyph(std::string_view glyph);
    static bool has_icon(std::string_view icon_name);
    /// The names of all icons that were requested so far.
    static std::vector<std::string> known();
    /// True if the icon has its own colours.
    static bool is_colored(std::string_view glyph);
    /// Returns the medal for place 1, 2 or 3, and an empty icon for any other place.
    static Icon medal(int place);

    /// Sets a button's text, and an icon of that size to its left. Either may be empty.
    static void decorate_button(Button& button, std::string label, std::string_view icon_name, float size_dp = 20);
};
