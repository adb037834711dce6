#pragma once

/// What the back end notifies players of, by the numbers that travel.
enum class NotificationCode : int {
    NONE,
    FRIEND_REQUEST,
    FRIEND_REQUEST_ACCEPTED,
    PRESENCE_CHANGED,
    GAME_INVITATION = 5,
    GAME_INVITATION_ACCEPTED = 12,
    GAME_INVITATION_DECLINED,
    GAME_INVITATION_CANCELLED,
    GAME_STARTED,
    ECONOMY_UPDATED = 20,
};
