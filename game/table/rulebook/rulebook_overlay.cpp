/*
 * Shows the rule book on a layer above the current scene and fades it in and out. RulebookHelp
 * keeps one open overlay and sends further topics to it. During a match, the overlay also says
 * whether the game waits and which rules differ from the usual ones. The board stops being drawn
 * once the book covers it, and each way out has to turn it on again.
 */
#include "game/table/rulebook/rulebook_overlay.h"
#include "engine/base/translation.h"
#include "engine/ui/control_tween.h"
#include "engine/world/world_view.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/ludo/rules/rules_summary.h"

static constexpr double FADE_SECONDS = 0.18;

/// The book hides the board, so the board needn't be drawn while the match continues.
static void _draw_board(bool drawn)
{
    if (auto* world = find_service<WorldView>())
        world->set_update(drawn ? WorldView::Update::ALWAYS : WorldView::Update::OFF);
}

RulebookOverlay::RulebookOverlay(std::string topic) : RulebookScreen(std::move(topic))
{
    set_pointer_mode(PointerMode::STOP);
    // The back button is connected to close() in ready() instead, so that it fades the book out.
    bar().set_auto_back(false);
}

void RulebookOverlay::ready()
{
    RulebookScreen::ready();
    join_group(NavStack::SHEET_GROUP);
    bar().back_pressed.connect(this, &RulebookOverlay::close);
    tree().scene_changed.connect(this, &RulebookOverlay::close); // for example after accepting an invitation
    const auto* nav = find_service<NavStack>();
    if (nav && nav->current_scene_path() == NavStack::MATCH_SCENE) {
        const auto& turns = service<TurnManager>();
        const bool waits = turns.runner_active && !turns.online;
        bar().set_subtitle(waits ? "La course t'attend" : "La partie continue pendant ta lecture");
        service<GameEvents>().game_over.connect(this, [this] { bar().set_subtitle("La partie est terminée"); });
        _compare_rules();
    }
    set_opacity(0);
    // The board is still visible during the fade, so it is turned off only at the end. If the book
    // was closed meanwhile, close() has already turned the board on and it must stay on.
    tween(*this).opacity(1).over(Motion::dur(FADE_SECONDS)).call([this] {
        if (!_is_closing)
            _draw_board(false);
    });
}

void RulebookOverlay::_compare_rules()
{
    const auto& turns = service<TurnManager>();
    const MatchRules& rules = turns.rules();
    // A runner game shows its own description alone, without the comparison below.
    if (turns.runner_active)
        return show_match_rules(tr(FreestyleVariant::info(FreestyleVariant::RUNNER)->description));

    std::vector<std::string> own;
    if (turns.arsenal())
        own.push_back(tr(FreestyleVariant::info(FreestyleVariant::ARSENAL)->description));
    // The texts are compared, not the rules, so a difference that the summary leaves out goes
    // unnoticed here and needs a check of its own below.
    const std::string summary = rules_summary::rules_text(rules);
    if (summary != rules_summary::rules_text(TAMO_RULES))
        own.push_back(summary);
    // Rules that the summary doesn't mention
    if (rules.dice_count == DiceCount::TWO && !rules.merge_wasted_dice)
        own.push_back(tr("Le jeu ne réunit jamais tes dés."));
    if (rules.win_format == WinFormat::FULL_RANKING && rules.capture_destination == CaptureDestination::CAPTOR_ZONE
        && !rules.release_hostages_on_finish)
        own.push_back(tr("Celui qui a fini garde ses prisonniers."));
    if (!own.empty())
        show_match_rules(fmt::format("{}", fmt::join(own, "\n")));
}

bool RulebookOverlay::rest_of_input(const InputEvent& event)
{
    using Kind = InputEvent::Kind;
    // Releases go through, so that a press that began before the book was opened can end.
    if (_is_closing || event.kind == Kind::RELEASE || event.kind == Kind::KEY_UP)
        return false;
    if (event.kind == Kind::KEY_DOWN && event.key == Key::ESCAPE)
        close();
    else
        RulebookScreen::rest_of_input(event);
    // Reported as handled even if the screen had no use for it, so that the input doesn't reach
    // the match underneath.
    return true;
}

void RulebookOverlay::close()
{
    // The back button, Escape and a scene change can all lead here; only the first call goes on.
    if (std::exchange(_is_closing, true))
        return;
    // Turned on before the fade, because the board shows through as the book disappears.
    _draw_board(true);
    leave_group(NavStack::SHEET_GROUP);
    // The parent is the layer that RulebookHelp::open created for this overlay, so both go
    // together.
    tween(*this).opacity(0).over(Motion::dur(FADE_SECONDS)).call([this] { parent()->queue_free(); });
}

void RulebookOverlay::leave()
{
    // Covers an overlay that is removed without close(). One that is closing must not touch the
    // board, as a new overlay may have hidden it again by now.
    if (!_is_closing)
        _draw_board(true);
}

// ---------------------------------------------------------------------------------------------------------------------

RulebookOverlay* RulebookHelp::current() const
{
    // A book that is fading out counts as closed, so opening a topic at that moment creates a new
    // one.
    return _current && !_current->is_closing() ? _current.get() : nullptr;
}

void RulebookHelp::open(const std::string& topic)
{
    // If a book is open, an empty topic leaves it on its page and an unknown topic leads to the
    // home page.
    RulebookOverlay* overlay = current();
    if (!overlay)
        _current = tree().root().add<Layer>(LAYER).add<RulebookOverlay>(topic);
    else if (!topic.empty() && !overlay->open_topic(topic))
        overlay->open_page(RulebookScreen::HOME);
}
