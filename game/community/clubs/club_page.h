#pragma once
#include "engine/base/task.h"
#include "engine/ui/draw/style_box.h"
#include "game/community/clubs/club_records.h"

class Button;
class Column;
class Label;
class Node;

/// Building blocks for the pages about clubs.
namespace club_page {

/// Adds a text that fills the width and wraps.
Label& add_text(Node& parent, std::string text, std::string variation = "BodyS");
Button& add_button(Node& parent, std::string text, std::string variation, std::string_view icon = "");
/// Adds a surface with a column.
Column& add_card(Node& page, std::string variation, float gap = 8);
/// Adds a progress bar. `ratio` is from 0 to 1.
void add_track(Node& parent, double ratio, bool is_complete = false);

/// Adds the top of a club's page: emblem, name, level and motto, in a light of the club's colour.
void add_identity(Node& page, const ClubCard& club);
void add_light(Node& page, Color color, const Sides& anchors, const Sides& offsets);

/// Loads the player's own club. If this is already in progress, waits for it. The task belongs to `owner`.
Task<> look_up_own(Node* owner);

/// Tells the player why a request has failed. Also reloads the club, as the request may have succeeded, and only its
/// reply got lost.
void tell_failure(const std::string& error);

}
