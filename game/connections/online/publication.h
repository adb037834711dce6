#pragma once
#include "engine/files/record.h"

/// What whoever publishes the game sets, in `resources/online/Publication`.
struct Publication {
    std::string host; ///< the usual back end; empty: the game brings its own
    std::string server_key;
    std::string version; ///< of the game; empty: none

    void read(Record& from)
    {
        from.field("host", host);
        from.field("server_key", server_key);
        from.field("version", version);
    }
    static Publication load() { return load_record<Publication>("resources/online/Publication"); }
};
