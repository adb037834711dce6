#pragma once
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/list_page.h"

class Button;
class Label;
class TextField;
struct TournamentPreview;

/// Where the player finds a tournament by its code, typed or in a link, looks at it and comes in.
class CommunityTournamentJoinScreen : public ListPage, public TournamentJoinDoor {
public:
    CommunityTournamentJoinScreen();

private:
    void ready() override;
    Task<> _search();
    void _preview(const TournamentPreview& found);
    void _add_way_in(Node& card, const TournamentPreview& found);
    Task<> _join(Weak<Button> button);

    std::string _code; ///< of the last search
    bool _is_busy = false;

    Column& _form;
    TextField& _field;
    Button& _submit;
    Label& _status;
    Column& _found;
};
