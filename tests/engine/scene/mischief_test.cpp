/*
 * Runs a randomized stress test on a scene tree, with 100 seeds of 200 frames each. A static list
 * of living nodes supplies the targets, and one generator per seed makes the choices, so that a
 * failing seed can be repeated. Signal handlers, tasks, tweens and deferred calls lead back to
 * `act`, which can therefore nest. Nodes taken out of the tree wait in a static pocket, which the
 * test empties between frames.
 */
#include "engine/base/random.h"
#include "engine/scene/tree.h"
#include "engine/scene/tween.h"
#include "engine/scene/within.h"
#include <gtest/gtest.h>

namespace {

/// Nodes whose handlers and tasks free, move, emit, connect, cancel and wait at random. The test expects that the
/// sanitizers report nothing, that destroyed nodes are never called, and that every node that enters the tree leaves it
/// once.
class Imp : public Node {
public:
    explicit Imp(Random& random) : _random(random) { _living.push_back(this); }
    ~Imp() override
    {
        // From here on `any` can't pick this node, although its members and its base are yet to be
        // destroyed.
        std::erase(_living, this);
        EXPECT_EQ(std::pair(_comings, _attachings), std::pair(0, 0));
    }

    // Returns null if no node lives. Nodes in the pocket are still in the list, so nodes outside
    // the tree are acted on too.
    static Imp* any(Random& random)
    {
        return _living.empty() ? nullptr : _living[random.below(std::uint32_t(_living.size()))];
    }

    // Does one random thing to a random node, which may be this one. `_depth` is shared by all
    // nodes and stops the nesting after seven levels.
    void act()
    {
        if (_depth > 6 || !Tree::exists())
            return;
        acts++;
        _depth++;
        // A node that acts is itself in `_living`, so `any` doesn't return null here.
        _act(*any(_random));
        _depth--;
    }

    Signal<int> news;
    static inline int acts = 0;

protected:
    void attach() override { _attachings++; }
    void enter() override
    {
        // The counter changes before the random action, as that may already take this node out
        // again.
        _comings++;
        _sometimes_act();
    }
    void ready() override { _sometimes_act(); }
    void leave() override
    {
        _comings--;
        _sometimes_act();
    }
    void detach() override { _attachings--; }

private:
    void _sometimes_act()
    {
        if (_random.below(8) == 0)
            act();
    }

    void _act(Imp& other)
    {
        Tree& tree = Tree::current();
        // Repeated cases are weights: 4 of 20 numbers add a child, 3 emit, and 18 and 19 reach the
        // default.
        switch (_random.below(20)) {
        case 0:
        case 1:
        case 2:
        case 3:
            if (_living.size() < 60)
                other.add<Imp>(_random);
            return;
        case 4:
            return other.queue_free();
        case 5:
            if (other.parent())
                if (auto child = other.parent()->take_child(other))
                    _pocket.push_back(std::move(child));
            return;
        case 6:
            // A node can't move below itself or its own descendant, as that would close a circle.
            if (other.parent() && &other != this && !other.is_ancestor_of(*this) && !other.is_queued_for_deletion())
                other.move_to(*this);
            return;
        case 7:
        case 8:
        case 9:
            return other.news.emit(int(_random.below(9)));
        case 10:
            other.news.connect(this, [this] { act(); });
            return;
        case 11:
            other.news.connect_once(this, [this] { act(); });
            return;
        case 12:
            return other.news.disconnect(this);
        case 13:
            _task = _wander(other);
            return;
        case 14:
            return other._task.cancel();
        case 15:
            _follow(other);
            return;
        case 16:
            return other.set_visible(_random.below(2));
        case 17:
            tween(this).value(0, 1, [this](double) { _sometimes_act(); }).over(0.1).call([this] { act(); });
            return;
        default:
            return tree.defer(*this, [this] { act(); });
        }
    }

    // `other` may be destroyed during a wait, hence the weak reference. The first use precedes all
    // waits, but the later one needs the check.
    Task<int> _wander(Weak<Imp> other)
    {
        const int heard = co_await other->news;
        act();
        co_await seconds(_random.between(0.0, 0.2));
        act();
        if (other)
            co_await within(0.1, other->news);
        act();
        co_await tween(this).pause(0.05);
        act();
        co_return heard;
    }
    Task<> _follow(Weak<Imp> other)
    {
        if (co_await ended(other->_task))
            act();
        co_await next_frame();
        act();
        co_await _task;
        act();
    }

public:
    /// Nodes that were taken out of the tree. They are destroyed later, as the running code may belong to them.
    static inline std::vector<std::unique_ptr<Node>> _pocket;

private:
    static inline std::vector<Imp*> _living;
    static inline int _depth = 0;
    Random& _random;
    Task<int> _task;
    int _comings = 0, _attachings = 0; ///< entries minus exits, attachments minus detachments
};

}

TEST(Mischief, RandomChangesToTheTreeBreakNothing)
{
    for (std::uint64_t seed = 1; seed <= 100; seed++) {
        Random random(seed);
        Tree tree;
        for (int frame = 0; frame < 200; frame++) {
            // Ensures that at least one node lives, then adds further ones with a chance of one in
            // four each.
            while (!Imp::any(random) || random.below(4) == 0)
                tree.root().add<Imp>(random);
            for (int i = 0; i < 8; i++)
                if (Imp* imp = Imp::any(random))
                    imp->act();
            tree.step(1.0 / 60);
            while (!Imp::_pocket.empty() && random.below(3) == 0) {
                // Moved out first, so that the vector is in order again when the destructor runs
                // at the end of the block.
                const auto imp = std::move(Imp::_pocket.back());
                Imp::_pocket.pop_back();
            }
        }
        while (tree.root().child_count())
            tree.root().child(0).queue_free();
        // The pocket is static, but its nodes refer to this seed's `random`, so they have to go
        // before it does.
        Imp::_pocket.clear();
    }
    // Fails if the nodes did too little for the test to mean anything.
    EXPECT_GT(Imp::acts, 10'000);
}
