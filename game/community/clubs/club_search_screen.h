/*
 * Declares the search screen together with its tree of widgets, which are built by the member
 * initializers and kept as references. The state above them links the steps of a search: _quiet
 * delays it, _searches tells whether an answer is still wanted, and _found holds the cards that
 * the list shows.
 */
#pragma once
#include "engine/base/flow.h"
#include "engine/scene/timer.h"
#include "engine/ui/widgets/check_box.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/text_field.h"
#include "game/community/clubs/club_records.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/loading_state.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/part.h"

class LongList;

/// Lets the player find a club by its name or tag, or by a friend's code.
class ClubSearchScreen : public Control {
public:
    static constexpr std::string_view SCENE = "scenes/ui/clubs/club_search_screen";
    static constexpr double DEBOUNCE_SEC = 0.4;

    ClubSearchScreen();
    /// Opens the club of the friend whose code was entered.
    Task<> submit_code();

private:
    void ready() override;
    void _lay_out();
    Task<> _search();
    void _show(const Control& part);
    void _explain(EmptyWords words);
    std::unique_ptr<Control> _make_row(int index);

    // Rows are made from this by index, so it has to change together with the list's length.
    std::vector<ClubCard> _found;
    Generation _searches;
    Timer _quiet; ///< until the player has stopped writing
    // True while submit_code awaits an answer, to keep a second one from starting.
    bool _is_resolving = false;

    // Members are initialized in the order of their declaration, so each container has to stand
    // above the parts that are added to it.
    Margin& _content = add_part<Margin>(*this, "Content");
    Box& _halves = _content.add<Narrow>(880.f).add<Box>(Box::COLUMN, 12.f);
    Column& _form = _halves.add<Column>(8);
    TextField& _query = add_part<TextField>(_form, "QueryEdit", "Nom ou tag du club");
    CheckBox& _only_joinable = add_part<CheckBox>(_form, "JoinableToggle", "Seulement ceux où je peux entrer");
    Row& _code_row = add_part<Row>(_form, "CodeRow", 8.f);
    TextField& _code = add_part<TextField>(_code_row, "CodeEdit", "J'ai un code d'invitation");
    Button& _submit = add_part<Button>(_code_row, "CodeButton", "Valider", "CtaSecondary");
    Column& _results = _halves.add<Column>(0);
    LoadingState& _loading = add_part<LoadingState>(_results, "Loading");
    EmptyState& _empty = add_part<EmptyState>(_results, "Empty");
    ScrollView& _scroll = add_part<ScrollView>(_results, "ListScroll");
    // Has no initializer here, because the constructor has to pass it the function that makes the
    // rows.
    LongList& _list;
    TopBar& _bar = add_part<TopBar>(*this, "TopBar", "Trouver un club");
};
