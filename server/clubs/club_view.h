#pragma once
#include "server/clubs/clubs.h"

// Clubs in the form for clients.

/// What everybody sees in a list of clubs.
Json club_card(const BackEnd& back_end, const Clubs::Club& club);
/// Everything that this player may know about the club: members see far more than visitors.
Json club_record(const BackEnd& back_end, const Clubs::Club& club, const std::string& reader_id);
