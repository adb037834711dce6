#include "game/home/menus/setup/match_setup_summary.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/home/menus/setup/match_setup_kit.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/ingredients.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/part.h"

MatchSetupSummary::MatchSetupSummary()
    : _caption(MatchSetupKit::add_caption(*this, "SummaryCaption", "TA PARTIE")),
      _pills(add_part<Flow>(*this, "Pills")),
      _strip(add_part<ScrollView>(*this, "PillsRow", ScrollView::HORIZONTAL)),
      _row(_strip.add<Row>(6.f))
{
    set_name("MatchSetupSummary");
    _strip.set_bar(false);
    _strip.set_minimum_size({0, TOUCH});
    _strip.hide();
    _strip.scrolled.connect(this, &MatchSetupSummary::queue_redraw);
    _strip.range_changed.connect(this, &MatchSetupSummary::queue_redraw);
}

void MatchSetupSummary::ready()
{
    Responsive::bind(this, [this] { _set_compact(!Responsive::is_landscape()); });
}

void MatchSetupSummary::_set_compact(bool compact)
{
    _is_compact = compact;
    _caption.set_visible(!compact);
    _pills.set_visible(!compact);
    _strip.set_visible(compact);
    for (const auto& [key, pill] : _pills_by_key) {
        pill->move_to(compact ? static_cast<Node&>(_row) : _pills);
        _style(*pill);
    }
}

/// Fades out the end of the line if it can be scrolled further.
void MatchSetupSummary::draw_over(Canvas& canvas)
{
    constexpr float LONGEST = 36;
    const float hidden = _strip.largest_offset().x - _strip.offset().x;
    if (!_is_compact || hidden <= 0)
        return;
    const Vec2 end = _strip.position() + _strip.size();
    const float left = end.x - std::min(hidden, LONGEST), top = _strip.position().y;
    const Color card = ink::SURFACES[1], clear = card.with_alpha(0);
    const CanvasVertex corners[] = {
        {{left, top}, {}, clear}, {{end.x, top}, {}, card}, {end, {}, card}, {{left, end.y}, {}, clear}};
    canvas.triangles(corners, std::array<std::uint16_t, 6>{0, 1, 2, 0, 2, 3});
}

void MatchSetupSummary::_style(Button& pill) const
{
    const Sides margin = Sides::both(_is_compact ? 9 : 14, 12);
    const auto box = [&](float light, float line) {
        return padded(bordered(ink::WHITE.with_alpha(light), ink::WHITE.with_alpha(line), 999, 1), margin);
    };
    pill.override_theme("normal", box(0.07f, 0.16f));
    pill.override_theme("hover", box(0.13f, 0.3f));
    pill.override_theme("pressed", box(0.18f, 0.3f));
    pill.override_theme("text_size", 14.f);
    pill.override_theme("icon", Tokens::color("accent_primary"));
}

Button& MatchSetupSummary::_add_pill(const std::string& key)
{
    auto& pill = add_part<Button>(_is_compact ? static_cast<Node&>(_row) : _pills, "Pill_" + key, "", "FlatButton");
    _style(pill);
    pill.set_minimum_size(Vec2(TOUCH));
    pill.set_text_align(HorizontalAlign::LEFT);
    pill.set_translated(false); // its text consists of translated parts
    pill.pressed.connect(this, [this, key] { pill_pressed.emit(key); });
    _pills_by_key.emplace_back(key, &pill);
    return pill;
}

void MatchSetupSummary::set_pill(const std::string& key, std::string_view icon_name, std::string text)
{
    Button* found = pill(key);
    Button& changed = found ? *found : _add_pill(key);
    changed.set_tooltip(text);
    IconCatalog::decorate_button(changed, std::move(text), icon_name, 18);
}

Button* MatchSetupSummary::pill(const std::string& key) const
{
    const auto found = std::ranges::find(_pills_by_key, key, [](const auto& entry) { return entry.first; });
    return found == _pills_by_key.end() ? nullptr : found->second;
}

std::string MatchSetupSummary::pill_text(const std::string& key) const
{
    const Button* found = pill(key);
    return found ? found->text() : "";
}
