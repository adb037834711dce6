#pragma once
#include "engine/base/signal.h"
#include "engine/base/text.h"

namespace detail {
/// Returns null if there is no translation.
const std::string* translation(std::string_view french, std::string_view context);
}

/// Translates a French text into the player's language, then fills it with the arguments: tr("À toi, %s !", name).
/// Without arguments, the text isn't read as a pattern.
template <class... Arguments> std::string tr(std::string_view french, const Arguments&... arguments)
{
    const std::string* translation = detail::translation(french, "");
    const std::string_view text = translation ? std::string_view(*translation) : french;
    if constexpr (sizeof...(Arguments) == 0)
        return std::string(text);
    else
        return filled(text, arguments...);
}
/// Like `tr`, for a French text that has several meanings: tr_context("initiale de difficulté", "M").
std::string tr_context(std::string_view context, std::string_view french);

/// The player's language: "fr" until it is changed.
const std::string& locale();
/// `catalogue` is a gettext file ("po") with the French texts as keys. Texts that it lacks stay French.
void set_locale(std::string code, std::string_view catalogue = "");
/// `tr` now returns another language. Widgets update themselves.
extern Signal<> locale_changed;
