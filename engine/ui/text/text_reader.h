#pragma once
#include "engine/ui/text/shaping.h"

/// Splits a text into characters and determines for each which face writes it and how it joins its neighbours.
class TextReader {
public:
    TextReader(std::string_view text, const Font& font, std::span<const TextMark> marks);

    /// How a character is written.
    struct Manner {
        int face;
        int script; ///< ICU's number for the script
        bool is_silent; ///< a control character
        bool operator==(const Manner&) const = default;
    };
    int count() const { return int(characters.size()) - 1; }
    const Manner& manner(int character) const { return _manners[std::size_t(character)]; }
    /// The text in UTF-16, as the libraries read it.
    const std::u16string& units() const { return _text; }
    int first_unit(int character) const { return _starts[std::size_t(character)]; }
    int character_of(std::size_t unit) const { return int(_places[unit].character); }

    /// What is known about the characters before they are shaped. The last entry is the end of the text.
    std::vector<ShapedText::Character> characters;

private:
    struct Place {
        std::uint32_t byte;
        std::uint32_t character;
    };

    void _to_utf16(std::string_view text);
    void _find_characters(std::size_t byte_count);
    void _find_breaks();
    void _keep_punctuation_with_words();
    void _keep_numbers_with_words();
    void _find_directions();
    void _find_scripts();
    void _choose_faces(Font font, std::span<const TextMark> marks);
    int _choose_face(int character, int script, int family, bool bold) const;
    ShapedText::Character& _at(int character) { return characters[std::size_t(character)]; }

    std::u16string _text;
    std::vector<Place> _places; ///< for each unit, and for the end
    std::vector<int> _starts; ///< the first unit of each character, and the end
    std::vector<Manner> _manners;
    bool _is_plain = true; ///< only characters of a single code point, from left to right
};
