/*
 * Keeps the ownership of nodes and takes subtrees into and out of the tree. A node owns its
 * children through plain pointers, which become `unique_ptr` only while they change hands.
 * Entering runs from parent to child, then `ready` from child to parent; leaving is first
 * announced from child to parent with everything still in place, and only then are the links to
 * the tree cut. Handlers called on the way may move or free nodes, so the steps after them check a
 * `Weak` and the current parent or tree again.
 */
#include "engine/scene/node.h"
#include "engine/scene/tree.h"
#include <algorithm>

/// Calls `visit` for each of the present children, as long as this node lives and they remain its children. `visit` may
/// add, move and free any of them.
template <class Visit> void Node::_each_child(Visit visit)
{
    if (_children.empty())
        return;
    const Weak<Node> self(this);
    const auto present = _children;
    for (std::size_t i = 0; self && i < present.size(); i++) {
        // Compares addresses only, so a child that has been freed is never dereferenced. The check
        // at the same index spares the search while the list is unchanged.
        const bool is_in_place = i < _children.size() && _children[i] == present[i];
        if (is_in_place || std::ranges::find(_children, present[i]) != _children.end())
            visit(*present[i]);
    }
}

Node::~Node()
{
    if (_tree) {
        _announce_leaving();
        _leave_tree();
    }
    if (_parent)
        std::erase(_parent->_children, this);
    // Reaches the whole subtree before the first child is deleted.
    _cut_all_ties();
    while (!_children.empty()) {
        // Deletes the last child first, so later siblings go before earlier ones. Without a
        // parent, the child's destructor doesn't search this list again.
        Node* child = _children.back();
        _children.pop_back();
        child->_parent = nullptr;
        delete child;
    }
}

void Node::_cut_all_ties()
{
    cut_ties();
    for (Node* child : _children)
        child->_cut_all_ties();
}

Node& Node::add_child(std::unique_ptr<Node> owned, int index)
{
    Node& child = *owned.release();
    // Negative places count from the end after insertion: with 3 children, -1 gives 3 (append) and
    // -2 gives 2 (before the last). Places beyond either end are clamped.
    const int place = index < 0 ? std::max(0, child_count() + 1 + index) : std::min(index, child_count());
    _children.insert(_children.begin() + place, &child);
    child._parent = this;
    children_change();
    // While this node is leaving, a new child stays outside the tree, or it would enter only to be
    // removed without an announcement.
    if (_tree && _leave_step == LeaveStep::NONE) {
        const Weak<Node> weak(child);
        child._enter_tree(*_tree);
        // A handler may have freed the child or taken it out while it entered.
        if (weak && child._tree)
            child._make_ready();
    }
    return child;
}

std::unique_ptr<Node> Node::take_child(Node& child)
{
    const Weak<Node> weak(child);
    if (child._tree) {
        child._announce_leaving();
        // A handler of the announcement has destroyed the child or moved it elsewhere. It is no
        // longer this node's to give away, so callers must expect null.
        if (!weak || child._parent != this)
            return nullptr;
        // If a handler removed an ancestor, the child is still here but has already left the tree.
        if (child._tree)
            child._leave_tree();
    }
    std::erase(_children, &child);
    child._parent = nullptr;
    children_change();
    return std::unique_ptr<Node>(&child);
}

void Node::move_child(Node& child, int index)
{
    std::erase(_children, &child);
    // The place counts without the child itself: moving A to 1 in A, B, C gives B, A, C.
    const int place = index < 0 ? std::max(0, child_count() + 1 + index) : std::min(index, child_count());
    _children.insert(_children.begin() + place, &child);
    children_change();
}

void Node::move_to(Node& parent, int index)
{
    if (_parent == &parent)
        return parent.move_child(*this, index);
    auto self = _parent ? _parent->take_child(*this) : nullptr;
    if (!self)
        return;
    // Adding the node there would close a circle of parents, so it is freed instead.
    if (is_ancestor_of(parent)) // a handler of `leaving` has moved the new parent below this node
        return Tree::_free_later(std::move(self));
    parent.add_child(std::move(self), index);
}

int Node::index() const
{
    if (!_parent)
        return -1;
    return int(std::ranges::find(_parent->_children, this) - _parent->_children.begin());
}

bool Node::is_ancestor_of(const Node& node) const
{
    for (const Node* above = node._parent; above; above = above->_parent)
        if (above == this)
            return true;
    return false;
}

void Node::queue_free()
{
    if (_is_queued || !_parent)
        return;
    // Set before `take_child`, whose handlers may call `queue_free` again.
    _is_queued = true;
    const Weak<Node> weak(this);
    std::unique_ptr<Node> self = _parent->take_child(*this);
    if (self) {
        _cut_all_ties();
        Tree::_free_later(std::move(self));
    } else if (weak)
        _is_queued = false; // a handler of `leaving` has moved this node elsewhere
}

void Node::free_children()
{
    _each_child([](Node& child) { child.queue_free(); });
}

void Node::set_visible(bool visible)
{
    if (_is_visible == visible)
        return;
    _is_visible = visible;
    if (_parent)
        _parent->children_change();
    _update_shown();
}

void Node::_update_shown()
{
    const bool shown = _tree && _is_visible && (!_parent || _parent->_is_shown);
    // Nothing below can change either, so the walk ends here. Hiding a parent thus skips the
    // children that were hidden already.
    if (shown == _is_shown)
        return;
    _is_shown = shown;
    if (_tree)
        _tree->request_draw();
    const Weak<Node> self(this);
    shown_change();
    if (self)
        shown_changed.emit();
    if (self)
        _each_child([](Node& child) { child._update_shown(); });
}

void Node::set_process(bool on)
{
    // Remembered outside the tree too, and applied by `_enter_tree`.
    _processes = on;
    if (_tree)
        _tree->_set_processing(*this, on);
}

void Node::_enter_tree(Tree& tree)
{
    const Weak<Node> self(this);
    _tree = &tree;
    if (_processes)
        tree._set_processing(*this, true);
    if (_extras)
        for (const auto& group : _extras->groups)
            tree._update_group(group, *this, true);
    _is_shown = _is_visible && (!_parent || _parent->_is_shown);
    attach();
    if (_is_shown)
        tree.request_draw();
    enter();
    if (self && _tree)
        entered.emit();
    if (self && _tree)
        tree.node_added.emit(*this);
    if (self && _tree)
        _each_child([&](Node& child) {
            // A child that a handler added meanwhile has already entered through `add_child`.
            if (_tree && !child._tree)
                child._enter_tree(tree);
        });
}

void Node::_make_ready()
{
    const Weak<Node> self(this);
    _each_child([&](Node& child) {
        if (child._tree)
            child._make_ready();
    });
    // `ready` runs once in a node's life, not again when it returns to the tree.
    if (self && _tree && !_is_ready) {
        _is_ready = true;
        ready();
    }
}

/// Announces the departure of the node and its children while all of them are still in place. A handler may itself
/// remove the node or one of its ancestors; the steps that remain are then taken within that call.
void Node::_announce_leaving()
{
    const Weak<Node> self(this);
    _leave_step = std::max(_leave_step, LeaveStep::BEGUN);
    _each_child([](Node& child) {
        if (child._tree)
            child._announce_leaving();
    });
    const auto reaches = [&](LeaveStep step) {
        // Each step is recorded before its handler runs. If a handler of `leaving` removes this
        // node, the inner call does `leave` and `detach`, and `_leave_tree` resets the step to
        // NONE, so the outer call finds nothing left to do.
        const bool is_next = self && _leave_step != LeaveStep::NONE && _leave_step < step;
        if (is_next)
            _leave_step = step;
        return is_next;
    };
    if (reaches(LeaveStep::ANNOUNCED))
        leaving.emit();
    if (reaches(LeaveStep::LEFT))
        leave();
    if (reaches(LeaveStep::DETACHED))
        detach();
}

void Node::_leave_tree()
{
    // Expects `_announce_leaving` to have run. The group names stay in `_extras`, so the node
    // joins them again when it returns.
    for (Node* child : _children)
        if (child->_tree)
            child->_leave_tree();
    if (_processes)
        _tree->_set_processing(*this, false);
    if (_extras)
        for (const auto& group : _extras->groups)
            _tree->_update_group(group, *this, false);
    _tree->request_draw();
    _tree = nullptr;
    _is_shown = false;
    _leave_step = LeaveStep::NONE;
}

void Node::_visit(const std::function<void(Node&)>& visitor) const
{
    for (Node* child : _children) {
        visitor(*child);
        child->_visit(visitor);
    }
}

Node* Node::_find(std::string_view name) const
{
    for (Node* child : _children) {
        if (child->_name == name)
            return child;
        // Searches a child's whole subtree before its next sibling, so a deep match can win over a
        // later direct child.
        if (Node* found = child->_find(name))
            return found;
    }
    return nullptr;
}

Node* Node::_at(std::string_view path) const
{
    const Node* node = this;
    // An empty path gives the node itself; a missing name or a step above the root gives null. For
    // "../Panel", the first round goes to the parent and the second looks for Panel among its
    // children.
    while (node && !path.empty()) {
        const auto slash = path.find('/');
        const auto step = path.substr(0, slash);
        path = slash == std::string_view::npos ? "" : path.substr(slash + 1);
        if (step == "..") {
            node = node->_parent;
            continue;
        }
        const auto found =
            std::ranges::find(node->_children, step, [](Node* child) { return std::string_view(child->_name); });
        node = found == node->_children.end() ? nullptr : *found;
    }
    return const_cast<Node*>(node);
}

void Node::join_group(std::string_view group)
{
    if (is_in_group(group))
        return;
    if (!_extras)
        _extras = std::make_unique<Extras>();
    _extras->groups.emplace_back(group);
    if (_tree)
        _tree->_update_group(group, *this, true);
}

void Node::leave_group(std::string_view group)
{
    if (!is_in_group(group))
        return;
    std::erase(_extras->groups, group);
    if (_tree)
        _tree->_update_group(group, *this, false);
}

bool Node::is_in_group(std::string_view group) const
{
    return _extras && std::ranges::find(_extras->groups, group) != _extras->groups.end();
}

void Node::set_mark(std::string_view name, std::any value)
{
    // Keeps names unique, so `_mark` can stop at the first match.
    clear_mark(name);
    if (!_extras)
        _extras = std::make_unique<Extras>();
    _extras->marks.emplace_back(name, std::move(value));
}

void Node::clear_mark(std::string_view name)
{
    if (_extras)
        std::erase_if(_extras->marks, [&](const auto& mark) { return mark.first == name; });
}

const std::any* Node::_mark(std::string_view name) const
{
    if (_extras)
        for (const auto& [key, value] : _extras->marks)
            if (key == name)
                return &value;
    return nullptr;
}
