#pragma once
#include "engine/base/iso_text.h"
#include "game/connections/online/calls/records.h"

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
/// The name of a player; "Joueur 3F9C", as the back end calls whoever has none, in the language that is spoken here.
std::string player_in(const Json& object, std::string_view key, std::string_view otherwise = "");
/// Pictures and countries, as far as they are valid.
std::string picture_in(const Json& object, std::string_view key);
std::string country_in(const Json& object, std::string_view key);

ChannelMessage channel_message_in(const Json& message);
NotificationRecord notification_in(const Json& notification);
void sent_message_in(const Json& reply, SentMessage& result);
