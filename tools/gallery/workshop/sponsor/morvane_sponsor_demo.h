#pragma once
#include "engine/ui/widgets/label.h"

/// The events and the page of a tournament with a sponsor. They are loaded as for any player, but from a back end that
/// this demo creates.
class MorvaneSponsorDemo : public Control {
public:
    MorvaneSponsorDemo();

private:
    void ready() override;
    Task<> _enter();
    void _show(std::string_view scene);

    Control& _place = add<Control>();
    Label& _hint = add<Label>("Démo Morvane · 1 liste · 2 page du tournoi", "Caption");
};
