#pragma once
#include <string_view>

/// Whether the player has accepted the terms of use as they are now; kept in "legal.cfg".
class TermsAcceptance {
public:
    /// The day on which the terms changed last: then everybody is asked again.
    static constexpr std::string_view CURRENT_VERSION = "2026-11-02";
    static constexpr std::string_view PATH = "legal.cfg", SECTION = "terms";

    static bool is_accepted();
    /// Never where nobody could answer.
    static bool is_required();
    static void accept();
};
