/*
 * Makes clubs available to the game: it starts their services, offers one of them under two
 * interfaces, and registers the screens by the names with which they are pushed.
 */
#include "game/community/clubs/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/community/clubs/club_chat_screen.h"
#include "game/community/clubs/club_editor_screen.h"
#include "game/community/clubs/club_leaderboard_screen.h"
#include "game/community/clubs/club_manager.h"
#include "game/community/clubs/club_screen.h"
#include "game/community/clubs/club_search_screen.h"
#include "game/community/clubs/club_ways.h"

void open_clubs(Tree& tree)
{
    // Has to start before ClubWays, which connects to the manager's signal when it is ready.
    tree.start_service<ClubManager>();
    auto& ways = tree.start_service<ClubWays>();
    // Other code asks for the interfaces, so the same object is provided once for links and once
    // for the social tab.
    tree.provide_service<ClubLinks>(ways);
    tree.provide_service<ClubEntry>(ways);
    scenes::add<ClubScreen>(ClubScreen::SCENE,
        {.name = "Club",
            .parameters = {&ClubScreen::pending_group_id, &ClubScreen::pending_tag, &ClubScreen::pending_ref}});
    scenes::add<ClubSearchScreen>(ClubSearchScreen::SCENE, {.name = "Clubs"});
    scenes::add<ClubLeaderboardScreen>(ClubLeaderboardScreen::SCENE, {.name = "Classement des clubs"});
    scenes::add<ClubEditorScreen>(
        ClubEditorScreen::SCENE, {.name = "Éditeur de club", .parameters = {&ClubEditorScreen::pending_mode}});
    scenes::add<ClubChatScreen>(
        ClubChatScreen::SCENE, {.name = "Conversation", .parameters = {&ClubChatScreen::pending_club_id}});
}
