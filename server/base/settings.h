#pragma once
#include "server/base/allowance.h"
#include "server/base/limits_file.h"
#include <filesystem>

/// The settings of a back end. `server.cfg` in its folder can change those that are listed in `read`.
struct ServerSettings {
    std::filesystem::path folder; ///< for all data; if empty, everything stays in memory
    std::string key; ///< clients must send it to sign in; if empty, any client may
    /// Sets a damaged database aside and starts with an empty one. Otherwise the back end doesn't start.
    bool begins_anew = false;
    /// For testing: accepts tokens of the test issuer, and calls that are meant for developers.
    bool is_development = false;

    // Limits, each with a refusal of its own
    Rate calls{20, 100}; ///< per player
    Rate sign_ins{5, 100}; ///< per IP address, which a whole town may share
    Rate frames{50, 250}; ///< per line
    int most_lines = 20'000;
    int most_connections = 25'000;
    int most_connections_of_one = 2'000; ///< from one IP address
    int most_bytes = 64 * 1024; ///< of a call or frame
    int most_waiting_bytes = 1024 * 1024; ///< queued for a client that doesn't read
    /// For all clients together: texts that wait to be sent, and requests and answers longer than `most_bytes`.
    int most_bytes_of_all = 128 * 1024 * 1024;
    /// How long a client may take to replace a lost connection. 0: the line is closed at once.
    int seconds_to_come_back = 45;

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
