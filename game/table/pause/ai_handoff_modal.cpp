/*
 * Asks two kinds of question in one dialog: which seat an AI takes over, and which player takes a
 * seat back. Both go through _begin(), which resets the state and shows the dialog, and then wait
 * for `answered`. The main button only stores the choice and dismisses the dialog; it is the
 * hiding that sends the answer. Closing it in another way therefore answers with nothing.
 */
#include "game/table/pause/ai_handoff_modal.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/ludo/rules/player_palette.h"

static constexpr std::string_view DIFFICULTY_LABELS[] = {"Facile", "Moyen", "Difficile"};
static constexpr int DEFAULT_DIFFICULTY_INDEX = 1;

static Label& _add_text(Box& content, std::string name, std::string variation = "BodyM")
{
    auto& label = add_part<Label>(content, std::move(name), "", std::move(variation));
    label.set_wrap(true);
    label.set_pointer_mode(PointerMode::IGNORE);
    return label;
}

/// On a phone in landscape, the dialog is wider, so that the whole explanation is visible.
static float _width()
{
    return Responsive::is_compact() || Responsive::height_class() == DisplayMetrics::COMPACT ? 760 : 520;
}

// Members are initialised in the order of their declaration, so lay_out() runs before
// content_box() is first used, and the parts are added in that same order.
AiHandoffModal::AiHandoffModal()
    : _single(_add_text(lay_out(_width()), "SeatSingle")),
      _seat_caption(_add_text(*content_box(), "SeatCaption", "Caption")),
      _seat_tabs(add_part<SegmentedTabs>(*content_box(), "SeatTabs")),
      _level_caption(_add_text(*content_box(), "LevelCaption", "Caption")),
      _difficulty_tabs(add_part<SegmentedTabs>(*content_box(), "DifficultyTabs",
          std::vector<std::string>(std::begin(DIFFICULTY_LABELS), std::end(DIFFICULTY_LABELS)))),
      _summary_label(_add_text(*content_box(), "Summary"))
{
    _level_caption.set_text("Niveau de l'IA");
    for (SegmentedTabs* tabs : {&_seat_tabs, &_difficulty_tabs}) {
        tabs->set_fill(true);
        tabs->tab_selected.connect(this, &AiHandoffModal::_refresh_summary);
    }
    primary_pressed.connect(this, [this] {
        // Must be stored before dismiss(), because _answer() sends whatever is in _choice once the
        // dialog is hidden.
        _choice = {selected_seat(), selected_difficulty()};
        dismiss();
    });
    Responsive::bind(this, &AiHandoffModal::_fit_height);
    shown_changed.connect(this, [this] {
        if (!is_shown())
            _answer();
    });
}

Task<std::optional<AiHandoffModal::Choice>> AiHandoffModal::ask(Seats candidates, Seats humans, int default_seat)
{
    set_header("Laisser une IA jouer ?");
    set_actions("Laisser l'IA jouer", "Annuler", "bot");
    _seat_caption.set_text("Quel joueur quitte la partie ?");
    _difficulty_tabs.set_selected(DEFAULT_DIFFICULTY_INDEX);
    // Set before _begin(), whose summary counts the people who remain.
    _humans = humans;
    _begin(candidates, default_seat, false);
    co_return co_await answered;
}

Task<std::optional<AiHandoffModal::Choice>> AiHandoffModal::ask_reclaim(Seats candidates, int default_seat)
{
    set_header("Reprendre la main ?");
    set_actions("Reprendre", "Annuler", "human");
    _seat_caption.set_text("Quel joueur reprend la main ?");
    _begin(candidates, default_seat, true);
    co_return co_await answered;
}

void AiHandoffModal::_begin(Seats candidates, int default_seat, bool is_reclaiming)
{
    _answer(); // ends a previous question, which must not receive this answer
    // The candidates and the kind of question are stored before the texts are refreshed, as
    // _refresh_summary() and _fit_height() read them.
    _candidates = candidates;
    _choice.reset();
    _is_pending = true;
    _is_reclaiming = is_reclaiming;

    std::vector<std::string> names;
    for (const int seat : candidates)
        names.push_back(PlayerPalette::shared().player_name(seat));
    _seat_tabs.set_tabs(names);
    const int* found = std::ranges::find(_candidates, default_seat);
    // With candidates 0, 2 and 3, a default seat of 2 selects tab 1. A default that is not among
    // them selects the first tab.
    _seat_tabs.set_selected(found == _candidates.end() ? 0 : int(found - _candidates.begin()));
    // A single candidate is named in a plain line, and the caption and the tabs for choosing are
    // hidden.
    _single.set_visible(candidates.size() == 1);
    _seat_caption.set_visible(candidates.size() > 1);
    _seat_tabs.set_visible(candidates.size() > 1);
    _difficulty_tabs.set_visible(!is_reclaiming);
    _fit_height();
    _refresh_summary();
    show();
}

void AiHandoffModal::_fit_height()
{
    const bool is_low = Responsive::height_class() == DisplayMetrics::COMPACT;
    content_box()->set_gap(is_low ? 4 : 8);
    // Low screens drop this caption and use smaller text and gaps to save height. It is also
    // hidden when a seat is taken back, as no level is chosen then.
    _level_caption.set_visible(!_is_reclaiming && !is_low);
    _summary_label.set_variation(is_low ? "BodyS" : "BodyM");
    _clamp_panel();
}

void AiHandoffModal::_answer()
{
    // The flag is cleared before the signal goes out, so a question is answered once, even if the
    // dialog is hidden again during or after the answer. The choice is emptied at the same time
    // and can't leak into the next question.
    if (std::exchange(_is_pending, false))
        answered.emit(std::exchange(_choice, {}));
}

int AiHandoffModal::selected_seat() const
{
    const int index = _seat_tabs.selected();
    // Tabs are numbered by their place among the candidates, not by seat. Without a valid
    // selection, the result is -1.
    return index >= 0 && index < _candidates.size() ? _candidates[index] : -1;
}

AiDifficulty AiHandoffModal::selected_difficulty() const
{
    return AiDifficulty(std::clamp(_difficulty_tabs.selected(), 0, int(AiDifficulty::HEURISTIC)));
}

void AiHandoffModal::_refresh_summary()
{
    const int seat = selected_seat();
    _single.set_text(tr("Joueur : %s", PlayerPalette::shared().player_name(seat)));
    // The chosen seat is subtracted only if a person plays it. With people on 0 and 2, handing
    // over 2 leaves 1; if only 0 is played by a person, handing it over leaves 0 and adds the
    // warning.
    _summary_label.set_text(_is_reclaiming
            ? reclaim_summary_text(seat)
            : summary_text(seat, _difficulty_tabs.selected(), _humans.size() - _humans.contains(seat)));
    // The new text can have another height, so the panel is clamped again.
    _clamp_panel();
}

std::string AiHandoffModal::reclaim_summary_text(int seat)
{
    return tr("%s reprend la main à partir de maintenant. Si c'est son tour, il le continue là où l'IA l'a laissé.",
        PlayerPalette::shared().player_name(seat));
}

std::string AiHandoffModal::summary_text(int seat, int difficulty_index, int humans_after)
{
    const std::string level = lower(tr(DIFFICULTY_LABELS[std::clamp(difficulty_index, 0, 2)]));
    std::string text = tr("%s sera joué par l'IA (%s) jusqu'à la fin de la partie. Le tour en cours reprend où il en "
                          "est ; les déplacements non validés sont annulés.",
        PlayerPalette::shared().player_name(seat), level);
    if (humans_after <= 0)
        text += "\n\n"
            + tr("Il ne restera que des IA : elles finiront la partie seules, et elle ne comptera pas pour tes "
                 "défis. Tu peux quitter à tout moment depuis le menu.");
    return text;
}
