/*
 * Supplies the parts from which the club pages are built, and two helpers around loading. The add_
 * functions attach widgets to the given parent, and those that return a reference let the caller
 * adjust or fill the new widget. look_up_own and tell_failure share the ClubManager service: the
 * first waits for the player's club, the second shows an error and starts a reload without waiting
 * for it.
 */
#include "game/community/clubs/club_page.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/scene/within.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/panel.h"
#include "game/community/clubs/club_emblem_view.h"
#include "game/community/clubs/club_manager.h"
#include "game/interface/display/notices.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/paragraph.h"
#include "game/interface/widgets/kit/progress_track.h"

Label& club_page::add_text(Node& parent, std::string text, std::string variation)
{
    return parent.add<Paragraph>(std::move(text), std::move(variation));
}

Button& club_page::add_button(Node& parent, std::string text, std::string variation, std::string_view icon)
{
    constexpr float TOUCH = 48;
    auto& button = parent.add<Button>("", std::move(variation));
    IconCatalog::decorate_button(button, std::move(text), icon, 24);
    // The height is a lower limit, as a wrapped label may need more.
    button.set_minimum_size({0, TOUCH});
    button.set_wrap(true);
    return button;
}

Column& club_page::add_card(Node& page, std::string variation, float gap)
{
    // Callers get the innermost column, so what they add has the margin and the surface around it.
    return page.add<PanelBox>(std::move(variation)).add<Margin>(14.f).add<Column>(gap);
}

void club_page::add_track(Node& parent, double ratio, bool is_complete)
{
    auto& track = parent.add<ProgressTrack>();
    track.set_thick(true);
    track.override_theme("track", StyleBox::flat(Tokens::color("surface_3")));
    track.set_ratio(ratio, false);
    track.set_state(is_complete ? ProgressTrack::COMPLETE : ProgressTrack::RUNNING);
}

void club_page::add_light(Node& page, Color color, const Sides& anchors, const Sides& offsets)
{
    auto& lamp = page.add<Lamp>(color, 0.7f);
    lamp.set_floating(true);
    lamp.place(anchors, offsets);
}

void club_page::add_identity(Node& page, const ClubCard& club)
{
    constexpr float EMBLEM = 88;
    add_light(page, ClubEmblem::color_of(club.emblem.c1), anchors::TOP_LEFT, {-170, -130, 290, 260});
    auto& row = add_card(page, "Surface2").add<Row>(14);
    row.add<ClubEmblemView>(EMBLEM, club.emblem).set_vertical(Align::CENTER);
    auto& texts = row.add<Column>(4);
    texts.set_horizontal(Align::FILL, 1);
    texts.set_vertical(Align::CENTER);
    // A name is the players' own text and must not be looked up as a translation.
    add_text(texts, club.name, "TitleM").set_translated(false);
    add_text(texts, fmt::format("[{}]", club.tag), "BodyM").override_theme("text", Tokens::color("accent_primary"));
    add_text(texts,
        tr("Niveau %d  ·  %d / %d membres  ·  %s", club.level, club.member_count, club.max_members,
            ClubManager::mode_label(club.mode)));
    if (!club.motto.empty())
        add_text(texts, tr("« %s »", club.motto));
}

Task<> club_page::look_up_own(Node*)
{
    constexpr double PATIENCE = 8;
    auto& clubs = service<ClubManager>();
    co_await clubs.refresh_async();
    // refresh_async returns at once if another load is running, so the state may still be unloaded
    // here. club_updated is then awaited instead, for 8 seconds at most. After that, callers still
    // have to check whether the club is loaded.
    if (clubs.is_available() && !clubs.is_loaded())
        co_await within(PATIENCE, clubs.club_updated);
}

void club_page::tell_failure(const std::string& error)
{
    auto& clubs = service<ClubManager>();
    service<Notices>().notify_local("Impossible", clubs.map_error(error), Notices::ERROR);
    clubs.refresh_async();
}
