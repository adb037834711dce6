#include "server/host/lasting_wire.h"
#include "engine/base/secrets.h"

LineWish::LineWish(std::string_view header, const ServerSettings& settings)
{
    if (settings.seconds_to_come_back == 0)
        return;
    const auto end = std::min(header.find(' '), header.size());
    name = header.substr(0, end);
    received = std::atoll(std::string(header.substr(end)).c_str());
}

/// The wire of a line that survives a lost connection. Both sides count the texts that they receive, and keep those
/// that they have sent until the other side confirms them.
class LastingWire final : public Wire {
public:
    LastingWire(
        BackEnd& back_end, std::shared_ptr<LastingLines> all, std::string address, std::shared_ptr<Carrier> carrier)
        : _back_end(back_end),
          _all(std::move(all)),
          _address(std::move(address)),
          _usage(_all->usage_by_address[_address])
    {
        _usage.lines++;
        _greet(std::move(carrier));
    }
    ~LastingWire() override
    {
        _forget(_unconfirmed.size());
        _usage.away -= !_carrier;
        if (--_usage.lines == 0)
            _all->usage_by_address.erase(_address);
    }

    void send(SharedText text) override
    {
        _sent++;
        _count(std::int64_t(text->size()));
        _unconfirmed.push_back(text);
        if (_bytes > _all->unconfirmed.limit_for_one()
            || _usage.unconfirmed > _back_end.settings.most_bytes_of_all / 4) {
            // Too much to send again: if the client loses its connection now, the line is lost too.
            _forget(_unconfirmed.size());
            if (!_carrier)
                _giving_up.set(0);
        }
        if (_carrier)
            _carrier->send(std::move(text));
    }
    void close(std::string reason) override
    {
        if (_carrier)
            _carrier->close(std::move(reason));
    }
    void set_patience(double seconds) override
    {
        _patience = seconds;
        if (_carrier)
            _carrier->set_patience(_patience_with_connection());
    }

    void begin(Line& line) { _carrier->_line = _line = line; }
    /// Counts a frame from the client, of whatever kind. It may also confirm texts that the client has received.
    void note(const Json& frame)
    {
        constexpr int CONFIRMED_AT_ONCE = 16; // this many frames are confirmed together
        if (++_received % CONFIRMED_AT_ONCE == 0)
            send(std::make_shared<const std::string>(fmt::format(R"({{"heard":{}}})", _received)));
        if (const std::int64_t received = int_in(frame, "heard"); _can_resume_after(received))
            _forget(std::size_t(received - _confirmed()));
    }
    void lose_connection()
    {
        _carrier.reset();
        const bool may_wait = ++_usage.away <= _back_end.settings.most_connections_of_one;
        const double seconds = std::max<double>(_back_end.settings.seconds_to_come_back, _patience - MISSED_AFTER);
        _giving_up.set(may_wait ? seconds : 0);
        _line->set_away(true);
    }
    bool is_for(const LineWish& wish) const { return wish.name == _name && _can_resume_after(wish.received); }
    /// The client has come back with a new connection. Texts that are still on their way over the old one are sent
    /// again.
    void move_to(std::shared_ptr<Carrier> carrier, std::int64_t received)
    {
        _giving_up.stop();
        _forget(std::size_t(received - _confirmed()));
        _usage.away -= !_carrier;
        if (_carrier) {
            _carrier->_line = {};
            _carrier->close("moved");
        }
        _greet(std::move(carrier));
        begin(*_line);
        _carrier->set_patience(_patience_with_connection());
        _resend();
        _line->set_away(false);
    }

private:
    /// If others are prepared to wait for the player for longer than usual, a silent connection counts as lost after
    /// this many seconds, so that they soon know that the player is away. The line still waits for the player.
    static constexpr double MISSED_AFTER = 12;
    double _patience_with_connection() const { return _patience > Line::PATIENCE ? MISSED_AFTER : _patience; }
    std::int64_t _confirmed() const { return _sent - std::int64_t(_unconfirmed.size()); }
    bool _can_resume_after(std::int64_t received) const { return received >= _confirmed() && received <= _sent; }
    void _greet(std::shared_ptr<Carrier> carrier)
    {
        _carrier = std::move(carrier);
        _carrier->_lasting = this;
        _carrier->send(
            std::make_shared<const std::string>(fmt::format(R"({{"line":"{}","heard":{}}})", _name, _received)));
    }
    void _count(std::int64_t bytes)
    {
        _bytes += bytes;
        _usage.unconfirmed += bytes;
        _all->unconfirmed.add(bytes);
    }
    /// As one text, with a line for each: there may be thousands, and the client may come back again and again.
    void _resend()
    {
        std::string all;
        all.reserve(std::size_t(_bytes) + _unconfirmed.size());
        for (const SharedText& text : _unconfirmed)
            all.append(all.empty() ? "" : "\n").append(*text);
        if (!all.empty())
            _carrier->send(std::make_shared<const std::string>(std::move(all)));
    }
    void _forget(std::size_t count)
    {
        for (; count > 0; count--) {
            _count(-std::int64_t(_unconfirmed.front()->size()));
            _unconfirmed.pop_front();
        }
    }

    BackEnd& _back_end;
    const std::shared_ptr<LastingLines> _all;
    const std::string _address;
    LastingLines::AddressUsage& _usage;
    const std::string _name = secrets::make(); ///< a secret that only the client knows
    Weak<Line> _line;
    std::shared_ptr<Carrier> _carrier; ///< null while the client is away
    Alarm _giving_up{_back_end, [this] { _back_end.lines.close(*_line); }};
    double _patience = Line::PATIENCE;
    std::int64_t _received = 0, _sent = 0; ///< how many texts
    std::deque<SharedText> _unconfirmed; ///< the last texts that were sent, not confirmed yet
    std::int64_t _bytes = 0; ///< size of the unconfirmed texts
};

/// Returns the wire of the line that the client wants back, or null if that line is closed or belongs to another
/// sign-in.
static LastingWire* _former_wire(const BackEnd& back_end, const Asker& asker, const LineWish& wish)
{
    for (Line* line : back_end.lines.of(asker.user_id))
        if (auto* wire = dynamic_cast<LastingWire*>(&line->wire()))
            if (line->asker.session == asker.session && wire->is_for(wish))
                return wire;
    return nullptr;
}

int Carrier::admit(BackEnd& back_end, const std::string& token, const LineWish& wish)
{
    if (wish.is_new())
        return back_end.calls.admit(token);
    auto* authenticator = back_end.find<Authenticator>();
    const Asker* asker = authenticator ? authenticator->identify(token) : nullptr;
    if (!asker)
        return 401;
    return _former_wire(back_end, *asker, wish) ? 200 : 410;
}

void Carrier::begin_line(BackEnd& back_end, const std::string& token, const LineWish& wish, const std::string& address,
    const std::shared_ptr<LastingLines>& lasting_lines)
{
    const Asker* asker = back_end.part<Authenticator>().identify(token);
    if (!asker)
        return close("signed out");
    if (!wish.is_lasting()) {
        _line = back_end.lines.open(*asker, shared_from_this(), address);
    } else if (wish.is_new()) {
        const auto wire = std::make_shared<LastingWire>(back_end, lasting_lines, address, shared_from_this());
        wire->begin(back_end.lines.open(*asker, wire, address));
    } else if (LastingWire* former = _former_wire(back_end, *asker, wish))
        former->move_to(shared_from_this(), wish.received);
    else
        close("line over");
}

void Carrier::take_frame(BackEnd& back_end, const Calls::Text& text)
{
    if (_line && _lasting && text.json)
        _lasting->note(*text.json);
    if (_line)
        back_end.calls.take_frame(*_line, text);
}

void Carrier::end_line(BackEnd& back_end, bool has_left)
{
    const Weak<Line> line = std::exchange(_line, {});
    if (line && _lasting && !has_left)
        _lasting->lose_connection();
    else if (line)
        back_end.lines.close(*line);
}
