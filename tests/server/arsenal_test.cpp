/*
 * Plays whole arsenal matches through TurnPlay with simulated players and checks statistically
 * that no message gives away a hidden mine or an item on offer. The table stands in for the
 * connections: TurnPlay calls its tell and reject methods, and each of them ends in _hear, which
 * passes the message with the session's current secrets to the Eavesdropper. The table also makes
 * the wishes of the players, so control runs in a circle until finish() is called. One
 * Eavesdropper serves all matches, because a leak only stands out from chance after many messages.
 */
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "game/ludo/rules/ai_strategy.h"
#include "server/matches/turn_play.h"
#include "tests/server/direct.h"

namespace {

/// Counts how often each field of the messages to a viewer contains one of the secrets. This happens by chance now and
/// then. If it happens far more often than not, the field reveals the secret.
class Eavesdropper {
public:
    // The secrets are read from the session as it is when the message arrives, so the session must
    // already be in the state that the message describes. They are kept as text, so a mine at ring
    // index 17 becomes "17" and can be compared with numbers and strings alike.
    void hear(int viewer, MatchOp op, const Json& data, const ArsenalSession& session)
    {
        std::set<std::string> secrets;
        for (const BoardObjects::Mine& mine : session.objects.mines)
            if (mine.owner != viewer
                && !session.objects.mine_of(viewer, mine.ring_index)) // own mines may be there, too
                secrets.insert(std::to_string(mine.ring_index));
        // An offered item is a secret to everybody except the seat that has to choose.
        if (const auto choice = session.pending_choice(); choice && choice->seat != viewer)
            secrets.insert(choice->item_id);
        // Messages heard while there is nothing to hide are not counted. They would raise the
        // number of harmless values and so cover up a real leak.
        if (!secrets.empty())
            _search(std::to_string(int(op)), data, secrets);
    }
    std::string leaks() const
    {
        // A field is reported if it matches in more than half of the cases, plus a margin of four
        // standard deviations of a fair coin. Of 100 values, 70 matches still pass and 71 don't.
        // With 16 values or fewer, even a match every time stays below the limit, so rare fields
        // need many matches.
        std::string found;
        for (const auto& [field, count] : _fields)
            if (count.secret - count.heard * 0.5 > 2 * std::sqrt(count.heard))
                found += fmt::format("{}: {} of {}\n", field, count.secret, count.heard);
        return found;
    }
    int fields() const { return int(_fields.size()); }

private:
    // Walks down to the single values and builds the field's name on the way. All items of an
    // array share one name, so their positions don't matter. Below message 12, the cell in
    // {"type":"mine","cell":7} is counted as "12 mine- cell".
    void _search(const std::string& field, const Json& value, const std::set<std::string>& secrets)
    {
        if (value.is_array())
            for (const Json& item : value)
                _search(field, item, secrets);
        else if (value.is_object())
            for (const auto& [key, item] : value.items()) {
                // Events of different types or items count as different fields.
                const std::string kind = text_in(value, "type") + text_in(value, "item_id", "-");
                // Keys are searched as well, because an object that uses cells as its keys could
                // reveal a mine without any value.
                _note(field + "'s keys", key, secrets);
                _search(field + " " + (value.contains("type") ? kind + " " : "") + key, item, secrets);
            }
        else
            _note(field, value.is_string() ? value.get<std::string>() : value.dump(), secrets);
    }
    // Only a whole value counts as a match: "17" doesn't match the secret "7".
    void _note(const std::string& field, const std::string& value, const std::set<std::string>& secrets)
    {
        _fields[field].heard++;
        _fields[field].secret += secrets.contains(value);
    }

    struct Count {
        int heard = 0;
        int secret = 0;
    };
    std::map<std::string, Count> _fields;
};

/// An arsenal match of players who use their items, sometimes try something that is not allowed, and sometimes leave.
class ArsenalTable final : GameTable {
public:
    // The seed sets the number of players, from two to four, and the table's own random choices.
    // _seats is declared before _play, so it is ready when TurnPlay receives the table.
    ArsenalTable(BackEnd& back_end, Eavesdropper& ear, int seed)
        : _back_end(back_end),
          _ear(ear),
          _random(std::uint64_t(seed)),
          _seats(BoardConfig::seats_for(2 + seed % 3)),
          _play(back_end, *this, {.variant = "arsenal"})
    {
    }

    /// Returns false if the match doesn't end.
    bool play()
    {
        _play.begin();
        for (int i = 0; i < 50'000 && !_is_over; i++) {
            // Some players let their time run out.
            if (is_computer(_referee().turn().seat) || _random.below(40) == 0)
                _back_end.step(_back_end.idle_time());
            else
                _act();
            // Once in about 400 steps, a random player leaves, whether or not it is that player's
            // turn.
            if (!_is_over && _random.below(400) == 0)
                remove(_seats[int(_random.below(std::uint32_t(_seats.size())))], "");
            // The referee must wait for an answer exactly while the session has an open choice or
            // portal. If the two disagreed, a player would be asked nothing, or play would go on
            // past a question.
            if (!_is_over)
                EXPECT_EQ(_session().pending_choice() || _session().pending_portal(_referee().pawns()),
                    _referee().phase() == Referee::Phase::QUESTION);
            // These states are fetched, not told, so they don't reach the ear by themselves.
            _hear(WATCHER, MatchOp::SPECTATE_STATE, _play.live_state());
            for (const auto& [op, data] : _play.further_state(WATCHER))
                _hear(WATCHER, op, data);
        }
        return _is_over;
    }

    Seats seats() const override { return _seats; }
    bool is_computer(int seat) const override { return seat == 1; }
    void tell(int seat, MatchOp op, const Json& data) override { _hear(seat, op, data); }
    void tell_all(MatchOp op, const Json& data) override
    {
        tell_each(op, [&](int) { return data; });
    }
    // Each seat and the watcher get their own version of the data, so each version is searched
    // with the secrets of its viewer.
    void tell_each(MatchOp op, const std::function<Json(int)>& seen_by) override
    {
        for (const int seat : _seats)
            _hear(seat, op, seen_by(seat));
        _hear(WATCHER, op, seen_by(WATCHER));
    }
    // The players mostly make allowed wishes. Only item wishes and the deliberately incomplete
    // turn in _act may be refused, so any other refusal is a failure. The refusal is searched too,
    // as its details could also name a secret.
    void reject(int seat, MatchOp op, std::string_view reason, const Json& more) override
    {
        EXPECT_TRUE(reason.starts_with("item_") || op == MatchOp::INTENT_VALIDATE_TURN) << reason;
        _hear(seat, op, {{"reason", reason}, {"more", more}});
    }
    void remove(int seat, const char*) override
    {
        // The seat goes first, so that messages caused by the departure are no longer sent to it.
        _seats.remove(seat);
        _play.seat_left(seat);
    }
    void finish() override { _is_over = true; }

private:
    const Referee& _referee() const { return _play.referee(); }
    const ArsenalSession& _session() const { return dynamic_cast<const ArsenalSession&>(*_play.session()); }
    void _hear(int viewer, MatchOp op, const Json& data)
    {
        _ear.hear(viewer, op, data, _session());
        EXPECT_FALSE(text_in(data, "cause") == "pass" && bool_in(data, "held"))
            << "no item can save a turn that was passed";
    }
    void _wish(MatchOp op, const Json& data) { _play.take(_referee().turn().seat, op, data); }

    void _act()
    {
        // The order of the branches matters: an open question must be answered before anything
        // else, and items and mines get their chance before the roll or the move. Passing is left
        // for when nothing else is possible.
        const Turn& turn = _referee().turn();
        const ItemTurn items = _referee().item_turn();
        // One time in ten, any seat tries a random item wish, often out of turn and with a slot or
        // target that makes no sense.
        if (_random.below(10) == 0)
            _play.take(_seats[int(_random.below(std::uint32_t(_seats.size())))],
                MatchOp(_random.between(int(MatchOp::INTENT_ITEM_ACTIVATE), int(MatchOp::INTENT_PORTAL_CHOICE))),
                {{"slot", _random.between(-1, 3)}, {"target", _random.between(-1, 52)}, {"action", "replace"}});
        else if (_referee().phase() == Referee::Phase::QUESTION && _session().pending_choice())
            _wish(MatchOp::INTENT_ITEM_CHOICE, {{"action", "replace"}, {"slot", _random.between(0, 1)}});
        else if (_referee().phase() == Referee::Phase::QUESTION)
            _wish(MatchOp::INTENT_PORTAL_CHOICE, {{"traverse", _random.below(2) == 0}});
        else if (const auto use = _session().choose_activation(items, AiDifficulty::GREEDY, _random))
            _wish(MatchOp::INTENT_ITEM_ACTIVATE,
                {{"slot", use->slot}, {"target", use->target}, {"target2", use->second_target}});
        else if (const auto cells = _session().mine_move_targets(items); !cells.empty() && _random.below(2) == 0)
            _wish(MatchOp::INTENT_MINE_MOVE, {{"target", cells[_random.below(std::uint32_t(cells.size()))]}});
        else if (_referee().is_rolling())
            _wish(MatchOp::INTENT_ROLL, Json::object());
        else if (const auto move = AiStrategy::choose_die_and_pawn(AiDifficulty::GREEDY, turn.seat, _referee().pawns(),
                     turn.pool, turn.locked_pawn_ids, turn.double_six_active, _referee().rules(), _random)) {
            // The turn consists of a good move and an empty one, so it must be refused as a whole.
            // The equal snapshots show that the good half wasn't carried out either. Then the same
            // move is made properly.
            const Json choice{{"dieId", move->die_id}, {"pawnId", move->pawn.id}};
            const Json before = _session().snapshot();
            _wish(MatchOp::INTENT_VALIDATE_TURN, {{"moves", {choice, Json::object()}}});
            EXPECT_EQ(_session().snapshot(), before) << "a refused move must not change anything";
            _wish(MatchOp::INTENT_SELECT, choice);
        } else
            _wish(MatchOp::INTENT_PASS, Json::object());
    }

    BackEnd& _back_end;
    Eavesdropper& _ear;
    Random _random;
    Seats _seats;
    TurnPlay _play;
    bool _is_over = false;
};

}

/// LUDO_MATCHES=1000 plays more matches.
TEST(ArsenalOnline, HidesMinesFromOpponents)
{
    const char* wanted = std::getenv("LUDO_MATCHES");
    Direct direct;
    Eavesdropper ear;
    for (int seed = 0; seed < (wanted ? std::atoi(wanted) : 40); seed++) {
        ArsenalTable table(direct.back_end, ear, seed);
        ASSERT_TRUE(table.play()) << seed;
    }
    EXPECT_EQ(ear.leaks(), "");
    // Without this, the test would also pass if hardly anything had been heard.
    EXPECT_GT(ear.fields(), 200);
}
