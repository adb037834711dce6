#pragma once
#include "engine/ui/containers.h"
#include "game/interface/widgets/dialogs/modal_base.h"
#include "game/table/victory/match_company.h"

class Avatar;
class CountryFlag;

/// Shows another player of the online match, and actions for them.
class PlayerCardModal : public ModalBase {
public:
    PlayerCardModal();
    /// Stays closed if no other player sits there.
    void open_for_seat(int seat);
    /// Closes the dialog without its animation.
    void close() { hide(); }

private:
    void ready() override;
    void _refresh();
    void _refresh_country();
    void _refresh_mutes();
    Task<> _befriend();

    MatchOpponent _player;
    Avatar& _avatar;
    Label& _seat;
    Row& _country_row;
    CountryFlag& _flag;
    Label& _country;
    Flow& _voice_row;
    Label& _voice;
    Button& _voice_mute;
    Button& _reaction_mute;
    Label& _error;
};
