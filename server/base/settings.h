#pragma once
#include "server/base/allowance.h"
#include "server/base/limits_file.h"
#include <filesystem>

/// How a back end is set up. `server.cfg` in its folder may change what has a name in `read`.
struct ServerSettings {
    std::filesystem::path folder; ///< where its data stands; all stays in memory when empty
    std::string key; ///< what a client must show to sign in; anybody may when empty
    /// A damaged database is set aside, and all begins anew; else it does not start.
    bool begins_anew = false;
    /// For trying things out: accepts tokens of the test issuer, and what calls offer to developers.
    bool is_development = false;

    // Limits, each with a refusal of its own
    Rate calls{20, 100}; ///< of one player
    Rate sign_ins{5, 100}; ///< from one address, behind which a whole town may sit
    Rate frames{50, 250}; ///< on one line
    int most_lines = 20'000;
    int most_connections = 25'000;
    int most_connections_of_one = 2'000; ///< from one address
    int most_bytes = 64 * 1024; ///< of a call or frame
    int most_waiting_bytes = 1024 * 1024; ///< for one that does not read what it is sent
    /// For all together: what waits to be sent, and what is longer than `most_bytes` while it comes in.
    int most_bytes_of_all = 128 * 1024 * 1024;
    int seconds_to_come_back = 45; ///< for whoever has lost his connection; 0: he is gone at once

    void read(LimitsFile& from)
    {
        from.field("key", key);
        from.field("calls_a_second", calls.a_second, 0.01);
        from.field("calls_at_once", calls.at_once, 1);
        from.field("sign_ins_a_second", sign_ins.a_second, 0.0001);
        from.field("sign_ins_at_once", sign_ins.at_once, 1);
        from.field("frames_a_second", frames.a_second, 0.01);
        from.field("frames_at_once", frames.at_once, 1);
        from.field("most_lines", most_lines, 1);
        from.field("most_connections", most_connections, 1);
        from.field("most_connections_of_one", most_connections_of_one, 1);
        from.field("most_bytes", most_bytes, 1024);
        from.field("most_waiting_bytes", most_waiting_bytes, 1024);
        from.field("most_bytes_of_all", most_bytes_of_all, 1024);
        from.field("seconds_to_come_back", seconds_to_come_back, 0);
    }
};
