/*
 * Declares the page about another player. The member initializers below build its widgets, so the
 * order of declaration is also the order in which they are added.
 */
#pragma once
#include "engine/ui/widgets/label.h"
#include "game/community/profile/figure_row.h"
#include "game/community/profile/profile_stage.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/part.h"

/// The profile of another player: their statistics, the matches that the two have played, and what they can do
/// together.
class OtherProfile : public Column {
public:
    OtherProfile(ProfileStage& stage, std::string user_id, std::string name);

private:
    void ready() override;
    void _show_player();
    void _refresh_actions();
    Task<> _load();
    void _show_together(const HeadToHeadResult& result);
    void _invite();
    Task<> _press_friend();
    Task<> _unblock();

    // Not owned, so it must outlive this page.
    ProfileStage& _stage;
    const std::string _user_id;
    std::string _name;
    FigureRow& _career = add_part<FigureRow>(*this, "CareerRow");
    Button& _message = add_part<Button>(*this, "PrimaryButton", "", "CtaPrimary");
    // Must be declared before the two buttons, whose initializers add them to this row.
    Row& _actions = add<Row>(8);
    Button& _play = add_part<Button>(_actions, "SecondaryButton", "", "CtaSecondary");
    Button& _friend = add_part<Button>(_actions, "FriendButton", "", "FlatButton");
    Label& _status = add_part<Label>(*this, "StatusLabel", "", "BodyS");
    // Holds the loading state at first, then the record of the matches played together.
    Column& _together = add_part<Column>(*this, "TabContent", 8.f);
};
