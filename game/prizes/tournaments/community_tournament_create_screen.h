#pragma once
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/list_page.h"
#include "game/prizes/tournaments/tournament_records.h"

class Button;
class ColorSwatches;
class Label;
class Lamp;
class NumberField;
class SegmentedTabs;
class TextArea;
class TextField;

/// Lets the player create a tournament, within the limits of their level as an organiser. If they can't create one yet,
/// explains what is needed.
class CommunityTournamentCreateScreen : public ListPage, public TournamentCreateDoor {
public:
    CommunityTournamentCreateScreen();

    /// Returns the form's current content.
    NewTournament build_request() const;
    std::string selected_format() const;

private:
    void ready() override;
    Task<> _load();
    void _explain_lock(const std::vector<std::string>& reasons);
    void _build_form();
    Column& _add_section(std::string title);
    SegmentedTabs& _add_choice(Node& section, std::string name, std::vector<std::string> labels, int selected = 0);
    void _add_visibility();
    void _add_formats();
    void _add_times();
    void _add_sizes();
    void _add_fees();
    void _add_organized();
    void _show_error(const std::string& error);
    Task<> _submit_form();

    const std::string _reference; ///< sent with every attempt, so that a lost reply can't create a second tournament
    OrganizerProfile _profile;
    bool _is_busy = false;

    Column& _form;
    Label& _error;
    Button& _submit;
    // Null where the player has no choice
    TextField* _name = nullptr;
    TextArea* _description = nullptr;
    SegmentedTabs *_visibility = nullptr, *_formats = nullptr, *_rounds = nullptr, *_start = nullptr,
                  *_duration = nullptr, *_party = nullptr, *_fees = nullptr;
    NumberField* _most_players = nullptr;
    ColorSwatches* _colors = nullptr;
    Lamp* _light = nullptr; ///< behind the name, in the chosen colour
};
