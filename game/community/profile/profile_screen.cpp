#include "game/community/profile/profile_screen.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/panel.h"
#include "game/community/profile/other_profile.h"
#include "game/community/profile/own_profile.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/motion/button_juice.h"

ProfileScreen::ProfileScreen()
{
    place(anchors::FULL);
    auto& ground = add<Panel>("Surface0");
    ground.place(anchors::FULL);
    ground.set_draw_order(-1);
    _scroll.join_group(DisplayMetrics::IGNORE_GROUP); // placed within the safe area below
    ButtonJuice::attach(*this);
}

void ProfileScreen::ready()
{
    _user_id = pending_user_id;
    _name = pending_display_name;
    service<NetworkManager>().player_changed.connect(this, &ProfileScreen::_show_player);
    _show_player();
    Responsive::bind(this, &ProfileScreen::_lay_out);
}

/// Creates the page anew if another player has signed in, so that nothing of the previous one is left.
void ProfileScreen::_show_player()
{
    if (_page)
        _page->queue_free();
    const bool is_own = _user_id.empty() || service<PlayerIdentity>().is_me(_user_id);
    _bar.set_title(is_own ? "Profil" : "Profil du joueur");
    if (is_own)
        _page = _column.add<OwnProfile>(_stage);
    else
        _page = _column.add<OtherProfile>(_stage, _user_id, _name);
}

ConfirmModal& ProfileScreen::question()
{
    if (!_question)
        _question = &add_part<ConfirmModal>(*this, "ConfirmModal");
    return *_question;
}

/// In landscape, the player is on the left, and everything else scrolls beside them.
void ProfileScreen::_lay_out()
{
    constexpr float SHARE = 0.42f, LARGER = 1.3f, STAGE_WIDTH = 310;
    const bool is_wide = Responsive::is_landscape();
    const bool is_large = is_wide && Responsive::height_class() != DisplayMetrics::COMPACT;
    if (is_wide)
        _stage.move_to(_pane);
    else
        _stage.move_to(_column, 0);
    const Sides safe = Responsive::safe_insets();
    const float left = safe.left + ScreenFrame::SCREEN_MARGIN;
    const float middle = safe.left + (is_wide ? SHARE * (size().x - safe.total().x) : 0);
    // The stage is larger on tablets and desktops, as far as its pane has room for that.
    const float room = middle - left;
    const float scale = is_large ? std::clamp(room / STAGE_WIDTH, 1.f, LARGER) : 1;
    const float beside = room * (1 - 1 / scale) / 2;
    _stage.set_scale(scale);
    _pane.place(anchors::LEFT_WIDE, {left + beside, safe.top + _bar.height(), middle - beside, -safe.bottom});
    _scroll.place(anchors::FULL, {middle, safe.top, -safe.right, -safe.bottom});
    ScreenFrame::apply(&_content, &_bar);
}
