#pragma once
#include "engine/ui/containers.h"
#include "game/shared/identity/club_emblem.h"

class Button;
class ClubEmblemView;

/// Lets the player choose the shape, symbol and colours of a club's emblem.
class EmblemPicker : public Column {
public:
    EmblemPicker();
    void set_emblem(const ClubEmblem& emblem);
    const ClubEmblem& emblem() const { return _emblem; }
    /// Makes the picker read-only.
    void lock();

    /// Emitted when the player has changed the emblem.
    Signal<> changed;

private:
    /// One of the emblem's four parts.
    struct Choice {
        int ClubEmblem::* part;
        std::vector<Button*> buttons = {};
    };
    Choice& _add_choice(std::string caption, int ClubEmblem::* part, int count);
    void _refresh();

    ClubEmblem _emblem;
    std::vector<Choice> _choices;
    std::vector<ClubEmblemView*> _shapes;
};
