#pragma once
#include "engine/ui/widgets/scroll_view.h"
#include "game/community/profile/profile_stage.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/part.h"

class ConfirmModal;

/// The profile of a player. The player's own profile leads to everything that is theirs. Another player's shows their
/// results, and what the two can do together.
class ProfileScreen : public Control, public ProfileDoor {
public:
    ProfileScreen();
    /// Returns the dialog for questions on this page.
    ConfirmModal& question();

private:
    void ready() override;
    void resize() override { _lay_out(); }
    void _lay_out();
    void _show_player();

    Center& _pane = add<Center>();
    ScrollView& _scroll = add<ScrollView>();
    Margin& _content = add_part<Margin>(_scroll, "Content");
    Column& _column = _content.add<Narrow>(880.f).add<Column>(16);
    ProfileStage& _stage = add_part<ProfileStage>(_column, "Stage");
    TopBar& _bar = add_part<TopBar>(*this, "TopBar", "Profil");
    Weak<Control> _page;
    std::string _user_id, _name;
    ConfirmModal* _question = nullptr;
};
