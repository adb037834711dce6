/*
 * Splits a translation catalogue into entries and joins them again. The constructor collects the
 * lines of each entry in `raw` and decodes the quoted strings beside them. text() writes nothing
 * but `raw`, so comments, wrapping and unreadable lines survive, while a change to a decoded field
 * alone would not show in the output.
 */
#include "tools/extract_translations/catalogue.h"
#include "engine/base/json.h"
#include "engine/base/text.h"

std::string catalogue_text(std::string_view text)
{
    std::string quoted = "\"";
    for (const char character : text)
        switch (character) {
        case '\\':
        case '"':
            quoted += std::string("\\") + character;
            break;
        case '\n':
            quoted += "\\n";
            break;
        case '\t':
            quoted += "\\t";
            break;
        case '\r':
            quoted += "\\r";
            break;
        default:
            quoted += character;
        }
    return quoted + "\"";
}

Catalogue::Catalogue(std::string_view text)
{
    CatalogueBlock block;
    std::string ignored;
    std::string* current = &ignored;
    // Ends the current entry. Strings go to `ignored` until the next keyword, so none can land in
    // the finished one.
    const auto keep = [&] {
        if (!block.raw.empty())
            _blocks.push_back(std::exchange(block, {}));
        current = &ignored;
    };
    int number = 0;
    for (const std::string& line : split(replaced(text, "\r\n", "\n"), "\n")) {
        number++;
        if (trimmed(line).empty()) {
            keep();
            continue;
        }
        const std::size_t quote = std::min(line.find('"'), line.size());
        const std::string keyword = trimmed(line.substr(0, quote));
        // A msgid after msgctxt belongs to the same entry; any other starts a new one, even
        // without a blank line between.
        const bool begins_anew = keyword == "msgctxt" || (keyword == "msgid" && current != &block.context);
        if (begins_anew && current != &ignored)
            keep();
        block.raw += (block.raw.empty() ? "" : "\n") + line;
        if (line.starts_with('#'))
            continue;
        const auto value = parse_json(std::string_view(line).substr(quote));
        const bool is_known = keyword.empty() || keyword == "msgctxt" || keyword == "msgid" || keyword == "msgstr";
        // Plural forms such as msgstr[0] end up here: the line stays in `raw`, but the entry is no
        // longer plain, so drop() leaves it alone.
        if (!is_known || !value || !value->is_string()) {
            _unreadable.emplace_back(number, line);
            block.is_plain = false;
            current = &ignored;
            continue;
        }
        if (!keyword.empty())
            current = keyword == "msgctxt" ? &block.context : keyword == "msgid" ? &block.french : &block.translation;
        block.is_plain &= keyword != "msgctxt";
        *current += value->get<std::string>();
    }
    keep();
}

void Catalogue::add(const std::string& french)
{
    _blocks.push_back({.raw = "msgid " + catalogue_text(french) + "\nmsgstr \"\"", .french = french});
}

void Catalogue::drop(const std::string& french)
{
    std::erase_if(_blocks, [&](const CatalogueBlock& block) {
        return block.is_plain && block.french == french && block.translation.empty();
    });
}

std::string Catalogue::text() const
{
    std::string text;
    for (const CatalogueBlock& block : _blocks)
        text += (text.empty() ? "" : "\n") + block.raw + "\n";
    return text;
}
