#pragma once
#include <string>
#include <vector>

/// The kinds of online match, and what hangs on them.
struct OnlineMatchType {
    enum Kind { NOT_ONLINE = -1, ANY, QUICK, PRIVATE, RANKED, EVENT };
    static constexpr Kind UNKNOWN = ANY;
    static constexpr Kind CONCRETE[] = {QUICK, PRIVATE, RANKED, EVENT};
    static constexpr char KEY_SEPARATOR = '@';

    static constexpr bool is_concrete(int kind) { return kind >= QUICK && kind <= EVENT; }

    // As a condition, ANY means whatever is played online.
    static constexpr bool is_valid_requirement(int kind) { return kind == ANY || is_concrete(kind); }
    static constexpr bool accepts(int required, int actual)
    {
        return actual != NOT_ONLINE && (required == ANY || required == actual);
    }

    /// "ranked"; "" for what is no concrete kind.
    static std::string key_suffix(int kind);
    /// "wins@ranked": the name under which something is counted for that kind alone; "" when there is none.
    static std::string scoped_key(const std::string& base_key, int kind);

    // For the player, in his language
    static std::string label(int kind);
    static std::string caption(int kind) { return label(kind); }
    static std::string glyph(int kind);
    /// What a condition can ask for.
    static std::vector<std::pair<std::string, Kind>> options();
};
