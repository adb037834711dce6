/*
 * Turns the device's pixel sizes and density into interface units, and keeps screens inside the
 * safe area. Each trigger, be it the device, the edge plug-in or an override, ends in `refresh`,
 * which recalculates the scale, viewport, insets and size classes, moves the controls on screen
 * and only then tells listeners. `_shifts` remembers how far each control has been moved, so the
 * same pass can run any number of times. The static functions in the first part are pure
 * arithmetic and need no device.
 */
#include "game/interface/display/display_metrics.h"
#include "engine/base/log.h"
#include "engine/platform/device.h"
#include "engine/platform/native_plugins.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/interface.h"

// ---------------------------------------------------------------------------------------------------------------------
// Arithmetic

float DisplayMetrics::stretch_scale(Vec2 window_size, Vec2 base_size)
{
    // A window without area, or an empty base, gives 1, so that callers can divide by the result.
    if (window_size.x <= 0 || window_size.y <= 0 || base_size.x <= 0 || base_size.y <= 0)
        return 1;
    return std::min(window_size.x / base_size.x, window_size.y / base_size.y);
}

float DisplayMetrics::compute_scale_factor(Vec2 window_size, float dpi, Vec2 base_size)
{
    // A phone of 1080x2400 pixels at 480 dpi has density 3. Its stretch for 1280x720 is min(0.84,
    // 3.33) = 0.84, so the factor is about 3.56. Stretch times factor is 3 pixels per unit again,
    // and the viewport becomes 360x800.
    const float density = std::clamp(dpi, MIN_DPI, MAX_DPI) / DP_REFERENCE_DPI;
    return std::clamp(density / stretch_scale(window_size, base_size), MIN_FACTOR, MAX_FACTOR);
}

Vec2 DisplayMetrics::compute_viewport_size(Vec2 window_size, float dpi, Vec2 base_size)
{
    return window_size / (stretch_scale(window_size, base_size) * compute_scale_factor(window_size, dpi, base_size));
}

DisplayMetrics::SizeClass DisplayMetrics::classify_width(float width_dp)
{
    // Each limit belongs to the class above it: 599 is COMPACT, 600 is MEDIUM and 840 is EXPANDED.
    return width_dp < WIDTH_MEDIUM_DP ? COMPACT : width_dp < WIDTH_EXPANDED_DP ? MEDIUM : EXPANDED;
}

DisplayMetrics::SizeClass DisplayMetrics::classify_height(float height_dp)
{
    return height_dp < HEIGHT_MEDIUM_DP ? COMPACT : height_dp < HEIGHT_EXPANDED_DP ? MEDIUM : EXPANDED;
}

Sides DisplayMetrics::safe_area_insets_px(Vec2 screen_size, const Rect& safe_area)
{
    if (screen_size.x <= 0 || screen_size.y <= 0 || safe_area.is_empty())
        return {};
    // On a screen of 1080x2400, a safe area from y = 90 to 2340 gives 90 at the top and 60 at the
    // bottom. A safe area that extends past the screen gives 0, not a negative inset.
    const Vec2 before = glm::max(safe_area.position, Vec2(0));
    const Vec2 after = glm::max(screen_size - safe_area.end(), Vec2(0));
    return {before.x, before.y, after.x, after.y};
}

// ---------------------------------------------------------------------------------------------------------------------
// The device

void DisplayMetrics::enter()
{
    tree().node_added.connect(this, &DisplayMetrics::_node_added);
    if (auto* device = find_service<Device>())
        device->facts_changed.connect(this, &DisplayMetrics::refresh);
    auto* plugins = find_service<NativePlugins>();
    if (NativePlugin* edges = plugins ? plugins->find("ScreenEdges") : nullptr) {
        // Connected before the call, so that an immediate answer isn't missed.
        edges->answered.connect(this, &DisplayMetrics::_edges_reported);
        edges->call("watch", {});
    }
    refresh();
}

/// Android's windows extend beneath the system bars and the camera, and the window library doesn't report by how much.
void DisplayMetrics::_edges_reported(const std::string& answer, const std::vector<Json>& values)
{
    if (answer != "edges" || values.size() != 4 || !std::ranges::all_of(values, &Json::is_number))
        return;
    // The values come in the order left, top, right, bottom. From the first valid report on,
    // `refresh` uses them in place of the safe area from the device's facts.
    const auto side = [&](std::size_t i) { return std::max(values[i].get<float>(), 0.f); };
    _reported_edges = Sides{side(0), side(1), side(2), side(3)};
    refresh();
}

bool DisplayMetrics::is_density_meaningful()
{
    const auto* device = find_service<Device>();
    return device && device->facts().is_phone;
}

void DisplayMetrics::set_factor_override(float factor)
{
    _factor_override = factor;
    refresh();
}

static void _log_phone(const Device::Facts& facts, const DisplayMetrics& metrics)
{
    const Sides& insets = metrics.safe_insets;
    log_info(
        "DisplayMetrics: fenêtre={}x{} dpi={:.0f} facteur={:.3f} viewport={:.0f}x{:.0f} dp insets=({}, {}, {}, {})",
        facts.window_size.x, facts.window_size.y, facts.dots_per_inch, metrics.scale_factor, metrics.viewport_size.x,
        metrics.viewport_size.y, insets.left, insets.top, insets.right, insets.bottom);
}

void DisplayMetrics::refresh()
{
    // A new scale for the interface may change its size, which calls this function again.
    if (!is_in_tree() || std::exchange(_is_refreshing, true))
        return;
    auto* device = find_service<Device>();
    const Device::Facts facts = device ? device->facts() : Device::Facts();
    // An unknown density counts as 160 dpi, at which a unit is one pixel.
    const float dpi = facts.dots_per_inch > 0 ? facts.dots_per_inch : DP_REFERENCE_DPI;
    const float stretch = stretch_scale(facts.window_size, BASE_SIZE);

    // An override above 0 wins. Without one, only phones scale by density. Elsewhere the factor
    // stays 1 and the stretch alone decides: a window of 1920x1080 has 1.5 pixels per unit and a
    // viewport of 1280x720.
    scale_factor = _factor_override > 0 ? _factor_override
        : is_density_meaningful()       ? compute_scale_factor(facts.window_size, dpi, BASE_SIZE)
                                        : 1;
    const float pixels_per_unit = std::max(stretch * scale_factor, 0.001f);
    if (auto* interface = find_service<Interface>())
        interface->set_window(facts.window_size, scale_factor);
    if (device)
        device->set_pixels_per_unit(pixels_per_unit);

    // The former values are kept until the end, where they decide which signal is due.
    const Vec2 former_size = std::exchange(viewport_size, facts.window_size / pixels_per_unit);
    const Sides outside = _reported_edges.value_or(safe_area_insets_px(facts.screen_size, facts.safe_area));
    const Sides former_insets = std::exchange(safe_insets,
        {outside.left / pixels_per_unit, outside.top / pixels_per_unit, outside.right / pixels_per_unit,
            outside.bottom / pixels_per_unit});
    const SizeClass former_width = std::exchange(width_class, classify_width(viewport_size.x));
    const SizeClass former_height = std::exchange(height_class, classify_height(viewport_size.y));
    _apply_safe_area();
    if (facts.is_phone && !std::exchange(_is_logged, true))
        _log_phone(facts, *this);
    // Lowered before the signals, so that a handler may call `refresh` itself and have it take
    // effect.
    _is_refreshing = false;
    // At most one of the two signals is emitted, and a change of class takes precedence. Growing
    // from 360x800 to 390x800 with the same insets emits neither, since classes and orientation
    // stay the same.
    if (width_class != former_width || height_class != former_height)
        layout_changed.emit(width_class, height_class);
    else if ((former_size.x > former_size.y) != (viewport_size.x > viewport_size.y) || safe_insets != former_insets)
        turned.emit(width_class, height_class);
}

// ---------------------------------------------------------------------------------------------------------------------
// The safe area

// A new screen gets its insets before it is first drawn.
void DisplayMetrics::_node_added(Node& node)
{
    // Only a control without a control above it can be a screen root; others are placed within
    // their parent. The work is deferred, so the node's children and anchors can still be set up
    // first.
    if (dynamic_cast<Control*>(&node) && !dynamic_cast<Control*>(node.parent()))
        tree().defer_once(*this, "safe area", [this] { _apply_safe_area(); });
}

static void _find_screen_roots(const Node& node, std::vector<Control*>& found)
{
    // Descends through plain nodes only. The search ends at the first control on each path,
    // whether or not it fills the screen, so nested full-size controls aren't taken for screens.
    for (Node* child : node.children()) {
        auto* control = dynamic_cast<Control*>(child);
        if (!control)
            _find_screen_roots(*child, found);
        else if (control->anchors() == anchors::FULL)
            found.push_back(control);
    }
}

std::vector<Control*> DisplayMetrics::screen_roots() const
{
    std::vector<Control*> found;
    _find_screen_roots(tree().root(), found);
    return found;
}

void DisplayMetrics::_apply_safe_area()
{
    // Without this, the list would keep an entry for every control ever shifted.
    std::erase_if(_shifts, [](const Shift& shift) { return !shift.control || !shift.control->is_in_tree(); });
    for (Control* root : screen_roots())
        apply_to_screen(*root, safe_insets);
}

DisplayMetrics::Role DisplayMetrics::classify_role(const Control& control)
{
    // The offset that is tested here is one that `apply_to_screen` leaves alone: a top bar grows
    // at its lower edge, a bottom bar at its upper edge. A bar therefore keeps its role after it
    // has been shifted. Content is recognised by its anchors, whatever its offsets.
    if (control.anchors() == anchors::TOP_WIDE && control.offsets().top == 0)
        return Role::TOP_BAR;
    if (control.anchors() == anchors::BOTTOM_WIDE && control.offsets().bottom == 0)
        return Role::BOTTOM_BAR;
    if (control.anchors() == anchors::FULL && dynamic_cast<const Container*>(&control))
        return Role::CONTENT;
    return Role::NONE;
}

/// Packs the bars of narrow screens more tightly. On a wide screen, they get their former margins and gaps back.
static void _set_bar_spacing(const Control& bar, bool is_compact, bool is_narrow)
{
    constexpr std::string_view FORMER_SPACING = "roomy_bar";
    for (Node* child : bar.children()) {
        auto* margin = dynamic_cast<Margin*>(child);
        // The mark means that the bar is packed. A margin already in the wanted state is skipped;
        // otherwise a second call would save the packed values as the former ones.
        if (!margin || is_compact == margin->has_mark(FORMER_SPACING))
            continue;
        const Sides now = margin->margins();
        if (is_compact) {
            margin->set_mark(FORMER_SPACING, now);
            margin->set_margins(
                {DisplayMetrics::COMPACT_BAR_MARGIN, now.top, DisplayMetrics::COMPACT_BAR_MARGIN, now.bottom});
        } else {
            // The mark is there, or the check above would have skipped this margin. It must be
            // read before it is cleared.
            margin->set_margins(*margin->mark<Sides>(FORMER_SPACING));
            margin->clear_mark(FORMER_SPACING);
        }
        for (Node* inner : margin->children()) {
            auto* box = dynamic_cast<Box*>(inner);
            if (box && is_compact) {
                box->set_mark(FORMER_SPACING, box->gap());
                box->set_gap(
                    is_narrow ? DisplayMetrics::NARROW_BAR_SEPARATION : DisplayMetrics::COMPACT_BAR_SEPARATION);
            } else if (const float* gap = box ? box->mark<float>(FORMER_SPACING) : nullptr) {
                box->set_gap(*gap);
                box->clear_mark(FORMER_SPACING);
            }
        }
    }
}

void DisplayMetrics::apply_to_screen(Control& screen_root, const Sides& insets)
{
    // Offsets count from the anchored edge, rightwards and downwards. Moving a right or lower edge
    // inwards therefore takes a negative value.
    const auto [left, top, right, bottom] = insets;
    const auto inset_content = [this](const Control& bar, const Sides& by) {
        for (Node* child : bar.children())
            if (auto* control = dynamic_cast<Control*>(child); control && classify_role(*control) == Role::CONTENT)
                _shift(*control, by);
    };
    for (Node* child : screen_root.children()) {
        auto* control = dynamic_cast<Control*>(child);
        if (!control || control->is_in_group(IGNORE_GROUP))
            continue;
        switch (classify_role(*control)) {
        case Role::TOP_BAR:
            _set_bar_spacing(*control, width_class == COMPACT, viewport_size.x < NARROW_DP);
            // With an inset of 30, a bar 56 high grows to 86 and its background reaches the
            // screen's edge. Its content starts 30 lower and keeps its height of 56.
            _shift(*control, {0, 0, 0, top});
            inset_content(*control, {left, top, -right, 0});
            break;
        case Role::BOTTOM_BAR:
            _shift(*control, {0, -bottom, 0, 0});
            inset_content(*control, {left, 0, -right, -bottom});
            break;
        case Role::CONTENT:
            _shift(*control, {left, top, -right, -bottom});
            break;
        case Role::NONE:
            break;
        }
    }
}

// Moves the edges relative to their last shift, so that repeated calls don't add up.
void DisplayMetrics::_shift(Control& control, const Sides& by)
{
    auto shift = std::ranges::find_if(_shifts, [&](const Shift& entry) { return entry.control == &control; });
    // A control seen for the first time starts from a shift of 0, so it is moved by the full
    // amount.
    if (shift == _shifts.end())
        shift = _shifts.insert(shift, {control, {}});
    // With an inset of 30, the first call adds 30, a second adds nothing, and a later inset of 10
    // takes 20 off. Changes that others make to the offsets in between are preserved.
    const Sides former = std::exchange(shift->by, by);
    if (by == former)
        return;
    Sides offsets = control.offsets();
    offsets.left += by.left - former.left;
    offsets.top += by.top - former.top;
    offsets.right += by.right - former.right;
    offsets.bottom += by.bottom - former.bottom;
    control.set_offsets(offsets);
}
