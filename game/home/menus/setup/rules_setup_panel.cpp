#include "game/home/menus/setup/rules_setup_panel.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/switch.h"
#include "game/home/menus/setup/match_setup_kit.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/ludo/match/rules_preference.h"
#include "game/ludo/rules/rules_summary.h"

namespace {

struct Choice {
    const char *name, *title, *description, *facts, *icon;
    const char* badge = "";
};

}

/// Indexed by RulesSetupPanel::Preset.
static constexpr Choice PRESETS[] = {
    {"TamoCard", "Tamo Ludo",
        "L'expérience propre à Tamo Ludo : deux dés qui s'accumulent, otages chez le capteur et barrières.",
        "2 dés · otages · barrières", "crown", "Par défaut"},
    {"ClassicCard", "Classique",
        "Le Ludo traditionnel que tout le monde connaît : un dé, on rejoue sur un 6, cases sûres.",
        "1 dé · cases sûres · retour à la Maison", "dice"},
    {"CustomCard", "Personnalisé", "Compose tes propres règles, point par point, à partir des réglages du jeu.",
        "Dés · sécurité · barrières · captures", "build"},
};
/// Indexed by WinFormat.
static constexpr Choice WIN_FORMATS[] = {
    {"FirstFinishCard", "Premier arrivé",
        "Le premier joueur qui rentre ses 4 pions gagne, et la partie s'arrête aussitôt.", "Partie plus courte",
        "finish_flag", "Par défaut"},
    {"FullRankingCard", "Classement complet",
        "La partie continue après le premier arrivé, jusqu'à ce que la place de chacun soit connue.",
        "1er, 2e, 3e… jusqu'au dernier", "medal"},
};
static constexpr char RACE_FACTS[] = "4 dés · 15 s · mines";
static constexpr std::pair<std::string_view, Choice> VARIANTS[] = {
    {FreestyleVariant::NONE,
        {"NoFreestyleCard", "Aucune", "Le Ludo habituel, sans objets.", "Jeu habituel", "dice", "Par défaut"}},
    {FreestyleVariant::ARSENAL,
        {"ArsenalCard", "Duri Vodaroviz: Arsenal",
            "Ramasse des objets sur les Item Boxes : mine, turbo, reverseur, bouclier. Deux emplacements, un objet par "
            "tour.",
            "9 objets · 2 emplacements", "swords", "Nouveau"}},
    {FreestyleVariant::RUNNER,
        {"RunnerCard", "Duri Vodaroviz: Runner",
            "Une course : les mêmes 4 dés pour tous, 15 secondes pour les jouer, des mines sur la piste. Aucune "
            "capture. Contre l'ordinateur.",
            RACE_FACTS, "finish_flag", "Nouveau"}},
};

static SetupSection& _add_section(Node& panel, std::string name, int step, std::string title, std::string subtitle)
{
    return add_part<SetupSection>(panel, std::move(name), step, std::move(title), std::move(subtitle));
}

static void _add_card(ChoiceGroup& group, const Choice& choice)
{
    group.add_choice(choice.title, choice.description, choice.icon, choice.facts, choice.badge).set_name(choice.name);
}

RulesSetupPanel::RulesSetupPanel(int first_step, bool persist)
    : Column(28),
      _rules_section(_add_section(*this, "RulesSection", first_step, "Règles du jeu",
          "Choisis comment on joue. Tu peux en changer à chaque partie.")),
      _presets(add_part<ChoiceGroup>(_rules_section.body(), "PresetCards", 280.f)),
      _detail(add_part<Label>(
          _rules_section.body().add<Tray>(0.f).add<Margin>(Sides::both(14, 10)), "RulesDetail", "", "BodyS")),
      _blocks(add_part<Column>(_rules_section.body(), "CustomBlocks", 12.f)),
      _win_section(
          _add_section(*this, "WinSection", first_step + 1, "Fin de partie", "Quand la partie s'arrête-t-elle ?")),
      _win(add_part<ChoiceGroup>(_win_section.body(), "WinCards", 240.f)),
      _freestyle_section(_add_section(*this, "FreestyleSection", first_step + 2, "Variante Freestyle",
          "Des objets à ramasser et à utiliser pendant la partie.")),
      _freestyle(add_part<ChoiceGroup>(_freestyle_section.body(), "FreestyleCards", 240.f)),
      _persist(persist)
{
    set_name("RulesSetupPanel");
    _detail.set_wrap(true);
    for (const Choice& preset : PRESETS)
        _add_card(_presets, preset);
    _presets.choice_selected.connect(this, [this](int preset) {
        apply_preset(Preset(preset));
        if (preset == CUSTOM)
            own_rules_opened.emit(_detail);
    });
    _add_rule_blocks();
    for (const Choice& format : WIN_FORMATS)
        _add_card(_win, format);
    _win.choice_selected.connect(this, [this](int format) { set_win_format(WinFormat(format)); });
    _add_variants();

    if (_persist) {
        const auto remembered = RulesPreference::load_choice();
        _rules = remembered.rules;
        _custom = remembered.custom || preset_of(_rules) == CUSTOM;
    }
    service<GameSetup>().freestyle_variant.clear();
    _show_rules();
    _commit(false);
}

// Own rules -----------------------------------------------------------------------------------------------------------

Column& RulesSetupPanel::_add_block(std::string name, std::string icon, std::string title)
{
    auto& card = add_part<PanelBox>(_blocks, std::move(name), "Surface1");
    auto& column = card.add<Margin>(Sides::both(16, 14)).add<Column>(8);
    column.add<IconLabel>(std::move(icon), std::move(title), "TitleS").set_icon_side(20);
    return column;
}

SegmentedTabs& RulesSetupPanel::_add_tabs(
    Column& block, std::string name, std::string caption, std::vector<std::string> tabs)
{
    block.add<Label>(std::move(caption), "Caption");
    auto& added = add_part<SegmentedTabs>(block, std::move(name), std::move(tabs));
    added.set_fill(true);
    return added;
}

Switch& RulesSetupPanel::_add_switch(
    Column& block, const std::string& name, const std::string& text, bool MatchRules::* field)
{
    auto& row = add_part<Row>(block, name + "Row", 12.f);
    row.set_minimum_size({0, 48});
    auto& label = row.add<Label>(text, "BodyS");
    label.set_wrap(true);
    label.set_horizontal(Align::FILL, 1);
    auto& added = add_part<Switch>(row, name);
    added.set_vertical(Align::CENTER);
    added.set_tooltip(text);
    added.toggled.connect(this, [this, field](bool is_on) { _edit([&](MatchRules& rules) { rules.*field = is_on; }); });
    _switches.push_back({&added, field});
    return added;
}

void RulesSetupPanel::_add_rule_blocks()
{
    auto& dice = _add_block("DiceBlock", "dice", "Dés et relances");
    _dice = &_add_tabs(dice, "DiceTabs", "NOMBRE DE DÉS", {"1 dé", "2 dés"});
    _dice->tab_selected.connect(this, [this](int tab) {
        _edit([tab](MatchRules& rules) { _set_dice_count(rules, tab == 0 ? DiceCount::ONE : DiceCount::TWO); });
    });
    _reroll = &_add_tabs(dice, "RerollTabs", "ON REJOUE", {"Aucune", "Sur un 6", "Double 6"});
    _reroll->tab_selected.connect(
        this, [this](int tab) { _edit([tab](MatchRules& rules) { rules.reroll_rule = RerollRule(tab); }); });
    _one_die_hint =
        &dice.add<Label>("À un dé, on joue son 6 PUIS on rejoue ; trois 6 d'affilée annulent le tour.", "BodyS");
    _one_die_hint->set_wrap(true);
    _add_switch(dice, "MergeCheck", "Filet anti-gâchis : fusionner les dés qu'un coup perdrait",
        &MatchRules::merge_wasted_dice);

    auto& safety = _add_block("SafetyBlock", "shield", "Sécurité du plateau");
    _add_switch(
        safety, "SafeCheck", "Cases sûres (étoiles) : personne n'y est capturé", &MatchRules::safe_squares_enabled);
    _add_switch(safety, "StartCheck", "Cases de départ protégées", &MatchRules::start_squares_protected);

    auto& barriers = _add_block("BarrierBlock", "castle", "Barrières");
    _add_switch(barriers, "BarrierCheck", "Deux pions d'un camp bloquent le passage", &MatchRules::barriers_enabled);
    _add_switch(barriers, "GateCheck", "Un double 6 brise la barrière posée sur sa case de départ",
        &MatchRules::gate_break_on_double_six);

    auto& captures = _add_block("CaptureBlock", "swords", "Captures");
    _capture =
        &_add_tabs(captures, "CaptureTabs", "UN PION CAPTURÉ PART", {"Otage chez le capteur", "Retour à la Maison"});
    _capture->set_short_tabs({"Otage", "Maison"});
    _capture->tab_selected.connect(this,
        [this](int tab) { _edit([tab](MatchRules& rules) { rules.capture_destination = CaptureDestination(tab); }); });
    _add_switch(captures, "HostageCheck", "En classement complet, un joueur qui termine libère ses otages",
        &MatchRules::release_hostages_on_finish);
}

/// Changing to two dice also switches on the rules that one die can't have.
void RulesSetupPanel::_set_dice_count(MatchRules& rules, DiceCount count)
{
    if (count == DiceCount::TWO && rules.dice_count == DiceCount::ONE) {
        rules.reroll_rule = RerollRule::ON_DOUBLE_SIX;
        rules.gate_break_on_double_six = rules.merge_wasted_dice = true;
    }
    rules.dice_count = count;
}

// Variants ------------------------------------------------------------------------------------------------------------

void RulesSetupPanel::_add_variants()
{
    const auto& playable = service<GameSetup>().playable_variants;
    _freestyle_section.set_visible(!playable.empty());
    for (const auto& [id, choice] : VARIANTS) {
        if (id != FreestyleVariant::NONE && std::ranges::find(playable, id) == playable.end())
            continue;
        _add_card(_freestyle, choice);
        _variants.emplace_back(id);
    }
    _freestyle.choice_selected.connect(
        this, [this](int index) { set_freestyle_variant(_variants[std::size_t(index)]); });
}

void RulesSetupPanel::set_freestyle_variant(const std::string& variant)
{
    service<GameSetup>().freestyle_variant = variant;
    _show_rules();
    rules_changed.emit(_rules);
}

void RulesSetupPanel::set_for_one_person(bool is_for_one)
{
    for (std::size_t i = 0; i < _variants.size(); i++)
        if (FreestyleVariant::is_realtime(_variants[i])) {
            _freestyle.set_choice_disabled(int(i), !is_for_one);
            _freestyle.card(int(i))->set_facts(is_for_one ? RACE_FACTS : "Une personne contre l'ordinateur");
            if (!is_for_one && service<GameSetup>().freestyle_variant == _variants[i])
                set_freestyle_variant(std::string(FreestyleVariant::NONE));
        }
}

// Choosing ------------------------------------------------------------------------------------------------------------

void RulesSetupPanel::apply_preset(Preset preset)
{
    const WinFormat format = _rules.win_format;
    if (preset != CUSTOM)
        _rules = preset == TAMO ? MatchRules::tamo() : MatchRules::classic();
    _custom = preset == CUSTOM;
    _rules.win_format = format;
    _rules.normalized();
    _show_rules();
    _commit(true);
}

void RulesSetupPanel::set_win_format(WinFormat format)
{
    _rules.win_format = format;
    _show_rules();
    _commit(true);
}

void RulesSetupPanel::_edit(const std::function<void(MatchRules&)>& change)
{
    change(_rules);
    _rules.normalized();
    _custom = true;
    _show_rules();
    _commit(true);
}

void RulesSetupPanel::_commit(bool is_new)
{
    service<GameSetup>().rules = _rules;
    if (is_new && _persist)
        RulesPreference{_rules, _custom}.save_choice();
    rules_changed.emit(_rules);
}

RulesSetupPanel::Preset RulesSetupPanel::preset_of(const MatchRules& rules)
{
    MatchRules compared = rules.duplicate_rules();
    compared.win_format = WinFormat::FIRST_TO_FINISH;
    if (compared.is_tamo())
        return TAMO;
    return compared.equals(MatchRules::classic()) ? CLASSIC : CUSTOM;
}

bool RulesSetupPanel::is_race()
{
    return FreestyleVariant::is_realtime(service<GameSetup>().freestyle_variant);
}

std::string RulesSetupPanel::preset_label() const
{
    const auto* variant = FreestyleVariant::info(service<GameSetup>().freestyle_variant);
    if (is_race())
        return tr(variant->short_name);
    const std::string rules = tr(PRESETS[current_preset()].title);
    return variant ? rules + " · " + tr(variant->short_name) : rules;
}

WinFormat RulesSetupPanel::_played_win_format() const
{
    return is_race() ? WinFormat::FULL_RANKING : _rules.win_format;
}

std::string RulesSetupPanel::win_label() const
{
    return tr(WIN_FORMATS[int(_played_win_format())].title);
}

void RulesSetupPanel::_show_rules()
{
    _presets.set_selected(current_preset());
    _blocks.set_visible(current_preset() == CUSTOM);
    _detail.set_text(tr("En bref : %s.", rules_summary::rules_text(_rules)));

    const bool has_one_die = _rules.dice_count == DiceCount::ONE;
    _dice->set_selected(has_one_die ? 0 : 1);
    _reroll->set_selected(int(_rules.reroll_rule));
    _reroll->set_tab_disabled(int(RerollRule::ON_DOUBLE_SIX), has_one_die);
    _one_die_hint->set_visible(has_one_die && _rules.reroll_rule == RerollRule::ON_SIX);
    _capture->set_selected(int(_rules.capture_destination));
    for (const auto& [button, field] : _switches) {
        button->set_on(_rules.*field);
        const bool needs_two_dice =
            field == &MatchRules::merge_wasted_dice || field == &MatchRules::gate_break_on_double_six;
        const bool needs_hostages = field == &MatchRules::release_hostages_on_finish;
        button->set_disabled((needs_two_dice && has_one_die)
            || (needs_hostages && _rules.capture_destination != CaptureDestination::CAPTOR_ZONE));
    }
    _win.set_selected(int(_played_win_format()));
    for (ChoiceGroup* group : {&_presets, &_win}) // a race has its own rules
        for (int i = 0; i < group->card_count(); i++)
            group->set_choice_disabled(i, is_race());
    const auto chosen = std::ranges::find(_variants, service<GameSetup>().freestyle_variant);
    _freestyle.set_selected(chosen == _variants.end() ? 0 : int(chosen - _variants.begin()));
}
