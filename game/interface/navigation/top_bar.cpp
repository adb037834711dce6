/*
 * Builds the bar and fits it to the orientation, the safe area, the wallet and the length of the
 * title. `_lay_out` is the centre: it places the wallet first, then computes offsets, margins and
 * gaps, and finally lets `_fit_back_label` divide the width. The back label takes two steps:
 * `_refresh_back_label` chooses the text and stores it in `_destination`, and `_fit_back_label`
 * decides whether there is room to show it.
 */
#include "game/interface/navigation/top_bar.h"
#include "engine/scene/scenes.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"

static constexpr float WALLET_ROW_GAP = 8;

void Slot::children_change()
{
    Row::children_change();
    // Without children `any_of` is false, which hides an empty slot. A slot whose children are all
    // hidden disappears too.
    set_visible(std::ranges::any_of(own_children(), &Node::is_visible));
}

static Column& _title_column(Row& row)
{
    auto& column = add_part<Column>(row, "TitleColumn", 0);
    // The column takes the width that the other parts leave, so the title is what shrinks when
    // space runs short.
    column.set_horizontal(Align::FILL, 1);
    column.set_vertical(Align::CENTER);
    return column;
}

// The members are references that are set in the order of their declaration: `_row` needs
// `_margin`, and the parts need `_row`. That order is also the order of the parts in the row.
// `_subtitle` reaches the title's column through `_title.parent()`, so it has to come after
// `_title`.
TopBar::TopBar(std::string title, std::string subtitle)
    : _surface(add_part<Panel>(*this, "Surface", "BarPanel")),
      _scrim(add_part<Panel>(*this, "Scrim", "ScrimHudTop")),
      _margin(add_part<Margin>(*this, "Margin")),
      _row(add_part<Row>(_margin, "Row")),
      _back(add_part<IconButton>(_row, "BackButton", "back", "BackButton")),
      _lead(add_part<Slot>(_row, "Lead")),
      _indent(_row.add<Control>()),
      _title(add_part<Label>(_title_column(_row), "TitleLabel", "", "TitleM")),
      _subtitle(add_part<Label>(*_title.parent(), "SubtitleLabel", "", "Caption")),
      _audio(add_part<Row>(_row, "AudioControls")),
      _actions(add_part<Slot>(_row, "Actions")),
      _wallet_row(add_part<Row>(*this, "WalletRow"))
{
    place(anchors::TOP_WIDE, {0, 0, 0, HEIGHT_PORTRAIT});
    for (Control* full : std::initializer_list<Control*>{&_surface, &_scrim, &_margin})
        full->place(anchors::FULL);
    for (Control* part : std::initializer_list<Control*>{&_back, &_lead, &_audio, &_actions})
        part->set_vertical(Align::CENTER);
    _title.set_cut(true);
    _subtitle.set_cut(true);
    _wallet_row.set_packing(Align::END);
    // A part that grows, such as the actions, takes width from the title, so the label has to be
    // fitted again.
    _row.minimum_size_changed.connect(this, &TopBar::_fit_back_label);
    _indent.set_minimum_size({2, 0});
    _audio.hide();
    _back.pressed.connect(this, &TopBar::_go_back);
    set_title(std::move(title));
    set_subtitle(std::move(subtitle));
    set_background(SURFACE);
}

void TopBar::enter()
{
    // Repeated on entering because the history can't be asked outside the tree. A label computed
    // in the constructor's time would stay empty.
    _refresh_back_label();
    Responsive::bind(this, &TopBar::_lay_out);
}

void TopBar::set_title(std::string title)
{
    _title.set_text(std::move(title));
    _fit_back_label();
}

void TopBar::set_subtitle(std::string subtitle)
{
    set_optional_text(_subtitle, std::move(subtitle));
}

void TopBar::set_background(Background background)
{
    // `NONE` matches neither line and hides both.
    _surface.set_visible(background == SURFACE);
    _scrim.set_visible(background == SCRIM);
}

void TopBar::cover_content(float share)
{
    _surface.set_opacity(share);
}

void TopBar::set_show_audio(bool show_audio)
{
    _audio.set_visible(show_audio);
}

void TopBar::add_action(std::unique_ptr<Control> action)
{
    _actions.add_child(std::move(action));
}

// ---------------------------------------------------------------------------------------------------------------------
// Back button

void TopBar::set_show_back(bool show_back)
{
    _back.set_visible(show_back);
    _lay_out();
}

void TopBar::set_auto_back(bool auto_back)
{
    _auto_back = auto_back;
    _refresh_back_label();
}

void TopBar::set_back_label(std::string label)
{
    _back_label = std::move(label);
    _refresh_back_label();
}

void TopBar::_refresh_back_label()
{
    const auto* nav = _auto_back && is_in_tree() ? find_service<NavStack>() : nullptr;
    // A label set by the screen wins. Without one, the history names the destination. If there is
    // neither, `_destination` becomes empty.
    _destination = !_back_label.empty() || !nav ? _back_label : nav->destination_label();
    _fit_back_label();
}

/// Hides the button's label where it would cut the title, which matters more. On phones, an avatar beside the button
/// leaves no space for the label either. A title that is still slightly too long becomes smaller.
void TopBar::_fit_back_label()
{
    constexpr float LEAST_SCALE = 0.85f;
    const bool has_avatar = _lead.is_visible() && Responsive::is_compact() && !Responsive::is_landscape();
    // Each run starts again from the full label and the normal text size. Otherwise the result of
    // the last run would distort the measurement, and the label could not return once there is
    // room.
    _back.set_text(has_avatar ? "" : _destination);
    _title.clear_override<float>("text_size");
    const Sides insets = Responsive::safe_insets();
    const float available_width = size().x - insets.left - insets.right - 2 * Responsive::bar_margin();
    // The share of its natural width that the title can have. With 300 available, 120 taken by the
    // other parts and a title of 200, it is 180 / 200 = 0.9. This is a function because it is
    // needed twice: with the label and, after its removal, without.
    const auto scale_needed = [&] {
        const float beside_title = _row.minimum_width() - static_cast<Control*>(_title.parent())->minimum_width();
        return (available_width - beside_title) / _title.natural_width();
    };
    // Before the bar has a width there is nothing to measure, so the label stays for now.
    if (size().x <= 0 || scale_needed() >= 1)
        return;
    _back.set_text("");
    // If removing the label frees 60 in that example, the scale is 1.2 and the text keeps its
    // size. If it frees nothing, 0.9 turns a text size of 24 into 21. Below `LEAST_SCALE` the size
    // stays normal and the title is cut instead.
    if (const float scale = scale_needed(); scale < 1 && scale >= LEAST_SCALE)
        _title.override_theme("text_size", std::floor(scale * _title.theme_number("text_size")));
}

void TopBar::_go_back()
{
    // Going back may free the screen together with this bar, so `self` is checked before the
    // signal is emitted.
    const Weak<TopBar> self(this);
    if (auto* nav = _auto_back ? find_service<NavStack>() : nullptr)
        nav->back_requested();
    if (self)
        back_pressed.emit();
}

// ---------------------------------------------------------------------------------------------------------------------
// Layout

float TopBar::_wallet_row_height() const
{
    // Also called before the wallet has been moved to its own row.
    const bool has_own_row = _wallet && _shows_wallet && !Responsive::is_landscape();
    // A wallet 41.5 high gives 42 + 8 = 50. In landscape it shares the main row and adds nothing.
    return has_own_row ? std::ceil(_wallet->minimum_size().y) + WALLET_ROW_GAP : 0;
}

float TopBar::height() const
{
    return Responsive::pick(HEIGHT_PORTRAIT, HEIGHT_LANDSCAPE) + _wallet_row_height();
}

void TopBar::set_show_wallet(bool show_wallet)
{
    _shows_wallet = show_wallet;
    _lay_out();
}

void TopBar::_place_wallet()
{
    // `_wallet` is emptied before the node is queued for deletion, so nothing here measures or
    // moves it in the meantime.
    if (!_shows_wallet && _wallet)
        std::exchange(_wallet, {})->queue_free();
    const bool has_own_row = _shows_wallet && !Responsive::is_landscape();
    _wallet_row.set_visible(has_own_row);
    if (!_shows_wallet)
        return;
    Row& target = has_own_row ? _wallet_row : _row;
    // Built when first needed. After a rotation, the same wallet moves to the other row and keeps
    // its state.
    if (!_wallet && scenes::exists(WALLET_SCENE)) {
        auto wallet = scenes::build(WALLET_SCENE);
        // The pointer is taken before `add_child` receives ownership.
        _wallet = dynamic_cast<Control*>(wallet.get());
        if (_wallet)
            _wallet->minimum_size_changed.connect(this, &TopBar::_lay_out);
        target.add_child(std::move(wallet));
    } else if (_wallet && _wallet->parent() != &target)
        _wallet->move_to(target);
}

void TopBar::_lay_out()
{
    // Has to come first: in landscape the wallet counts towards the minimum size of `_row`, which
    // is read below.
    _place_wallet();
    const float base = Responsive::pick(HEIGHT_PORTRAIT, HEIGHT_LANDSCAPE);
    const float extra = _wallet_row_height();
    const Sides insets = Responsive::safe_insets();
    // Centres the row in the base height: 72 with a row of 40 leaves 16 above and below. A taller
    // row gets 0, not a negative margin.
    const float vertical = std::max(std::round((base - _row.minimum_size().y) / 2), 0.f);
    const float lateral = Responsive::bar_margin();
    set_offsets({0, 0, 0, base + extra + insets.top});
    _margin.set_margins({lateral, vertical, lateral, vertical + extra});
    // With a top inset of 30, a base of 72 and an extra of 50, the bar is 152 high and the
    // wallet's row runs from 102 to 144. The remaining 8 are the gap beneath it. Without a wallet,
    // `extra` is 0 and `max` keeps the row's height from becoming negative.
    const float below = insets.top + base;
    _wallet_row.place(anchors::TOP_WIDE,
        {lateral + insets.left, below, -lateral - insets.right, below + std::max(0.f, extra - WALLET_ROW_GAP)});
    for (Row* row : {&_row, &_lead, &_audio, &_actions, &_wallet_row})
        row->set_gap(Responsive::bar_separation());
    _indent.set_visible(!_back.is_visible() && !_lead.is_visible() && Responsive::is_compact());
    _fit_back_label();
    if (std::exchange(_announced_height, height()) != _announced_height)
        height_changed.emit();
}
