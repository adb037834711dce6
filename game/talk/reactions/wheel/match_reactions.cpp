/*
 * Connects the reaction button with the wheel, the sticker tray, the aiming mode and the
 * suggestion pill. Taps and slides end in _choose() or, with a known target or a sticker from the
 * tray, directly in _send(), which asks the ReactionManager and explains a refusal with a hint.
 * Throws chosen by tap go through _begin_aim() first to get a seat. Timestamps tell a hold from a
 * tap and a second tap from a first one, and _refresh() closes the wheel and the tray when
 * reactions become unavailable.
 */
#include "game/talk/reactions/wheel/match_reactions.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/ink.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/game_setup.h"
#include "game/table/hud/player_hud.h"
#include "game/talk/chat/game_chat_manager.h"
#include "game/talk/reactions/reaction_stage.h"
#include "game/talk/reactions/reaction_suggester.h"
#include <glm/gtc/constants.hpp>

namespace {

/// Shows the time until the next reaction and, inside that ring, until the next throw.
class CooldownRing : public Control {
public:
    CooldownRing()
    {
        set_floating(true);
        place(anchors::FULL);
        // The ring covers the button, so it must let touches through to it.
        set_pointer_mode(PointerMode::IGNORE);
    }

private:
    void ready() override
    {
        // Processing is needed only while a cooldown runs; process() switches it off again.
        service<ReactionManager>().reaction_sent.connect(this, [this] { set_process(true); });
    }
    static float _left(ReactionPace::Kind kind) { return service<ReactionManager>().cooldown_fraction(kind); }
    void process(double) override
    {
        // Requested before the check, so that the last frame is drawn without arcs and no remnant
        // of the ring stays.
        queue_redraw();
        if (_left(ReactionPace::ANY) <= 0 && _left(ReactionPace::THROW) <= 0)
            set_process(false);
    }
    void draw(Canvas& canvas) override
    {
        // Arcs start a quarter turn before angle 0 and span the remaining fraction: 0.25 left
        // gives a quarter circle. On a button of 72 by 72, the outer radius is 34 and the inner
        // one 29.
        constexpr float FROM = -glm::half_pi<float>(), WITHIN = 5;
        const float radius = std::min(size().x, size().y) / 2 - 2;
        const auto arc = [&](ReactionPace::Kind kind, float at, float width, Color color) {
            if (const float left = _left(kind); left > 0)
                canvas.arc(size() * 0.5f, at, FROM, FROM + glm::two_pi<float>() * left, width, color.with_alpha(0.9f));
        };
        arc(ReactionPace::ANY, radius, 3, ink::GOLD);
        arc(ReactionPace::THROW, radius - WITHIN, 2.5f, ReactionLook::color_of(Reaction::THROW));
    }
};

}

static ReactionManager& _reactions()
{
    return service<ReactionManager>();
}

MatchReactions::MatchReactions(PlayerHUD& hud)
    : _hud(hud),
      _button(add_part<IconButton>(hud.rail().column, "ProvocationButton", "emote")),
      _ring(_button.add<CooldownRing>())
{
    set_name("MatchReactions");
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    _button.move_to(hud.rail().column, 0); // where the wheel has enough room
    _button.set_tooltip("Réactions");
    _button.set_visible(!service<GameSetup>().spectating);
    // True while something that is placed next to the button is open.
    hud.rail().holders.push_back(
        [this] { return _suggestion_pill.is_visible() || _wheel.is_open() || _tray.is_open(); });
}

void MatchReactions::ready()
{
    _button.held.connect(this, [this] { _hud.rail().auto_hide.note_activity(); });
    _button.pointed.connect(this, &MatchReactions::_handle_pointer);
    _button.pressed.connect(this, &MatchReactions::_tap);
    // The pill would cover the wheel.
    _wheel.shown_changed.connect(&_suggestion_pill, &ReactionSuggestionPill::hide_now);
    _wheel.reaction_chosen.connect(this, &MatchReactions::_choose);
    _wheel.throw_aim_changed.connect(this, [this](const std::string& key) { _throw_aim.show_halos(!key.empty()); });
    // When a throw is slid off the wheel, the release point decides the target; a negative seat
    // means that it hit nobody.
    _wheel.throw_released.connect(this, [this](const std::string& key, Vec2 point) {
        if (const int seat = _throw_aim.seat_at(point); seat >= 0)
            _send(key, seat);
        else
            _show_hint(tr("Relâche sur un adversaire : sa pastille ou son camp"));
    });
    _wheel.tray_wanted.connect(this, [this] {
        _wheel.close();
        _tray.open(_place_of_button(), _hud.free_band());
    });
    // The tray closes only after a successful send. After a refusal it stays open, and the hint
    // appears on it.
    _tray.sticker_chosen.connect(this, [this](const std::string& id) {
        if (_send("sticker:" + id))
            _tray.close();
    });
    _throw_aim.aimed.connect(this, [this](const std::string& key, int seat) {
        // Removes the request to touch an opponent, which _begin_aim() has shown.
        if (_hint)
            _hint->queue_free();
        if (seat >= 0)
            _send(key, seat);
        else
            _show_hint(tr("Visée annulée"));
    });

    _reactions().bubble_requested.connect(this, [this](int seat, const Reaction& reaction) {
        ReactionBubble::say(*this, reaction, seat, _hud.chip_global_rect(seat));
    });
    _reactions().throw_landed.connect(this, [this](int, int target) { _hud.chip(target).hit(); });
    // Once a reaction is sent, the next tap must count as a first one, or it could repeat the
    // reaction unintentionally.
    _reactions().reaction_sent.connect(this, [this] { _tapped_at_ms = -100'000; });
    auto& suggester = service<ReactionSuggester>();
    suggester.suggestion_offered.connect(this, &MatchReactions::_suggest);
    suggester.suggestion_cleared.connect(&_suggestion_pill, &ReactionSuggestionPill::hide_now);
    service<ReactionStage>().availability_changed.connect(this, &MatchReactions::_refresh);
    service<GameEvents>().net_reaction_rejected.connect(this, &MatchReactions::_explain_rejection);
    auto& chat = service<GameChatManager>();
    chat.send_failed.connect(this, [this, &chat](const std::string& why) {
        if (!chat.is_panel_open()) // the panel shows the reason itself
            _show_hint(why);
    });
    _refresh();
}

void MatchReactions::_refresh()
{
    // Called at the start, when availability changes and after a refused send, so the button
    // follows the manager's state.
    _button.set_disabled(!_reactions().is_available());
    if (!_button.is_disabled())
        return;
    _wheel.close();
    _tray.close();
}

/// Closes what is placed next to the button, since that has moved.
void MatchReactions::resize()
{
    _wheel.close();
    _tray.close();
    _suggestion_pill.hide_now();
}

// ---------------------------------------------------------------------------------------------------------------------
// The button

/// Returns where the button is once the rail has finished moving.
Rect MatchReactions::_place_of_button() const
{
    return _hud.rail().auto_hide.rest_rect(_button);
}

void MatchReactions::_handle_pointer(const InputEvent& event)
{
    // The event is relative to the button, whereas the wheel works in interface coordinates.
    const Vec2 point = _button.to_interface() * event.position;
    if (event.is_tap_down()) {
        _pressed_at_ms = tree().clock().milliseconds();
        // The time of the press serves as its identity, by which the delayed call recognises
        // whether it is still the same press.
        _open_when_held(_pressed_at_ms);
    } else if (event.kind == InputEvent::Kind::MOVE)
        _wheel.update_drag(point);
    else if (event.is_tap_up()) {
        _pressed_at_ms = -1;
        // The wheel wasn't opened by holding, so this was a plain tap, which _tap() handles.
        if (!_wheel.is_dragging())
            return;
        if (event.is_cancelled)
            return _wheel.close();
        // A slide that ends on the button also counts as a press of it. Without this flag, _tap()
        // would act on that press too. The flag must be set before the press is handled.
        _swallows_next_press = _button.covers(point);
        _wheel.end_drag(point);
    }
}

Task<> MatchReactions::_open_when_held(std::int64_t pressed_at)
{
    co_await seconds(HOLD_SEC);
    // A press at 1000 ms, a release at 1100 and a new press at 1150: the first wait ends at 1220
    // and finds 1150, so it does nothing. The second ends at 1370 and opens the wheel if the
    // button is still held.
    if (_pressed_at_ms == pressed_at && _reactions().is_available())
        _wheel.begin_drag(_place_of_button(), _hud.free_band());
}

void MatchReactions::_tap()
{
    if (std::exchange(_swallows_next_press, false))
        return;
    if (_tray.is_open())
        return _tray.close();
    const std::int64_t now = tree().clock().milliseconds();
    // A first tap at 1000 ms opens the wheel. A second at 1250 closes it and repeats the last
    // reaction, while one at 1400 is over the 320 ms and only closes it.
    const bool is_second = _wheel.is_open() && now - std::exchange(_tapped_at_ms, now) <= DOUBLE_TAP_MS;
    _tapped_at_ms = now;
    if (_wheel.is_open()) {
        // Closed before sending, so that a hint about a refusal appears next to the button.
        _wheel.close();
        if (is_second && !_reactions().get_last_key().empty())
            _choose(_reactions().get_last_key());
    } else if (_reactions().is_available())
        _wheel.open(_place_of_button(), _hud.free_band());
}

// ---------------------------------------------------------------------------------------------------------------------
// Sending

void MatchReactions::_choose(const std::string& key)
{
    // The key must be one that the catalogue can resolve, as the result is used unchecked. The
    // wheel stays open if sending fails, so that it can show the reason.
    _tapped_at_ms = -100'000;
    if (ReactionCatalog::resolve(key)->needs_target())
        _begin_aim(key);
    else if (_send(key))
        _wheel.close();
}

/// Returns a text with the remaining time in whole seconds, at least 1.
static std::string _wait(ReactionPace::Kind kind)
{
    // Rounds up, so 2.1 s left reads as 3; a cooldown that has just run out still reads as 1, not
    // 0.
    return tr("Recharge : encore %d s", std::max(int(std::ceil(_reactions().cooldown_remaining_sec(kind))), 1));
}

static std::string _refusal_text(std::string_view refusal)
{
    // These are the codes from throw_refusal(). An unknown one gives an empty text, for which
    // _show_hint() shows nothing.
    if (refusal == "cooldown")
        return _wait(ReactionPace::THROW);
    if (refusal == "target_limit")
        return tr("Laisse-le respirer un peu");
    return refusal == "target" ? tr("Vise un adversaire") : "";
}

bool MatchReactions::_send(const std::string& key, int target)
{
    if (_reactions().try_send(key, target))
        return true;
    // The refusal may mean that reactions have become unavailable. Then the button is disabled and
    // the wheel closed, and no hint is needed.
    _refresh();
    if (_reactions().is_available())
        _show_hint(_why_not(*ReactionCatalog::resolve(key), target));
    return false;
}

std::string MatchReactions::_why_not(const Reaction& reaction, int target) const
{
    // The general pace is checked first because it holds for any kind; only then do the limits of
    // throws and of moves matter.
    if (!_reactions().can_send_now())
        return tr("Un instant…");
    if (reaction.needs_target())
        return _refusal_text(_reactions().throw_refusal(target));
    return reaction.kind == Reaction::ANIM && _reactions().cooldown_remaining_sec(ReactionPace::ANIM) > 0
        ? _wait(ReactionPace::ANIM)
        : "";
}

void MatchReactions::_begin_aim(const std::string& key)
{
    // This and the lack of targets are checked while the wheel is still open, so that the hint
    // appears on it and the player can choose something else.
    if (_reactions().cooldown_remaining_sec(ReactionPace::THROW) > 0)
        return _show_hint(_wait(ReactionPace::THROW));
    const auto targets = _throw_aim.targets();
    if (targets.empty())
        return _show_hint(tr("Personne à viser"));
    _wheel.close();
    // With a single possible target there is nothing to choose, so the throw is sent at once.
    if (targets.size() == 1) {
        _send(key, targets[0]);
        return;
    }
    _show_hint(tr("Touche un adversaire : sa pastille ou son camp"));
    _throw_aim.begin(key);
}

/// Shows the text on the wheel or the tray if one is open, or else next to the button.
void MatchReactions::_show_hint(const std::string& text)
{
    // The old bubble goes even if the new text is empty, so an empty text clears the hint.
    if (_hint)
        _hint->queue_free();
    if (text.empty())
        return;
    if (_wheel.is_open())
        _wheel.show_hint(text);
    else if (_tray.is_open())
        _tray.show_hint(text);
    else
        _hint = ReactionBubble::explain(*this, text, _place_of_button());
}

void MatchReactions::_explain_rejection(const std::string& reason)
{
    // The reason doesn't say which cooldown was meant, so it is derived from the last reaction. If
    // that can't be resolved, the one for throws is shown. Reasons not listed below give no hint.
    const auto last = ReactionCatalog::resolve(_reactions().get_last_key());
    if (reason == "reaction_cooldown")
        _show_hint(_wait(last && last->kind == Reaction::ANIM ? ReactionPace::ANIM : ReactionPace::THROW));
    else if (reason == "reaction_target_limit")
        _show_hint(_refusal_text("target_limit"));
    else if (reason == "reaction_not_owned")
        _show_hint(tr("Cette réaction n'est pas encore à toi"));
    else if (reason == "reaction_bad_target")
        _show_hint(tr("Ce joueur ne peut plus être visé"));
}

// ---------------------------------------------------------------------------------------------------------------------

/// Reveals the rail first if it is hidden. Doesn't disturb a player who is already choosing a reaction.
Task<> MatchReactions::_suggest(std::string key)
{
    constexpr double UNTIL_THERE = 0.3;
    auto& rail = _hud.rail().auto_hide;
    if (rail.is_retracted()) {
        rail.reveal();
        co_await seconds(UNTIL_THERE);
        // During the wait, the suggestion may have been used, cleared or replaced, so the pill
        // appears only if the same key is still current.
        const auto& current = service<ReactionSuggester>().get_suggestion();
        if (!current || current->key != key)
            co_return;
    }
    // The resting place of the button is used, so the pill is placed correctly even if the rail is
    // still moving.
    if (_button.is_shown() && !_wheel.is_open() && !_tray.is_open())
        _suggestion_pill.show_for(key, _place_of_button(), _hud.free_band());
}
