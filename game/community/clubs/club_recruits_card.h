#pragma once
#include "game/community/clubs/club_records.h"
#include <functional>

class Node;

/// What the player gets because somebody has brought him here.
void add_gift_card(Node& page, const ClubRecruit& me);

/// Whom he has brought himself. Nothing `told`: it is on its way.
void add_recruits_card(
    Node& page, const ClubRecord& club, const std::optional<ClubRecruits>& told, std::function<void()> invite);
