#pragma once
#include "engine/ui/icon.h"

class Button;

/// Finds the icon for a name, whichever way it is drawn.
///
/// Three kinds: signs of one colour, which take that of the text beside them ("back", "trophy"); currencies ("coin",
/// "gem", "xp", "energy", "fragment") and emoji ("emoji_dice"), which keep their own. The emoji characters that records
/// hold for icons lead to the same pictures. Names are in lower case: "AB" is a player's initials and never an icon.
/// "ic_alert" is the same as "alert".
class IconCatalog {
public:
    // Rooms bring icons of their own, when they are opened
    /// A sign of one colour, drawn as `Outline` reads it.
    static void add_sign(std::string name, std::string path);
    /// A picture in its own colours: "pictures/stickers/sticker_laugh.png" for drawings/sticker_laugh.svg.
    static void add_picture(std::string name, std::string asset);

    /// Nothing, and a line in the log, when there is none of that name.
    static Icon get_icon(std::string_view icon_name);
    /// For what may also be plain text: nothing when it is no icon, and the caller shows it as it stands.
    static Icon glyph_texture(std::string_view glyph);
    /// The same for what a screen itself writes there: a word that is no icon is told in the log.
    static Icon expect_glyph(std::string_view glyph);
    static bool has_icon(std::string_view icon_name);
    /// All that were asked for so far: they are kept.
    static std::vector<std::string> known();
    /// Keeps its own colours.
    static bool is_colored(std::string_view glyph);
    /// For the first three places.
    static Icon medal(int place);

    /// Gives a button its text and, left of it, an icon of that size; either may be empty.
    static void decorate_button(Button& button, std::string label, std::string_view icon_name, float size_dp = 20);
};
