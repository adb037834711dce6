/*
 * Turns pieces of back-end JSON into the values and records that the transport's calls return. The
 * simple readers fetch a text and then pass it through the matching check or translation; the
 * record readers are built on top of them and are handed to records_in or _rpc.
 */
#include "game/connections/online/calls/reading.h"
#include "game/connections/online/player_identity.h"
#include "game/shared/identity/country_catalog.h"
#include "game/shared/identity/profile_picture_codec.h"

std::vector<std::string> texts_in(const Json& object, std::string_view key)
{
    std::vector<std::string> texts;
    // Strings are taken directly because dump() would put quotes around them. Other values are
    // written as JSON, so 42 becomes "42".
    for (const Json& entry : list_in(object, key))
        texts.push_back(entry.is_string() ? entry.get<std::string>() : entry.dump());
    return texts;
}

std::string player_in(const Json& object, std::string_view key, std::string_view otherwise)
{
    // The fallback text is translated in the same way as a name from the reply.
    return PlayerIdentity::translated(text_in(object, key, otherwise));
}

std::string picture_in(const Json& object, std::string_view key)
{
    return ProfilePictureCodec::sanitize_ref(text_in(object, key));
}

std::string country_in(const Json& object, std::string_view key)
{
    return CountryCatalog::normalize(text_in(object, key));
}

ChannelMessage channel_message_in(const Json& message)
{
    // The text lies one level down, in "content". The creation time arrives as ISO text and is
    // converted to milliseconds.
    return {text_in(message, "id"), text_in(message, "channel_id"), text_in(message, "group_id"),
        text_in(message, "sender_id"), text_in(message, "username"), text_in(dictionary_in(message, "content"), "text"),
        iso_to_unix_ms(text_in(message, "create_time")), int32_in(message, "code"), text_in(message, "reference"),
        int_in(message, "number")};
}

NotificationRecord notification_in(const Json& notification)
{
    const std::string create_time = text_in(notification, "create_time");
    return {text_in(notification, "id"), NotificationCode(int32_in(notification, "code")),
        text_in(notification, "subject"), dictionary_in(notification, "content"), text_in(notification, "sender_id"),
        create_time, iso_to_unix_ms(create_time)};
}

// Fills only the message's own fields and leaves ok, error and raw alone. The time is already a
// number here, so it needs no conversion.
void sent_message_in(const Json& reply, SentMessage& result)
{
    result.message_id = text_in(reply, "message_id");
    result.channel_id = text_in(reply, "channel_id");
    result.created_at_ms = int_in(reply, "created_at_ms");
    result.number = int_in(reply, "number");
}
