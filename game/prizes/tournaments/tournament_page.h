#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/paragraph.h"
#include "game/interface/widgets/kit/part.h"

struct EventDefinition;

/// Building blocks for the pages about tournaments.
namespace tournament_page {

constexpr float FORM_WIDTH = 560, TOUCH = 48, CTA = 56;
constexpr Color FAULT{1, 0.45f, 0.45f};

Button& add_button(Node& parent, std::string name, std::string text, std::string variation, float height = TOUCH);
/// Adds an error message, which is hidden until it has a text.
Label& add_error(Node& parent, std::string name);
/// Adds a column with a common ground.
Column& add_group(Node& parent, std::string surface = "Surface1");
/// Adds a light behind `parent` that extends that far beyond its edges.
Lamp& add_lamp(Node& parent, Color light, const Sides& beyond);

/// A line of text with its icon. Titles have no icon.
struct Fact {
    const char* icon;
    std::string text;
    double share = 0; ///< the share of the places that are taken; 0 shows no bar
};
/// Adds a row with all facts about an event. Pressing it opens the event's page.
Button& add_row(Node& tray, std::string name, const std::vector<Fact>& facts, std::string event_id);
/// Adds a text that isn't translated, such as one by a player.
Paragraph& add_own_text(Node& parent, std::string text, std::string variation = "BodyS");

/// Adds a button that copies the invitation to the event.
Button& add_invitation(Node& parent, const std::string& event_id, std::string variation, float height);
/// Returns the text of an invitation, including the link.
std::string invitation_to(const EventDefinition& event);

/// Opens the page of the event. With `replaces_screen`, going back from there skips the current screen.
void open_event(const std::string& event_id, bool replaces_screen);

/// Shows a notice above the current screen.
void notify(std::string title, std::string body, const std::string& kind = "LOCAL");

}
