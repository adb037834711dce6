/*
 * Shows the stake tables and gives the player's choice to the caller that waits for it. Opening
 * resets the dialog and starts a load, whose reply fills the table list; the rows are built from
 * that list, the balance and the party size. A choice is only stored at first, and closing the
 * dialog reports it.
 */
#include "game/prizes/stakes/stake_tables_modal.h"
#include "engine/base/amount.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/analytics_manager.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/remote_config.h"
#include "game/interface/theme/icons/currency_icons.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/interface/widgets/motion/button_juice.h"

static Label& _add_balance(Box& content)
{
    auto& line = add_part<Row>(content, "BalanceRow", 8.f);
    line.set_horizontal(Align::CENTER);
    line.add<GlyphBox>("coin", 24.f);
    return add_part<Label>(line, "BalanceLabel", "", "TitleS");
}

// The balance must be built first, because its initialiser calls `lay_out` and the next two add to
// `content_box()`.
StakeTablesModal::StakeTablesModal()
    : _balance(_add_balance(lay_out(440))),
      _status(add_part<Label>(*content_box(), "StatusLabel", "", "BodyM")),
      _rows(add_part<Tray>(*content_box(), "Tables", 16.f))
{
    hide();
    set_header("Tables à mise");
    auto& rule = content_box()->add<Label>(RULE_TEXT, "Caption");
    for (Label* text : {&_status, &rule}) {
        text->set_wrap(true);
        text->set_text_align(HorizontalAlign::CENTER);
    }
}

void StakeTablesModal::ready()
{
    // The balance decides which tables the player can afford, so a change rebuilds the rows. With
    // no rows, the status text stays as it is.
    service<EconomyManager>().balance_changed.connect(this, [this](int coins) {
        _show_balance(coins);
        if (is_visible() && get_row_count() > 0)
            _show_tables();
    });
}

void StakeTablesModal::open(int party_size)
{
    // The size is also the key to the prizes in `prize_for`, so it stays from 2 to 4: 1 becomes 2,
    // and 6 becomes 4.
    _party_size = std::clamp(party_size, 2, 4);
    _tables = Json::array();
    _rows.free_children();
    _chosen.clear();
    _show_balance(service<EconomyManager>().get_coins());
    _show_status("Chargement des tables…");
    show();
    _load();
}

Task<std::string> StakeTablesModal::choose(int party_size)
{
    // Opening doesn't wait for the tables. The answer comes from `_dismiss`, whether or not they
    // have loaded.
    open(party_size);
    co_return co_await _answered;
}

Task<> StakeTablesModal::_load()
{
    // Closing the dialog ends its loads. The check before each change to the dialog keeps a late
    // reply from altering one that has closed.
    const auto load = _loads.begin();
    auto& transport = service<BackendTransport>();
    if (!co_await transport.ensure_authenticated_async()) {
        if (load.is_current())
            _show_status("Connexion au serveur impossible.");
        co_return;
    }
    const Json reply = co_await transport.fetch_stake_tables_async();
    if (load.is_current())
        apply_server_reply(reply);
}

void StakeTablesModal::apply_server_reply(const Json& reply)
{
    // The server's own message goes before the configured one; a message of spaces only counts as
    // empty.
    if (text_in(reply, "error") == RemoteConfig::FEATURE_DISABLED_ERROR) {
        const std::string message = trimmed(text_in(reply, "message"));
        return _show_status(message.empty() ? service<RemoteConfig>().disabled_message("stakes") : message);
    }
    if (!bool_in(reply, "ok"))
        return _show_status("Tables indisponibles pour le moment. Réessaie dans un instant.");
    _tables = list_in(reply, "tables");
    // This comes before the rows, which compare their stakes with `_coins`. A reply without a
    // balance keeps the known one.
    _show_balance(int32_in(reply, "coins", _coins));
    _show_tables();
}

// ---------------------------------------------------------------------------------------------------------------------
// Tables

int StakeTablesModal::prize_for(const Json& table) const
{
    // Prizes are keyed by party size as text: with {"2": 180, "4": 360} and 4 players, the result
    // is 360.
    return int32_in(dictionary_in(table, "prizes"), std::to_string(_party_size));
}

int StakeTablesModal::get_row_count() const
{
    // `_add_row` makes one `Row` per table, so their number is the number of tables shown.
    return int(_rows.all<Row>().size());
}

void StakeTablesModal::_show_status(std::string text)
{
    set_optional_text(_status, std::move(text));
    // Status and rows take turns: an empty text hides the label and brings the rows back.
    _rows.set_visible(!_status.is_visible());
}

void StakeTablesModal::_show_balance(int coins)
{
    _coins = coins;
    _balance.set_text(tr("%d pièces", amount_text(coins)));
}

void StakeTablesModal::_show_tables()
{
    _rows.free_children();
    for (const Json& table : _tables)
        if (!text_in(table, "id").empty() && int32_in(table, "amount") > 0)
            _add_row(table);
    // Tables without an id or a positive stake were skipped, so the rows are counted rather than
    // the entries of `_tables`.
    _show_status(get_row_count() > 0 ? "" : "Aucune table ouverte pour le moment.");
    ButtonJuice::attach(_rows);
}

void StakeTablesModal::_add_row(const Json& table)
{
    constexpr float NARROW = 340; // below this width, a name and a button don't fit side by side
    // With 320 coins, a stake of 500 leaves 180 missing, and the button says so and is disabled.
    // At 0 or less, the player can afford it.
    const int amount = int32_in(table, "amount"), missing = amount - _coins;
    auto& row = _rows.add<Margin>(12.f).add<Column>(4);
    auto& line = row.add<Row>(12.f);
    line.set_direction(interface().size().x < NARROW ? Box::COLUMN : Box::ROW);
    auto& name = line.add<Label>(text_in(table, "name", "Table"), "TitleS");
    name.set_horizontal(Align::FILL, 1);
    name.set_wrap(true);
    row.add<Label>(tr("Mise %d · le vainqueur gagne %d", amount_text(amount), amount_text(prize_for(table))), "Caption")
        .set_wrap(true);
    auto& button = add_part<Button>(line, "StakeButton",
        missing > 0 ? tr("Il manque %d", amount_text(missing)) : tr("MISER %d", amount_text(amount)), "CtaSecondary");
    button.set_minimum_size({156, 0}); // the same width for all
    for (Control* part : {static_cast<Control*>(&name), static_cast<Control*>(&button)})
        part->set_vertical(Align::CENTER);
    if (missing > 0) {
        button.set_disabled(true);
        row.set_opacity(0.6f);
        return;
    }
    button.set_icon(CurrencyIcons::coin());
    button.override_theme("icon_size", 20.f);
    // The handler keeps its own copy of the table, so it doesn't depend on `_tables`, which a
    // later reply replaces.
    button.pressed.connect(this, [this, table] { _choose(table); });
}

void StakeTablesModal::_choose(const Json& table)
{
    const std::string id = text_in(table, "id");
    service<AnalyticsManager>().log_event(
        "stake_table_chosen", {{"table", id}, {"amount", int32_in(table, "amount")}, {"size", _party_size}});
    // The id must be stored before the dialog closes, because `_dismiss` reads it.
    _chosen = id;
    dismiss();
}

void StakeTablesModal::_dismiss()
{
    _loads.end_all();
    hide();
    // Taking the id out keeps the next close from reporting it again. `_answered` is emitted even
    // without a choice, so that `choose` can finish.
    const std::string id = std::exchange(_chosen, "");
    if (!id.empty())
        table_chosen.emit(id);
    _answered.emit(id);
}
