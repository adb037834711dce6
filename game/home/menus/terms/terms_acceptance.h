#pragma once
#include <string_view>

/// Whether the player has accepted the current terms of use. Stored in "legal.cfg".
class TermsAcceptance {
public:
    /// The date of the terms' last change. After a change, all players are asked again.
    static constexpr std::string_view CURRENT_VERSION = "2026-11-02";
    static constexpr std::string_view PATH = "legal.cfg", SECTION = "terms";

    static bool is_accepted();
    /// False without a display, where nobody could answer.
    static bool is_required();
    static void accept();
};
