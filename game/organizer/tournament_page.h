#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "game/widgets/kit/paragraph.h"
#include "game/widgets/kit/part.h"

struct OrganizedTournament;

/// What the pages about tournaments are put together from.
namespace tournament_page {

constexpr float FORM_WIDTH = 560, TOUCH = 48, CTA = 56;
constexpr Color FAULT{1, 0.45f, 0.45f};

Button& add_button(Node& parent, std::string name, std::string text, std::string variation, float height = TOUCH);
/// Why something did not work; hidden until then.
Label& add_error(Node& parent, std::string name);
/// A row of several lines, of which the first is the title; it leads to that event.
Button& add_row(Node& tray, std::string name, const std::string& lines, std::string event_id);
/// What players wrote, as it stands.
Paragraph& add_own_text(Node& parent, std::string text, std::string variation = "BodyS");

/// Shows the page of that event, in the place of the present screen or above it.
void open_event(const std::string& event_id, bool in_its_place);

/// Over whatever is on screen.
void notify(std::string title, std::string body, const std::string& kind = "LOCAL");

}
