#pragma once
#include "server/base/back_end.h"

// Lets the operator take away names, pictures and texts that everybody sees.

/// The clubs and groups that the player owns, each on a line, with the name that `make_plain` expects: "club COUZ: Les
/// Cousins".
std::string owned_circles_as_text(BackEnd& back_end, const std::string& user_id);

/// Gives a player the name of somebody who has never chosen one, and removes their picture. Gives a club or a group a
/// neutral name, and removes the texts on its page. Those concerned are told, with the reason. Returns the result as a
/// sentence, or nothing if there is no such player, club or group.
std::optional<std::string> make_plain(BackEnd& back_end, const std::string& who, const std::string& reason);
