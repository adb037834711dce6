#pragma once
#include "game/connections/friends/presence_manager.h"
#include "game/interface/widgets/kit/tray.h"

class PlayerChoice;

/// Players to tick, for whatever takes several of them: a group, a private room.
class PlayerSelectionList : public Tray {
public:
    PlayerSelectionList() : Tray(66) { }

    struct Entry {
        std::string id; ///< without one there is no row
        std::string display_name;
        PresenceManager::Status status = PresenceManager::OFFLINE;
        std::string disabled_reason; ///< why he cannot be ticked: stands in the place of his status
    };
    /// Nobody is ticked afterwards. At most `max_selection` can be; any number when it is 0.
    void setup(std::vector<Entry> entries, int max_selection = 0);

    struct Selected {
        std::string id, display_name; ///< as they were given
    };
    std::vector<Selected> get_selected() const;
    int get_selected_count() const;
    /// Ticks these and no others, in the order of the rows, as far as they can be ticked.
    void set_selected(const std::vector<std::string>& user_ids);
    void clear_selection();

    Signal<int> selection_changed; ///< how many are ticked now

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
