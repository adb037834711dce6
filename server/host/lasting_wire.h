#pragma once
#include "server/base/back_end.h"
#include <atomic>
#include <deque>

/// Counts what clients make this machine keep for them. From any thread.
class KeptBytes {
public:
    explicit KeptBytes(const ServerSettings& settings)
        : _most_of_one(settings.most_waiting_bytes),
          _most(settings.most_bytes_of_all)
    {
    }
    void add(std::int64_t bytes) { _kept += bytes; }
    /// How much one of them may have kept: less as room gets short, so that whoever has most goes first.
    std::int64_t room_for_one() const
    {
        constexpr int SHARE = 16;
        return std::min(_most_of_one, (_most - _kept) / SHARE);
    }

private:
    const std::int64_t _most_of_one, _most;
    std::atomic<std::int64_t> _kept = 0;
};

/// What all lines share that may outlive their connections.
struct LastingLines {
    explicit LastingLines(const ServerSettings& settings) : unheard(settings) { }

    /// What may have to be said again. It has room of its own: a client that never tells what he has heard must not
    /// take it from what others are sent.
    KeptBytes unheard;
    /// Those from one address. One machine could take the room of all others, or open and drop lines without end.
    struct Household {
        int lines = 0, away = 0;
        std::int64_t unheard = 0; ///< bytes
    };
    std::unordered_map<std::string, Household> households;
};

/// What a client says of the line that he opens, in the header `Line`: "new", or the name of the one that he wants back
/// and how many texts he has heard on it. Nothing, when he can't come back to any.
struct LineWish {
    LineWish() = default;
    LineWish(std::string_view header, const ServerSettings& settings);

    bool is_lasting() const { return !name.empty(); }
    bool is_new() const { return name.empty() || name == "new"; }

    std::string name;
    std::int64_t heard = 0;
};

class LastingWire;

/// A connection that carries a player's line. One that has said "new" may break: the line waits for another connection,
/// and all that either side has not heard is said again. For the back end's thread alone.
class Carrier : public Wire, public std::enable_shared_from_this<Carrier> {
public:
    /// Whether he may have that line: 200, or the status that refuses it.
    static int admit(BackEnd& back_end, const std::string& token, const LineWish& wish);
    void begin_line(BackEnd& back_end, const std::string& token, const LineWish& wish, const std::string& address,
        const std::shared_ptr<LastingLines>& lasting_lines);
    void take_frame(BackEnd& back_end, const Calls::Text& text);
    /// Nothing passes any more. `has_left`: he has hung up, and does not come back.
    void end_line(BackEnd& back_end, bool has_left);

private:
    friend class LastingWire;
    Weak<Line> _line;
    LastingWire* _lasting = nullptr; ///< by which that line can move on
};
