#pragma once
#include "engine/base/flow.h"
#include "engine/base/json.h"
#include "game/interface/widgets/dialogs/modal_base.h"

class Tray;

/// Shows the tables that the back end has open, what each costs and what its winner takes, and lets the player choose
/// one that he can afford.
class StakeTablesModal : public ModalBase {
public:
    static constexpr char RULE_TEXT[] = "Chacun pose la même mise, le vainqueur empoche le pot.\n"
                                        "Quitter le salon avant le départ rend la mise ; abandonner la partie la perd.";

    StakeTablesModal();
    void open(int party_size);
    /// Opens it and waits for the id of a table; "" when the player closes it without.
    Task<std::string> choose(int party_size);
    void apply_server_reply(const Json& reply);

    /// What the winner takes there; 0 when it isn't said.
    int prize_for(const Json& table) const;
    int get_row_count() const;

    Signal<std::string> table_chosen;

protected:
    void _dismiss() override;

private:
    void ready() override;
    Task<> _load();
    void _show_status(std::string text);
    void _show_balance(int coins);
    void _show_tables();
    void _add_row(const Json& table);
    void _take(const Json& table);

    Label& _balance;
    Label& _status;
    Tray& _rows;
    int _party_size = 4, _coins = 0;
    Json _tables = Json::array();
    Generation _loads;
    std::string _chosen; ///< until the dialog has closed
    Signal<std::string> _answered;
};
