#pragma once
#include "engine/base/flow.h"
#include "engine/ui/widgets/label.h"
#include "game/community/profile/figure_row.h"
#include "game/community/profile/profile_stage.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/segmented_tabs.h"

class ListRow;
class LongList;
class SignInLinks;
class Tray;

/// The player's own profile below the picture: statistics and last matches, friends, and links to their other pages.
class OwnProfile : public Column {
public:
    enum Tab { OVERVIEW, HISTORY, FRIENDS };
    static constexpr std::size_t RECENT_GAMES_SHOWN = 3;

    explicit OwnProfile(ProfileStage& stage);

private:
    void ready() override;
    void _show_player();
    Task<> _load();

    // Below the tabs
    void _show_tab();
    void _add_games(Node& column, std::size_t most);
    void _add_links();
    void _add_friends();
    void _refresh_friend(const std::string& user_id);

    // Actions
    Task<> _rename();
    Task<> _change_photo();
    Task<> _sign_out();

    ProfileStage& _stage;
    FigureRow& _career = add_part<FigureRow>(*this, "CareerRow");
    Box& _actions = add<Box>(Box::ROW, 8.f);
    Button& _primary = add_part<Button>(_actions, "PrimaryButton");
    Button& _pawn = add_part<Button>(_actions, "SecondaryButton", "", "CtaSecondary");
    Label& _status = add_part<Label>(*this, "StatusLabel", "", "BodyS");
    SegmentedTabs& _tabs =
        add_part<SegmentedTabs>(*this, "Tabs", std::vector<std::string>{"Aperçu", "Historique", "Amis"});
    Column& _tab_content = add_part<Column>(*this, "TabContent", 20.f);
    Column& _aside = add<Column>(); ///< never shown
    SignInLinks& _links; ///< in `_aside` while another tab is open, as the player may be signing in with a browser
    Button* _sign_out_button = nullptr;

    std::vector<MatchHistoryEntry> _games;
    std::string _games_error; ///< the text for the player
    bool _has_loaded = false;
    Generation _loads;
    std::vector<FriendRecord> _friends; ///< as shown on their tab
    Weak<LongList> _friend_list;
};
