#pragma once
#include "engine/base/flow.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/community/standings/ranking/leaderboard_row.h"
#include "game/community/standings/ranking/podium.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/loading_state.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/segmented_tabs.h"

class LongList;

/// The ranking of ranked matches: among friends, in the player's group, and in the world. The player's own place is
/// always visible.
class LeaderboardScreen : public Control {
public:
    static constexpr std::string_view SCENE = "scenes/ui/leaderboard/leaderboard_screen";
    enum Filter { FRIENDS, GROUP, WORLD };
    static constexpr int TOP_N = 20; ///< places shown of the world's ranking

    LeaderboardScreen();

private:
    using Standings = std::vector<LeaderboardRecord>;

    void ready() override;
    void _choose(int filter);
    Task<> _load();
    Task<Leaderboard> _fetch(Filter filter);
    static std::string _group_id();
    void _set_standings(Standings standings);
    void _show(const Control& part);
    void _explain(const char* glyph, const char* title, const char* message);
    void _explain_nothing();
    std::unique_ptr<LeaderboardRow> _make_row(int index);
    void _update_own_place();

    Filter _filter = FRIENDS;
    Standings _standings;
    int _own = -1; ///< the index of the player's own place, or -1
    Generation _loads;

    Margin& _content = add_part<Margin>(*this, "Content");
    Row& _halves = _content.add<Row>(24);
    Center& _stage = _halves.add<Center>(); ///< only used in landscape
    Narrow& _beside = _halves.add<Narrow>(880.f);
    Column& _column = _beside.add<Column>(12);
    SegmentedTabs& _tabs =
        add_part<SegmentedTabs>(_column, "Filters", std::vector<std::string>{"Amis", "Groupe", "Monde"});
    LoadingState& _loading = add_part<LoadingState>(_column, "Loading");
    EmptyState& _empty = add_part<EmptyState>(_column, "Empty");
    ScrollView& _scroll = add_part<ScrollView>(_column, "ListScroll");
    Column& _rows = _scroll.add<Column>(0);
    Podium& _podium = _rows.add<Podium>();
    LongList& _list;
    LeaderboardRow& _own_place = add_part<LeaderboardRow>(_column, "OwnPlace"); ///< shown while its row isn't visible
    TopBar& _bar = add_part<TopBar>(*this, "TopBar", "Classement");
};
