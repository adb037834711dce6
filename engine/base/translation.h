#pragma once
#include "engine/base/signal.h"
#include "engine/base/text.h"

namespace detail {
/// Nothing when there is none.
const std::string* translation(std::string_view french, std::string_view context);
}

/// The text in the player's language, looked up by the French one and then filled: tr("À toi, %s !", name). Without
/// values it is not read as a pattern.
template <class... Arguments> std::string tr(std::string_view french, const Arguments&... arguments)
{
    const std::string* translation = detail::translation(french, "");
    const std::string_view text = translation ? std::string_view(*translation) : french;
    if constexpr (sizeof...(Arguments) == 0)
        return std::string(text);
    else
        return filled(text, arguments...);
}
/// The same for a French text that has several meanings: tr_context("initiale de difficulté", "M").
std::string tr_context(std::string_view context, std::string_view french);

/// The player's language: "fr" until it is changed.
const std::string& locale();
/// `catalogue` holds the texts in gettext's form ("po"), French as the key; what it lacks stays French.
void set_locale(std::string code, std::string_view catalogue = "");
/// `tr` answers in another language from now on. Widgets follow by themselves.
extern Signal<> locale_changed;
