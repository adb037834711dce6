#pragma once
#include "engine/scene/node.h"

class TurnManager;

/// Passes the back end's messages to the turn engine of an online match, and takes the player to the home screen if the
/// match ends for them without a result. A node of every match scene; without effect offline.
class NetworkController : public Node {
public:
    /// The notice for a player who was taken out of a match.
    static constexpr char CONNECTION_LOST[] = "Connexion perdue.";

    void setup(TurnManager& turn_manager);

private:
    void leave() override;
    void _on_player_left(int seat, const std::string& reason);
    void _on_connection_lost();
    Task<> _return_to_menu(std::string why);

    std::string _match_id; ///< the match that the scene shows
    bool _is_decided = false; ///< the match has ended with a result, which the player is looking at
};
