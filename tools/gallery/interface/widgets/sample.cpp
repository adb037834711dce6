/*
 * Builds a sample friends screen from the game's own widgets and registers it as a scene. The
 * constructor lays out a scrolling column with tabs and three blocks of content, then adds the top
 * bar and the confirmation dialog over it. Choosing a tab only switches the visibility of these
 * blocks; nothing is rebuilt. Pressing the invitation or a friend's row leads to the one shared
 * dialog. All names, counts and prices are fixed sample text.
 */
#include "engine/base/translation.h"
#include "engine/scene/scenes.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/kit/card.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "tools/gallery/interface/widgets/open.h"

namespace {

/// An example of a screen as the game builds them: a bar, tabs, a list, cards and a question.
class SampleScreen : public Control {
public:
    SampleScreen();

private:
    void _add_friends(Column& column);
    void _add_invitation(Column& column);
    void _add_cards(Column& column);
    void _show_tab(int tab);
    Task<> _ask(std::string name);

    // These pointers refer to children created in the constructor; the node tree owns them. They
    // are null until then, so _show_tab must not run earlier.
    Column* _friends = nullptr;
    Column* _gifts = nullptr;
    EmptyState* _nobody = nullptr;
    ConfirmModal* _question = nullptr;
};

}

SampleScreen::SampleScreen()
{
    place(anchors::FULL);
    add<Panel>("Surface0").place(anchors::FULL);
    auto& scroll = add<ScrollView>();
    scroll.place(anchors::FULL);
    auto& frame = scroll.add<Margin>();
    // Caps the content at 880 on wide screens, while the margin around it is left for ScreenFrame
    // to adjust.
    auto& column = frame.add<Narrow>(880.f).add<Column>(20);
    auto& tabs = column.add<SegmentedTabs>(std::vector<std::string>{"Amis (3)", "Demandes (12)", "Cadeaux (2)"});
    tabs.set_fill(true);
    tabs.tab_selected.connect(this, &SampleScreen::_show_tab);
    _friends = &column.add<Column>(20);
    _gifts = &column.add<Column>(12);
    _nobody = &column.add<EmptyState>("Personne pour l'instant",
        "Invite quelqu'un : une partie à deux se lance en un instant.", "friends", "Inviter");
    _add_invitation(*_friends);
    _add_friends(*_friends);
    _add_cards(*_gifts);
    // Sets the first visibility by hand, after all three blocks exist, because the function
    // dereferences each of them.
    _show_tab(0);

    auto& bar = add<TopBar>("Mes amis", "4 en ligne");
    bar.add_action(std::make_unique<IconButton>("search"));
    // Takes the scrolled margin and the bar together, so both have to exist by now.
    ScreenFrame::apply(&frame, &bar);
    ButtonJuice::attach(*this);
    _question = &add<ConfirmModal>();
}

void SampleScreen::_add_invitation(Column& column)
{
    auto& row = column.add<Section>("INVITATIONS À JOUER (1)").add<PaperRow>("", "Tamo Ludo — 2/4 joueurs");
    row.set_player("LeRoiDuDoubleSix_972");
    row.set_tag("Nouveau");
    row.pressed.connect(this, [this] { _ask("LeRoiDuDoubleSix_972"); });
}

void SampleScreen::_add_friends(Column& column)
{
    auto& tray = column.add<Section>("AMIS (14)").add<Tray>();
    // A local row type that keeps the sample data in one table. The texts are literals, so their
    // pointers stay valid after the loop.
    struct Friend {
        const char *name, *activity, *when;
        Avatar::Status status;
        int news;
    };
    for (const Friend& one : {Friend{"Éléonore", "En ligne", "", Avatar::ONLINE, 2},
             Friend{"Grand-père Michel", "En partie contre l'ordinateur", "12 min", Avatar::IN_GAME, 0},
             Friend{"Naïm", "De retour bientôt", "hier", Avatar::AWAY, 0},
             Friend{"Zoé", "Hors ligne", "lundi", Avatar::OFFLINE, 12}}) {
        auto& row = tray.add<ListRow>("", one.activity, one.when);
        row.set_player(one.name);
        row.avatar().set_status(one.status);
        row.set_badge(one.news);
        // The same number drives badge and unread mark: 12 gives a badge of 12 on an unread row, 0
        // gives a read row.
        row.set_unread(one.news > 0);
        row.set_show_overflow(true);
        // Captures the name pointer itself. A reference to one would dangle, since the temporary
        // list ends with the loop while the row can be pressed much later.
        row.pressed.connect(this, [this, name = one.name] { _ask(name); });
    }
    column.add<DashedRow>("Ajouter un ami").set_accent(true);
}

void SampleScreen::_add_cards(Column& column)
{
    column.add<Label>("À offrir", "TitleS");
    auto& grid = column.add<CardGrid>();
    // Returns the card so that a call can go on to set a variant or a state, as three of the four
    // below do.
    const auto add = [&](const char* title, const char* tag, const char* glyph, const char* price, const char* coin) {
        auto& card = grid.add<Card>(title);
        card.set_tag(tag);
        card.set_visual_glyph(glyph);
        card.set_price(price, coin);
        return &card;
    };
    add("Coffre surprise", "Offre du jour", "gift", "250", "coin")->set_variant(Card::HIGHLIGHT);
    add("Dés étoilés", "Rare", "emoji_dice", "40", "gem");
    add("Pions d'hiver", "Commun", "pawn", "", "")->set_state(Card::OWNED);
    add("Couronne", "Niveau 12", "emoji_crown", "900", "coin")->set_state(Card::LOCKED);
}

// Tab 0 shows the friends with the gifts beneath them, tab 1 only the empty state, and tab 2 only
// the gifts.
void SampleScreen::_show_tab(int tab)
{
    _friends->set_visible(tab == 0);
    _gifts->set_visible(tab != 1);
    _nobody->set_visible(tab == 1);
}

// The name is taken by value because a coroutine outlives the call that starts it; a reference
// could dangle while the dialog is open. The answer is not used.
Task<> SampleScreen::_ask(std::string name)
{
    co_await _question->ask(tr("Inviter %s ?", name), "Une table vous attend, tu pourras choisir les règles ensuite.",
        "Inviter", "Plus tard");
}

void add_sample_screen()
{
    scenes::add<SampleScreen>("scenes/test/sample");
}
