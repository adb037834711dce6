#pragma once
#include "engine/base/iso_text.h"
#include "game/connections/online/calls/records.h"

/// Reads every dictionary of the list under `key` into a record, and ignores other entries.
template <class T> std::vector<T> records_in(const Json& object, std::string_view key, T (*read)(const Json& entry))
{
    std::vector<T> records;
    for (const Json& entry : list_in(object, key))
        if (entry.is_object())
            records.push_back(read(entry));
    return records;
}
/// Returns the list's entries as texts, whatever their types are.
std::vector<std::string> texts_in(const Json& object, std::string_view key);
/// Returns a player's name. Names that the back end has made up, such as "Joueur 3F9C", are translated.
std::string player_in(const Json& object, std::string_view key, std::string_view otherwise = "");
/// These return "" if the picture or the country is invalid.
std::string picture_in(const Json& object, std::string_view key);
std::string country_in(const Json& object, std::string_view key);

ChannelMessage channel_message_in(const Json& message);
NotificationRecord notification_in(const Json& notification);
void sent_message_in(const Json& reply, SentMessage& result);
