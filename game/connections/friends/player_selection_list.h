#pragma once
#include "game/connections/friends/presence_manager.h"
#include "game/interface/widgets/kit/tray.h"

class PlayerChoice;

/// A list of players with check boxes, for example to choose the members of a group or of a private room.
class PlayerSelectionList : public Tray {
public:
    PlayerSelectionList() : Tray(66) { } // the lines between the rows begin below the names

    struct Entry {
        std::string id; ///< entries without an id are ignored
        std::string display_name;
        PresenceManager::Status status = PresenceManager::OFFLINE;
        std::string disabled_reason; ///< if set, the player can't be selected, and this is shown instead of the status
    };
    /// Shows these players, with none selected. At most `max_selection` can be selected, or any number if it is 0.
    void setup(std::vector<Entry> entries, int max_selection = 0);

    struct Selected {
        std::string id, display_name; ///< as passed to setup()
    };
    std::vector<Selected> get_selected() const;
    int get_selected_count() const;
    /// Selects exactly these players, in the order of the rows, as far as they can be selected.
    void set_selected(const std::vector<std::string>& user_ids);
    void clear_selection();

    Signal<int> selection_changed; ///< the number of selected players

private:
    struct Choice {
        Entry entry;
        PlayerChoice* row;
    };
    void _apply_cap();
    void _change();

    std::vector<Choice> _choices;
    int _max_selection = 0;
};
