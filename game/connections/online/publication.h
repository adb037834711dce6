#pragma once
#include "engine/files/record.h"

/// Settings of the game's publisher, in `resources/online/Publication`.
struct Publication {
    std::string host; ///< the default back end; "" for the one inside the game
    std::string server_key;
    std::string version; ///< of the game; "" if there is none

    void read(Record& from)
    {
        from.field("host", host);
        from.field("server_key", server_key);
        from.field("version", version);
    }
    static Publication load() { return load_record<Publication>("resources/online/Publication"); }
};
