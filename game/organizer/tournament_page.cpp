/*
 * Builds the buttons, error lines and text rows of the tournament pages, and leads from a row to
 * the page of its event. Each part is added to the parent that the caller passes, and comes back
 * by reference so that the caller can connect or change it.
 */
#include "game/organizer/tournament_page.h"
#include "engine/base/text.h"
#include "game/display/notices.h"
#include "game/navigation/doors.h"
#include "game/navigation/nav_stack.h"

Button& tournament_page::add_button(
    Node& parent, std::string name, std::string text, std::string variation, float height)
{
    auto& button = add_part<Button>(parent, std::move(name), std::move(text), std::move(variation));
    button.set_minimum_size({0, height});
    button.set_wrap(true);
    return button;
}

Label& tournament_page::add_error(Node& parent, std::string name)
{
    auto& error = add_part<Paragraph>(parent, std::move(name), "", "Caption");
    error.override_theme("text", FAULT);
    error.hide();
    return error;
}

Button& tournament_page::add_row(Node& tray, std::string name, const std::string& lines, std::string event_id)
{
    // The button's own text stays empty, because the labels in its column show the lines.
    auto& row = add_part<Button>(tray, std::move(name), "", "ListRowButton");
    auto& column = row.add<Margin>(Sides{16, 10, 16, 12}).add<Column>(6);
    for (const std::string& line : split(lines, "\n")) {
        // The labels added so far decide the style: of four lines, the first is a RowTitle, the
        // second a BodyS, and the last two are Captions.
        const std::size_t above = column.children().size();
        add_own_text(column, line, above == 0 ? "RowTitle" : above == 1 ? "BodyS" : "Caption");
    }
    // A row without an event id can still be pressed, but leads nowhere.
    row.pressed.connect(&row, [event_id = std::move(event_id)] {
        if (!event_id.empty())
            open_event(event_id, false);
    });
    return row;
}

Paragraph& tournament_page::add_own_text(Node& parent, std::string text, std::string variation)
{
    auto& label = parent.add<Paragraph>(std::move(text), std::move(variation));
    label.set_translated(false);
    return label;
}

void tournament_page::open_event(const std::string& event_id, bool in_its_place)
{
    // The scene is opened by name alone, so the id has to be left here before navigating.
    EventDetailDoor::pending_event_id = event_id;
    const std::string scene(EventDetailDoor::SCENE);
    auto& nav = service<NavStack>();
    in_its_place ? nav.replace(scene) : nav.push(scene);
}

void tournament_page::notify(std::string title, std::string body, const std::string& kind)
{
    service<Notices>().notify_local(title, body, kind);
}
