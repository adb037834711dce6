#pragma once

/// The kinds of notification that the server sends. The numbers are used in messages.
enum class NotificationCode : int {
    /// Sent to all devices of a player when one of them has read or deleted a notification.
    INBOX_CHANGED = -1,
    NONE,
    FRIEND_REQUEST,
    FRIEND_REQUEST_ACCEPTED,
    PRESENCE_CHANGED,
    PRIVATE_MESSAGE,
    GAME_INVITATION,
    GAME_RESULT,
    GROUP_INVITATION,
    GROUP_MESSAGE,
    REWARD,
    EVENT,
    SYSTEM,
    GAME_INVITATION_ACCEPTED,
    GAME_INVITATION_DECLINED,
    GAME_INVITATION_CANCELLED,
    GAME_STARTED,
    GAME_FINISHED,
    GROUP_MEMBER_JOINED,
    GROUP_MEMBER_LEFT,
    GROUP_ROLE_CHANGED,
    ECONOMY_UPDATED,
    CLUB,
};

/// Notifications that are of no use later. Neither the server nor the inbox keeps them.
inline constexpr NotificationCode VOLATILE_CODES[] = {NotificationCode::INBOX_CHANGED,
    NotificationCode::PRESENCE_CHANGED, NotificationCode::GAME_INVITATION_ACCEPTED,
    NotificationCode::GAME_INVITATION_DECLINED, NotificationCode::GAME_INVITATION_CANCELLED,
    NotificationCode::GAME_STARTED, NotificationCode::ECONOMY_UPDATED};
