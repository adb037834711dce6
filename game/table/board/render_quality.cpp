/*
 * Translates the graphics setting into a row of TIERS and writes it to the main view, the
 * registered scene and the pawns' outlines. The view is set on entering; scene and pawns follow
 * when apply_scene_quality registers a scene. After that, each change of the setting updates all
 * three. Targets that don't exist are skipped.
 */
#include "game/table/board/render_quality.h"
#include "engine/scene/tree.h"
#include "engine/world/environment.h"
#include "engine/world/light.h"
#include "engine/world/world_view.h"
#include "game/interface/settings/settings_manager.h"
#include "game/table/board/pawns/pawn_looks.h"

namespace {

// The view, shadows and key_energy have no default, so each row has to name them. The other fields
// may be left out.
struct Tier {
    ViewQuality view;
    Shadows shadows;
    bool blends_splits = false;
    float shadow_distance = 0;
    float key_energy;
    float ambient_energy = 0; ///< used if there is no sky
    bool has_fill_light = true;
    bool has_sky = false;
    bool has_glow = false;
    bool has_outline = true;
};

}

/// Indexed by SettingsManager::GraphicsQuality.
static const Tier TIERS[] = {
    {.view = {.scale = 0.7f, .msaa = 1, .fxaa = true, .debanding = false},
        .shadows = Shadows::OFF,
        .key_energy = 1.8f,
        .ambient_energy = 1.15f,
        .has_fill_light = false},
    {.view = {.scale = 0.85f, .msaa = 2, .fxaa = true, .debanding = true},
        .shadows = Shadows::ONE_MAP,
        .shadow_distance = 12,
        .key_energy = 1.15f,
        .ambient_energy = 0.6f},
    {.view = {.scale = 1, .msaa = 4, .fxaa = false, .debanding = true},
        .shadows = Shadows::FOUR_SPLITS,
        .blends_splits = true,
        .shadow_distance = 18,
        .key_energy = 1.15f,
        .has_sky = true,
        .has_glow = true},
};
static constexpr Color FLAT_BG_COLOR{0.2f, 0.22f, 0.3f};
static constexpr Color FLAT_AMBIENT_COLOR{0.6f, 0.62f, 0.7f};

static const Tier& _tier()
{
    const auto* settings = find_service<SettingsManager>();
    const int quality = settings ? settings->graphics_quality.get() : SettingsManager::LOW;
    // Without settings the lowest quality applies, and a value outside the table falls back to the
    // first row.
    return TIERS[quality >= 0 && quality < int(std::size(TIERS)) ? quality : 0];
}

void RenderQuality::enter()
{
    if (auto* settings = find_service<SettingsManager>())
        settings->graphics_quality_changed.connect(this, &RenderQuality::_apply);
    _apply_to_view();
}

void RenderQuality::apply_scene_quality(Environment* environment, Sun* key_light, PointLight* fill_light)
{
    _environment = environment;
    _key_light = key_light;
    _fill_light = fill_light;
    // Must be read before _apply_to_scene, which overwrites it in tiers without a sky.
    if (environment)
        _own_ambient_energy = environment->settings().ambient_energy;
    _apply_to_scene();
    _apply_to_pawns();
}

void RenderQuality::_apply()
{
    _apply_to_view();
    _apply_to_scene();
    _apply_to_pawns();
}

void RenderQuality::_apply_to_view()
{
    if (auto* main_view = find_service<WorldView>())
        main_view->set_quality(_tier().view);
}

void RenderQuality::_apply_to_scene()
{
    const Tier& tier = _tier();
    if (_environment) {
        auto settings = _environment->settings();
        settings.has_glow = tier.has_glow;
        settings.has_sky = settings.has_sky_light = tier.has_sky;
        // The low tier writes 1.15 here. On a change back to a tier with a sky, the remembered
        // energy of the scene returns.
        settings.ambient_energy = tier.has_sky ? _own_ambient_energy : tier.ambient_energy;
        if (!tier.has_sky) {
            settings.background = FLAT_BG_COLOR;
            settings.ambient = FLAT_AMBIENT_COLOR;
        }
        _environment->set_settings(settings);
    }
    if (_key_light) {
        auto light = _key_light->light();
        light.energy = tier.key_energy;
        light.shadows = tier.shadows;
        // Without shadows, the light keeps its former split and distance settings, as the tier has
        // no useful values for them.
        if (tier.shadows != Shadows::OFF) {
            light.blends_splits = tier.blends_splits;
            light.shadow_distance = tier.shadow_distance;
        }
        _key_light->set_light(light);
    }
    if (_fill_light)
        _fill_light->set_visible(tier.has_fill_light);
}

void RenderQuality::_apply_to_pawns()
{
    if (auto* pawns = find_service<PawnLooks>())
        pawns->set_outlined(_tier().has_outline);
}
