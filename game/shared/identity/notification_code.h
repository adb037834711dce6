#pragma once

/// What the back end notifies players of, by the numbers that travel.
enum class NotificationCode : int {
    /// For the games of one player: another of his devices has read or removed something.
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
