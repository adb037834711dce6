#pragma once
#include "engine/platform/scripted_device.h"
#include "engine/world/camera.h"
#include "engine/world/world_view.h"
#include "game/table/board/hand/pawn_drag_controller.h"
#include "game/table/board/hand/pawn_selection.h"
#include "tests/ludo/rules/board.h"
#include "tests/table/board/table.h"

inline constexpr Vec2 PHONE{390, 844}, DESKTOP{1280, 720};

/// A person in the first seat, who plays against the computer with a finger or a mouse.
struct Player : BoardTable {
    using Kind = InputEvent::Kind;

    ScriptedDevice device;
    WorldView& view = tree.start_service<WorldView>();
    const bool has_finger;

    explicit Player(Vec2 screen = PHONE) : has_finger(screen == PHONE)
    {
        tree.provide_service<Device>(device);
        view.set_size(screen);
        setup->player_types[0] = GameSetup::HUMAN;
    }
    PawnDragController& drag() const { return pawns().get_drag_controller(); }

    /// Rolls these dice and waits until the player may choose.
    void roll(int a, int b = -1)
    {
        wait();
        match->find<DiceSystem>("DiceSystem")->set_forced_pair(a, b);
        turns().request_roll();
        wait();
    }
    /// Waits until the board has shown everything.
    void wait(double frame = 1.0 / 60)
    {
        for (int i = 0; i < 6000 && (i == 0 || turns().is_presenting()); i++)
            tree.step(frame);
    }

    InputEvent event(Kind kind, Vec2 place, int finger = 0, PointerButton button = PointerButton::LEFT) const
    {
        return {.kind = kind,
            .position = place,
            .finger = has_finger ? finger : -1,
            .button = finger > 0 ? PointerButton::NONE : button,
            .is_held = kind == Kind::MOVE};
    }
    void touch(Kind kind, Vec2 place, int finger = 0, PointerButton button = PointerButton::LEFT)
    {
        tree.input().push(event(kind, place, finger, button));
        tree.step(1.0 / 60);
    }
    void tap(Vec2 place)
    {
        touch(Kind::PRESS, place);
        touch(Kind::RELEASE, place);
    }
    /// Presses at `from`, drags the pawn to `to`, and holds still until it has followed.
    void pull(Vec2 from, Vec2 to)
    {
        touch(Kind::PRESS, from);
        touch(Kind::MOVE, from + Vec2(21, 0));
        for (const float share : {0.3f, 0.6f, 1.f})
            touch(Kind::MOVE, glm::mix(from, to, share));
        for (int i = 0; i < 20; i++)
            tree.step(1.0 / 60);
    }

    Vec2 screen_of(Vec3 place) const { return view.camera()->project(place); }
    Vec2 screen_of(int pawn_id) const { return screen_of(pawns().get_pawn_body(pawn_id)->position() + UP * 0.1f); }
    /// Returns where the pointer must be so that a dragged pawn is over `place`.
    Vec2 grip_for(Vec3 place) const { return screen_of(place) + Vec2(0, has_finger ? 160 / 2.54f : 0); }
    Vec3 cell(int progress, int seat = 0) const { return board().world_position_for_progress(seat, progress); }
    const Pawn& pawn(int id) const { return *board().get_pawn_by_id(id); }
    const PawnFigure& figure(int id) const { return *pawns().get_pawn_body(id); }
};
