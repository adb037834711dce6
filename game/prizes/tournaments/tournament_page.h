#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/paragraph.h"
#include "game/interface/widgets/kit/part.h"

struct EventDefinition;

/// What the pages about tournaments are put together from.
namespace tournament_page {

constexpr float FORM_WIDTH = 560, TOUCH = 48, CTA = 56;
constexpr Color FAULT{1, 0.45f, 0.45f};

Button& add_button(Node& parent, std::string name, std::string text, std::string variation, float height = TOUCH);
/// Why something did not work; hidden until then.
Label& add_error(Node& parent, std::string name);
/// What belongs together lies on one ground.
Column& add_group(Node& parent, std::string surface = "Surface1");
/// Behind `parent`, and that far beyond its edges.
Lamp& add_lamp(Node& parent, Color light, const Sides& beyond);

/// What a line tells, with its icon. A title has none.
struct Fact {
    const char* icon;
    std::string text;
    double share = 0; ///< of all that there is room for; 0: it is not about that
};
/// All that is known of an event; the row leads there.
Button& add_row(Node& tray, std::string name, const std::vector<Fact>& facts, std::string event_id);
/// What players wrote, as it stands.
Paragraph& add_own_text(Node& parent, std::string text, std::string variation = "BodyS");

/// Copies what brings others to that event.
Button& add_invitation(Node& parent, const std::string& event_id, std::string variation, float height);
/// The message, with the way there.
std::string invitation_to(const EventDefinition& event);

/// Shows the page of that event, in the place of the present screen or above it.
void open_event(const std::string& event_id, bool in_its_place);

/// Over whatever is on screen.
void notify(std::string title, std::string body, const std::string& kind = "LOCAL");

}
