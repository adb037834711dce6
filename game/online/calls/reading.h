#pragma once
#include "game/online/calls/records.h"

/// Every dictionary of the list under `key`, read into a record; whatever else stands there is left out.
template <class T> std::vector<T> records_in(const Json& object, std::string_view key, T (*read)(const Json& entry))
{
    std::vector<T> records;
    for (const Json& entry : list_in(object, key))
        if (entry.is_object())
            records.push_back(read(entry));
    return records;
}
/// The list as texts, whatever its entries are.
std::vector<std::string> texts_in(const Json& object, std::string_view key);
/// "2026-01-31T12:00:00.25Z" as Unix time in milliseconds, whole seconds alone; 0 when it is no such time.
std::int64_t iso_to_unix_ms(const std::string& text);
/// Pictures and countries, as far as they are valid.
std::string picture_in(const Json& object, std::string_view key);
std::string country_in(const Json& object, std::string_view key);

ChannelMessage channel_message_in(const Json& message);
NotificationRecord notification_in(const Json& notification);
