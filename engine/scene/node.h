#pragma once
#include "engine/base/signal.h"
#include <any>
#include <concepts>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class Tree;

/// An element of the tree: a screen, a widget, a pawn, a service. A parent owns its children.
///
/// `enter` is called each time the node enters the tree, parents first. `ready` is called only the first time, after
/// the children's `ready`. If the parent is in the tree, both are called before `add` returns. `leave` is called when
/// the node is removed, children first.
///
/// Connect to signals in `ready`. A connection lasts as long as its receiver, so a lambda connected in `enter` would be
/// connected once more each time the node is moved.
class Node : public Object {
public:
    Node() = default;
    ~Node() override;

    // Children
    /// Creates a T as the last child and returns it.
    template <std::derived_from<Node> T, class... Arguments> T& add(Arguments&&... arguments)
    {
        return static_cast<T&>(add_child(std::make_unique<T>(std::forward<Arguments>(arguments)...)));
    }
    /// Inserts the child at `index`. Negative values count from the end: -1 makes it the last child.
    Node& add_child(std::unique_ptr<Node> child, int index = -1);
    /// Removes a child and returns it to the caller, who then owns it. Returns null if a handler of the child's
    /// `leaving` has already removed it. To delete a child, call `queue_free` instead: discarding the returned pointer
    /// destroys the child at once, perhaps while one of its functions is running.
    [[nodiscard]] std::unique_ptr<Node> take_child(Node& child);
    void move_child(Node& child, int index);
    /// Moves this node under another parent without freeing it.
    void move_to(Node& parent, int index = -1);
    /// A copy of the list, so that children can be added and removed while iterating.
    std::vector<Node*> children() const { return _children; }
    int child_count() const { return int(_children.size()); }
    Node& child(int index) const { return *_children[std::size_t(index)]; }
    Node* parent() const { return _parent; }
    int index() const;
    bool is_ancestor_of(const Node& node) const;

    // Freeing: the node leaves the tree at once and is destroyed at the end of the frame. A handler may free any node,
    // but only this way. A node without a parent must be destroyed by its owner.
    void queue_free();
    void free_children();
    bool is_queued_for_deletion() const { return _is_queued; }

    // State
    bool is_in_tree() const { return _tree != nullptr; }
    /// The tree that contains this node. Only valid while `is_in_tree`.
    Tree& tree() const { return *_tree; }
    bool is_visible() const { return _is_visible; }
    void set_visible(bool visible);
    void show() { set_visible(true); }
    void hide() { set_visible(false); }
    /// True if the node is in the tree and neither it nor one of its ancestors is hidden.
    bool is_shown() const { return _is_shown; }
    /// Sets whether `process` is called in each frame, with the seconds since the last one.
    void set_process(bool on);

    // Names and lookup
    const std::string& name() const { return _name; }
    void set_name(std::string name) { _name = std::move(name); }
    /// Returns the first node with that name below this one, depth first. Null if there is none or if it isn't a T.
    template <class T = Node> T* find(std::string_view name) const { return dynamic_cast<T*>(_find(name)); }
    /// Returns the node at a path relative to this one, such as "Margin/Row/Actions", or null. ".." is the parent.
    template <class T = Node> T* at(std::string_view path) const { return dynamic_cast<T*>(_at(path)); }
    /// Returns the nearest ancestor that is a T, or null.
    template <class T> T* above() const
    {
        for (Node* node = _parent; node; node = node->_parent)
            if (auto* found = dynamic_cast<T*>(node))
                return found;
        return nullptr;
    }
    /// Returns all T below this node, depth first, parents before their children.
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
    /// Attaches a value of any type to the node, under a name.
    void set_mark(std::string_view name, std::any value = true);
    void clear_mark(std::string_view name);
    template <class T = bool> const T* mark(std::string_view name) const { return std::any_cast<T>(_mark(name)); }
    bool has_mark(std::string_view name) const { return _mark(name) != nullptr; }

    /// The node has entered the tree; its children follow.
    Signal<> entered;
    /// The node is about to leave the tree, but is still in it.
    Signal<> leaving;
    /// `is_shown` has changed while the node is in the tree.
    Signal<> shown_changed;

protected:
    /// For base classes such as Control, so that derived classes can override `enter` and `leave` without calling the
    /// base. `attach` is called just before `enter`, `detach` just after `leave`.
    virtual void attach() { }
    virtual void detach() { }
    virtual void enter() { }
    virtual void ready() { }
    virtual void leave() { }
    virtual void process(double) { }
    /// Called when `is_shown` has changed, before `shown_changed` is emitted.
    virtual void shown_change() { }
    /// Called when a child was added, removed, moved, shown or hidden.
    virtual void children_change() { }

    /// The children without copying the list, for loops that add and remove none.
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

    /// How far the node has got in leaving the tree.
    enum class LeaveStep : char { NONE, BEGUN, ANNOUNCED, LEFT, DETACHED };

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
    LeaveStep _leave_step = LeaveStep::NONE;
    bool _is_visible = true;
    bool _is_shown = false;
    bool _processes = false;
};
