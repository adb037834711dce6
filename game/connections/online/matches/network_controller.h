#pragma once
#include "engine/scene/node.h"

class TurnManager;

/// Drives the turn engine of an online match by what the back end says, and takes the player home when the match ends
/// for him without a result. A node of every match scene; offline, nothing comes.
class NetworkController : public Node {
public:
    /// The notice for whom it took out of his match.
    static constexpr char CONNECTION_LOST[] = "Connexion perdue.";

    void setup(TurnManager& turn_manager);

private:
    void leave() override;
    void _on_player_left(int seat, const std::string& reason);
    void _on_connection_lost();
    Task<> _return_to_menu(std::string why);

    std::string _match_id; ///< which the scene shows
    bool _is_decided = false;
};
