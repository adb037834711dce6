/*
 * Puts random edits, scrolls and resizes through a list that holds controls for just part of its
 * rows, and through a plain column that holds them all, and expects both to show the same rows at
 * the same heights. Each edit goes to the shared data first, then to both widgets, because the
 * list asks for rows by their index in that data. The plain view has no notion of a held row, so
 * the random test computes where the list should stay and scrolls the plain view there before
 * comparing. Later tests cover flings, chats that follow their end, keyboard focus, and a row
 * maker that changes the list while it runs.
 */
#include "engine/base/random.h"
#include "engine/ui/widgets/long_list.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/text_field.h"
#include "tests/engine/ui/screen.h"

namespace {

/// A row's content. The narrower the row, the higher it gets.
struct Message {
    int id = 0;
    float area = 0;
};

struct Bubble : Control {
    explicit Bubble(const Message& message) : message(message) { }
    // An area of 20000 gives a height of 110 at a width of 200, but 210 at a width of 100. A new
    // width therefore moves all rows below the first, which is what the list has to cope with.
    float content_height(float width) const override { return std::round(10 + message.area / width); }
    const Message message;
};

/// A page with a long list, and another with a plain column of the same rows. Both must look the same.
struct Lists : Screen {
    std::vector<Message> data;
    // The constant seed makes a run repeatable, so the step number in a failure message leads back
    // to the same state.
    Random random{5};
    ScrollView& view = tree.root().add<ScrollView>();
    // The lambda reads data when a row is made, not when the list is built. The data must
    // therefore be up to date before the list is told of a change.
    LongList& list = _page(view).add<LongList>([this](int row) { //
        return std::make_unique<Bubble>(data[std::size_t(row)]);
    });
    ScrollView& plain = tree.root().add<ScrollView>();
    Column& column = _page(plain).add<Column>();

    void SetUp() override { resize({200, 300}); }
    void resize(Vec2 size)
    {
        view.set_size(size);
        plain.set_size(size);
    }
    void insert(int row, int count)
    {
        for (int i = 0; i < count; i++) {
            // All messages go in at the same index, so a batch ends up in reverse order, but in
            // the same reverse order in data and column.
            const Message message{int(random.next() >> 1), float(random.between(200, 40000))};
            data.insert(data.begin() + row, message);
            column.add_child(std::make_unique<Bubble>(message), row);
        }
        // This comes last, because the list may ask for the new rows at once and finds them by
        // index in data.
        list.insert(row, count);
    }
    void remove(int row, int count)
    {
        data.erase(data.begin() + row, data.begin() + row + count);
        // The index stays the same while the rows behind move up. This relies on queue_free taking
        // the child out of the column immediately.
        for (int i = 0; i < count; i++)
            column.child(row).queue_free();
        list.remove(row, count);
    }
    static std::vector<Bubble*> seen(const ScrollView& in)
    {
        auto found = in.all<Bubble>();
        // Rows that show less than 0.1 units are dropped. Otherwise a row that just touches the
        // edge could count in one view and not in the other because of rounding.
        std::erase_if(found,
            [&](const Bubble* bubble) { return bubble->interface_rect().intersection(in.rect()).size.y < 0.1f; });
        return found;
    }
    // A failed ASSERT leaves only this function, so callers in a loop have to check
    // HasFatalFailure themselves.
    void expect_the_same() const
    {
        const auto rows = seen(view);
        const auto expected = seen(plain);
        ASSERT_EQ(rows.size(), expected.size());
        for (std::size_t i = 0; i < rows.size(); i++) {
            ASSERT_EQ(rows[i]->message.id, expected[i]->message.id);
            ASSERT_NEAR(rows[i]->interface_rect().position.y, expected[i]->interface_rect().position.y, 0.1f);
            ASSERT_EQ(rows[i]->size(), expected[i]->size());
        }
    }
    const Bubble& bubble(int row) const { return static_cast<const Bubble&>(column.child(row)); }

private:
    static Column& _page(ScrollView& view)
    {
        auto& page = view.add<Column>();
        // The 70 units above the rows keep the start of the list apart from the start of the
        // scrolled content. A mix-up of the two coordinates would show as a shift.
        page.add<Control>().set_minimum_size({0, 70});
        return page;
    }
};

}

TEST_F(Lists, LookLikePlainColumns)
{
    // Scrolls the plain view until the given row's top is y units below the view's top. The frame
    // comes first, because the place of a row is only known once the column has been laid out. A
    // row past the last one stands for the end: the huge offset relies on the view limiting it to
    // its content.
    const auto hold = [this](int row, double y) {
        frame();
        const bool exists = row < column.child_count();
        plain.set_offset({0, exists ? plain.place_in_content(bubble(row)).y - float(y) : 1e9f});
    };
    insert(0, 300);
    frame();
    for (int i = 0; i < 4000; i++) {
        auto [first, y] = list.spot();
        // One time in eight it is row 0, where the special cases are. Otherwise it can be as high
        // as data.size(), one past the last row, which is valid for inserting and jumping.
        const int row = random.below(8) ? int(random.below(std::uint32_t(data.size() + 1))) : 0;
        const int some = random.between(1, random.below(8) ? 3 : 80);
        switch (random.below(8)) {
        case 0:
            // Rows added before the first visible one raise its index: with first 10, row 4 and 3
            // new rows it becomes 13. Rows added exactly at it push it down as well, except at the
            // very top of the list: if row 0 is not cut off (y >= 0), the new rows appear in its
            // place and the index stays 0.
            first += row < first || (row == first && (row > 0 || y < 0)) ? some : 0;
            insert(row, some);
            hold(first, y);
            break;
        case 1: {
            // Limits the count to the rows that exist, which is 0 if row is one past the last.
            const int gone = std::min(some, int(data.size()) - row);
            // If the first visible row is removed, its successor takes its place but is not cut
            // off, hence at least 0. This needs the old value of first, so it has to precede the
            // next line.
            y = first >= row && first < row + gone ? std::max(y, 0.f) : y;
            // With row 10 and 5 rows gone, first 12 becomes 10, the successor, and first 20
            // becomes 15. A first row before 10 stays.
            first -= std::clamp(first - row, 0, gone);
            remove(row, gone);
            hold(first, y);
            break;
        }
        case 2:
            resize({view.size().x, float(random.between(50, 500))});
            break;
        case 3:
            resize({float(random.between(100, 400)), view.size().y});
            frame();
            // All heights change with the width, so y can't be predicted here. The first row must
            // stay, unless the end of the content forces another one into view. The list's own
            // spot then serves to align the plain view.
            EXPECT_TRUE(list.spot().row == first || view.is_at_end()) << "step " << i;
            hold(list.spot().row, list.spot().y);
            break;
        case 4:
            list.jump({row, 5});
            hold(row, 5);
            break;
        default:
            const Vec2 way(0, random.between(-390, 390));
            view.set_offset(view.offset() + way);
            plain.set_offset(plain.offset() + way);
        }
        frame();
        expect_the_same();
        ASSERT_FALSE(HasFatalFailure()) << "step " << i;
        // Rows are at least 11 units high (10 + 200 / 400, rounded) and the view at most 500, so
        // fewer than 50 fit. The limit leaves room for spare rows, but not for keeping all of
        // them.
        ASSERT_LT(list.child_count(), 150);
    }
}

TEST_F(Lists, AFlingContinuesOverNewRows)
{
    plain.set_position({400, 0});
    insert(0, 1000);
    frame();
    list.jump({500, 0});
    plain.set_offset(plain.place_in_content(bubble(500)));
    // The same drag is made at x = 100 on the list and at x = 500 on the plain view beside it.
    // Both must glide equally far.
    for (const float x : {100.f, 500.f}) {
        drag({x, 50}, {x, 290});
        tree.run_for(3);
    }
    EXPECT_FALSE(view.is_gliding());
    // The drag covers 240 units, only two or three rows of about 110 units on average. Getting
    // past row 497 takes the glide, and with it rows that had no control when the finger was
    // lifted.
    EXPECT_LT(list.spot().row, 497);
    expect_the_same();
}

TEST_F(Lists, AChatStaysAtItsEndUnlessThePlayerScrollsUp)
{
    const auto last_is_seen = [this] {
        frame();
        const Control* last = list.row(list.count() - 1);
        return last && std::abs(last->interface_rect().end().y - view.size().y) < 0.1f;
    };
    view.set_follows_end(true);
    insert(0, 1000);
    EXPECT_TRUE(last_is_seen());
    insert(int(data.size()), 1);
    EXPECT_TRUE(last_is_seen());
    resize({200, 150});
    EXPECT_TRUE(last_is_seen()) << "the keyboard has opened";
    // The row is now higher than the view of 150 units, so its end has to be aligned, not its top.
    list.row(list.count() - 1)->set_minimum_size({0, 170});
    EXPECT_TRUE(last_is_seen()) << "a picture was loaded";
    view.set_offset(view.offset() - Vec2(0, 30));
    frame();
    EXPECT_FALSE(last_is_seen()) << "the list only follows its end if it was there before";
    // From 30 units above the end, a new row still pulls the view down. From 60 units, as tested
    // below, it does not.
    insert(int(data.size()), 1);
    EXPECT_TRUE(last_is_seen());
    view.set_offset(view.offset() - Vec2(0, 60));
    frame();
    const auto spot = list.spot();
    insert(int(data.size()), 1);
    // The row added at the end must not move the view, and the 30 above must only raise the index
    // of the first row.
    insert(0, 30);
    frame();
    EXPECT_EQ(list.spot().row, spot.row + 30);
    EXPECT_NEAR(list.spot().y, spot.y, 0.01);
    // The index one past the last row means the end of the list.
    list.jump({list.count()});
    EXPECT_TRUE(last_is_seen());
}

TEST_F(Lists, AShortChatIsAlwaysAtItsEnd)
{
    view.set_follows_end(true);
    insert(0, 1);
    data[0].area = 200;
    // A bubble has its own copy of the message, so the list must be told before the new area has
    // an effect. The column is left as it was, which is why nothing is compared here.
    list.change(0);
    tree.step(0.1);
    list.jump({list.count()});
    tree.step(0.1);
    EXPECT_TRUE(view.is_at_end());
}

TEST_F(Screen, KeysMoveThroughALongListAndHiddenFieldsKeepTheirText)
{
    auto& view = tree.root().add<ScrollView>();
    view.set_size({200, 300});
    auto& list = view.add<LongList>([](int) { return std::make_unique<TextField>(); });
    list.reset(1000);
    frame();
    list.row(0)->grab_focus();
    // Each frame gives the list time to create the next rows, so that TAB finds a field to move
    // to.
    for (int i = 0; i < 100; i++) {
        key(Key::TAB);
        frame();
    }
    auto* field = dynamic_cast<TextField*>(interface.focused());
    ASSERT_TRUE(field);
    EXPECT_EQ(list.row_of(*field), 100);
    EXPECT_TRUE(list.is_in_sight(100));
    list.jump({900});
    // One row is added above the focused field, which raises its index from 100 to 101 while it is
    // far out of sight.
    list.insert(50);
    frame();
    // The focused field must still exist to receive the text, although the list now shows rows
    // around 900.
    type("abc");
    EXPECT_EQ(list.row_of(*field), 101);
    list.jump({95});
    frame();
    EXPECT_EQ(list.row(101), field);
    EXPECT_EQ(field->text(), "abc");
    // Focus is what kept the field's control alive. Without it, the next jump drops it, so field
    // must not be used after that frame.
    field->release_focus();
    list.jump({900});
    frame();
    EXPECT_EQ(list.row(101), nullptr);
    EXPECT_EQ(interface.focused(), nullptr);
}

TEST_F(Screen, CreatingARowCanChangeTheList)
{
    std::vector<int> data{0, 1, 2};
    LongList* list = nullptr;
    // When the oldest message is shown, older ones are requested. They may be added immediately.
    const auto make = [&](int row) {
        // The id is read before the insertion below, which moves another message to this index.
        const int id = data[std::size_t(row)];
        // Each request adds two older ids, so the data grows from 3 to at most 101 and the nested
        // insertions end.
        if (row == 0 && data.size() < 100) {
            data.insert(data.begin(), {id - 2, id - 1});
            list->insert(0, 2);
        }
        auto control = std::make_unique<Control>();
        control->set_minimum_size({0, 50});
        control->set_name(std::to_string(id));
        return control;
    };
    auto& view = tree.root().add<ScrollView>();
    view.set_size({200, 300});
    list = &view.add<LongList>(make);
    // The rows are announced only after list has been assigned, because make uses that pointer for
    // row 0.
    list->reset(3);
    frame();
    // A control made for row 0 belongs to row 2 after the insertion. The names show whether the
    // list has kept track of that.
    for (int row = 0; row < list->count(); row++)
        if (const Control* control = list->row(row))
            EXPECT_EQ(control->name(), std::to_string(data[std::size_t(row)]));
    EXPECT_NE(list->row(list->spot().row), nullptr);
}
