#pragma once
#include "engine/ui/widgets/label.h"

/// The events and the page of a tournament with a sponsor. They come as to any player: from a back end, of which this
/// one is made for the occasion.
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
