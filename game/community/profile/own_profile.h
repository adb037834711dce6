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

/// The player's own page below his picture: his figures and last matches, his friends, and the ways to all that is his.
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

    // What he does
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
    SignInLinks& _links; ///< aside while another tab is open: the player may be at his browser
    Button* _sign_out_button = nullptr;

    std::vector<MatchHistoryEntry> _games;
    std::string _games_error; ///< for the player
    bool _has_loaded = false;
    Generation _loads;
    std::vector<FriendRecord> _friends; ///< as their tab shows them
    Weak<LongList> _friend_list;
};
