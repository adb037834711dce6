#pragma once
#include "server/base/back_end.h"
#include <atomic>
#include <deque>

/// Counts the bytes that are buffered for clients. Can be used from any thread.
class BufferedBytes {
public:
    explicit BufferedBytes(const ServerSettings& settings)
        : _most_of_one(settings.most_waiting_bytes),
          _most(settings.most_bytes_of_all)
    {
    }
    void add(std::int64_t bytes) { _bytes += bytes; }
    /// How much may be buffered for one client. The limit shrinks as memory gets short, so the clients with the largest
    /// buffers are dropped first.
    std::int64_t limit_for_one() const
    {
        constexpr int SHARE = 16;
        return std::min(_most_of_one, (_most - _bytes) / SHARE);
    }

private:
    const std::int64_t _most_of_one, _most;
    std::atomic<std::int64_t> _bytes = 0;
};

/// State that all lines share that can outlive their connections.
struct LastingLines {
    explicit LastingLines(const ServerSettings& settings) : unconfirmed(settings) { }

    /// Texts that may have to be sent again. They are counted apart, so that clients that never confirm anything can't
    /// use up the memory for what others are sent.
    BufferedBytes unconfirmed;
    /// All lines from one IP address. Without limits, one machine could use up the memory for all others, or open and
    /// drop lines without end.
    struct AddressUsage {
        int lines = 0;
        int away = 0; ///< lines that wait for their client to come back
        std::int64_t unconfirmed = 0; ///< bytes
    };
    std::unordered_map<std::string, AddressUsage> usage_by_address;
};

/// Which line a client asks for in the header `Line`: "new", or the name of the line that it wants back and the number
/// of texts that it has received there. Empty if the client can't come back to a line.
struct LineWish {
    LineWish() = default;
    LineWish(std::string_view header, const ServerSettings& settings);

    bool is_lasting() const { return !name.empty(); }
    bool is_new() const { return name.empty() || name == "new"; }

    std::string name;
    std::int64_t received = 0;
};

class LastingWire;

/// A connection that carries a player's line. If the client has asked for a "new" line, the connection may break: the
/// line then waits for another one, and whatever either side has missed is sent again. Used only on the back end's
/// thread.
class Carrier : public Wire, public std::enable_shared_from_this<Carrier> {
public:
    /// Returns 200 if the client may have the line, or the status that refuses it.
    static int admit(BackEnd& back_end, const std::string& token, const LineWish& wish);
    void begin_line(BackEnd& back_end, const std::string& token, const LineWish& wish, const std::string& address,
        const std::shared_ptr<LastingLines>& lasting_lines);
    void take_frame(BackEnd& back_end, const Calls::Text& text);
    /// The connection has ended. `has_left` is true if the client closed it and won't come back.
    void end_line(BackEnd& back_end, bool has_left);

private:
    friend class LastingWire;
    Weak<Line> _line;
    LastingWire* _lasting = nullptr; ///< null if the line can't move to another connection
};
