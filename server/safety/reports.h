#pragma once
#include "server/base/back_end.h"

/// Reports about players, for the operator.
class Reports {
public:
    explicit Reports(BackEnd& back_end);

    struct Report {
        std::string user_id, reason, details, channel_id, message_id, message_text;
        std::string reporter_id = {}; ///< "" after the reporter's account was deleted
        std::int64_t created_at_ms = 0;
        /// True if the message was found where it had been written. Otherwise there is only the reporter's word for it.
        bool is_proven = false;
    };
    void add(const Report& report);
    /// True if the player has already reported something there. Tournaments use this, as each player can report one
    /// only once.
    bool has_reported(const std::string& reporter_id, const std::string& channel_id) const;
    /// Latest first.
    std::vector<Report> since(std::int64_t unix_milliseconds) const;

private:
    Database& _database;
};

void add_report_calls(BackEnd& back_end);
