#pragma once
#include "engine/ui/containers.h"

class EmptyState;
class Label;
class ListRow;
class LongList;
class ScrollView;
class TextField;

/// Lets the player choose the country whose flag is shown next to their name. Fills the space that it gets. Always
/// shows the saved country, or that the player has to be online to change it.
class CountryPicker : public Column {
public:
    CountryPicker();

private:
    struct Choice {
        std::string code, title, subtitle;
    };

    void ready() override;
    void language_change() override;
    void _refresh();
    std::vector<Choice> _suggestions() const;
    std::unique_ptr<ListRow> _make_row(int index);
    Task<> _choose(std::string code);

    std::vector<Choice> _choices;
    TextField& _search;
    Label& _status;
    ScrollView& _scroll;
    LongList& _list;
    EmptyState& _offline;
    bool _is_saving = false;
};
