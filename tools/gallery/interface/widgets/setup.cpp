/*
 * Builds a sample match setup screen and registers it as a scene. The constructor does all the
 * work: a scrolling column holds a numbered step for the rules, one for the seats and the start
 * button, then the top and bottom bars are added over it. The choices are fixed sample data, and
 * no handlers are connected here.
 */
#include "engine/scene/scenes.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/navigation/bottom_nav_bar.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "game/interface/widgets/kit/choice_card.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/seat_card.h"
#include "game/interface/widgets/kit/setup_section.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "tools/gallery/interface/widgets/open.h"

namespace {

/// The setup of a match: numbered steps, options and seats.
class SetupSample : public Control {
public:
    SetupSample();
};

}

SetupSample::SetupSample()
{
    place(anchors::FULL);
    add<Panel>("Surface0").place(anchors::FULL);
    auto& scroll = add<ScrollView>();
    scroll.place(anchors::FULL);
    auto& frame = scroll.add<Margin>();
    auto& column = frame.add<Narrow>(880.f).add<Column>(32);

    auto& rules = column.add<SetupSection>(1, "Règles", "Elles se changent à tout moment avant le premier lancer.");
    auto& choice = rules.body().add<ChoiceGroup>(220.f);
    choice.add_choice(
        "Règles maison", "Deux dés, des otages et des barrières.", "home", "25 min · 2 à 4 joueurs", "Par défaut");
    choice.add_choice("Classique", "Un seul dé : un six rejoue.", "dice", "15 min · 2 à 4 joueurs");
    choice.add_choice("À ton goût", "Chaque règle se règle.", "settings");
    // Selects by index, so it has to follow the add_choice calls; 0 is "Règles maison".
    choice.set_selected(0);

    auto& players = column.add<SetupSection>(2, "Joueurs");
    auto& seats = players.body().add<CardGrid>(300.f, 8.f);
    // Seats 0 and 1 are human, 2 and 3 are bots. Only bots get a difficulty, and index 1
    // preselects "Moyen", with "M" as its short form.
    for (int i = 0; i < 4; i++) {
        auto& seat = seats.add<SeatCard>(i);
        seat.set_vertical(Align::START);
        seat.set_state(i < 2 ? "human" : "bot", i < 2 ? "Humain" : "IA");
        seat.set_action("swap", "Changer le type de ce siège");
        if (i >= 2)
            seat.set_difficulty({"Facile", "Moyen", "Difficile"}, {"F", "M", "D"}, 1);
    }
    column.add<Button>("Jouer", "CtaPrimary");

    auto& bar = add<TopBar>("Nouvelle partie");
    // The extra clearance leaves room at the bottom for the navigation bar added next, so that the
    // start button can be scrolled clear of it.
    ScreenFrame::apply(&frame, &bar, ScreenFrame::NAV_CLEARANCE);
    add<BottomNavBar>();
    ButtonJuice::attach(*this);
}

void add_setup_sample()
{
    scenes::add<SetupSample>("scenes/test/setup");
}
