/*
 * Registers the club screens under their scene names, each with a title and, where it needs them,
 * the fields that tell it what to show. No screen is built here.
 */
#include "game/clubhouse/open.h"
#include "engine/scene/scenes.h"
#include "game/clubhouse/club_chat_screen.h"
#include "game/clubhouse/club_editor_screen.h"
#include "game/clubhouse/club_leaderboard_screen.h"
#include "game/clubhouse/club_screen.h"
#include "game/clubhouse/club_search_screen.h"

void open_clubhouse(Tree&)
{
    // asked takes the addresses of the fields, not their present values, since those are set
    // later, before a screen is opened.
    scenes::add<ClubScreen>(ClubScreen::SCENE,
        {.name = "Club", .asked = {&ClubScreen::pending_group_id, &ClubScreen::pending_tag, &ClubScreen::pending_ref}});
    scenes::add<ClubSearchScreen>(ClubSearchScreen::SCENE, {.name = "Trouver un club"});
    scenes::add<ClubLeaderboardScreen>(ClubLeaderboardScreen::SCENE, {.name = "Classement des clubs"});
    scenes::add<ClubEditorScreen>(
        ClubEditorScreen::SCENE, {.name = "Club", .asked = {&ClubEditorScreen::pending_mode}});
    scenes::add<ClubChatScreen>(
        ClubChatScreen::SCENE, {.name = "Discussion", .asked = {&ClubChatScreen::pending_club_id}});
}
