/*
 * Builds the room's widgets in its member initialisers: a centred panel column for code, rules,
 * players, status and start button, and a top bar added after it. The state of the lobby, the
 * countdown and the ways out of the room stand beside them. Members are initialised in the order
 * of their declaration, so each container has to stay above the parts put into it.
 */
#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/navigation/top_bar.h"
#include "game/online/lobby_state.h"
#include "game/widgets/kit/part.h"

/// Between the moment a match was found and the one in which it begins: who is there already, and how long it takes.
class WaitingRoom : public Control {
public:
    WaitingRoom();

private:
    void ready() override;
    void leave() override;
    void resize() override;
    void _refresh();
    std::string _name_of(const std::string& user_id) const;
    std::string _status_text() const;
    void _enter_match();
    void _lose_connection();

    Margin& _content = add_part<Margin>(*this, "Content");
    // Has to follow _content and precede _code to _start: each initialiser uses a reference bound
    // by one above it.
    Column& _column = _content.add<Center>().add<PanelBox>("Surface1").add<Margin>(20.f).add<Column>(14);
    Label& _code = add_part<Label>(_column, "RoomCode", "", "BodyM");
    Label& _rules = add_part<Label>(_column, "RuleLine", "", "BodyS");
    Grid& _players = add_part<Grid>(_column, "Players");
    Label& _status = add_part<Label>(_column, "StatusLabel", "", "BodyM");
    Button& _start = add_part<Button>(_column, "StartButton", "Lancer la partie", "CtaPrimary");
    TopBar& _top_bar = add_part<TopBar>(*this, "TopBar", "Salon");

    LobbyState _lobby;
    int _countdown = -1;
    Timer _second;
    bool _is_entering = false;
    bool _is_lost = false;
    bool _is_kicked = false;
};
