/*
 * Fills a modal with one button for each entry and reports the tapped entry's id through chosen.
 */
#include "game/community/clubs/club_menu_modal.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/community/clubs/club_page.h"

ClubMenuModal::ClubMenuModal()
{
    lay_out(360);
    expect_name_in_header();
}

void ClubMenuModal::open_menu(std::string header_title, const std::vector<Entry>& entries)
{
    set_header(std::move(header_title));
    content_box()->free_children();
    for (const auto& [id, label, destructive] : entries)
        club_page::add_button(*content_box(), label, destructive ? "CtaDestructive" : "CtaSecondary")
            .pressed.connect(this, [this, id] {
                // Closing comes first, so that a handler of chosen can open a dialog of its own,
                // such as the question before a kick.
                dismiss();
                chosen.emit(std::string(id));
            });
    show();
}
