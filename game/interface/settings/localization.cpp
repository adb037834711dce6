/*
 * Chooses the interface language, loads its catalogue and translates finished sentences from the
 * server. Codes are reduced to their base and checked against `LANGUAGES`; stored and device codes
 * have different fallbacks. `server_text` relies on the locale that `apply` has set. It tries the
 * whole sentence first, then a pattern in which the names found by `_names_in` are replaced by
 * `%s`.
 */
#include "game/interface/settings/localization.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/files/assets.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"

static std::string _base_code(std::string_view code)
{
    // " FR-ca " becomes "fr_ca", then "fr". Without an underscore, `find` returns `npos` and the
    // whole code is kept.
    const std::string plain = replaced(lower(trimmed(code)), "-", "_");
    return plain.substr(0, plain.find('_'));
}

std::vector<std::string> Localization::codes()
{
    std::vector<std::string> all;
    for (const Language& language : LANGUAGES)
        all.emplace_back(language.code);
    return all;
}

bool Localization::is_supported(std::string_view code)
{
    return std::ranges::find(LANGUAGES, code, &Language::code) != LANGUAGES.end();
}

std::string Localization::normalize(std::string_view code)
{
    const std::string base = _base_code(code);
    return is_supported(base) ? base : std::string(SOURCE_LANGUAGE);
}

std::string Localization::code_for_device(std::string_view device_language)
{
    const std::string base = _base_code(device_language);
    return is_supported(base) ? base : std::string(DEVICE_FALLBACK_LANGUAGE);
}

std::string Localization::default_code()
{
    const auto* device = find_service<Device>();
    // Without a display, the device's locale is ignored and the source language applies.
    if (!device || !device->facts().has_display)
        return std::string(SOURCE_LANGUAGE);
    return code_for_device(device->facts().locale);
}

std::string Localization::native_name(std::string_view code)
{
    const auto language = std::ranges::find(LANGUAGES, code, &Language::code);
    // An unknown code is returned unchanged, so there is still something to show.
    return std::string(language == LANGUAGES.end() ? code : language->name);
}

void Localization::apply(std::string_view code)
{
    const std::string language = normalize(code);
    if (language == locale())
        return;
    const std::string folder = "translations/" + language;
    std::string catalogue;
    // The source language needs no catalogue, since its texts are the keys. For others, all files
    // are joined; the line break keeps the last entry of one apart from the first of the next. An
    // unreadable file contributes no entries.
    if (language != SOURCE_LANGUAGE)
        for (const std::string& name : assets::list(folder, ".po"))
            catalogue += assets::read(folder + "/" + name).value_or("") + "\n";
    set_locale(language, catalogue);
}

// ---------------------------------------------------------------------------------------------------------------------
// Texts from the server

namespace {

struct NameSpan {
    std::size_t from, to;
};

}

static std::vector<NameSpan> _names_in(std::string_view text, const std::vector<std::string>& names)
{
    constexpr std::string_view OPENING = "« ", CLOSING = " »";
    std::vector<NameSpan> spans;
    // An empty name is skipped: it would match everywhere without moving `at` forward, and the
    // loop would not end.
    for (const std::string& name : names)
        for (auto at = name.empty() ? text.npos : text.find(name); at != text.npos;
            at = text.find(name, at + name.size()))
            spans.push_back({at, at + name.size()});
    for (auto open = text.find(OPENING); open != text.npos;) {
        const auto from = open + OPENING.size();
        const auto close = text.find(CLOSING, from);
        if (close == text.npos)
            break;
        spans.push_back({from, close});
        open = text.find(OPENING, close + CLOSING.size());
    }
    // `server_text` walks through the text once from left to right and needs the spans in this
    // order. They may still overlap.
    std::ranges::sort(spans, {}, &NameSpan::from);
    return spans;
}

std::string Localization::server_text(const std::string& text, const std::vector<std::string>& names)
{
    if (text.empty() || locale().starts_with(SOURCE_LANGUAGE))
        return text;
    // `tr` returning its argument is taken to mean that there is no translation.
    if (const std::string whole = tr(text); whole != text)
        return whole;

    std::string pattern;
    std::vector<std::string_view> values;
    std::size_t cursor = 0;
    for (const auto& [from, to] : _names_in(text, names)) {
        // Skips spans that overlap one already replaced. In "« Ana » joue" with the name "Ana",
        // the same span is found twice, by name and by quotes; the second is dropped and the
        // pattern is "« %s » joue".
        if (from < cursor)
            continue;
        pattern.append(text, cursor, from - cursor).append("%s");
        values.push_back(std::string_view(text).substr(from, to - from));
        cursor = to;
    }
    pattern.append(text, cursor);

    const std::string translated = tr(pattern);
    const auto pieces = split(translated, "%s");
    // Two values need three pieces. With any other number the values would not fit the gaps, so
    // the original text is returned.
    if (translated == pattern || pieces.size() != values.size() + 1)
        return text;
    std::string result = pieces[0];
    // The values keep their order from the original, so a translation can't swap them.
    for (std::size_t i = 0; i < values.size(); i++)
        result.append(values[i]).append(pieces[i + 1]);
    return result;
}
