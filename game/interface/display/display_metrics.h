#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"
#include "engine/ui/draw/style_box.h"

class Control;

/// Converts the window's size and density to interface units, size classes and safe-area insets. Keeps every screen
/// clear of notches and system bars.
///
/// An ordinary screen needs no code for that. Of its direct children, a bar along the upper or lower edge grows by the
/// space outside the safe area, and a full-size container moves inwards. Controls that have to reach the edges join
/// IGNORE_GROUP.
class DisplayMetrics : public Node {
public:
    enum SizeClass { COMPACT, MEDIUM, EXPANDED };
    enum class Role { NONE, TOP_BAR, BOTTOM_BAR, CONTENT };

    static constexpr float WIDTH_MEDIUM_DP = 600, WIDTH_EXPANDED_DP = 840;
    static constexpr float HEIGHT_MEDIUM_DP = 480, HEIGHT_EXPANDED_DP = 900;
    static constexpr float DP_REFERENCE_DPI = 160, MIN_DPI = 120, MAX_DPI = 640;
    static constexpr float MIN_FACTOR = 0.25f, MAX_FACTOR = 6;
    static constexpr float COMPACT_BAR_MARGIN = 8, COMPACT_BAR_SEPARATION = 6, NARROW_BAR_SEPARATION = 3;
    static constexpr float NARROW_DP = 340; ///< below this width, even compact bars save space
    static constexpr Vec2 BASE_SIZE{1280, 720};
    static constexpr std::string_view IGNORE_GROUP = "ignore_safe_area";

    // Arithmetic
    /// Returns the factor at which `base_size` just fits into the window.
    static float stretch_scale(Vec2 window_size, Vec2 base_size);
    /// Returns the factor by which the interface must be scaled further, so that a unit is 1/160 inch on any screen.
    static float compute_scale_factor(Vec2 window_size, float dpi, Vec2 base_size);
    static Vec2 compute_viewport_size(Vec2 window_size, float dpi, Vec2 base_size);
    static SizeClass classify_width(float width_dp);
    static SizeClass classify_height(float height_dp);
    /// The space outside the safe area, in pixels.
    static Sides safe_area_insets_px(Vec2 screen_size, const Rect& safe_area);
    /// True on phones. The density that other devices report is useless.
    static bool is_density_meaningful();

    // Emitted with the width class and the height class
    /// At least one of the classes has changed.
    Signal<SizeClass, SizeClass> layout_changed;
    /// Both classes are the same, but the screen has been turned, or the safe area has changed. For example, the camera
    /// of a phone that is turned upside down is on the other side.
    Signal<SizeClass, SizeClass> turned;

    // Sizes are in interface units
    float scale_factor = 1;
    Vec2 viewport_size{0};
    SizeClass width_class = EXPANDED;
    SizeClass height_class = MEDIUM;
    Sides safe_insets;

    /// Above 0: replaces the scale factor that is calculated for the device.
    void set_factor_override(float factor);
    float factor_override() const { return _factor_override; }

    /// Reads the device's values again. Called automatically whenever the window changes.
    void refresh();
    /// Returns the full-size controls that aren't inside another control.
    std::vector<Control*> screen_roots() const;
    void apply_to_screen(Control& screen_root, const Sides& insets);
    static Role classify_role(const Control& control);

private:
    void enter() override;
    void _edges_reported(const std::string& answer, const std::vector<Json>& values);
    void _node_added(Node& node);
    void _apply_safe_area();
    void _shift(Control& control, const Sides& by);

    /// How far the edges of a control have been moved.
    struct Shift {
        Weak<Control> control;
        Sides by;
    };
    std::vector<Shift> _shifts;
    std::optional<Sides> _reported_edges; ///< in pixels, from the system's own plug-in
    float _factor_override = -1;
    bool _is_refreshing = false;
    bool _is_logged = false;
};
