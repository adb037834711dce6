/*
 * Covers the game with a dialog that asks for an update, or shows a banner with a message on the
 * main menu. The constructor builds both hidden, and `ready` connects what can change them.
 * Visibility is decided in `refresh` alone, from the current configuration, the scene and the
 * version the player has put off; `_show_update` and `_show_motd` then fill in the texts. The
 * dialog takes precedence over the banner.
 */
#include "game/home/configuration/remote_config_overlay.h"
#include "engine/base/translation.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "game/connections/online/remote_config.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/narrow.h"

RemoteConfigOverlay::RemoteConfigOverlay() : Layer(OVERLAY_LAYER)
{
    constexpr Color VEIL{0, 0, 0, 0.72f}, WHITE{1, 1, 1, 1};
    constexpr float CARD_WIDTH = 420;
    set_name("RemoteConfigOverlay");

    _update_screen.place(anchors::FULL);
    // The screen takes the pointer itself, so the game beneath can't be used while the dialog is
    // open.
    _update_screen.set_pointer_mode(PointerMode::STOP);
    _update_screen.add<ColorFill>(VEIL).place(anchors::FULL);
    auto& frame = _update_screen.add<Margin>(Sides::all(16));
    frame.place(anchors::FULL);
    auto& middle = frame.add<Narrow>(CARD_WIDTH);
    middle.set_vertical(Align::CENTER);
    auto& card = middle.add<PanelBox>("DialogPanel").add<Margin>(Sides::all(24)).add<Column>(16);
    _title = &card.add<Label>("", "TitleM");
    _body = &card.add<Label>("", "BodyM");
    auto& buttons = card.add<Row>(12);
    _later = &buttons.add<Button>("Plus tard", "CtaTertiary");
    _update = &buttons.add<Button>("Mettre à jour", "CtaPrimary");
    for (Label* text : {_title, _body})
        text->set_wrap(true);
    // Equal shares of the row, so that a single button can fill it when `_show_update` hides the
    // other.
    for (Button* button : {_later, _update})
        button->set_horizontal(Align::FILL, 1);

    _banner.place(anchors::FULL);
    // The banner's containers cover far more than its panel. Each of them has to let the pointer
    // through, or the menu beneath would stop responding.
    _banner.set_pointer_mode(PointerMode::IGNORE);
    auto& below_bar = _banner.add<Margin>(Sides{12, MOTD_TOP, 12, 0});
    below_bar.place(anchors::FULL);
    below_bar.set_pointer_mode(PointerMode::IGNORE);
    auto& column = below_bar.add<Column>();
    column.set_pointer_mode(PointerMode::IGNORE);
    _banner_panel = &column.add<Narrow>(MOTD_MAX_WIDTH).add<PanelBox>("Surface2");
    auto& row = _banner_panel->add<Margin>(Sides{16, 12, 12, 12}).add<Row>(8);
    auto& texts = row.add<Column>(4);
    texts.set_horizontal(Align::FILL, 1);
    texts.set_vertical(Align::CENTER);
    _banner_title = &texts.add<Label>("", "TitleS");
    _banner_body = &texts.add<Label>("", "BodyM");
    for (Label* text : {_banner_title, _banner_body}) {
        text->set_wrap(true);
        // These texts come from the configuration, not from the game's own strings, so they aren't
        // looked up for translation.
        text->set_translated(false);
        text->override_theme("text", WHITE);
    }
    auto& close = row.add<IconButton>("close");
    close.set_vertical(Align::START);
    close.override_theme("icon", WHITE);
    // Doesn't hide the banner itself: the next `refresh` does, once `current_motd` returns
    // nothing.
    close.pressed.connect(this, [] { service<RemoteConfig>().dismiss_motd(); });
    _update_screen.hide();
    _banner.hide();
}

void RemoteConfigOverlay::ready()
{
    _later->pressed.connect(this, &RemoteConfigOverlay::_remind_later);
    _update->pressed.connect(this, &RemoteConfigOverlay::_open_download);
    service<RemoteConfig>().config_changed.connect(this, &RemoteConfigOverlay::refresh);
    // The banner belongs to the main menu only, so a change of scene can show or hide it.
    tree().scene_changed.connect(this, &RemoteConfigOverlay::refresh);
    _next_refresh.timeout.connect(this, &RemoteConfigOverlay::refresh);
    // The configuration may have arrived before the signals were connected.
    refresh();
}

void RemoteConfigOverlay::refresh()
{
    constexpr double REFRESH_SECONDS = 2; // messages appear and disappear at set times
    const auto& config = service<RemoteConfig>();
    // Each refresh starts the timer again, which keeps the cycle going once there is a
    // configuration. Until then only the signals lead here.
    if (config.has_config())
        _next_refresh.start(REFRESH_SECONDS, false, Pace::REAL);
    const auto status = config.update_status();
    const bool must_update = status.state == RemoteConfig::UpdateState::REQUIRED;
    // If the player has put off version 1.4.0, the dialog stays away for 1.4.0 but returns when
    // 1.5.0 is recommended. A required update ignores this choice.
    const bool should_update =
        status.state == RemoteConfig::UpdateState::RECOMMENDED && status.recommended_version != _reminded_version;
    _update_screen.set_visible(must_update || should_update);
    if (_update_screen.is_visible())
        _show_update();
    const Json motd = config.current_motd();
    const bool is_home = service<NavStack>().current_scene_path() == NavStack::MAIN_MENU_SCENE;
    // Must follow the dialog's visibility, which it reads: the banner gives way to the dialog.
    _banner.set_visible(!motd.empty() && !_update_screen.is_visible() && is_home);
    if (_banner.is_visible())
        _show_motd(motd);
}

void RemoteConfigOverlay::_show_update()
{
    const auto& config = service<RemoteConfig>();
    const auto status = config.update_status();
    const bool is_required = status.state == RemoteConfig::UpdateState::REQUIRED;
    std::string body = is_required
        ? tr("Cette version de Tamo Ludo (%s) n'est plus prise en charge. Installe la version %s pour continuer à "
             "jouer.",
              config.app_version(), status.min_version)
        : tr("La version %s de Tamo Ludo est disponible (tu as la %s). Mets à jour pour profiter des nouveautés.",
              status.recommended_version, config.app_version());
    // Without an address the update button is hidden below, so the text tells the player where to
    // go instead.
    if (status.download_url.empty())
        body += tr("\nMets à jour depuis ta boutique d'applications.");
    _title->set_text(is_required ? "Mise à jour requise" : "Nouvelle version disponible");
    _body->set_text(std::move(body));
    _update->set_visible(!status.download_url.empty());
    // A required update can't be put off. If it has no address either, the dialog shows no button
    // at all.
    _later->set_visible(!is_required);
}

void RemoteConfigOverlay::_show_motd(const Json& motd)
{
    constexpr Color MAINTENANCE{0.72f, 0.38f, 0.08f, 1}, INFO{0.16f, 0.36f, 0.62f, 1};
    const bool is_maintenance = text_in(motd, "kind") == "MAINTENANCE";
    // Changes a copy of the panel's box, so the override affects this panel only and keeps the
    // box's other properties. The gradient is switched off to let the plain fill show.
    StyleBox box = _banner_panel->theme_box("panel");
    box.has_gradient = false;
    box.fill = is_maintenance ? MAINTENANCE : INFO;
    _banner_panel->override_theme("panel", box);
    // Any kind but "MAINTENANCE", even a missing one, is shown as information.
    _banner_title->set_text((is_maintenance ? "🔧 " : "📣 ") + text_in(motd, "title"));
    _banner_body->set_text(text_in(motd, "body"));
    // An empty label would still take up the column's spacing.
    _banner_body->set_visible(!text_in(motd, "body").empty());
}

void RemoteConfigOverlay::_remind_later()
{
    // Remembers the version rather than a mere yes or no, so that a later version is offered
    // again. The refresh then closes the dialog at once and may reveal the banner.
    _reminded_version = service<RemoteConfig>().update_status().recommended_version;
    refresh();
}

void RemoteConfigOverlay::_open_download()
{
    // Read anew at each press, because the configuration may have changed since the dialog was
    // filled. Without an address or a `Device`, the press does nothing.
    const std::string address = service<RemoteConfig>().update_status().download_url;
    if (auto* device = find_service<Device>(); device && !address.empty())
        device->open_address(address);
}
