/*
 * Finds covered, cut off or unreachable things by comparing what is drawn instead of knowing each
 * screen. Picture draws every visible control again into a list of opaque rectangles, from back to
 * front. Search takes that picture once, when it is built, drops what lies below a screen-filling
 * piece, and then tests texts and figures against the rectangles and buttons by asking which
 * control a press would hit. The tree therefore has to be laid out before and must not change
 * during a search. Faults gather as sentences in one list, which is handed to the caller at the
 * end.
 */
#include "tests/layout/hidden_things.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/drawing.h"
#include "engine/ui/interface.h"
#include "engine/ui/text/placed_text.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/world/camera.h"
#include "engine/world/world_view.h"
#include "game/interface/widgets/dialogs/sheet.h"
#include "game/table/board/dice/die.h"
#include "game/table/board/pawns/pawn_figure.h"

namespace {

/// Makes the protected drawing functions of controls accessible.
struct AnyControl : Control {
    using Control::draw;
    using Control::draw_over;
};

/// An opaque part of the picture.
struct Piece {
    enum Kind { TEXT, SURFACE, SIGN }; ///< a sign is a picture, a shape or a single character
    // Borrowed from the tree, so a piece is good only as long as its control exists.
    const Control* control;
    Rect rect; ///< in the interface's coordinates
    Kind kind;
};

/// Everything that the interface shows, from back to front.
class Picture {
public:
    explicit Picture(const Interface& interface);
    const std::vector<Piece>& pieces() const { return _pieces; }

private:
    // Adds a control and everything below it. `above` leads from the parent's coordinates to the
    // interface's, `opacity` is the product of all ancestors, and `sight` is what their clipping
    // leaves visible.
    void _look_at(Control& control, const Transform2D& above, float opacity, Rect sight);
    void _add(const Control& control, const Drawing& drawing, const Transform2D& place, float opacity, Rect sight);

    std::vector<Piece> _pieces;
};

/// A die or a pawn, and where it is seen.
struct Figure {
    std::string name;
    Rect rect;
};

/// Checks everything that a screen shows.
class Search {
public:
    explicit Search(Tree& tree);
    void look_at_texts();
    void look_at_buttons();
    void look_at_figures();
    void look_at_pages();

    std::vector<std::string> found;

private:
    void _tell(const std::string& name, const Rect& where, const std::string& fault);
    void _tell_of_cover(const std::string& name, const Rect& where, const Piece& cover);

    // The order of these members matters: the interface comes from the tree, the screen and the
    // picture from the interface, and the span points into the picture. The tree must have an
    // Interface service.
    Tree& _tree;
    const Interface& _interface = *_tree.find_service<Interface>();
    const Rect _screen{{}, _interface.size()};
    const Picture _picture{_interface};
    std::span<const Piece> _pieces; ///< without the parts below a dialog
};

}

// Half the width of the first sight, which clips nothing. Pieces beyond the screen have to stay in
// the picture, or texts there could not be reported.
static constexpr float FAR_AWAY = 1e6f;
static constexpr float CLEAR = 0.35f; ///< controls with less opacity don't hide what is below them
static constexpr float PICTURE = 0.7f; ///< share of its width and height that is opaque; its edges mostly aren't

Picture::Picture(const Interface& interface)
{
    for (Control* top : interface.top_controls())
        if (top->is_shown())
            _look_at(*top, {}, 1, Rect().grown(FAR_AWAY));
}

void Picture::_look_at(Control& control, const Transform2D& above, float opacity, Rect sight)
{
    // Opacity multiplies on the way down. A control at 0.5 in a parent at 0.6 reaches 0.3, which
    // is below CLEAR, so it is left out together with its children.
    opacity *= control.opacity() * control.tint().a;
    if (opacity < CLEAR)
        return;
    const Transform2D place = above * control.to_parent();
    std::vector<Control*> children;
    // Inserting at the upper bound keeps children of equal order in tree order, so the later one
    // lies in front. Orders 0, -1, 0 become -1, first 0, second 0.
    for (Node* child : control.children())
        if (auto* part = dynamic_cast<Control*>(child); part && part->is_visible())
            children.insert(std::ranges::upper_bound(children, part->draw_order(), {}, &Control::draw_order), part);
    // Children with a negative order are drawn before their parent and so lie behind it.
    const auto in_front = std::ranges::find_if(children, [](const Control* child) { return child->draw_order() >= 0; });

    const auto draw = [&](void (Control::*draw)(Canvas&)) {
        // Every call records into a fresh drawing, as _add() replays all steps of the one it gets.
        // The recorded coordinates are the control's own; `place` converts them.
        Drawing drawing;
        Canvas canvas(drawing);
        (control.*draw)(canvas);
        _add(control, drawing, place, opacity, sight);
    };
    for (auto child = children.begin(); child != in_front; ++child)
        _look_at(**child, place, opacity, sight);
    // The member pointer has Control's own type although it is named through AnyControl, so it
    // fits any control without a cast.
    draw(&AnyControl::draw);
    // Clipping narrows the sight only for the children in front. The control's own drawing and the
    // children behind it keep the sight of the parent.
    const Rect inner = control.clips() ? sight.intersection(around(place, {{}, control.size()})) : sight;
    for (auto child = in_front; child != children.end(); ++child)
        _look_at(**child, place, opacity, inner);
    draw(&AnyControl::draw_over);
}

/// Returns the bounds of a mesh, and which share of them it hides: light fades out, and there are gaps between
/// confetti.
static std::pair<Rect, float> _covered_by(const Drawing& drawing, const Drawing::Mesh& mesh)
{
    std::optional<Rect> rect;
    float hidden = 0;
    // Sums the area of each triangle times its mean alpha. One opaque triangle with two sides of
    // 10 at a right angle fills 50 of its bounds of 100, so the share is 0.5. Overlapping
    // triangles count twice, so the share can exceed 1.
    for (std::uint32_t i = mesh.first_index; i + 2 < mesh.first_index + mesh.index_count; i += 3) {
        const auto corner = [&](std::uint32_t k) -> const Drawing::Corner& {
            return drawing.corners[mesh.first_corner + drawing.indices[i + k]];
        };
        const Vec2 a = corner(1).position - corner(0).position, b = corner(2).position - corner(0).position;
        // Half the cross product is the area; the absolute value makes the winding of the corners
        // irrelevant.
        hidden += std::abs(a.x * b.y - a.y * b.x) / 2 * (corner(0).color.a + corner(1).color.a + corner(2).color.a) / 3;
        for (const std::uint32_t k : {0, 1, 2})
            rect = rect ? rect->merged({corner(k).position, {}}) : Rect{corner(k).position, {}};
    }
    const Rect all = rect.value_or(Rect());
    // A mesh without triangles or without extent hides nothing, and the division by zero is
    // avoided.
    return {all, all.is_empty() ? 0 : hidden / (all.size.x * all.size.y)};
}

void Picture::_add(const Control& control, const Drawing& drawing, const Transform2D& place, float opacity, Rect sight)
{
    // A stack of transforms, with the control's place at the bottom. The steps refer to its top,
    // so they have to be replayed in order.
    std::vector<Transform2D> places{place};
    const auto add = [&](const Rect& rect, float alpha, Piece::Kind kind) {
        const Rect visible = around(places.back(), rect).intersection(sight);
        // The alpha of the step and the opacity of the control count together: a surface of 0.6 on
        // a control at 0.5 is too clear to hide anything.
        if (alpha * opacity >= CLEAR && !visible.is_empty())
            _pieces.push_back({&control, visible, kind});
    };
    for (const Drawing::Step& step : drawing.steps)
        switch (step.kind) {
        case Drawing::Kind::QUAD: {
            const auto& quad = drawing.quads[step.index];
            const Vec2 across(-quad.along.y, quad.along.x);
            // Half the size of the upright box around a turned quad. With along = (0.6, 0.8) and
            // half = (10, 5), across is (-0.8, 0.6) and the reach (6 + 4, 8 + 3) = (10, 11).
            const Vec2 reach = glm::abs(quad.along) * quad.half.x + glm::abs(across) * quad.half.y;
            const float share = quad.texture >= 0 ? PICTURE : 1;
            // Quads with a fade are left out entirely. A gradient counts with the weaker of its
            // two ends, and a picture of 100 x 40 only with the 70 x 28 in its middle.
            if (quad.fade <= 0)
                add({quad.center - reach * share, reach * 2.f * share}, std::min(quad.top.a, quad.bottom.a),
                    quad.texture >= 0 ? Piece::SIGN : Piece::SURFACE);
            break;
        }
        case Drawing::Kind::TEXT: {
            const auto& text = drawing.texts[step.index];
            const auto& glyphs = *text.glyphs;
            for (std::size_t i = 0; i < glyphs.lines.size(); i++) {
                const auto& line = glyphs.lines[i];
                constexpr float CAPITAL = 0.7f, BELOW = 0.1f; // shares of the text size, from the baseline
                const float baseline = glyphs.ascent + float(i) * glyphs.line_step;
                // Each line becomes a piece of its own. With size 20, ascent 18 and a line step of
                // 24, the second baseline is at 42, and the piece reaches from 28 to 44. A text
                // with a shader counts as opaque whatever its colour says.
                add({text.origin + Vec2(line.x, baseline - CAPITAL * glyphs.size),
                        {line.width, (CAPITAL + BELOW) * glyphs.size}},
                    text.shader ? 1 : text.color.a, glyphs.glyphs.size() == 1 ? Piece::SIGN : Piece::TEXT);
            }
            break;
        }
        case Drawing::Kind::MESH: {
            const auto& [rect, cover] = _covered_by(drawing, drawing.meshes[step.index]);
            // Takes the same margin from all four sides, measured by the shorter one: bounds of
            // 100 x 40 lose 6 on each side and become 88 x 28.
            add(rect.grown(-std::min(rect.size.x, rect.size.y) * (1 - PICTURE) / 2), cover, Piece::SIGN);
            break;
        }
        case Drawing::Kind::TRANSFORM:
            places.push_back(places.back() * drawing.transforms[step.index]);
            break;
        // These steps are closed by a POP too. They push an unchanged copy, or their POP would
        // remove a transform that is still needed.
        case Drawing::Kind::CLIP:
        case Drawing::Kind::SHINE:
            places.push_back(places.back());
            break;
        case Drawing::Kind::POP:
            places.pop_back();
            break;
        case Drawing::Kind::SHADED: // light
            break;
        }
}

// ---------------------------------------------------------------------------------------------------------------------

static bool _is_within(const Node* node, const Node& above)
{
    for (; node; node = node->parent())
        if (node == &above)
            return true;
    return false;
}

/// Light, the hand on the dice or an arrow above a pawn doesn't hide what is below it, and lets touches through. Icons
/// of buttons hide it.
static bool _only_adorns(const Piece& piece)
{
    // Texts and surfaces always hide what is below them; only signs can be mere ornament.
    if (piece.kind != Piece::SIGN)
        return false;
    for (const Node* node = piece.control; node; node = node->parent())
        if (dynamic_cast<const Button*>(node))
            return false;
    return true;
}

/// Returns the control that would receive a press on `topmost` instead of the button, or null if the press reaches the
/// button.
static const Control* _stopped_by(const Control* topmost, const Button& button)
{
    // Climbs from the control that was hit and returns the first one that stops the pointer. It
    // gives up with null at a part of the button, such as its label, and at an ancestor of the
    // button, as neither lies in the way. Without any control at the point, the result is null as
    // well.
    for (const Node* node = topmost; node && !_is_within(&button, *node) && !_is_within(node, button);
        node = node->parent())
        if (const auto* control = dynamic_cast<const Control*>(node);
            control && control->pointer_mode() == PointerMode::STOP)
            return control;
    return nullptr;
}

/// Returns true if the node belongs to a sheet, which the player opens and closes.
static bool _is_in_sheet(const Node* node)
{
    for (; node; node = node->parent())
        if (node->is_in_group(Sheet::GROUP))
            return true;
    return false;
}

/// Returns the node's text, if any, and the last part of its path.
static std::string _name(const Node& node)
{
    std::string words;
    if (const auto* control = dynamic_cast<const Control*>(&node)) {
        if (const auto* button = dynamic_cast<const Button*>(control); button && !button->text().empty())
            words = button->text();
        // The first shown label with a text names a control that has no text of its own; the
        // tooltip is the last resort.
        for (const Label* label : node.all<Label>())
            if (words.empty() && label->is_shown())
                words = label->text();
        if (const auto* label = dynamic_cast<const Label*>(control))
            words = label->text();
        if (words.empty())
            words = control->tooltip();
    }
    constexpr int MOST_NAMES = 3;
    std::string path;
    int names = 0;
    // Collects up to three names, nearest first. Nodes without a name are passed over without
    // being counted, and the root is left out.
    for (const Node* above = &node; above && above->parent() && names < MOST_NAMES; above = above->parent())
        if (!above->name().empty()) {
            path = path.empty() ? above->name() : above->name() + "/" + path;
            names++;
        }
    return words.empty() ? path : fmt::format("\"{}\" ({})", words, path);
}

static std::string _place(const Rect& rect)
{
    return fmt::format("{:.0f},{:.0f} {:.0f}x{:.0f}", rect.position.x, rect.position.y, rect.size.x, rect.size.y);
}

static const ScrollView* _page_of(const Node* node)
{
    const auto* page = dynamic_cast<const ScrollView*>(node);
    // The nearest scroll view counts, and a scroll view is its own page. The climb ends with null
    // above the root.
    return page || !node ? page : _page_of(node->parent());
}

/// Returns true if the control can be scrolled out from under the cover, as with bars over a page.
static bool _scrolls_free(const Control& control, const Control& cover)
{
    const ScrollView* page = _page_of(&control);
    // A cover inside the same page scrolls along with the control and so never uncovers it.
    return page && !_is_within(&cover, *page);
}

static float _area(const Rect& rect)
{
    return rect.is_empty() ? 0 : rect.size.x * rect.size.y;
}

/// Returns true if the control is cut off at the edge of the screen. Controls on a page can be scrolled into view, so
/// only the width of the page counts. Controls that are moved out of sight by an animation come back.
static bool _is_cut(const Control& control, const Rect& rect, const Rect& screen)
{
    constexpr float AWAY = 8;
    // The offset of any ancestor counts, as it carries the control along.
    for (const Node* node = &control; node; node = node->parent())
        if (const auto* moved = dynamic_cast<const Control*>(node); moved && glm::length(moved->visual_offset()) > AWAY)
            return false;
    constexpr float WHOLE = 0.95f;
    if (const ScrollView* page = _page_of(&control)) {
        const Rect window = page->interface_rect();
        // A page of 320 that starts at x = 20 on a screen of 320 shows 300, less than the 304 that
        // are required, so its controls count as cut.
        return window.intersection(screen).size.x < WHOLE * window.size.x;
    }
    return _area(rect.intersection(screen)) < WHOLE * _area(rect);
}

static std::vector<Figure> _figures(Tree& tree)
{
    std::vector<Figure> figures;
    const auto* view = tree.find_service<WorldView>();
    const Camera* eye = view ? view->camera() : nullptr;
    // Without a world view or a camera, there are no figures to look for.
    if (!eye)
        return figures;
    const auto add = [&](std::string name, Vec3 foot, float height, float width) {
        std::optional<Rect> rect;
        // Projects the eight corners of an upright box around the figure, which stands on `foot`,
        // and keeps the rectangle around them all.
        for (const float x : {-width / 2, width / 2})
            for (const float y : {0.f, height})
                for (const float z : {-width / 2, width / 2}) {
                    const Rect corner{eye->project(foot + Vec3(x, y, z)), {}};
                    rect = rect ? rect->merged(corner) : corner;
                }
        figures.push_back({std::move(name), *rect});
    };
    for (const Die3D* die : tree.root().all<Die3D>())
        if (die->is_shown() && WorldView::around(*die) == view)
            add(die->name(), die->global_position(), 0.3f, 0.3f);
    for (const PawnFigure* pawn : tree.root().all<PawnFigure>())
        if (pawn->is_shown() && WorldView::around(*pawn) == view)
            add(pawn->name(), pawn->ground.global_position(), pawn->head_height(), pawn->head_height() / 2);
    return figures;
}

// ---------------------------------------------------------------------------------------------------------------------

static constexpr float HIDDEN = 0.15f; ///< if a smaller share is covered, a control can still be read and touched

Search::Search(Tree& tree) : _tree(tree), _pieces(_picture.pieces())
{
    constexpr float ALL = 0.98f;
    // Searches from the front for a piece that fills nearly the whole screen, such as the shade of
    // a dialog. That piece and everything behind it is dropped; if there is none, all pieces stay.
    for (std::size_t i = _pieces.size(); i > 0; i--)
        if (_area(_pieces[i - 1].rect.intersection(_screen)) > ALL * _area(_screen)) {
            _pieces = _pieces.subspan(i);
            return;
        }
}

void Search::_tell(const std::string& name, const Rect& where, const std::string& fault)
{
    found.push_back(fmt::format("{} at {} {}", name, _place(where), fault));
}

void Search::_tell_of_cover(const std::string& name, const Rect& where, const Piece& cover)
{
    _tell(name, where, fmt::format("lies under {} at {}", _name(*cover.control), _place(cover.rect)));
}

static bool _hides(const Piece& cover, const Rect& rect)
{
    // Each cover is judged alone. For a text of 200 x 30, one that hides 900 of its 6000 is
    // enough, but two separate ones that hide 600 each are not.
    return !_only_adorns(cover) && _area(cover.rect.intersection(rect)) >= HIDDEN * _area(rect);
}

void Search::look_at_texts()
{
    for (std::size_t i = 0; i < _pieces.size(); i++) {
        const Piece& text = _pieces[i];
        // A text right after another piece of its own control is skipped, such as the second line
        // of a label, so that one label isn't reported once per line.
        if (text.kind != Piece::TEXT || (i > 0 && _pieces[i - 1].control == text.control))
            continue;
        const auto is_over = [&](const Piece& piece) {
            return piece.control != text.control && _hides(piece, text.rect) && !_is_in_sheet(piece.control)
                && !_scrolls_free(*text.control, *piece.control);
        };
        // Pieces are sorted from back to front, so only later ones can lie over this text.
        const auto later = _pieces.subspan(i + 1);
        if (_is_cut(*text.control, text.rect, _screen))
            _tell(_name(*text.control), text.rect, "lies beyond the screen");
        else if (const auto cover = std::ranges::find_if(later, is_over); cover != later.end())
            _tell_of_cover(_name(*text.control), text.rect, *cover);
    }
}

void Search::look_at_buttons()
{
    // The middle and four points a fifth of the way in from each side. A button at (8, 100) of 120
    // x 48 is tried at (68, 124), (32, 124), (104, 124), (68, 109.6) and (68, 138.4).
    constexpr Vec2 PLACES[] = {{0.5f, 0.5f}, {0.2f, 0.5f}, {0.8f, 0.5f}, {0.5f, 0.2f}, {0.5f, 0.8f}};
    for (const Button* button : _tree.root().all<Button>()) {
        const auto is_its = [&](const Piece& piece) { return _is_within(piece.control, *button); };
        // A button without a piece in the span is too clear to be seen or lies below a dialog, so
        // it need not be reachable.
        if (!button->is_shown() || button->is_disabled() || std::ranges::none_of(_pieces, is_its))
            continue;
        const Rect rect = button->interface_rect();
        if (_is_cut(*button, rect, _screen)) {
            _tell(_name(*button), rect, "lies beyond the screen");
            continue;
        }
        const ScrollView* page = _page_of(button);
        const Rect sight = page ? page->interface_rect() : _screen;
        for (const Vec2 place : PLACES) {
            const Vec2 point = rect.position + rect.size * place;
            const Control* reached = _stopped_by(_interface.control_at(point), *button);
            // Points that are scrolled out of the page don't count, nor do covers that the player
            // can close or scroll away from.
            if (!sight.contains(point) || !reached || _is_in_sheet(reached) || _scrolls_free(*button, *reached))
                continue;
            _tell(_name(*button), rect, "is not reached by a press, but " + _name(*reached));
            // One blocked point is enough, and each button is reported only once.
            break;
        }
    }
}

/// Dice and pawns don't matter below a dialog.
void Search::look_at_figures()
{
    // Fewer pieces than in the picture mean that the constructor found one that fills the screen.
    if (_pieces.size() < _picture.pieces().size())
        return;
    for (const Figure& figure : _figures(_tree)) {
        // Figures are not pieces themselves. Every piece is taken to lie in front of them, so the
        // whole span is searched.
        const auto is_over = [&](const Piece& piece) { return _hides(piece, figure.rect); };
        if (_area(figure.rect.intersection(_screen)) < (1 - HIDDEN) * _area(figure.rect))
            _tell(figure.name, figure.rect, "lies beyond the screen");
        if (const auto cover = std::ranges::find_if(_pieces, is_over); cover != _pieces.end())
            _tell_of_cover(figure.name, figure.rect, *cover);
    }
}

/// A page is too wide for the screen if one of its controls is.
void Search::look_at_pages()
{
    for (const ScrollView* page : _tree.root().all<ScrollView>())
        if (const Rect rect = page->interface_rect();
            page->is_shown() && rect.position.x < _screen.size.x && rect.end().x > _screen.size.x + 1)
            _tell(_name(*page), rect, "is too wide for the screen");
}

std::vector<std::string> hidden_things(Tree& tree, bool has_board)
{
    Search search(tree);
    search.look_at_texts();
    search.look_at_buttons();
    search.look_at_pages();
    if (has_board)
        search.look_at_figures();
    // A member is not moved by a plain return, so without std::move the list would be copied.
    return std::move(search.found);
}
