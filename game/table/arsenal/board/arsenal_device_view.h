#pragma once
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "game/table/arsenal/board/device_figure.h"

class ArsenalBoardView;

/// Draws the devices on the ring and the marks of frozen pawns, with their animations.
///
/// The match removes a device before the board has shown why, so the device stays visible until the event that
/// explains its removal.
class ArsenalDeviceView : public Node3D {
public:
    explicit ArsenalDeviceView(ArsenalBoardView& board);

    void sync(const ArsenalSession& session);
    void on_event(const Json& event);
    void clear_all();
    void move(double time, double seconds, const std::vector<Vec3>& pawn_feet);

    const std::map<std::string, DeviceFigure*>& devices() const { return _devices; }

private:
    void _sync_devices(const ArsenalSession& session);
    void _sync_frozen(const ArsenalSession& session);
    void _refresh_frozen();
    DeviceFigure& _make_device(const BoardObjects::Device& device);
    /// Removes the device from `_devices` and returns it; null if there is none.
    template <class Wanted> DeviceFigure* _take(Wanted is_wanted);

    void _trigger(ItemId kind, int owner, int ring_index, bool is_blocked);
    void _cross_portal(const Json& event);
    void _freeze(int pawn_id);
    void _thaw(int pawn_id);
    void _show_push(const Json& event);

    ArsenalBoardView& _board;
    std::map<std::string, DeviceFigure*> _devices; ///< by DeviceFigure::device_key
    Few<int, 16> _frozen; ///< pawn ids
    std::map<int, double> _pending_freezes; ///< by pawn id: when the match froze the pawn
    bool _has_synced = false;
    double _time = 0;
};
