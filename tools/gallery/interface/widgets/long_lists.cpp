/*
 * Builds a screen with two very long lists side by side or stacked, to try out scrolling, jumping
 * and appending at scale. Both lists receive only a row count and a function that makes the widget
 * for a row. Ranking rows are computed from the row number alone, while chat rows read the stored
 * messages, so the chat's row count must match the number of messages. New messages therefore pass
 * through one method that updates the store first and the list second.
 */
#include "engine/scene/scenes.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/long_list.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/text_field.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/list_row.h"
#include "tools/gallery/interface/widgets/open.h"

namespace {

// Rows pick from this array with a remainder of 8, so its length and those divisors must change
// together. The same holds for the phrases and the divisor 6.
constexpr const char* NAMES[] = {"Éléonore", "Michel", "Naïm", "Zoé", "Inès", "Théo", "Awa", "Jean-Baptiste"};
constexpr const char* PHRASES[] = {"Bien joué !", "Qui est là ce soir ?",
    "J'arrive dans dix minutes, le temps de coucher les petits. Gardez-moi la place des bleus !",
    "Encore un six… je n'y crois pas 😂", "Revanche demain ?",
    "Grand-père dit qu'il n'a jamais perdu avec les jaunes. On en reparlera dimanche, le plateau est sorti."};

struct Message {
    int writer; ///< -1 for the player
    std::string text;
};

/// The screens of a large club: a leaderboard of 10,000 members and a chat of 100,000 messages.
class ClubSample : public Control {
public:
    ClubSample();

private:
    // Ranks count from 1 but rows from 0, so the player's own entry is row 4215.
    static constexpr int PLAYERS = 10'000, OWN_RANK = 4'216;

    static ScrollView& _add_scroll(Column& column);
    void _add_ranking(Column& column);
    void _add_chat(Column& column);
    std::unique_ptr<Control> _make_player(int row) const;
    std::unique_ptr<Control> _make_message(int row) const;
    void _say(int writer, std::string text);
    Task<> _send();

    std::vector<Message> _messages;
    LongList* _players = nullptr;
    LongList* _chat = nullptr;
    TextField* _field = nullptr;
};

}

ClubSample::ClubSample()
{
    place(anchors::FULL);
    add<Panel>("Surface0").place(anchors::FULL);
    auto& frame = add<Margin>();
    frame.place(anchors::FULL);
    auto& halves = frame.add<Box>(Box::ROW, 16.f);
    // Both builders have the same signature, so one loop gives each its own half with an equal
    // share of the space. The ranking comes first, then the chat.
    for (const auto build : {&ClubSample::_add_ranking, &ClubSample::_add_chat}) {
        auto& half = halves.add<Column>();
        half.set_horizontal(Align::FILL, 1);
        half.set_vertical(Align::FILL, 1);
        (this->*build)(half);
    }
    auto& bar = add<TopBar>("Les bons pions", "Un club de 10 000 joueurs");
    // The binding is made when the control enters the tree. The callback sets the direction of the
    // halves and fits the frame and the bar together, so both follow the same screen state.
    entered.connect(this, [&] {
        Responsive::bind(this, [&] {
            halves.set_direction(Responsive::pick(Box::COLUMN, Box::ROW));
            ScreenFrame::apply(&frame, &bar);
        });
    });
}

// Both halves use this, so their lists scroll alike. The caller adds its list to the returned
// view.
ScrollView& ClubSample::_add_scroll(Column& column)
{
    auto& scroll = column.add<ScrollView>();
    scroll.set_vertical(Align::FILL, 1);
    scroll.set_bar(true, true);
    return scroll;
}

void ClubSample::_add_ranking(Column& column)
{
    auto& head = column.add<Row>();
    head.add<Label>("Classement", "TitleS").set_horizontal(Align::FILL, 1);
    // The handler captures this and reads the list pointer at the press. The pointer is still null
    // here, because the list is created after the button.
    head.add<Button>("Ma place", "CtaTertiary").pressed.connect(this, [this] { _players->jump({OWN_RANK - 1, 60}); });
    _players = &_add_scroll(column).add<LongList>([this](int row) { return _make_player(row); });
    _players->reset(PLAYERS);
}

// Derives the whole row from its number, so no players are stored. Row 0 is "1er" with 25000
// points, row 4215 is "4216e" with 16570, and the last row still has 5002.
std::unique_ptr<Control> ClubSample::_make_player(int row) const
{
    const int rank = row + 1;
    auto player = std::make_unique<ListRow>("", fmt::format("{} points", 25'000 - 2 * row));
    // A step of 5 through 8 names visits each of them before one repeats: rows 0 to 3 take entries
    // 0, 5, 2 and 7. Neighbours therefore never share a name.
    player->set_player(fmt::format("{}  {}", rank == 1 ? "1er" : fmt::format("{}e", rank), NAMES[row * 5 % 8]));
    player->set_glyph(NAMES[row * 5 % 8]);
    player->avatar().set_seat_id(row % 4);
    if (rank == OWN_RANK) {
        player->set_tag("vous");
        player->set_rail(Tokens::color("accent_primary"));
    }
    return player;
}

void ClubSample::_add_chat(Column& column)
{
    // The mix is fixed, so each run shows the same chat. Message 0 has writer 0 and phrase 0,
    // message 1 has writer 3 and phrase 5, and message 3 is the player's, as is every seventh
    // after it.
    for (int i = 0; i < 100'000; i++)
        _messages.push_back({i % 7 == 3 ? -1 : i * 3 % 8, PHRASES[i * 5 % 6]});
    column.add<Label>("Discussion", "TitleS").set_minimum_size({0, IconButton::TOUCH});
    auto& scroll = _add_scroll(column);
    scroll.set_follows_end(true);
    _chat = &scroll.add<LongList>([this](int row) { return _make_message(row); });
    // The messages are filled in before this count is set, because each row number is used as an
    // index into them.
    _chat->reset(int(_messages.size()));
    auto& composer = column.add<Row>();
    _field = &composer.add<TextField>("Écrire au club");
    _field->set_horizontal(Align::FILL, 1);
    // Enter in the field and the send button lead to the same method.
    _field->submitted.connect(this, &ClubSample::_send);
    composer.add<IconButton>("send").pressed.connect(this, &ClubSample::_send);
}

std::unique_ptr<Control> ClubSample::_make_message(int row) const
{
    constexpr float FREE_WIDTH = 56;
    const auto& [writer, text] = _messages[std::size_t(row)];
    // Writer -1 must never index the names, so both the avatar and the author label depend on this
    // flag.
    const bool is_own = writer < 0;
    // The free 56 lies opposite the writer's side: left of the player's own bubbles, right of the
    // others. It keeps a wrapped text from spanning the full width.
    auto message = std::make_unique<Margin>(is_own ? Sides{FREE_WIDTH, 0, 0, 0} : Sides{0, 0, FREE_WIDTH, 0});
    message->set_horizontal(is_own ? Align::END : Align::START);
    auto& line = message->add<Row>();
    if (!is_own) {
        auto& avatar = line.add<Avatar>(Avatar::S32);
        avatar.set_identity(NAMES[writer]);
        avatar.set_vertical(Align::END);
    }
    auto& bubble = line.add<PanelBox>(is_own ? "ChatBubbleOut" : "ChatBubbleIn");
    auto& lines = bubble.add<Margin>(Sides::both(12, 8)).add<Column>(2);
    if (!is_own)
        lines.add<Label>(NAMES[writer], "ChatAuthor").set_translated(false);
    auto& label = lines.add<Label>(text, "BodyM");
    label.set_translated(false);
    label.set_wrap(true);
    if (is_own)
        label.override_theme("text", Tokens::color("text_on_accent"));
    return message;
}

// The message is stored before the list hears of it, since the row function may read it at once.
// With 100000 messages the new one gets index 100000, which is the list's count before the
// insertion.
void ClubSample::_say(int writer, std::string text)
{
    _messages.push_back({writer, std::move(text)});
    _chat->insert(_chat->count());
}

Task<> ClubSample::_send()
{
    // An empty field sends nothing and brings no answer.
    if (_field->text().empty())
        co_return;
    // The text is copied into the message before the field is cleared. The jump follows the
    // insertion, so the count already includes the new row.
    _say(-1, _field->text());
    _field->set_text("");
    _chat->jump({_chat->count()});
    // The wait suspends only this coroutine, so the screen stays usable until the reply of writer
    // 3 arrives.
    co_await seconds(2);
    _say(3, PHRASES[0]);
}

void add_club_sample()
{
    scenes::add<ClubSample>("scenes/test/long_lists");
}
