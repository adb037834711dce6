#pragma once
#include <string_view>

/// The user ids of computer players begin with this. Each client names them in its own player's language.
inline constexpr std::string_view COMPUTER_USER_ID = "computer-";

/// The numbers of the messages between a match and its clients: requests from 1, replies and notifications from 100.
/// server/matches/calls.md describes their contents.
enum class MatchOp : int {
    INTENT_ROLL = 1,
    INTENT_SELECT,
    INTENT_START_NOW,
    INTENT_CHAT,
    INTENT_PROVOCATION,
    INTENT_VOICE_SIGNAL,
    INTENT_PROFILE_REFRESH,
    INTENT_VALIDATE_TURN,
    INTENT_LOBBY_TRANSFER_HOST,
    INTENT_LOBBY_KICK,
    INTENT_LOBBY_AUTO_START,
    INTENT_REACTION,
    INTENT_LOADOUT_CHANGE,
    INTENT_MOTION_STYLE,
    INTENT_ITEM_ACTIVATE,
    INTENT_ITEM_CHOICE,
    INTENT_PASS,
    INTENT_RUNNER_MOVE,
    INTENT_RUNNER_MINE,
    INTENT_MINE_MOVE,
    INTENT_PORTAL_CHOICE,
    INTENT_BOARD_OPEN,

    LOBBY_STATE = 100,
    MATCH_START,
    ROLL_RESULT,
    MOVE_APPLIED,
    TURN_PASS,
    TURN_CHANGED,
    GAME_OVER,
    PLAYER_LEFT,
    REJECT,
    CHAT_MESSAGE,
    CHAT_HISTORY,
    PROVOCATION_PLAYED,
    VOICE_SIGNAL,
    PROFILE_UPDATED,
    LOBBY_KICKED,
    SPECTATE_STATE,
    SPECTATOR_COUNT,
    REACTION_PLAYED,
    LOADOUT_CHANGED,
    MOTION_STYLE_CHANGED,
    ARSENAL_STATE,
    ARSENAL_PRIVATE,
    ARSENAL_EVENT,
    DICE_POOL_UPDATED,
    RUNNER_CYCLE,
    RUNNER_MOVE,
    RUNNER_STATE,
    RUNNER_MINE,
    RUNNER_WAVE,
    PLAYER_AWAY, ///< "seat", "away": the player's connection was lost, or is back
    CAUGHT_UP, ///< sent after all messages that a returning player has missed
};
