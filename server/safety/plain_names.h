#pragma once
#include "server/base/back_end.h"

// Names, pictures and words that everybody reads can be taken away from those who have chosen them.

/// The clubs and groups that he owns, by what `make_plain` knows them by, each on a line: "club COUZ: Les Cousins".
std::string owned_circles_as_text(BackEnd& back_end, const std::string& user_id);

/// A player is called as if he had never chosen a name, and shown without his picture; a club or a group has a name
/// like any other, and nothing is written on its page. They are told, with the reason. What came of it, in one
/// sentence; nothing when nobody goes by that.
std::optional<std::string> make_plain(BackEnd& back_end, const std::string& who, const std::string& reason);
