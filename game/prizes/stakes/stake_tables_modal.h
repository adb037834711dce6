#pragma once
#include "engine/base/flow.h"
#include "engine/base/json.h"
#include "game/interface/widgets/dialogs/modal_base.h"

class Tray;

/// Lists the tables that are open on the back end, with their stake and prize, and lets the player choose one that they
/// can afford.
class StakeTablesModal : public ModalBase {
public:
    static constexpr char RULE_TEXT[] = "Chacun pose la même mise, le vainqueur empoche le pot.\n"
                                        "Quitter le salon avant le départ rend la mise ; abandonner la partie la perd.";

    StakeTablesModal();
    /// Opens the dialog. `party_size` is the number of players at a table.
    void open(int party_size);
    /// Opens the dialog and returns the id of the chosen table, or "" if the player closes it without choosing.
    Task<std::string> choose(int party_size);
    void apply_server_reply(const Json& reply);

    /// Returns what the winner of that table gets, or 0 if the back end doesn't say.
    int prize_for(const Json& table) const;
    int get_row_count() const;

    Signal<std::string> table_chosen; ///< the table's id

protected:
    void _dismiss() override;

private:
    void ready() override;
    Task<> _load();
    void _show_status(std::string text);
    void _show_balance(int coins);
    void _show_tables();
    void _add_row(const Json& table);
    void _choose(const Json& table);

    Label& _balance;
    Label& _status;
    Tray& _rows;
    int _party_size = 4, _coins = 0;
    Json _tables = Json::array();
    Generation _loads;
    std::string _chosen; ///< the chosen table's id, until the dialog has closed
    Signal<std::string> _answered;
};
