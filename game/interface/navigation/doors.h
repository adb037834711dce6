#pragma once
#include "engine/scene/scenes.h"

// A door leads to a screen of a module that can't be included here, because it lies above or beside the module that
// opens the screen. To show a player's profile, only its door is needed:
//
//     ProfileDoor::pending_user_id = id;
//     service<NavStack>().push(std::string(ProfileDoor::SCENE));
//
// The screen's class is derived from the door, so that both use the same fields, and its module lists these in
// `scenes::add`:
//
//     class ProfileScreen : public Control, public ProfileDoor { … };
//     scenes::add<ProfileScreen>(
//         ProfileScreen::SCENE, {.name = "Profil", .parameters = {&ProfileScreen::pending_user_id, …}});

/// True if the scene exists. A placeholder for a scene that isn't there yet doesn't count.
inline bool is_open(std::string_view scene)
{
    return scenes::exists(scene) && !scenes::about(scene).gives_way;
}
template <class Door> bool is_open()
{
    return is_open(Door::SCENE);
}

/// The profile of `pending_user_id`. Empty: the player's own.
struct ProfileDoor {
    static constexpr std::string_view SCENE = "scenes/ui/social/profile_screen";
    static inline std::string pending_user_id, pending_display_name;
};

/// Friends, groups and conversations.
struct SocialHubDoor {
    static constexpr std::string_view SCENE = "scenes/ui/social/social_hub_screen";
};

struct DmChatDoor {
    static constexpr std::string_view SCENE = "scenes/ui/social/dm_chat_screen";
    static inline std::string pending_user_id, pending_display_name;
};

/// All conversations of the player.
struct MessagesDoor {
    static constexpr std::string_view SCENE = "scenes/ui/social/messages_screen";
};

/// All groups of the player.
struct GroupsDoor {
    static constexpr std::string_view SCENE = "scenes/ui/social/groups_screen";
};

struct GroupChatDoor {
    static constexpr std::string_view SCENE = "scenes/ui/social/group_chat_screen";
    static inline std::string pending_group_id;
};

struct GroupInfoDoor {
    static constexpr std::string_view SCENE = "scenes/ui/social/group_info_screen";
    static inline std::string pending_group_id;
};

/// All matches of the player.
struct MatchHistoryDoor {
    static constexpr std::string_view SCENE = "scenes/ui/social/match_history_screen";
};

struct MatchDetailsDoor {
    static constexpr std::string_view SCENE = "scenes/ui/social/match_details_screen";
    static inline std::string pending_match_id;
};

/// Needs the club's id or its tag. `pending_ref` is the code of the invitation that the player has followed.
struct ClubDoor {
    static constexpr std::string_view SCENE = "scenes/ui/clubs/club_screen";
    static inline std::string pending_group_id, pending_tag, pending_ref;
};

/// All events: current, coming and past ones.
struct EventsDoor {
    static constexpr std::string_view SCENE = "scenes/ui/events/events_screen";
};

struct EventDetailDoor {
    static constexpr std::string_view SCENE = "scenes/ui/events/event_detail_screen";
    static inline std::string pending_event_id;
};

/// Finds a player-run tournament by its code.
struct TournamentJoinDoor {
    static constexpr std::string_view SCENE = "scenes/ui/events/community_tournament_join_screen";
    static inline std::string pending_code;
};

/// Creates a player-run tournament.
struct TournamentCreateDoor {
    static constexpr std::string_view SCENE = "scenes/ui/events/community_tournament_create_screen";
};

/// The tournaments that the player organises or has joined.
struct MyTournamentsDoor {
    static constexpr std::string_view SCENE = "scenes/ui/events/community_my_tournaments_screen";
};

struct ShopDoor {
    static constexpr std::string_view SCENE = "scenes/ui/shop/shop_screen";
};

struct BattlePassDoor {
    static constexpr std::string_view SCENE = "scenes/ui/battle_pass/battle_pass_screen";
};

struct MissionsDoor {
    static constexpr std::string_view SCENE = "scenes/ui/missions/missions_screen";
};

/// Creates a private room for a match of `variant`, or an ordinary match if it is empty. The friend
/// `preselected_user_id`, if given, is already selected.
struct CreatePrivateGameDoor {
    static constexpr std::string_view SCENE = "scenes/ui/social/create_private_game_screen";
    static inline std::string preselected_user_id, variant;
};

/// All notifications of the player.
struct NotificationCenterDoor {
    static constexpr std::string_view SCENE = "scenes/ui/notifications/notification_center_screen";
};

/// For signing in or creating an account.
struct AccountDoor {
    static constexpr std::string_view SCENE = "scenes/ui/account/account_screen";
};

/// All looks that the player owns, to choose from.
struct InventoryDoor {
    static constexpr std::string_view SCENE = "scenes/ui/inventory/inventory_screen";
};

/// For choosing the player's name plate and country.
struct CustomizationDoor {
    static constexpr std::string_view SCENE = "scenes/ui/customization/customization_screen";
};

/// All stickers. The player chooses which one is shown first.
struct StickersDoor {
    static constexpr std::string_view SCENE = "scenes/ui/stickers/sticker_screen";
};
