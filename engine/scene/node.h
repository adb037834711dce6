#pragma once
#include "engine/base/signal.h"
#include <any>
#include <concepts>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class Tree;

/// A thing in the tree: a screen, a widget, a pawn, a service. A parent owns its children.
///
/// `enter` runs each time the node comes into the tree, parents first; `ready` once, after that of its children; both
/// before `add` returns when the parent is in the tree. `leave` runs, children first, when it is taken out.
///
/// Connect to signals in `ready`. A connection lasts as long as its receiver, so a lambda connected in `enter` would be
/// called once more after each move.
class Node : public Object {
public:
    Node() = default;
    ~Node() override;

    // Children
    /// Makes a T, adds it as the last child and gives it back.
    template <std::derived_from<Node> T, class... Arguments> T& add(Arguments&&... arguments)
    {
        return static_cast<T&>(add_child(std::make_unique<T>(std::forward<Arguments>(arguments)...)));
    }
    /// Adds at `index`, counted from the end when negative (-1: as the last).
    Node& add_child(std::unique_ptr<Node> child, int index = -1);
    /// Takes a child out; it goes on living with whoever holds it. Nothing when a handler of its leaving was faster.
    /// To be rid of a child, `queue_free` it: what is dropped here is destroyed at once, while it may be at work.
    [[nodiscard]] std::unique_ptr<Node> take_child(Node& child);
    void move_child(Node& child, int index);
    /// Moves this node under another parent without freeing it.
    void move_to(Node& parent, int index = -1);
    /// A copy of the list, safe to walk while children come and go.
    std::vector<Node*> children() const { return _children; }
    int child_count() const { return int(_children.size()); }
    Node& child(int index) const { return *_children[std::size_t(index)]; }
    Node* parent() const { return _parent; }
    int index() const;
    bool is_ancestor_of(const Node& node) const;

    // Freeing: taken out of the tree at once, destroyed at the end of the frame. A handler may free any node, but only
    // this way. Whoever holds a node without a parent frees it himself.
    void queue_free();
    void free_children();
    bool is_queued_for_deletion() const { return _is_queued; }

    // State
    bool is_in_tree() const { return _tree != nullptr; }
    /// The tree that this node stands in; only while it does.
    Tree& tree() const { return *_tree; }
    bool is_visible() const { return _is_visible; }
    void set_visible(bool visible);
    void show() { set_visible(true); }
    void hide() { set_visible(false); }
    /// In the tree, and neither this node nor any above it is hidden.
    bool is_shown() const { return _is_shown; }
    /// Switches `process` on or off.
    void set_process(bool on);

    // Looking things up
    const std::string& name() const { return _name; }
    void set_name(std::string name) { _name = std::move(name); }
    /// The first node of that name below this one, depth first; nothing when there is none or it is no T.
    template <class T = Node> T* find(std::string_view name) const { return dynamic_cast<T*>(_find(name)); }
    /// The node at "Margin/Row/Actions", seen from here; ".." is the parent.
    template <class T = Node> T* at(std::string_view path) const { return dynamic_cast<T*>(_at(path)); }
    /// The nearest node above this one that is a T.
    template <class T> T* above() const
    {
        for (Node* node = _parent; node; node = node->_parent)
            if (auto* found = dynamic_cast<T*>(node))
                return found;
        return nullptr;
    }
    /// Every T below this node, depth first, parents before their children.
    template <class T> std::vector<T*> all() const
    {
        std::vector<T*> found;
        _visit([&](Node& node) {
            if (auto* match = dynamic_cast<T*>(&node))
                found.push_back(match);
        });
        return found;
    }

    // Groups and marks
    void join_group(std::string_view group);
    void leave_group(std::string_view group);
    bool is_in_group(std::string_view group) const;
    /// A value of any type that others attach by name.
    void set_mark(std::string_view name, std::any value = true);
    void clear_mark(std::string_view name);
    template <class T = bool> const T* mark(std::string_view name) const { return std::any_cast<T>(_mark(name)); }
    bool has_mark(std::string_view name) const { return _mark(name) != nullptr; }

    /// Now in the tree, before the children are.
    Signal<> entered;
    /// About to leave the tree, still in it.
    Signal<> leaving;
    /// `is_shown` has changed while in the tree.
    Signal<> shown_changed;

protected:
    /// For kinds of nodes, so that scenes need not think of them: just before `enter`, just after `leave`.
    virtual void attach() { }
    virtual void detach() { }
    virtual void enter() { }
    virtual void ready() { }
    virtual void leave() { }
    virtual void process(double) { }
    /// `is_shown` has changed; before the signal.
    virtual void shown_change() { }
    /// A child came, went or moved.
    virtual void children_change() { }

    /// The children, for walks during which none comes or goes.
    const std::vector<Node*>& own_children() const { return _children; }

private:
    friend class Tree;

    void _enter_tree(Tree& tree);
    void _make_ready();
    void _announce_leaving();
    void _leave_tree();
    void _cut_all_ties();
    void _update_shown();
    template <class Visit> void _each_child(Visit visit);
    void _visit(const std::function<void(Node&)>& visitor) const;
    Node* _find(std::string_view name) const;
    Node* _at(std::string_view path) const;
    const std::any* _mark(std::string_view name) const;

    /// How far the leaving of a node has come.
    enum class Farewell : char { NONE, BEGUN, ANNOUNCED, LEFT, DETACHED };

    struct Extras {
        std::vector<std::string> groups;
        std::vector<std::pair<std::string, std::any>> marks;
    };

    std::string _name;
    std::vector<Node*> _children;
    Node* _parent = nullptr;
    Tree* _tree = nullptr;
    std::unique_ptr<Extras> _extras;
    bool _is_ready = false;
    bool _is_queued = false;
    Farewell _farewell = Farewell::NONE;
    bool _is_visible = true;
    bool _is_shown = false;
    bool _processes = false;
};
