#pragma once
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/list_page.h"

class Button;
class Label;
class TextField;
struct TournamentPreview;

/// Lets the player find a tournament by its code, which is typed or comes from a link, and join it.
class CommunityTournamentJoinScreen : public ListPage, public TournamentJoinDoor {
public:
    CommunityTournamentJoinScreen();

private:
    void ready() override;
    Task<> _search();
    void _preview(const TournamentPreview& found);
    void _add_join_button(Node& card, const TournamentPreview& found);
    Task<> _join(Weak<Button> button);

    std::string _code; ///< the last code that was searched for
    bool _is_busy = false;

    Column& _form;
    TextField& _field;
    Button& _submit;
    Label& _status;
    Column& _found;
};
