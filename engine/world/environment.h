#pragma once
#include "engine/base/geometry.h"
#include "engine/scene/node.h"

/// The surroundings of a world: its sky, the light that comes from all sides, and how the camera renders all of this.
/// Only the first one in a world is used.
class Environment : public Node {
public:
    struct Settings {
        // Background
        bool has_sky = true; ///< otherwise, `background` is shown
        Color background{0.2f, 0.22f, 0.3f};
        Color sky_top{0.42f, 0.60f, 0.86f};
        Color sky_horizon{0.93f, 0.87f, 0.80f};
        Color ground{0.34f, 0.29f, 0.27f};
        // Ambient light
        bool has_sky_light = true; ///< takes the sky's colours instead of `ambient`
        Color ambient{0.6f, 0.62f, 0.7f};
        float ambient_energy = 1;
        // The picture
        float exposure = 1;
        bool has_glow = false;
        float glow_strength = 0.5f;
        float glow_threshold = 1; ///< what is brighter than this glows
        bool operator==(const Settings&) const = default;
    };
    const Settings& settings() const { return _settings; }
    void set_settings(const Settings& settings);

private:
    Settings _settings;
};
