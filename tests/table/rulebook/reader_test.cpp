/*
 * Opens the rulebook as a screen and as an overlay above another screen, and checks navigation,
 * search and layout in various window sizes. Tests go to a page by its category or by a topic, run
 * a few frames so that the layout settles, and then compare rectangles with the window or the
 * scroll view. Rotations are made with turn_to() while the book stays open, so the same controls
 * have to adapt. One test runs a match without a display to see which of its rules the book points
 * out.
 */
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/text_field.h"
#include "engine/world/world_view.h"
#include "game/interface/navigation/rule_help_button.h"
#include "game/interface/navigation/top_bar.h"
#include "game/ludo/match/headless_match.h"
#include "game/ludo/match/open.h"
#include "game/table/rulebook/open.h"
#include "game/table/rulebook/rulebook_overlay.h"
#include "game/table/rulebook/rulebook_page.h"
#include "game/table/rulebook/views/board_overview_view.h"
#include "game/table/rulebook/views/question_view.h"
#include "game/table/rulebook/views/rule_example_view.h"
#include "tests/interface/navigation/navigation_stage.h"

namespace {

// Starts on the plain screen "a" in a portrait window, so that there is something below the book.
// The book itself is opened by each test.
struct Reader : NavigationStage {
    Reader()
    {
        open_rulebook(tree);
        open("a");
        turn_to({390, 844});
    }
    RulebookScreen& open_book()
    {
        open(std::string(RulebookScreen::SCENE));
        return *dynamic_cast<RulebookScreen*>(tree.current_scene());
    }
    // The page lies inside the scroll view, so the view is found by going up from the page.
    static ScrollView& scroll_of(const RulebookScreen& book) { return *book.page().above<ScrollView>(); }
    static void type(RulebookScreen& book, const std::string& text)
    {
        auto& field = *book.all<TextField>()[0];
        field.set_text(text);
        // The signal is emitted by hand, as if the text had been typed by the user.
        field.changed.emit(text);
    }
};

}

TEST_F(Reader, OpensTheRequestedEntry)
{
    RulebookScreen& book = open_book();
    EXPECT_EQ(book.current_page(), RulebookScreen::HOME);
    // An unknown topic is refused and leaves the book where it was. A known one opens the page of
    // its category.
    EXPECT_FALSE(book.open_topic("nothing"));
    EXPECT_TRUE(book.open_topic("barriere_couloir"));
    EXPECT_EQ(book.current_page(), "barrieres");
    step(3);
    const Control* card = book.page().show_entry("barriere_couloir");
    // The entry is scrolled to the top of the view, with a gap of 8 above it.
    EXPECT_NEAR(card->interface_rect().position.y, scroll_of(book).interface_rect().position.y + 8, 1);

    book.open_topic("q_bonus");
    step(3);
    // A question must already be unfolded when a link leads to it.
    EXPECT_TRUE(dynamic_cast<QuestionView*>(book.page().show_entry("q_bonus"))->is_open());
}

TEST_F(Reader, RemembersTheScrollPositionOfAPage)
{
    RulebookScreen& book = open_book();
    book.open_page("des");
    step(3);
    scroll_of(book).set_offset({0, 300});
    book.open_page("fin");
    step(3);
    // A page that is opened for the first time starts at the top, even though the one before it
    // was scrolled to 300.
    EXPECT_EQ(scroll_of(book).offset().y, 0);
    book.open_page("des");
    step(3);
    EXPECT_EQ(scroll_of(book).offset().y, 300);
}

TEST_F(Reader, SearchesWhileTypingAndReturnsAfterwards)
{
    RulebookScreen& book = open_book();
    book.open_page("des");
    type(book, "barrière");
    // The search waits for a pause in typing: nothing happens within 0.1 s, and the results are
    // there after 0.2 s.
    tree.run_for(0.1);
    EXPECT_EQ(book.current_page(), "des");
    tree.run_for(0.1);
    EXPECT_EQ(book.current_page(), RulebookScreen::SEARCH);
    book.page().all<Button>()[0]->press();
    EXPECT_EQ(book.current_page(), "barrieres");
    type(book, "double 6");
    tree.run_for(0.2);
    type(book, "");
    tree.run_for(0.2);
    // Clearing the field returns to the page that was open before this search, "barrieres", and
    // not to the "des" of the first one.
    EXPECT_EQ(book.current_page(), "barrieres");
}

TEST_F(Reader, StaysAboveTheScreenUntilClosed)
{
    auto& help = service<RulebookHelp>();
    auto& world = tree.start_service<WorldView>();
    tree.current_scene()->add<RuleHelpButton>("sortir").press();
    step(3);
    RulebookOverlay* overlay = help.current();
    ASSERT_TRUE(overlay);
    EXPECT_EQ(overlay->current_page(), "sortie");
    EXPECT_EQ(screen(), "a");
    // An empty topic leaves an open book as it is, while an unknown one sends it to its home page.
    help.open("");
    EXPECT_EQ(help.current(), overlay);
    EXPECT_EQ(overlay->current_page(), "sortie");
    help.open("nothing");
    EXPECT_EQ(overlay->current_page(), RulebookScreen::HOME);

    // The screen below isn't drawn and gets no input.
    tree.run_for(0.3);
    EXPECT_EQ(world.update(), WorldView::Update::OFF);
    int heard = 0;
    // Listens on the covered scene and counts the events that get through. Neither the key nor the
    // tap may reach it while the overlay is open.
    tree.input().listen(*tree.current_scene(), Input::REST, [&](const InputEvent&) { return ++heard > 0; });
    tree.input().dispatch({.kind = InputEvent::Kind::KEY_DOWN, .key = Key::D});
    tap({380, 840});
    EXPECT_EQ(heard, 0);

    // Held weakly, to see later whether the closed overlay has really been destroyed.
    const Weak<RulebookOverlay> closed(overlay);
    nav->back_requested();
    EXPECT_EQ(help.current(), nullptr);
    EXPECT_EQ(world.update(), WorldView::Update::ALWAYS);
    tree.input().dispatch({.kind = InputEvent::Kind::KEY_DOWN, .key = Key::D});
    EXPECT_EQ(heard, 1);
    // Opens the book again right after it was closed. Once 0.3 s have passed, the old overlay must
    // be gone and the new one must still be current.
    help.open("");
    EXPECT_TRUE(help.current());
    tree.run_for(0.3);
    EXPECT_FALSE(closed);
    EXPECT_TRUE(help.current());

    open("b");
    EXPECT_FALSE(help.current()) << "an invitation or a link has opened another screen";
}

TEST_F(Reader, TheFirstPageFitsAfterARotation)
{
    // The book is opened in landscape first, so a page laid out for that width has to shrink to
    // 390.
    turn_to({844, 390});
    const RulebookScreen& book = open_book();
    for (const Vec2 window : {Vec2{390, 844}, {740, 360}}) {
        turn_to(window);
        EXPECT_LE(book.page().interface_rect().end().x, window.x);
    }
}

TEST_F(Reader, NoPageIsWiderThanTheSmallestPhone)
{
    turn_to({320, 568});
    for (const char* language : {"fr", "en"}) {
        // Set before the book is opened, so that the new screen is built in this language. Text of
        // a different length can make a page wider.
        settings->language_code = language;
        RulebookScreen& book = open_book();
        for (const RulebookCategory& category : RulebookCatalog::classic().categories) {
            book.open_page(category.id);
            step(3);
            EXPECT_LE(book.page().interface_rect().end().x, 320) << language << " " << category.id;
        }
    }
}

TEST_F(Reader, AnExampleIsVisibleInBothOrientations)
{
    RulebookScreen& book = open_book();
    book.open_topic("sortie"); // shows whole boards and parts of one
    step(30);
    const auto examples = book.page().all<RuleExampleView>();
    ASSERT_GE(examples.size(), 2u);
    for (RuleExampleView* example : examples) {
        // The first button is brought into view before playback starts, and the view has to keep
        // the example visible from then on.
        scroll_of(book).reveal(*example->all<Button>()[0]);
        example->press_play();
        // The rotations happen during playback. The last size is the initial one again, so the
        // next example starts under the same conditions.
        for (const Vec2 window : {Vec2{844, 390}, {320, 640}, {640, 320}, {390, 844}}) {
            turn_to(window);
            // Gives the view half a second to follow the example to its new place.
            tree.run_for(0.5);
            const Rect page = scroll_of(book).interface_rect();
            // Both the board and the last label, the one below it in the list of labels, must lie
            // completely between the upper and lower edge of the view.
            for (const Control* part : {static_cast<Control*>(example->all<RuleBoardView>()[0]),
                     static_cast<Control*>(example->all<Label>().back())}) {
                EXPECT_GE(part->interface_rect().position.y, page.position.y) << window.x;
                EXPECT_LE(part->interface_rect().end().y, page.end().y) << window.x;
            }
        }
        example->stop();
    }
}

TEST_F(Reader, TheWholeMapIsVisibleInLandscape)
{
    RulebookScreen& book = open_book();
    book.open_topic("plateau");
    for (const Vec2 window : {Vec2{640, 320}, {844, 390}}) {
        turn_to(window);
        // Compares heights alone: the map must be lower than the view, so it can be seen whole
        // without scrolling.
        EXPECT_LT(book.page().all<BoardOverviewView>()[0]->size().y, scroll_of(book).size().y);
    }
}

TEST_F(Reader, ARotationKeepsTheScrollPosition)
{
    RulebookScreen& book = open_book();
    book.open_topic("trois_double_six");
    step(30);
    // The card is looked up once and used after both rotations, so turning the window must
    // rearrange the page and not rebuild it. It may end up to 20 away from the top of the view.
    const Control* card = book.page().show_entry("trois_double_six");
    for (const Vec2 window : {Vec2{844, 390}, {390, 844}}) {
        turn_to(window);
        EXPECT_NEAR(card->interface_rect().position.y, scroll_of(book).interface_rect().position.y, 20);
    }
}

TEST_F(Reader, ShowsRulesThatDifferInThisMatch)
{
    open_match(tree);
    auto& match = tree.root().add<HeadlessMatch>();
    // The book needs to find itself in a match scene, but the rules come from the headless match,
    // so a plain Control is enough.
    scenes::add(NavStack::MATCH_SCENE, [] { return std::make_unique<Control>(); });
    open(std::string(NavStack::MATCH_SCENE));
    const auto differences = [&](const MatchRules& rules) {
        match.open({AiDifficulty::RANDOM, {}, AiDifficulty::RANDOM}, rules, 1);
        auto& help = service<RulebookHelp>();
        help.open("");
        std::string text;
        for (const Label* label : help.current()->all<Label>())
            if (label->is_visible() && label->text().starts_with("Ta partie suit"))
                text = label->text().substr(label->text().find('\n') + 1);
        // Closed each time, so that the next call builds a book for the next rules.
        help.current()->close();
        return text;
    };
    MatchRules rules;
    rules.release_hostages_on_finish = false;
    EXPECT_EQ(differences(rules), "") << "the rule has no effect if the first winner ends the match";
    // With a full ranking the match goes on after the first winner, so the same rule now matters
    // and is listed.
    rules.win_format = WinFormat::FULL_RANKING;
    EXPECT_EQ(differences(rules), "Celui qui a fini garde ses prisonniers.");
    // The assignment resets the other rules to their defaults, so just one difference remains.
    rules = {.merge_wasted_dice = false};
    EXPECT_EQ(differences(rules), "Le jeu ne réunit jamais tes dés.");
    EXPECT_TRUE(differences(MatchRules::classic()).starts_with("1 dé, on rejoue après un 6 · cases sûres"));
}

TEST_F(Reader, WidePagesHaveTheListBesideThem)
{
    RulebookScreen& book = open_book();
    // The pointer is kept across the rotations, because the search field is moved between the page
    // and the top bar and must remain the same object.
    TextField* field = book.all<TextField>()[0];
    EXPECT_NE(field->parent(), &book.bar().actions());
    turn_to({844, 390});
    EXPECT_EQ(field->parent(), &book.bar().actions());

    book.open_page("essentiels");
    step(3);
    int selected = 0;
    for (const Button* entry : book.all<Button>())
        if (entry->is_on() && entry->is_shown()) {
            // 390 is the height of the window in landscape.
            EXPECT_LE(entry->interface_rect().end().y, 390) << "the selected entry must be scrolled into view";
            selected++;
        }
    // Exactly one entry may be marked. None would mean that the list doesn't follow the page.
    EXPECT_EQ(selected, 1);
    turn_to({390, 844});
    EXPECT_NE(field->parent(), &book.bar().actions());
}
