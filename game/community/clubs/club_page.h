#pragma once
#include "engine/base/task.h"
#include "engine/ui/draw/style_box.h"
#include "game/community/clubs/club_records.h"

class Button;
class Column;
class Label;
class Node;

/// What the pages about clubs are put together from.
namespace club_page {

/// As wide as there is room, on as many lines as it takes.
Label& add_text(Node& parent, std::string text, std::string variation = "BodyS");
Button& add_button(Node& parent, std::string text, std::string variation, std::string_view icon = "");
/// A surface with one thing below the other.
Column& add_card(Node& page, std::string variation, float gap = 8);
void add_track(Node& parent, double ratio, bool is_complete = false);

/// Emblem, name, and what the club says of itself, in the light of its colour: what stands first on a page.
void add_identity(Node& page, const ClubCard& club);
void add_light(Node& page, Color color, const Sides& anchors, const Sides& offsets);

/// Asks which club is the player's own. Somebody else may have done so already: then this waits for the answer, too.
Task<> look_up_own(Node* asker);

/// Tells why something has failed. What has become of it is looked up, as only its answer may be lost.
void tell_failure(const std::string& error);

}
