#pragma once
#include "game/community/clubs/club_records.h"
#include <functional>

class Node;

using OpenChest = std::function<void(const std::string& week, const std::string& tier)>;

/// How far the members have come together, and what this brings them: the club's level, and the chests of its weeks.
void add_progress_card(Node& page, const ClubRecord& club, const OpenChest& open);
