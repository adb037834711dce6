#pragma once
#include "engine/world/meshes/mesh.h"
#include "game/ludo/rules/board_config.h"
#include "game/table/board/pawns/pawn_figure.h"

class PawnController;

/// The skin of a seat's pawns. Without a mesh, they have their plain look.
struct PawnSkin {
    std::shared_ptr<Mesh> mesh;
    std::shared_ptr<Material> material; ///< of its second surface
};

/// An emote that all pawns of a seat perform together.
struct SeatEmote {
    std::string id;
    std::string move; ///< see PawnEmoteMoves
    std::string prop; ///< emoji or picture that floats over the pawns meanwhile, or ""
};

/// Changes the skin of a seat's pawns, and plays their emotes. Requests that would interrupt a move or a capture wait
/// until it is over. Of several waiting requests of one kind, only the seat's last counts.
class SeatGestures : public Node {
public:
    /// The group of effects that play below a pawn's socket. Its seat starts no other gesture meanwhile.
    static constexpr std::string_view EMOTE_EFFECTS = "emote_effects";

    explicit SeatGestures(PawnController& pawns) : _pawns(pawns) { }

    // Skins
    /// Changes the skin at once and without animation, for the start of a match. Does nothing if `skin` has no mesh.
    void set_player_skin_mesh(int player, const PawnSkin& skin);
    /// Returns false if the change has to wait.
    bool swap_player_skin(int player, PawnSkin skin, bool animate = true);
    bool has_pending_skin_swap(int player) const { return _seats[std::size_t(player)].next_skin.has_value(); }
    const PawnSkin& get_seat_skin(int player) const { return _seats[std::size_t(player)].skin; }
    Signal<int> skin_swapped; ///< player

    // Emotes
    /// Returns false if the emote has to wait.
    bool play_seat_emote(int player, SeatEmote emote);
    bool has_pending_seat_emote(int player) const { return _seats[std::size_t(player)].next_emote.has_value(); }
    bool is_seat_emote_playing(int player) const;
    Signal<int, std::string> seat_emote_started; ///< player, id

    /// Call when the pawn starts to do something else.
    void stop_emote(int pawn_id);
    /// True while the pawn changes its skin or plays an emote.
    bool is_performing(int pawn_id) const;
    /// Forgets all skins and pending requests.
    void reset();

private:
    struct SkinSwap {
        PawnSkin skin;
        bool animate;
    };
    struct Seat {
        PawnSkin skin;
        std::optional<SkinSwap> next_skin;
        std::optional<SeatEmote> next_emote;
        Weak<Node3D> prop;
    };

    void ready() override;
    bool _may_swap_skin(int player) const;
    bool _may_play_emote(int player) const;
    Task<> _swap_skin(int player, SkinSwap swap);
    void _dress(PawnFigure& pawn, int player);
    void _play_emote(int player, const SeatEmote& emote);
    float _room_around(const PawnFigure& pawn) const;
    void _start_pending(int player);
    Task<> _play_when_quiet();

    PawnController& _pawns;
    std::array<Seat, BoardConfig::PLAYER_COUNT> _seats;
    std::array<Tween, 16> _emotes, _changes; ///< by pawn id
    Task<> _waiting;
};
