#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/containers.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/check_box.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/dialogs/abilities.h"
#include "game/interface/widgets/dialogs/modal_base.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/part.h"

class PlayerHUD;

/// Shows one tip at a time. Its title appears for a moment as a toast. A tap on the toast opens a card with the whole
/// text. A tap elsewhere closes the toast, and also has its usual effect. Tips without a rule are short, so their toast
/// contains the whole text.
class TutorialPopup : public Control, public Closable {
public:
    static constexpr float MAX_WIDTH = 320, LEFT_INSET = 72, RIGHT_GUTTER = 16, TOP_MARGIN = 180;
    static constexpr float TOAST_MAX_WIDTH = 360, SLIDE_OFFSET = 24;
    static constexpr double ENTER_DURATION = 0.25, TOAST_DURATION = 4;
    /// Seconds after the end of a toast in which a tap at its place is ignored, as it was meant for the toast.
    static constexpr double GRACE = 0.5;

    TutorialPopup();
    /// Replaces a visible tip without emitting `closed`. `rule_topic` is where the rule book explains more.
    void open(std::string concept_id, std::string title, std::string body, std::string rule_topic = "",
        std::string icon_name = "");
    /// Toasts keep clear of the HUD's players and dice.
    void stand_over(PlayerHUD& hud);
    void expand();
    bool is_toast_showing() const { return is_visible() && _toast.is_visible(); }
    /// Empty if there is no toast.
    Rect toast_rect() const { return is_toast_showing() ? _toast_rect : Rect(); }
    Signal<> toast_moved; ///< also emitted when the toast appears or disappears
    void confirm(bool dont_show_again = false);
    void close() override;
    bool has_rule_link() const { return _rule.is_visible(); }
    void press_rule();

    /// Emitted whenever a tip closes, with its id and whether the player never wants to see it again.
    Signal<std::string, bool> closed;
    /// Emitted after `closed` if the player wants to read the rule.
    Signal<std::string> rule_requested;

protected:
    void ready() override;
    void resize() override { _fit(); }

private:
    bool _on_press(Vec2 point);
    void _enter(Control& part, Vec2 from);
    void _fit();
    void _fit_toast();
    Rect _toast_place() const;

    std::string _concept_id, _rule_topic;
    Timer _toast_timer, _grace;
    Weak<PlayerHUD> _hud;
    Rect _toast_rect;

    Button& _toast = add_part<Button>(*this, "Toast", "", "CardHighlight");
    Row& _toast_row = _toast.add<Margin>(Sides::both(16, 8)).add<Row>(12);
    GlyphBox& _toast_icon = add_part<GlyphBox>(_toast_row, "ToastIcon");
    Column& _toast_texts = _toast_row.add<Column>(2);
    Label& _toast_label = add_part<Label>(_toast_texts, "ToastLabel");
    Label& _toast_body = add_part<Label>(_toast_texts, "ToastBody", "", "BodyS");
    GlyphBox& _more = _toast_row.add<GlyphBox>("chevron");

    PanelBox& _card = add_part<PanelBox>(*this, "Card");
    Column& _column = _card.add<Margin>(4.f).add<Column>(12);
    Row& _head = _column.add<Row>(12);
    GlyphBox& _title_icon = add_part<GlyphBox>(_head, "TitleIcon", "", 32.f, "accent_primary");
    Label& _title = add_part<Label>(_head, "TitleLabel", "", "TitleS");
    ModalScroll& _scroll = _column.add<ModalScroll>();
    Label& _body = add_part<Label>(_scroll, "BodyLabel", "", "BodyM");
    CheckBox& _dont_show = add_part<CheckBox>(_column, "DontShowCheck", "Ne plus me le dire");
    Row& _actions = _column.add<Row>(8);
    Button& _rule = add_part<Button>(_actions, "RuleButton", "La règle", "CtaTertiary");
    Button& _confirm = add_part<Button>(_actions, "ConfirmButton", "Compris", "CtaPrimary");
};
