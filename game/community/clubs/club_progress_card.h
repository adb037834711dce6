#pragma once
#include "game/community/clubs/club_records.h"
#include <functional>

class Node;

using OpenChest = std::function<void(const std::string& week, const std::string& tier)>;

/// Adds what the members have reached together: the club's level, and the weekly chests.
void add_progress_card(Node& page, const ClubRecord& club, const OpenChest& open);
