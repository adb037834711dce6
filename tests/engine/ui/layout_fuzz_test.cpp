/*
 * Grows random trees of containers and widgets to test the layout and the input handling in
 * unusual states. Garden picks a control and plants, removes or alters something there. Both tests
 * drive it with a seeded Random, so that a run can be repeated. One compares the incremental
 * layout with a full one after each group of changes. The other mixes changes with random events,
 * and as planted buttons and fields call change() from their handlers, the tree can also change in
 * the middle of an event.
 */
#include "engine/base/random.h"
#include "engine/ui/widgets/long_list.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/text_field.h"
#include "tests/engine/ui/screen.h"

namespace {

/// A tree of all kinds of containers that changes at random.
class Garden {
public:
    Garden(Control& root, Random& random) : _root(root), _random(random) { }

    void change()
    {
        auto all = _root.all<Control>();
        // The root is a candidate too, so there is something to pick even when the garden is
        // empty.
        all.push_back(&_root);
        Control& control = *all[_random.below(std::uint32_t(all.size()))];
        switch (_random.below(9)) {
        case 0:
        case 1:
        case 2:
            return _plant(control);
        case 3:
            // Only controls with fewer than three children are removed, so large parts of the
            // garden do not vanish in one step. The root stays, as the tests hold a reference to
            // it.
            if (&control != &_root && control.child_count() < 3)
                control.queue_free();
            return;
        case 4:
            return control.set_visible(&control == &_root || _random.below(4));
        case 5:
            return control.set_minimum_size({float(_random.below(80)), float(_random.below(60))});
        case 6:
            control.set_horizontal(Align(_random.below(4)), float(_random.below(3)));
            return control.set_vertical(Align(_random.below(4)), float(_random.below(3)));
        case 7:
            return control.set_floating(_random.below(4) == 0);
        default:
            // What happens here depends on the type: labels, lists and boxes are altered, and
            // other controls stay as they are.
            if (auto* label = dynamic_cast<Label*>(&control))
                label->set_text(std::string(_random.below(12), 'a') + " " + std::string(_random.below(12), 'b'));
            if (auto* list = dynamic_cast<LongList*>(&control)) {
                list->insert(int(_random.below(20)), int(_random.below(20)));
                list->remove(int(_random.below(20)), int(_random.below(20)));
            }
            if (auto* box = dynamic_cast<Box*>(&control))
                box->set_direction(Box::Direction(_random.below(2)));
        }
    }

private:
    void _plant(Control& parent)
    {
        switch (_random.below(12)) {
        case 11: {
            auto& view = parent.add<ScrollView>();
            view.set_minimum_size({80, 60});
            // The handler of a row keeps a pointer to the garden, so the garden must outlive the
            // last event. A press may even remove the list that the row is in.
            auto& list = view.add<LongList>([this](int) {
                auto row = std::make_unique<Button>("Inviter");
                row->pressed.connect([this] { change(); });
                return row;
            });
            list.reset(int(_random.below(300)));
            break;
        }
        case 9:
            parent.add<TextField>().changed.connect([this] { change(); });
            break;
        case 10:
            parent.add<Button>("Jouer").pressed.connect([this] { change(); });
            break;
        case 0:
            parent.add<Row>(float(_random.below(9)));
            break;
        case 1:
            parent.add<Column>(float(_random.below(9)));
            break;
        case 2:
            parent.add<Grid>(1 + int(_random.below(3)));
            break;
        case 3:
            parent.add<Flow>();
            break;
        case 4:
            parent.add<PanelBox>();
            break;
        case 5:
            parent.add<ScrollView>(ScrollView::Axes(_random.below(3)));
            break;
        case 6:
            parent.add<Center>();
            break;
        case 7:
            parent.add<Control>();
            break;
        default:
            parent.add<Label>("un texte qui se coupe").set_wrap(_random.below(2));
        }
    }

    Control& _root;
    Random& _random;
};

}

TEST_F(Screen, IncrementalLayoutEqualsFullLayout)
{
    const auto places = [this] {
        std::vector<Rect> found;
        // Hidden controls are left out, so their places may differ between the two layouts.
        for (const Control* control : tree.root().all<Control>())
            if (control->is_shown())
                found.push_back(control->rect());
        return found;
    };
    for (std::uint64_t seed = 1; seed <= 60; seed++) {
        Random random(seed);
        auto& root = tree.root().add<Column>();
        root.place(anchors::FULL);
        Garden garden(root, random);
        for (int frames = 0; frames < 40; frames++) {
            for (int i = 0; i < 4; i++)
                garden.change();
            interface.set_size({float(random.between(300, 900)), 600});
            frame();
            const auto grown = places();
            // Setting the theme has the whole tree laid out again without changing the tree
            // itself, so the places must come out as the incremental layout left them.
            interface.set_theme(nullptr);
            frame();
            ASSERT_EQ(grown, places()) << "seed " << seed << ", frame " << frames;
        }
        // Empties the tree for the next seed while the garden that the handlers point to still
        // exists.
        root.queue_free();
        frame();
    }
}

TEST_F(Screen, RandomInputSurvivesAChangingPage)
{
    using Kind = InputEvent::Kind;
    constexpr Key KEYS[] = {Key::TAB, Key::DOWN, Key::ENTER, Key::LEFT, Key::BACKSPACE, Key::A};
    Random random(7);
    auto& root = tree.root().add<Column>();
    root.place(anchors::FULL);
    Garden garden(root, random);
    for (int i = 0; i < 4000; i++) {
        const Vec2 at(random.between(0, 300), random.between(0, 300));
        const int finger = random.between(-1, 0);
        // Numbers 5 to 7 fall to the default, so three steps in eight send a pointer event. Its
        // kind is cast from 0 to 2 and thus relies on the order of the values in Kind.
        switch (random.below(8)) {
        case 0:
            garden.change();
            break;
        case 1:
            frame();
            break;
        case 2:
            key(KEYS[random.below(6)], random.below(2), random.below(2));
            break;
        case 3:
            type("a");
            break;
        case 4:
            tree.input().dispatch(
                {.kind = Kind::WHEEL, .position = at, .relative = {0, random.below(2) ? 1.0f : -1.0f}});
            break;
        default:
            tree.input().dispatch({.kind = Kind(random.below(3)),
                .position = at,
                .finger = finger,
                .button = PointerButton::LEFT,
                .is_held = random.below(2) == 0});
        }
    }
    // The point of the test is to get this far. The count merely shows that the garden has not
    // ended up empty.
    tree.run_for(3);
    EXPECT_GT(root.child_count(), 0);
}
