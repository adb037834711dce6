/*
 * Fills the rule book's records, one named field at a time. Categories, entries and steps copy
 * their fields straight over. An example also builds pawns from short place notations, which only
 * make sense once its viewer is known, so the viewer is read before the pawns.
 */
#include "game/table/rulebook/content/rulebook_records.h"

using B = BoardConfig;

// The index is the player number: it becomes a captor's id and selects the pawns' owner, so the
// order must match the enum in RulebookExample::read.
static constexpr const char* SEATS[] = {"blue", "green", "red", "yellow"};

void RulebookCategory::read(Record& from)
{
    from.field("title", title);
    from.field("short_title", short_title);
    from.field("intro", intro);
    from.field("icon", icon);
    from.field("layout", layout, {"rules", "board", "turn_cycle", "faq", "what_if", "essentials"});
}

void RulebookEntry::read(Record& from)
{
    from.field("title", title);
    from.field("rule", rule);
    from.field("details", details);
    from.field("why", why);
    from.field("remember", remember);
    from.field("keywords", keywords);
    from.field("examples", examples);
    from.field("see_also", see_also);
    from.field("place", place);
}

void RulebookExample::Step::read(Record& from)
{
    from.field("do", kind, {"note", "move", "combined", "roll", "options", "pawn_dice", "end_check"});
    from.field("say", say);
    from.field("player", player, -1, B::PLAYER_COUNT - 1);
    from.field("pawn", pawn);
    from.field("die", die);
    from.field("dice", dice);
    from.field("expect", expect);
}

/// `place` is the number of steps from the viewer's start cell, "yard", or the seat that holds the pawn.
static std::optional<Pawn> _read_pawn(const Json& place, int id, int viewer)
{
    Pawn pawn = B::create_pawn(id, id / B::PAWNS_PER_PLAYER);
    if (place == "yard")
        return pawn;
    if (const auto* captor = std::ranges::find(SEATS, place); captor != std::end(SEATS)) {
        pawn.state = PawnState::CAPTURED;
        pawn.captor_id = int(captor - SEATS);
        return pawn;
    }
    const auto steps = whole_number(place);
    if (!steps || *steps < 0 || *steps > B::FINISH_PROGRESS)
        return std::nullopt;
    pawn.progress = int(*steps);
    pawn.state = B::state_at(pawn.progress);
    // The book counts ring cells from the viewer's start, a pawn from its own, so the count is
    // shifted by the seats between them, which is 0 for the viewer's own pawns. Steps off the ring
    // stay as they are.
    if (pawn.state == PawnState::RING)
        pawn.progress = B::ring_index_of(viewer - pawn.player, pawn.progress);
    return pawn;
}

void RulebookExample::read(Record& from)
{
    from.field("title", title);
    from.field("situation", situation);
    from.field("conclusion", conclusion);
    enum { BLUE, GREEN, RED, YELLOW } seat = BLUE;
    from.field("viewer", seat, {SEATS[BLUE], SEATS[GREEN], SEATS[RED], SEATS[YELLOW]});
    viewer = seat;
    from.field("strip_from", strip_from, 0, B::FINISH_PROGRESS);
    // The lower bound is the strip_from just read, so these two lines can't be swapped.
    from.field("strip_to", strip_to, strip_from, B::FINISH_PROGRESS);
    from.field("show_yard", show_yard);
    from.field("extra_yards", extra_yards);
    for (int owner = 0; owner < B::PLAYER_COUNT; owner++) {
        std::vector<Json> places;
        from.field(SEATS[owner], places);
        // Ids follow the position in the list: the third place of "green" is pawn PAWNS_PER_PLAYER
        // + 2. A place that can't be read still uses up its id, so the pawns after it keep theirs.
        for (int id = owner * B::PAWNS_PER_PLAYER; const Json& place : places)
            if (const auto pawn = _read_pawn(place, id++, viewer))
                pawns.add(*pawn);
            else
                from.fault(fmt::format("« {} » : {} n'est pas une place", SEATS[owner], place.dump()));
    }
    from.field("dice", dice);
    from.field("double_six_active", double_six_active);
    from.field("steps", steps);
}
