#pragma once
#include "engine/files/folder.h"
#include "engine/platform/scripted_device.h"
#include "engine/scene/tree.h"
#include "engine/world/world_view.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/table/board_root.h"
#include <gtest/gtest.h>

/// A camera with its board, drawn without a display.
struct Stand {
    FreshUserFolder folder;
    ScriptedDevice device;
    Tree tree;
    WorldView& view = tree.start_service<WorldView>();
    SettingsManager& settings = (tree.provide_service<Device>(device), tree.start_service<SettingsManager>());
    GameEvents& events = tree.start_service<GameEvents>();
    BoardRoot& board = tree.root().add<BoardRoot>();
    CameraRig* rig = nullptr;

    explicit Stand(Vec2 size, bool is_from_above = false, bool has_bars = false)
    {
        view.set_size(size);
        auto camera_rig = std::make_unique<CameraRig>();
        rig = camera_rig.get();
        rig->target = board.arena_anchor;
        rig->sides_root = board.sides_root;
        rig->tuning.orthographic_mode = is_from_above;
        rig->tuning.expects_bars = has_bars;
        tree.root().add_child(std::move(camera_rig));
        tree.run_for(0.1);
    }

    void touch(InputEvent::Kind kind, Vec2 place, int finger = 0, bool is_cancelled = false)
    {
        tree.input().push({.kind = kind, .position = place, .finger = finger, .is_cancelled = is_cancelled});
        tree.step(1.0 / 60);
    }
    /// Moves a finger by `movement` in that many frames, and lifts it after another `still` seconds.
    void swipe(Vec2 movement, int frames = 6, double still = 0)
    {
        touch(InputEvent::Kind::PRESS, {300, 300});
        for (int i = 1; i <= frames; i++)
            touch(InputEvent::Kind::MOVE, Vec2(300) + movement * (float(i) / float(frames)));
        tree.run_for(still);
        touch(InputEvent::Kind::RELEASE, Vec2(300) + movement);
    }
    Vec3 eye() const { return rig->camera().position(); }
    /// Returns how many frames are drawn in that time.
    int pictures(double seconds)
    {
        int count = 0;
        Connection drawing = tree.drawing.connect([&] { count++; });
        tree.run_for(seconds);
        drawing.disconnect();
        return count;
    }
};

constexpr Vec2 SCREENS[] = {{390, 844}, {844, 390}, {1280, 720}, {1920, 1080}, {1024, 768}};

/// Returns the part of the screen between the bars of a match.
inline Rect between_bars(Vec2 size)
{
    const bool is_low = size.y < 480;
    const float above = is_low ? 64 : 72;
    return {{0, above}, {size.x, size.y - above - (is_low ? 56 : 112)}};
}
