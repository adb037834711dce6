/*
 * Registers one scene with a thread of fixed messages that are meant to strain the layout of a
 * bubble. The constructor builds the background, the scrolling column and the top bar; ready()
 * then fills the column through _say(). Since _say() returns the bubble it has added, ready() can
 * still change the delivery state of single messages.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/navigation/top_bar.h"
#include "game/thread/message_bubble.h"
#include "tools/gallery/thread/open.h"

namespace {

class BubbleSample : public Control {
public:
    BubbleSample();

private:
    void ready() override;
    // An empty author stands for the player's own side of the thread. By default a bubble is both
    // first and last, which means that it forms a group alone.
    MessageBubble& _say(const char* author, const std::string& text, bool is_first = true, bool is_last = true);

    Column* _column = nullptr;
};

}

BubbleSample::BubbleSample()
{
    place(anchors::FULL);
    add<Panel>("Surface0").place(anchors::FULL);
    auto& scroll = add<ScrollView>();
    scroll.place(anchors::FULL);
    auto& frame = scroll.add<Margin>();
    _column = &frame.add<Column>(0);
    auto& bar = add<TopBar>("Les bons pions");
    ScreenFrame::apply(&frame, &bar);
}

MessageBubble& BubbleSample::_say(const char* author, const std::string& text, bool is_first, bool is_last)
{
    auto& bubble = _column->add<MessageBubble>();
    const std::string name(author);
    // All bubbles get the same fixed time, so the scene looks the same in every run.
    bubble.setup({.sender_id = name, .username = name, .text = text, .created_at_ms = 1'767'286'860'000}, name.empty(),
        false, true);
    bubble.configure_thread(true);
    bubble.set_group_position(is_first, is_last);
    return bubble;
}

void BubbleSample::ready()
{
    // Two messages in a row by one author form a group: the first bubble opens it with (true,
    // false), the second closes it with (false, true).
    _say("Papi Gérard", "Trois pions en prison. TROIS.", true, false);
    _say("Papi Gérard", "Dans ma propre maison.", false, true);
    _say("", "C'était mérité papi 😇", true, false);
    _say("", "On remet ça mercredi après le goûter ? Maman fait des gaufres", false, true);
    _say("Awa", "🎲🎲");
    _say("", "👩‍👩‍👧‍👦");
    _say("LeRoiDuDoubleSix_972", "Ok");
    // The long word has no space at which it could wrap, and the two line breaks after it leave an
    // empty line inside the bubble.
    _say("Zoé",
        "Donaudampfschiffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft\n\nAprès une ligne vide");
    _say("Naïm", "مرحبا كيف حالك اليوم؟ هل نلعب؟");
    _say("", "J'arrive").set_delivery_state(MessageBubble::PENDING);
    _say("", "Gardez-moi la place des bleus").set_delivery_state(MessageBubble::FAILED);
    _say("Tom", "Z̷̡̛͖̮̼͍̳̻̄̈́̉̀͊̍a̶̧̛̟͙͇͖̖̼̾̌̃̈́l̴̢̛͕̹̰̩̼̊̀̅̈́g̸̨̛͎̖̫̘̈́̑̀̍o̵̧͔̬̰̎̈́̽̂");
}

void add_bubble_sample()
{
    scenes::add<BubbleSample>("scenes/test/bubbles");
}
