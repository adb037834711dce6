#pragma once
#include "server/clubs/clubs.h"

// Clubs as games read them.

/// What everybody sees in a list.
Json club_card(const BackEnd& back_end, const Clubs::Club& club);
/// All that this player may know: a member far more than a visitor.
Json club_record(const BackEnd& back_end, const Clubs::Club& club, const std::string& reader_id);
