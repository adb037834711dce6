#pragma once
#include "server/base/back_end.h"

/// What players report of others, for whoever looks after the back end.
class Reports {
public:
    explicit Reports(BackEnd& back_end);

    struct Report {
        std::string user_id, reason, details, channel_id, message_id, message_text;
        std::string reporter_id = {}; ///< "" once his account is deleted
        std::int64_t created_at_ms = 0;
        /// The message was found where it had been written. Otherwise there is only the reporter's word for it.
        bool is_proven = false;
    };
    void add(const Report& report);
    /// Something there; each of them is reported once.
    bool has_reported(const std::string& reporter_id, const std::string& channel_id) const;
    /// The latest first.
    std::vector<Report> since(std::int64_t unix_milliseconds) const;

private:
    Database& _database;
};

void add_report_calls(BackEnd& back_end);
