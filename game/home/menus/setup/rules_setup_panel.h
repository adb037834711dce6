#pragma once
#include "game/interface/widgets/kit/choice_card.h"
#include "game/interface/widgets/kit/setup_section.h"
#include "game/ludo/match/game_setup.h"

class Label;
class SegmentedTabs;
class Switch;

/// Three steps of a setup screen: the rules (a preset or the player's own), the end of the match, and the variant.
///
/// Each choice is written to the GameSetup at once. All but the variant are remembered for the next time.
class RulesSetupPanel : public Column {
public:
    enum Preset { TAMO, CLASSIC, CUSTOM };

    /// `first_step` is the number shown at the first of the three steps. With `persist`, the panel starts with the
    /// player's last choice and remembers the new one.
    explicit RulesSetupPanel(int first_step = 2, bool persist = true);

    /// CUSTOM starts from the current rules. The end of the match is never changed.
    void apply_preset(Preset preset);
    void set_win_format(WinFormat format);
    void set_freestyle_variant(const std::string& variant);
    /// Disables the race if more than one person plays: it is for one person against the computer.
    void set_for_one_person(bool is_for_one);
    Preset current_preset() const { return _custom ? CUSTOM : preset_of(_rules); }
    /// Ignores how the match ends.
    static Preset preset_of(const MatchRules& rules);

    const MatchRules& rules() const { return _rules; }
    /// True if the variant is a race, which has its own rules.
    static bool is_race();
    // For the pills of the summary, translated
    std::string preset_label() const;
    std::string win_label() const;

    SetupSection& rules_section() const { return _rules_section; }
    SetupSection& win_section() const { return _win_section; }
    SetupSection& freestyle_section() const { return _freestyle_section; }

    Signal<MatchRules> rules_changed;
    /// Emitted when the player chooses their own rules, with the first control of these.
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
    WinFormat _played_win_format() const;
    void _show_rules();

    SetupSection& _rules_section;
    ChoiceGroup& _presets;
    Label& _detail;
    Column& _blocks; ///< only shown for the player's own rules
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
    std::vector<std::string> _variants; ///< the variant of each card

    const bool _persist;
    MatchRules _rules;
    bool _custom = false; ///< stays set even if the rules are the same as those of a preset
};
