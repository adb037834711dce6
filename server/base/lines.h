#pragma once
#include "engine/base/json.h"
#include "engine/base/signal.h"
#include "server/base/allowance.h"
#include <memory>
#include <unordered_map>

class BackEnd;

/// What is sent to many is written down once.
using SharedText = std::shared_ptr<const std::string>;

/// Who asks: known by the token he shows, never by what he says.
struct Asker {
    std::string user_id;
    std::string session; ///< names his sign-in
};

/// The way to a client, as seen by the back end.
class Wire {
public:
    virtual ~Wire() = default;
    virtual void send(SharedText text) = 0;
    virtual void close(std::string reason) = 0;
    /// After how many silent seconds the other side counts as gone.
    virtual void set_patience(double seconds) = 0;
};

/// An open line to a player, on which he hears what happens.
class Line : public Object {
public:
    static constexpr double PATIENCE = 40;

    Line(Asker asker, std::shared_ptr<Wire> wire, std::string address)
        : asker(std::move(asker)),
          address(std::move(address)),
          _wire(std::move(wire))
    {
    }

    const Asker asker;
    const std::string address;
    Allowance frames;
    /// It is over, whoever ended it.
    Signal<> closed;
    /// Its connection is gone, and may be replaced by another one; until then, what is told waits.
    bool is_away() const { return _is_away; }
    void set_away(bool is_away)
    {
        if (std::exchange(_is_away, is_away) != is_away)
            away_changed.emit();
    }
    Signal<> away_changed;

    /// A match wants to know soon that somebody is gone.
    void set_patience(double seconds = PATIENCE) { _wire->set_patience(seconds); }
    Wire& wire() const { return *_wire; }

private:
    friend class Lines;
    std::shared_ptr<Wire> _wire;
    bool _is_away = false;
};

/// All lines that are open, and so all players who are here. One player may have several, one for each device.
class Lines {
public:
    explicit Lines(BackEnd& back_end) : _back_end(back_end) { }

    // Who is here
    bool is_here(const std::string& user_id) const { return _of_player.contains(user_id); }
    int player_count() const { return int(_of_player.size()); }
    int count() const { return int(_all.size()); }
    /// His, the oldest first.
    const std::vector<Line*>& of(const std::string& user_id) const;
    Signal<std::string> came; ///< a player's first line has opened
    Signal<std::string> went; ///< his last one is closed

    // What they hear
    static SharedText event(std::string_view name, const Json& body);
    void tell(Line& line, SharedText text);
    void tell(Line& line, std::string_view name, const Json& body) { tell(line, event(name, body)); }
    /// On all his devices but that of one sign-in; nothing happens when he is not here.
    void tell(const std::string& user_id, std::string_view name, const Json& body, std::string_view but_session = "");

    static constexpr int MOST_OF_PLAYER = 10; ///< the oldest makes room
    Line& open(Asker asker, std::shared_ptr<Wire> wire, std::string address = "");
    void close(Line& line, std::string reason = "");
    /// Every line for which `applies` is true.
    void close_all(const std::function<bool(const Line&)>& applies, const std::string& reason);

private:
    friend class Calls;

    /// What is told during a call waits until it has succeeded, and within another one until that has, too. What
    /// follows from a line's end is no part of the call that ends it: a match goes on without that player, whether or
    /// not he could be signed out. Gives how much waits already, for `_release`.
    std::size_t _hold();
    void _release(std::size_t held_before, bool has_succeeded);
    struct Closed {
        std::unique_ptr<Line> line;
        bool was_last = false; ///< of that player
    };
    void _note_closed(const Closed& closed);

    BackEnd& _back_end;
    std::unordered_map<const Line*, std::unique_ptr<Line>> _all;
    std::unordered_map<std::string, std::vector<Line*>> _of_player;
    std::vector<std::pair<Weak<Line>, SharedText>> _held;
    std::vector<Closed> _closed;
    int _holds = 0;
};
