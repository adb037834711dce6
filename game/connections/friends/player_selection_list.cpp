/*
 * Shows players as rows with check boxes. The boxes themselves hold the selection, and the getters
 * read it from them. A press on a row toggles its box and leads to _change(), which first lets
 * _apply_cap() enable or disable rows and then emits the count. A row can be disabled for its own
 * reason or because the limit is reached, so its state is always worked out from both.
 */
#include "game/connections/friends/player_selection_list.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/check_box.h"
#include "engine/ui/widgets/label.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/country_flag.h"
#include "game/interface/widgets/kit/part.h"

/// A row with a player and a check box. Pressing it anywhere toggles the box.
class PlayerChoice : public Button {
public:
    PlayerChoice();
    void show_player(const PlayerSelectionList::Entry& entry);
    CheckBox& box() const { return _box; }

private:
    void disabled_change() override;

    // Members are initialized in the order of their declaration, so each container has to stand
    // above the parts that are added to it.
    Row& _row = add<Margin>(Sides{14, 8, 14, 8}).add<Row>(12);
    Avatar& _avatar = add_part<Avatar>(_row, "Avatar");
    Column& _texts = _row.add<Column>(2);
    Row& _name_row = _texts.add<Row>(6);
    CountryFlag& _flag = add_part<CountryFlag>(_name_row, "Flag");
    Label& _name = add_part<Label>(_name_row, "NameLabel", "", "HudChipName");
    Label& _status = add_part<Label>(_texts, "StatusLabel", "", "HudTurnHelper");
    CheckBox& _box = add_part<CheckBox>(_row, "Box");
};

PlayerChoice::PlayerChoice() : Button("", "ListRowButton")
{
    constexpr float LEAST_HEIGHT = 56, FLAG_HEIGHT = 11;
    set_minimum_size({0, LEAST_HEIGHT});
    _texts.set_horizontal(Align::FILL, 1);
    _texts.set_vertical(Align::CENTER);
    _flag.set_flag_height(FLAG_HEIGHT);
    _name.set_translated(false);
    _name.set_cut(true);
    _name.set_horizontal(Align::FILL, 1);
    _status.set_wrap(true);
    _status.override_theme("text_size", 14.f);
    _status.override_theme("outline_size", 0.f); // the style is for texts over the board, but this one is on a panel
    _status.override_theme("text", Tokens::color("text_secondary"));
    _box.set_vertical(Align::CENTER);
    // The box takes neither pointer nor focus, so that the row is the only thing to press. The row
    // passes its press on to the box below.
    _box.set_pointer_mode(PointerMode::IGNORE);
    _box.set_focus_mode(FocusMode::NONE);
    pressed.connect(&_box, &CheckBox::press);
}

void PlayerChoice::show_player(const PlayerSelectionList::Entry& entry)
{
    const std::string name = service<PlayerIdentity>().resolve(entry.id, entry.display_name);
    _avatar.set_identity(name);
    _avatar.set_user_id(entry.id);
    _avatar.set_status(PresenceManager::avatar_status(entry.status));
    _flag.set_user_id(entry.id);
    _name.set_text(name);
    _status.set_text(
        entry.disabled_reason.empty() ? PresenceManager::status_label(entry.status) : entry.disabled_reason);
    set_disabled(!entry.disabled_reason.empty());
}

void PlayerChoice::disabled_change()
{
    _box.set_disabled(is_disabled());
    // The status label isn't dimmed, because it may show the reason why the player can't be
    // selected.
    for (Control* part : std::initializer_list<Control*>{&_avatar, &_name_row, &_box})
        part->set_opacity(is_disabled() ? 0.5f : 1);
}

// ---------------------------------------------------------------------------------------------------------------------

/// Keeps the rows if the players stay the same, because the player may just be pressing one of them.
void PlayerSelectionList::setup(std::vector<Entry> entries, int max_selection)
{
    _max_selection = max_selection;
    // Done before the comparison and the loops, which need entries and _choices to match index by
    // index.
    std::erase_if(entries, [](const Entry& entry) { return entry.id.empty(); });
    const auto shown = [](const Choice& choice) { return choice.entry.id; };
    // Compares the ids in order, so the same players in another order get new rows too.
    if (!std::ranges::equal(_choices, entries, {}, shown, &Entry::id)) {
        // The choices point to the rows, so they go before the rows are freed.
        _choices.clear();
        free_children();
        for (const Entry& entry : entries) {
            auto& row = add<PlayerChoice>();
            row.box().toggled.connect(this, [this] { _change(); });
            _choices.push_back({entry, &row});
        }
    }
    // Kept rows are updated as well, since a name, a status or a reason may have changed while the
    // ids stayed the same.
    for (std::size_t i = 0; i < entries.size(); i++) {
        _choices[i].entry = entries[i];
        _choices[i].row->box().set_on(false);
        _choices[i].row->show_player(entries[i]);
    }
    // The limit needs no check here: with all boxes off it can't be reached, and show_player() has
    // just set each row's state from its reason alone.
    selection_changed.emit(0);
}

std::vector<PlayerSelectionList::Selected> PlayerSelectionList::get_selected() const
{
    std::vector<Selected> selected;
    for (const Choice& choice : _choices)
        if (choice.row->box().is_on())
            selected.push_back({choice.entry.id, choice.entry.display_name});
    return selected;
}

int PlayerSelectionList::get_selected_count() const
{
    return int(std::ranges::count_if(_choices, [](const Choice& choice) { return choice.row->box().is_on(); }));
}

void PlayerSelectionList::set_selected(const std::vector<std::string>& user_ids)
{
    for (const Choice& choice : std::vector(_choices)) {
        const bool is_wanted = std::ranges::find(user_ids, choice.entry.id) != user_ids.end();
        if (!choice.row->is_disabled() && choice.row->box().is_on() != is_wanted) {
            choice.row->box().set_on(is_wanted);
            // Applies the limit after each box, so that the rows that follow are tested against
            // it. With a limit of 2, nothing selected and A, B and C wanted, A and B are turned
            // on, which disables C, and C is skipped.
            _change();
        }
    }
    // Reports the count even if no box had to change.
    _change();
}

void PlayerSelectionList::clear_selection()
{
    set_selected({});
}

void PlayerSelectionList::_change()
{
    // Comes before the signal, so that handlers find the rows already enabled or disabled for the
    // new count.
    _apply_cap();
    selection_changed.emit(get_selected_count());
}

void PlayerSelectionList::_apply_cap()
{
    if (_max_selection <= 0)
        return;
    const bool is_full = get_selected_count() >= _max_selection;
    // Selected rows stay enabled when the list is full, so that the player can take one back. With
    // a limit of 2, turning off one of two brings the count to 1, and all rows without a reason of
    // their own are enabled again.
    for (const Choice& choice : _choices)
        choice.row->set_disabled(!choice.entry.disabled_reason.empty() || (is_full && !choice.row->box().is_on()));
}
