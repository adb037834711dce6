#pragma once
#include "game/community/clubs/club_records.h"
#include <functional>

class Node;

/// Adds the gift that the player gets for having been recruited.
void add_gift_card(Node& page, const ClubRecruit& me);

/// Adds the players whom this player has recruited. `loaded` is nullopt while they are being loaded.
void add_recruits_card(
    Node& page, const ClubRecord& club, const std::optional<ClubRecruits>& loaded, std::function<void()> invite);
