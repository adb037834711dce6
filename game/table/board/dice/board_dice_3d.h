#pragma once
#include "engine/base/random.h"
#include "game/ludo/match/dice_roll_timing.h"
#include "game/ludo/rules/few.h"
#include "game/table/board/dice/die.h"

class CameraRig;
class Tree;

/// The match's dice. They lie at the side of the player who is to roll, are thrown over the board, and on the other
/// side bounce, roll and settle on the values that the match has decided.
///
/// The dice lie on the table, on the side of the board where the picture has room, and leave the board to the pawns.
/// They stay hidden until the first match or roll, and cost nothing while they lie still. When the player may roll,
/// they glow and hop a few times.
class BoardDice3D : public Node3D {
public:
    static constexpr std::string_view GROUP = "board_dice_3d";
    static constexpr double AIR_SECONDS = 0.63 / DiceRollTiming::SPEED;
    static constexpr double BOUNCE_SECONDS = 0.21 / DiceRollTiming::SPEED;
    static constexpr double SETTLE_SECONDS = 0.15 / DiceRollTiming::SPEED;
    static constexpr double SECOND_DIE_DELAY = 0.045 / DiceRollTiming::SPEED;
    static constexpr double TOTAL_SECONDS = AIR_SECONDS + BOUNCE_SECONDS + SETTLE_SECONDS + SECOND_DIE_DELAY;

    BoardDice3D();
    /// Returns the dice that are currently visible, or null.
    static BoardDice3D* find_active(const Tree& tree);

    /// The camera that shows the board.
    Weak<CameraRig> camera_rig;

    /// The last roll has come to rest.
    Signal<> roll_landed;
    bool is_rolling() const { return _clock >= 0; }
    /// One or two.
    void set_die_count(int count);
    int shown_count() const { return _count; }
    DieValues shown_values() const;
    /// Shows the thrown dice that are still to be played, for players who join in the middle of a turn.
    void lie_as_thrown();
    /// Returns the position of a die in the picture, or the middle of the picture if there is no such die.
    Vec2 screen_point(int die) const;
    /// Returns the area of the picture that the resting dice and their glow cover, or will cover after the roll.
    Rect resting_rect() const { return _seen_rect(_to); }
    /// Sets the panels that cover the picture. The dice move along their side of the board until no panel hides them.
    void keep_clear_of(std::vector<Rect> panels);

    void apply_skin(const DiceSkinDefinition& skin);

private:
    void ready() override;
    void process(double delta) override;

    /// The position of the two dice: opposite each other, around a point on the ground.
    struct Pair {
        Vec2 middle{0};
        float angle = 0;
        float reach = 0;
        bool operator==(const Pair&) const = default;
    };
    /// How a die turns during a roll: it rolls about `axis`, while the difference to its former orientation, `link`,
    /// fades.
    struct Tumble {
        Quat end{1, 0, 0, 0};
        Vec3 axis = UP, link_axis = UP;
        float spin = 0, link = 0;
    };

    void _on_game_started();
    void _hand_over();
    void _move_to_place();
    void _appear();
    void _grow(double size);
    void _follow_turn();
    void _light_up();
    void _hop(double time);
    void _on_dice_rolled(int first, int second);
    void _lay_down(int seat, const DieValues& values);
    float _side();
    Pair _resting_place();
    Pair _nearest_free(const Pair& wanted, Vec2 along) const;
    Rect _seen_rect(const Pair& pair) const;
    Pair _landing_place();
    Pair _pair_at(double time) const;
    Tumble _tumble(int die, int value);
    void _rest_at(const Pair& place);
    void _pose(int die, double time);
    void _place(int die, Quat turn, float lift, float height, float growth);

    std::array<Die3D*, 2> _dice;
    int _count = 2;
    double _clock = -1; ///< since the roll began, -1 for none
    Pair _from, _pair, _to; ///< before the roll, now and after it
    std::array<Tumble, 2> _tumbles;
    int _seat = 0; ///< the seat that has the dice, or threw them last
    bool _is_thrown = false;
    float _seen_from = 0; ///< the board's side, as an angle about the vertical axis
    std::vector<Rect> _panels;
    /// The wanted place, and the nearest free one that was found for it.
    std::optional<std::pair<Pair, Pair>> _free_place;
    bool _invites = false; ///< the player may roll
    Tween _hopping;
    Tween _appearing; ///< used when the dice are shown, or move to another place
    double _size = 1; ///< scale of the dice while they appear
    Random _random = Random::from_entropy();
};
