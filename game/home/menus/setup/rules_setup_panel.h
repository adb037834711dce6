#pragma once
#include "game/interface/widgets/kit/choice_card.h"
#include "game/interface/widgets/kit/setup_section.h"
#include "game/ludo/match/game_setup.h"

class Label;
class SegmentedTabs;
class Switch;

/// How a match is played, as three steps of a set-up screen: a preset or rules of one's own, when the match ends, and a
/// variant, where there are any.
///
/// Each choice is the set-up's at once, and is remembered for the next time, all but the variant.
class RulesSetupPanel : public Column {
public:
    enum Preset { TAMO, CLASSIC, CUSTOM };

    /// `persist`: begins with what the player chose last, and remembers what he chooses now.
    explicit RulesSetupPanel(int first_step = 2, bool persist = true);

    /// CUSTOM keeps the present rules to begin with. All keep the end of the match.
    void apply_preset(Preset preset);
    void set_win_format(WinFormat format);
    void set_freestyle_variant(const std::string& variant);
    /// A race is for one person against the computer.
    void set_for_one_person(bool is_for_one);
    Preset current_preset() const { return _custom ? CUSTOM : preset_of(_rules); }
    /// Whichever way the match ends.
    static Preset preset_of(const MatchRules& rules);

    const MatchRules& rules() const { return _rules; }
    /// A race has its own rules, whatever is chosen besides.
    static bool is_race();
    // For the pills of the summary, translated
    std::string preset_label() const;
    std::string win_label() const;

    SetupSection& rules_section() const { return _rules_section; }
    SetupSection& win_section() const { return _win_section; }
    SetupSection& freestyle_section() const { return _freestyle_section; }

    Signal<MatchRules> rules_changed;
    /// The player wants rules of his own: this is where they begin.
    Signal<Control&> own_rules_opened;

private:
    void _add_rule_blocks();
    Column& _add_block(std::string name, std::string icon, std::string title);
    SegmentedTabs& _add_tabs(Column& block, std::string name, std::string caption, std::vector<std::string> tabs);
    Switch& _add_switch(Column& block, const std::string& name, const std::string& text, bool MatchRules::* field);
    void _add_variants();

    void _edit(const std::function<void(MatchRules&)>& change);
    static void _set_dice_count(MatchRules& rules, DiceCount count);
    void _commit(bool is_new);
    void _show_rules();

    SetupSection& _rules_section;
    ChoiceGroup& _presets;
    Label& _detail;
    Column& _blocks; ///< shown for rules of one's own
    SegmentedTabs* _dice = nullptr;
    SegmentedTabs* _reroll = nullptr;
    SegmentedTabs* _capture = nullptr;
    Label* _one_die_hint = nullptr;
    struct RuleSwitch {
        Switch* button;
        bool MatchRules::* field;
    };
    std::vector<RuleSwitch> _switches;
    SetupSection& _win_section;
    ChoiceGroup& _win;
    SetupSection& _freestyle_section;
    ChoiceGroup& _freestyle;
    std::vector<std::string> _variants; ///< of the cards

    const bool _persist;
    MatchRules _rules;
    bool _custom = false; ///< stays, even where the rules equal a preset's
};
