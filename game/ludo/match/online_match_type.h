#pragma once
#include <string>
#include <vector>

/// The kinds of online match, their keys and their texts.
struct OnlineMatchType {
    enum Kind { NOT_ONLINE = -1, ANY, QUICK, PRIVATE, RANKED, EVENT };
    static constexpr Kind UNKNOWN = ANY;
    static constexpr Kind CONCRETE[] = {QUICK, PRIVATE, RANKED, EVENT};
    static constexpr char KEY_SEPARATOR = '@';

    static constexpr bool is_concrete(int kind) { return kind >= QUICK && kind <= EVENT; }

    // As a condition, ANY accepts all online matches.
    static constexpr bool is_valid_requirement(int kind) { return kind == ANY || is_concrete(kind); }
    static constexpr bool accepts(int required, int actual)
    {
        return actual != NOT_ONLINE && (required == ANY || required == actual);
    }

    /// Returns a key such as "ranked", or "" if the kind is not concrete.
    static std::string key_suffix(int kind);
    /// Returns the name of a counter for this kind alone, such as "wins@ranked", or "" if there is none.
    static std::string scoped_key(const std::string& base_key, int kind);

    // Shown to the player, translated
    static std::string label(int kind);
    static std::string caption(int kind) { return label(kind); }
    static std::string glyph(int kind);
    /// Returns the kinds that a condition can ask for, with their texts.
    static std::vector<std::pair<std::string, Kind>> options();
};
