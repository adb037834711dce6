#pragma once

/// The kinds of online match.
struct OnlineMatchType {
    enum Kind { NOT_ONLINE = -1, ANY, QUICK, PRIVATE, RANKED, EVENT };
    static constexpr Kind UNKNOWN = ANY;
};
