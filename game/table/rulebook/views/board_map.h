#pragma once
#include "engine/ui/containers.h"
#include "game/table/rulebook/content/rulebook_records.h"

class BoardOverviewView;
class Button;
class Label;

/// A map of the board that explains each place.
class BoardMap : public Column {
public:
    explicit BoardMap(const std::vector<const RulebookEntry*>& places);
    /// `place` is one of RuleFacts. `seat` owns it, if each seat has its own.
    void select(const std::string& place, int seat = 0);

private:
    void ready() override;
    void _lay_out();
    void _show(const std::string& place, int seat);

    Box& _stage;
    BoardOverviewView& _board;
    Column& _words;
    Label& _title;
    Label& _text;
    std::vector<std::pair<std::string, Button*>> _chips;
    Button* _journey; ///< shows the way of a pawn across the board
};
