#pragma once
#include "engine/base/json.h"
#include "engine/scene/timer.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"

/// Shows messages from the server to all players: a screen on top of everything if the game is too old, or the message
/// of the day on the home screen.
class RemoteConfigOverlay : public Layer {
public:
    static constexpr int OVERLAY_LAYER = 120;
    static constexpr float MOTD_TOP = 88, MOTD_MAX_WIDTH = 560;

    RemoteConfigOverlay();

    bool is_update_screen_visible() const { return _update_screen.is_visible(); }
    bool is_motd_banner_visible() const { return _banner.is_visible(); }
    void refresh();

private:
    void ready() override;
    void _show_update();
    void _show_motd(const Json& motd);
    void _remind_later();
    void _open_download();

    Control& _update_screen = add<Control>();
    Control& _banner = add<Control>();
    Label* _title = nullptr;
    Label* _body = nullptr;
    Button* _later = nullptr;
    Button* _update = nullptr;
    PanelBox* _banner_panel = nullptr;
    Label* _banner_title = nullptr;
    Label* _banner_body = nullptr;
    std::string _reminded_version; ///< the version that the player has postponed
    Timer _next_refresh;
};
