/*
 * Shows notices as toasts on a layer of their own. enter provides the Notices service and builds
 * the column that notify_local pushes into, so enter has to run before the first notice.
 */
#include "game/navigation/notice_layer.h"
#include "engine/base/translation.h"
#include "engine/ui/layer.h"
#include "game/navigation/top_bar.h"
#include "game/widgets/kit/game_toast.h"

void NoticeLayer::enter()
{
    tree().provide_service<Notices>(*this);
    auto& screen = add<Layer>(LAYER).add<Control>();
    screen.place(anchors::FULL);
    // This control and the margin cover the whole screen; unless both ignore the pointer, they
    // would catch touches meant for what lies beneath.
    screen.set_pointer_mode(PointerMode::IGNORE);
    auto& margin = screen.add<Margin>(Sides{16, TopBar::HEIGHT_PORTRAIT + 16, 16, 16});
    margin.place(anchors::FULL);
    margin.set_pointer_mode(PointerMode::IGNORE);
    _toasts = &margin.add<ToastColumn>();
}

void NoticeLayer::notify_local(const std::string& title, const std::string& body, const std::string& kind)
{
    // A lost match looks like an error, but its toast also waits for its reader.
    const bool is_match_lost = kind == MATCH_LOST, is_error = kind == ERROR || is_match_lost;
    const std::string text = body.empty() ? tr(title) : tr(title) + "\n" + tr(body);
    auto& toast =
        _toasts->push(text, is_error ? "alert" : "info", is_error ? GameToast::ERREUR : GameToast::INFO, false);
    if (is_match_lost)
        toast.wait_for_reader();
}
