#pragma once
#include "engine/world/meshes/mesh.h"
#include "game/ludo/rules/board_config.h"
#include "game/table/board/pawns/pawn_figure.h"

class PawnController;

/// What a seat's pawns wear: without a mesh, their own looks.
struct PawnSkin {
    std::shared_ptr<Mesh> mesh;
    std::shared_ptr<Material> accent; ///< of its second surface
};

/// What all pawns of a seat tell at once.
struct SeatEmote {
    std::string id;
    std::string move; ///< see PawnEmoteMoves
    std::string prop; ///< an emoji that floats over them meanwhile, or nothing
};

/// What the pawns of a seat do together, beside playing: they change their looks, and tell what their player feels.
/// Whatever would cut into a move or a capture waits until it is over; of each kind, a seat's last wish counts.
class SeatGestures : public Node {
public:
    /// The group of effects that play under a pawn's socket: its seat makes no other gesture meanwhile.
    static constexpr std::string_view EMOTE_EFFECTS = "emote_effects";

    explicit SeatGestures(PawnController& pawns) : _pawns(pawns) { }

    // Looks
    /// At once and without a show, for the start of a match. Nothing without a mesh.
    void set_player_skin_mesh(int player, const PawnSkin& skin);
    /// False when it has to wait.
    bool swap_player_skin(int player, PawnSkin skin, bool animate = true);
    bool has_pending_skin_swap(int player) const { return _seats[std::size_t(player)].next_skin.has_value(); }
    const PawnSkin& get_seat_skin(int player) const { return _seats[std::size_t(player)].skin; }
    Signal<int> skin_swapped; ///< player

    // Emotes
    /// False when it has to wait.
    bool play_seat_emote(int player, SeatEmote emote);
    bool has_pending_seat_emote(int player) const { return _seats[std::size_t(player)].next_emote.has_value(); }
    bool is_seat_emote_playing(int player) const;
    Signal<int, std::string> seat_emote_started; ///< player, id

    /// That pawn has something else to do.
    void stop_emote(int pawn_id);
    /// It changes its looks or plays an emote.
    bool is_performing(int pawn_id) const;
    /// Forgets all wishes and looks.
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
    void _play_wishes(int player);
    Task<> _play_when_quiet();

    PawnController& _pawns;
    std::array<Seat, BoardConfig::PLAYER_COUNT> _seats;
    std::array<Tween, 16> _emotes, _changes; ///< by pawn
    Task<> _waiting;
};
