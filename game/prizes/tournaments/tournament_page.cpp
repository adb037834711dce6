/*
 * Provides the parts that tournament pages share: buttons, error texts, groups, rows, invitations
 * and the way to an event's page. The `add_` functions attach a part to the given parent and
 * return a reference for further changes; the tree of nodes holds the part. Rows and invitation
 * buttons remember just the id of their event, which they use when pressed.
 */
#include "game/prizes/tournaments/tournament_page.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/platform/device.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/display/notices.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/progress_track.h"
#include "game/prizes/events/event_manager.h"
#include "game/prizes/tournaments/community_tournaments.h"
#include "game/prizes/tournaments/tournament_link.h"
#include "game/prizes/tournaments/tournament_share_card.h"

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

// Returns the innermost column, not the panel, so whatever the caller adds gets the margin and the
// spacing.
Column& tournament_page::add_group(Node& parent, std::string surface)
{
    return parent.add<PanelBox>(std::move(surface)).add<Margin>(14.f).add<Column>(8);
}

Lamp& tournament_page::add_lamp(Node& parent, Color light, const Sides& beyond)
{
    auto& lamp = parent.add<Lamp>(light, 0.7f);
    lamp.set_floating(true);
    // Negative, so that the light is drawn behind its siblings' content; floating keeps it out of
    // the parent's layout.
    lamp.set_draw_order(-1);
    lamp.place(anchors::FULL, beyond);
    return lamp;
}

// The button has no text of its own; its content is a column of lines. A fact without a text is
// left out together with its bar, so callers can pass optional facts unchecked.
Button& tournament_page::add_row(Node& tray, std::string name, const std::vector<Fact>& facts, std::string event_id)
{
    auto& row = add_part<Button>(tray, std::move(name), "", "ListRowButton");
    auto& column = row.add<Margin>(Sides{16, 12, 16, 12}).add<Column>(8);
    for (const auto& [icon, text, share] : facts) {
        if (text.empty())
            continue;
        // An empty icon marks a title, so `icon` must never be null. The size is that of the
        // column before this line is added: a title, a date and a prize get "RowTitle", "BodyS"
        // and "Caption". A bar counts as a child too, so the line after a first line with a bar is
        // already small.
        const bool is_title = !*icon, is_small = column.children().size() > 1;
        auto& line = column.add<Row>(10);
        if (!is_title)
            line.add<GlyphBox>(icon, 18, "text_secondary").set_vertical(Align::START);
        add_own_text(line, text, is_title ? "RowTitle" : is_small ? "Caption" : "BodyS").set_horizontal(Align::FILL, 1);
        if (share > 0)
            column.add<ProgressTrack>().set_ratio(share, false);
    }
    row.pressed.connect(&row, [event_id = std::move(event_id)] {
        // A row without an id still looks like a button but does nothing.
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

/// Contains the link to the website, as that also helps players without the game. If there is no website, links to the
/// game.
std::string tournament_page::invitation_to(const EventDefinition& event)
{
    const CommunityTournament tournament = community_tournament_in(event.community);
    const std::string page = TournamentLink::web_url(tournament.invite_code);
    const std::string text = CommunityTournaments::share_text(
        trimmed(event.display_name), tournament.invite_code, page.empty() ? tournament.invite_link : page);
    // Only players in a bracket have to check in, so other formats end with the shared text.
    if (!CommunityTournaments::is_bracket_format(tournament.format))
        return text;
    return text + "\n"
        + tr("Début : %s. Sois là dans le quart d'heure d'avant pour le check-in, sinon tu ne joues pas.",
            TournamentShareCard::date_text(event.starts_at));
}

Button& tournament_page::add_invitation(Node& parent, const std::string& event_id, std::string variation, float height)
{
    auto& button = add_button(parent, "ShareLinkButton", "Inviter (copier le lien)", std::move(variation), height);
    // Looks the event up at the press rather than keeping a pointer, so the text has its current
    // data. If the event is gone by then, nothing is copied and no notice appears.
    button.pressed.connect(&button, [event_id] {
        if (const EventDefinition* event = service<EventManager>().get_event(event_id)) {
            service<Device>().set_clipboard(invitation_to(*event));
            notify("Invitation copiée", "Colle-la dans WhatsApp, TikTok ou un message.");
        }
    });
    return button;
}

void tournament_page::open_event(const std::string& event_id, bool replaces_screen)
{
    // `push()` and `replace()` get only the name of the scene, so the id travels in this static
    // field. It has to be set first, or the new page could find the id of an earlier event.
    EventDetailDoor::pending_event_id = event_id;
    const std::string scene(EventDetailDoor::SCENE);
    auto& nav = service<NavStack>();
    replaces_screen ? nav.replace(scene) : nav.push(scene);
}

void tournament_page::notify(std::string title, std::string body, const std::string& kind)
{
    service<Notices>().notify_local(title, body, kind);
}
