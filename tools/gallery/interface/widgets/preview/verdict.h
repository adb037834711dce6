/*
 * Rounds a measured size to a whole number and reports, as translated text and a colour token,
 * whether it exactly equals the target.
 */
#pragma once
#include "engine/base/translation.h"

/// Compares a measured size with its target.
struct Verdict {
    std::string text;
    bool is_met;

    static Verdict of(float measured, int target)
    {
        const int found = int(std::lround(measured));
        if (found == target)
            return {tr("= %d visé", target), true};
        // The sign tells the direction: 45 against 48 gives -3.
        return {tr("visé %d, écart %+d", target, found - target), false};
    }
    const char* token() const { return is_met ? "text_muted" : "accent_warning"; }
};
