#pragma once
#include "engine/base/json.h"
#include "engine/base/signal.h"
#include "server/base/allowance.h"
#include <memory>
#include <unordered_map>

class BackEnd;

/// A text that is shared by all lines to which it is sent.
using SharedText = std::shared_ptr<const std::string>;

/// The caller, identified by their token and never by what they claim.
struct Asker {
    std::string user_id;
    std::string session; ///< identifies the sign-in
};

/// Sends texts to a client. Servers implement this with their sockets.
class Wire {
public:
    virtual ~Wire() = default;
    virtual void send(SharedText text) = 0;
    virtual void close(std::string reason) = 0;
    /// After how many seconds of silence the client counts as gone.
    virtual void set_patience(double seconds) = 0;
};

/// A player's connection to the back end, over which they receive events. It outlives its sockets.
class Line : public Object {
public:
    static constexpr double PATIENCE = 40; ///< in seconds, see `Wire::set_patience`

    Line(Asker asker, std::shared_ptr<Wire> wire, std::string address)
        : asker(std::move(asker)),
          address(std::move(address)),
          _wire(std::move(wire))
    {
    }

    const Asker asker;
    const std::string address; ///< IP address of the client
    Allowance frames; ///< that the client sends
    /// Emitted when the line is closed, by either side.
    Signal<> closed;
    /// True while the line has no socket. The client may come back with a new one; until then, events are queued.
    bool is_away() const { return _is_away; }
    void set_away(bool is_away)
    {
        if (std::exchange(_is_away, is_away) != is_away)
            away_changed.emit();
    }
    Signal<> away_changed;

    /// Matches use a shorter time, to notice soon that a player is gone.
    void set_patience(double seconds = PATIENCE) { _wire->set_patience(seconds); }
    Wire& wire() const { return *_wire; }

private:
    friend class Lines;
    std::shared_ptr<Wire> _wire;
    bool _is_away = false;
};

/// All open lines, and therefore all players who are online. A player may have several lines, one for each device.
class Lines {
public:
    explicit Lines(BackEnd& back_end) : _back_end(back_end) { }

    // Players who are online
    bool is_here(const std::string& user_id) const { return _of_player.contains(user_id); }
    int player_count() const { return int(_of_player.size()); }
    int count() const { return int(_all.size()); }
    /// The player's lines, oldest first.
    const std::vector<Line*>& of(const std::string& user_id) const;
    Signal<std::string> came; ///< a player's first line has been opened
    Signal<std::string> went; ///< a player's last line has been closed

    // Sending events
    static SharedText event(std::string_view name, const Json& body);
    void tell(Line& line, SharedText text);
    void tell(Line& line, std::string_view name, const Json& body) { tell(line, event(name, body)); }
    /// Sends the event to all devices of the player except that of `but_session`. Does nothing if the player is
    /// offline.
    void tell(const std::string& user_id, std::string_view name, const Json& body, std::string_view but_session = "");

    static constexpr int MOST_OF_PLAYER = 10; ///< when a player opens one more, their oldest line is closed
    Line& open(Asker asker, std::shared_ptr<Wire> wire, std::string address = "");
    void close(Line& line, std::string reason = "");
    /// Closes all lines for which `applies` returns true.
    void close_all(const std::function<bool(const Line&)>& applies, const std::string& reason);

private:
    friend class Calls;

    /// Events sent during a call are held back until the call has succeeded; within another call, until that has
    /// succeeded too. What follows from the end of a line is not part of the call that closes the line: a match goes on
    /// without the player, whether or not they could be signed out. Returns the number of texts that are held back
    /// already, for `_release`.
    std::size_t _hold();
    void _release(std::size_t held_before, bool has_succeeded);
    struct Closed {
        std::unique_ptr<Line> line;
        bool was_last = false; ///< the player has no other line
    };
    void _note_closed(const Closed& closed);

    BackEnd& _back_end;
    std::unordered_map<const Line*, std::unique_ptr<Line>> _all;
    std::unordered_map<std::string, std::vector<Line*>> _of_player;
    std::vector<std::pair<Weak<Line>, SharedText>> _held;
    std::vector<Closed> _closed;
    int _holds = 0; ///< calls in progress, each within the one before
};
