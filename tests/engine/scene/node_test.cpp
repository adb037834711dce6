/*
 * Checks how nodes enter and leave a tree, how they are found and shown, and how scenes and
 * services replace one another. Where the order of calls matters, nodes append marks to one string
 * that is compared as a whole, so that a missing, repeated or misplaced call fails. Many
 * expectations rest on the two stages of freeing: `queue_free` takes a node out of the tree at
 * once, but the object lives on until the next `step`.
 */
#include "engine/base/log.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include <gtest/gtest.h>

namespace {

// Writes its name with a sign for each event: `+` for enter, `!` for ready, `-` for leave and `~`
// for destruction. The log is held by reference and written to by the destructor, so tests declare
// it before the tree.
struct Recorder : Node {
    Recorder(std::string name, std::string& log) : log(log) { set_name(std::move(name)); }
    void enter() override
    {
        // The mark comes before the hook, so that whatever the hook causes appears after it in the
        // log.
        log += "+" + name();
        if (at_enter)
            at_enter(*this);
    }
    void ready() override
    {
        log += "!" + name();
        if (at_ready)
            at_ready(*this);
    }
    void leave() override { log += "-" + name(); }
    ~Recorder() override { log += "~" + name(); }
    std::string& log;
    std::function<void(Recorder&)> at_enter, at_ready;
};

}

TEST(Node, EntersParentsFirstAndReadiesChildrenFirst)
{
    std::string log;
    Tree tree;
    auto parent = std::make_unique<Recorder>("a", log);
    parent->add<Recorder>("b", log);
    parent->add<Recorder>("c", log);
    Node& added = tree.root().add_child(std::move(parent));
    EXPECT_EQ(log, "+a+b+c!b!c!a") << "before `add_child` returns";
    log.clear();
    // `node` now owns a with its children b and c. They leave without being destroyed, so the log
    // gets no `~`.
    const auto node = tree.root().take_child(added);
    tree.root().add<Node>().add_child(std::make_unique<Recorder>("d", log));
    EXPECT_EQ(log, "-b-c-a+d!d");
    log.clear();
    // Despite its name this is b itself, the first child of a, and not a copy. It was ready once
    // before, so entering again adds only `+b`.
    std::unique_ptr<Node> copy(node->child_count() ? node->take_child(node->child(0)) : nullptr);
    tree.root().add_child(std::move(copy));
    EXPECT_EQ(log, "+b") << "`ready` runs only once";
}

TEST(Node, ReadiesAllChildrenEvenIfOneRemovesItselfOrItsNeighbour)
{
    std::string log;
    Tree tree;
    auto parent = std::make_unique<Recorder>("p", log);
    // x is added while p is still bringing in its children. It enters and becomes ready at once,
    // before b enters, and is the last child of p.
    parent->add<Recorder>("a", log).at_enter = [](Recorder& self) { self.parent()->add<Recorder>("x", self.log); };
    // b leaves the tree during its own `ready`, but is destroyed only in the `step` below, which
    // adds the final `~b`.
    parent->add<Recorder>("b", log).at_ready = [](Recorder& self) { self.queue_free(); };
    parent->add<Recorder>("c", log).at_ready = [](Recorder& self) {
        // As b has left by now, the children are a, c, d, e and x, so number 2 is d. It is
        // destroyed on the spot, after it entered but before its turn to be ready, which is why
        // the log has no `!d`.
        self.parent()->take_child(self.parent()->child(2)).reset();
    };
    parent->add<Recorder>("d", log);
    parent->add<Recorder>("e", log);
    tree.root().add_child(std::move(parent));
    EXPECT_EQ(log, "+p+a+x!x+b+c+d+e!a!b-b!c-d~d!e!p");
    tree.step(0);
    EXPECT_TRUE(log.ends_with("!p~b"));
}

TEST(Node, LeavesOnceEvenIfAHandlerFreesItMeanwhile)
{
    std::string log;
    Tree tree;
    auto& page = tree.root().add<Recorder>("page", log);
    auto& column = page.add<Recorder>("column", log);
    // This handler runs while `page` is already leaving with everything below it, and frees the
    // column that contains the field. Each node must still write just one `-`.
    column.add<Recorder>("field", log).leaving.connect([&] { page.free_children(); });
    column.add<Recorder>("label", log);
    log.clear();
    page.queue_free();
    // No `~` is expected, as no `step` has run since `queue_free`.
    EXPECT_EQ(log, "-field-label-column-page");
}

namespace {

// A page that frees itself when its own tile is pressed, so that the signal's owner goes away
// while the signal is still calling its handlers.
struct Page : Node {
    struct Tile : Node {
        Signal<> pressed;
        int presses = 0;
    };
    // The tile is added while the page is constructed, so the reference is set before `ready` uses
    // it. The page owns the tile as its child.
    Tile& tile = add<Tile>();
    int rebuilds = 0;
    void ready() override
    {
        // Connected first and therefore called first. It frees the page, so the second handler
        // must be skipped although the same `emit` is still running.
        tile.pressed.connect(this, &Page::rebuild);
        tile.pressed.connect(&tile, [this] { tile.presses++; });
    }
    void rebuild()
    {
        rebuilds++;
        queue_free();
        EXPECT_FALSE(is_in_tree());
        EXPECT_EQ(tile.presses, 0) << "the tile can still be accessed, as the page exists until the end of the frame";
    }
};

}

TEST(Node, CanBeFreedByAHandlerOfItsOwnSignal)
{
    Tree tree;
    auto& page = tree.root().add<Page>();
    page.join_group("sheets");
    const Weak<Page> weak(page);
    page.tile.pressed.emit();
    EXPECT_FALSE(weak) << "weak references become null immediately";
    EXPECT_EQ(tree.root().child_count(), 0);
    EXPECT_TRUE(tree.group("sheets").empty());
    // The reference can still be read here, as the page is destroyed no earlier than in the `step`
    // below.
    EXPECT_EQ(page.tile.presses, 0) << "the page's other connections have ended";
    tree.step(0.1);
}

TEST(Node, IsFoundByNamePathTypeGroupAndMark)
{
    Tree tree;
    Node& bar = tree.root().add<Node>();
    bar.set_name("TopBar");
    Node& row = bar.add<Node>();
    row.set_name("Row");
    auto& page = row.add<Page>();
    page.set_name("Page");
    EXPECT_EQ(tree.root().find<Page>("Page"), &page);
    EXPECT_EQ(tree.root().at("TopBar/Row/Page"), &page);
    // From the page, the first `..` is the row and the second is the bar.
    EXPECT_EQ(page.at("../.."), &bar);
    EXPECT_EQ(page.at("../Rows/Page"), nullptr);
    // The name matches, but the node isn't a `Page`.
    EXPECT_EQ(tree.root().find<Page>("Row"), nullptr);
    EXPECT_EQ(page.tile.above<Page>(), &page);
    EXPECT_EQ(tree.root().all<Page::Tile>(), std::vector<Page::Tile*>{&page.tile});

    Node& first = tree.root().add<Node>();
    for (Node* node : {&first, &bar, static_cast<Node*>(&page)})
        node->join_group("g");
    // Before this move the order in the tree is bar, page, first.
    tree.root().move_child(first, 0);
    EXPECT_EQ(tree.group("g"), (std::vector<Node*>{&first, &bar, &page})) << "in drawing order";
    bar.queue_free();
    // The page left the group too, as it is below the bar.
    EXPECT_EQ(tree.group("g"), std::vector<Node*>{&first});

    first.set_mark("pawn_id", 7);
    EXPECT_EQ(*first.mark<int>("pawn_id"), 7);
    // Asking for another type than the stored one gives null instead of a converted value.
    EXPECT_EQ(first.mark<std::string>("pawn_id"), nullptr);
}

TEST(Node, IsShownOnlyIfAllParentsAre)
{
    Tree tree;
    Node& parent = tree.root().add<Node>();
    Node& child = parent.add<Node>();
    int changes = 0;
    child.shown_changed.connect([&] { changes++; });
    parent.hide();
    EXPECT_FALSE(child.is_shown());
    child.hide();
    parent.show();
    EXPECT_FALSE(child.is_shown());
    child.show();
    // The first change is `parent.hide()` and the second the final `child.show()`. The two calls
    // in between change nothing for the child, as one of the two nodes is hidden before and after
    // each.
    EXPECT_EQ(changes, 2);
}

namespace {

// Replaces the `!` mark of its base by a word that tells whether the tree already names this node
// as the current scene when `ready` runs.
struct Screen : Recorder {
    using Recorder::Recorder;
    void ready() override { log += Tree::current().current_scene() == this ? "current" : "not yet"; }
};

}

TEST(Tree, ChangesScenes)
{
    std::string log;
    Tree tree;
    scenes::add("ui/a", [&] { return std::make_unique<Screen>("a", log); });
    scenes::add("ui/b", [&] { return std::make_unique<Screen>("b", log); });
    tree.scene_changed.connect([&] { log += "*"; });
    EXPECT_TRUE(tree.change_scene("ui/a"));
    tree.step(0);
    EXPECT_TRUE(tree.change_scene("ui/b"));
    // A builder that returns null counts as a failure, like an unknown path: `change_scene`
    // returns false and the current scene stays.
    scenes::add("ui/broken", [] { return std::unique_ptr<Node>(); });
    for (const char* missing : {"ui/c", "ui/broken"})
        EXPECT_FALSE(tree.change_scene(missing));
    tree.step(0);
    EXPECT_EQ(log, "+acurrent*-a+bcurrent*~a") << "the old screen leaves before the new one enters";
    EXPECT_EQ(scenes::path_of(*tree.current_scene()), "ui/b");
    // The outer builder only passes on a node that `ui/b` has built, and the node keeps that inner
    // path.
    scenes::add("test/b_with_a_dialog", [] { return scenes::build("ui/b"); });
    EXPECT_EQ(scenes::path_of(*scenes::build("test/b_with_a_dialog")), "ui/b");
}

TEST(Tree, LogsTwoScenesWithTheSamePath)
{
    const Tree tree;
    std::string errors;
    const LogCapture capture([&](LogLevel, const std::string& line) { errors += line; });
    // This entry may be replaced, so the second one takes its place silently. The second doesn't
    // give way, so the third is logged as an error.
    scenes::add<Node>("ui/shop", {.gives_way = true});
    scenes::add<Node>("ui/shop");
    EXPECT_EQ(errors, "");
    scenes::add<Node>("ui/shop");
    EXPECT_NE(errors.find("ui/shop"), errors.npos);
}

TEST(Tree, KeepsOneSceneEvenIfTheOldOneChangesItWhileLeaving)
{
    Tree tree;
    // The first scene starts another change while it is being replaced. The outer call must win,
    // and the scene that the handler made must not stay beside it.
    tree.change_scene(std::make_unique<Node>()).leaving.connect([&] { tree.change_scene(std::make_unique<Node>()); });
    const Node& scene = tree.change_scene(std::make_unique<Node>());
    EXPECT_EQ(tree.current_scene(), &scene);
    EXPECT_EQ(tree.root().child_count(), 1);
}

namespace {

struct Store {
    virtual ~Store() = default;
    virtual int coins() const = 0;
};
// Found by its own type once started, but as a `Store` only after `provide_service` names that
// type.
struct Purse : Node, Store {
    int coins() const override { return 12; }
};
// Started after the purse, so it leaves first when the tree ends and can still ask for the purse
// in `leave`.
struct Shop : Node {
    void leave() override { EXPECT_EQ(service<Purse>().coins(), 12) << "services end in reverse order"; }
};

}

TEST(Tree, FindsServicesAndTheirReplacements)
{
    Tree tree;
    EXPECT_EQ(find_service<Purse>(), nullptr);
    auto& purse = tree.start_service<Purse>();
    tree.start_service<Shop>();
    tree.provide_service<Store>(purse);
    EXPECT_EQ(&service<Purse>(), &purse);
    EXPECT_EQ(service<Store>().coins(), 12);
    {
        // Replaces the started purse under both types without being in the tree. Its destruction
        // at the end of the block withdraws both entries.
        Purse other;
        tree.provide_service(other);
        tree.provide_service<Store>(other);
        EXPECT_EQ(&service<Purse>(), &other);
        EXPECT_EQ(&service<Store>(), &other);
    }
    EXPECT_EQ(&service<Purse>(), &purse) << "once the replacement is gone, the original is found again";
    EXPECT_EQ(&service<Store>(), &purse);
}

TEST(Tree, EndsTheTasksOfAServiceBeforeItIsDestroyed)
{
    struct Note {
        std::string& log;
        std::string word;
        // Writes once for each object, so even a temporary copy would show in the log.
        ~Note() { log += word; }
    };
    struct Seller : Node {
        explicit Seller(std::string& log) : stock{log, "stock"} { }
        Task<> sell()
        {
            // Lives in the coroutine and refers to the seller's `stock`, so the coroutine has to
            // end before that member is destroyed.
            const Note sale{stock.log, "sale "};
            co_await seconds(5);
        }
        Note stock;
    };
    std::string log;
    {
        Tree tree;
        // The returned task is dropped but keeps waiting. As no `step` runs, only the end of the
        // tree can end it.
        tree.start_service<Seller>(log).sell();
    }
    EXPECT_EQ(log, "sale stock");
}
