#pragma once
#include "engine/scene/scenes.h"

// Ways to screens whose rooms lie above those that lead there, or beside them. Whoever wants to show a player's profile
// needs only its door:
//
//     ProfileDoor::pending_user_id = id;
//     service<NavStack>().push(std::string(ProfileDoor::SCENE));
//
// The screen has its door as a base, so that both speak of the same fields, and its room tells `scenes::add` of them:
//
//     class ProfileScreen : public Control, public ProfileDoor { … };
//     scenes::add<ProfileScreen>(ProfileScreen::SCENE, {.name = "Profil", .asked = {&ProfileScreen::pending_user_id,
//     …}});

/// Whether its screen is there; one that is only promised is not.
inline bool is_open(std::string_view scene)
{
    return scenes::exists(scene) && !scenes::about(scene).gives_way;
}
template <class Door> bool is_open()
{
    return is_open(Door::SCENE);
}

/// Nobody's: the player's own.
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

/// By its id or its tag; whoever has invited the player has a code.
struct ClubDoor {
    static constexpr std::string_view SCENE = "scenes/ui/clubs/club_screen";
    static inline std::string pending_group_id, pending_tag, pending_ref;
};

/// All events, by when they run.
struct EventsDoor {
    static constexpr std::string_view SCENE = "scenes/ui/events/events_screen";
};

struct EventDetailDoor {
    static constexpr std::string_view SCENE = "scenes/ui/events/event_detail_screen";
    static inline std::string pending_event_id;
};

/// Finds a tournament of players by its code.
struct TournamentJoinDoor {
    static constexpr std::string_view SCENE = "scenes/ui/events/community_tournament_join_screen";
    static inline std::string pending_code;
};

/// Founds one.
struct TournamentCreateDoor {
    static constexpr std::string_view SCENE = "scenes/ui/events/community_tournament_create_screen";
};

/// Those that the player organises or has joined.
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

/// Opens a private room; a friend may be ticked already.
struct CreatePrivateGameDoor {
    static constexpr std::string_view SCENE = "scenes/ui/social/create_private_game_screen";
    static inline std::string preselected_user_id;
    static inline std::string variant; ///< that the room is for
};

/// All that the player was told.
struct NotificationCenterDoor {
    static constexpr std::string_view SCENE = "scenes/ui/notifications/notification_center_screen";
};

/// Where one signs in, or makes an account.
struct AccountDoor {
    static constexpr std::string_view SCENE = "scenes/ui/account/account_screen";
};

/// All that the player can put on.
struct InventoryDoor {
    static constexpr std::string_view SCENE = "scenes/ui/inventory/inventory_screen";
};

/// His name plate and his country.
struct CustomizationDoor {
    static constexpr std::string_view SCENE = "scenes/ui/customization/customization_screen";
};

/// All stickers, of which he chooses the one that he shows first.
struct StickersDoor {
    static constexpr std::string_view SCENE = "scenes/ui/stickers/sticker_screen";
};
