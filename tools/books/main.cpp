// Checks the economy's bookkeeping: sends random payments, purchases and grants of many players to a back end that is
// killed again and again. Compares each answer, and finally each balance, with its own calculation.
//
//     ludo-books [EVENTS [SEED]]
//
// Some events are repeated, as if the answer had been lost or the player's second device had asked for the same.
#include "engine/base/random.h"
#include "game/shared/goods/economy_config.h"
#include "game/shared/goods/good.h"
#include "server/accounts/accounts.h"
#include "server/economy/economy.h"
#include "server/host/host.h"
#include <atomic>
#include <csignal>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr int PLAYERS = 1000, DEVICES = 2, BATCH = 100'000, MOST_TOGETHER = 200;

struct BooksEvent {
    enum Kind { PAY, CHARGE, PURCHASE, GRANT, CLAIM } kind = PAY;
    int player = 0, device = 0;
    std::int64_t number = 0; ///< the event's reference; for purchases, the index of the item in `_sold`
    int amount = 0;
};

/// Memory that the back end's process shares with the one that watches it, and that remains when it is killed.
struct SharedPages {
    char user_ids[PLAYERS][24], tokens[PLAYERS][DEVICES][64];
    BooksEvent events[BATCH];
    Economy::Outcome outcomes[BATCH];
    int batch = 0, count = 0;
    std::atomic<int> done = 0; ///< how many events have been answered
    int under_way = 0; ///< the end of the group of events that the back end worked on when it was killed
    std::int64_t coins[PLAYERS], gems[PLAYERS], entries[PLAYERS]; ///< what players should have after the last round
    std::atomic<int> faults = 0;
};

const std::vector<const Good*>& _sold()
{
    static const auto sold = [] {
        std::vector<const Good*> found;
        std::ranges::copy_if(all_goods(), std::back_inserter(found),
            [](const Good* good) { return good->has_price() && !good->id.starts_with("offer_"); });
        return found;
    }();
    return sold;
}

/// The back end, which runs in a process of its own.
class BooksKeeper {
public:
    BooksKeeper(SharedPages& shared, const std::filesystem::path& folder)
        : _shared(shared),
          _back_end(_settings(folder))
    {
        open_modules(_back_end);
        _database().run("PRAGMA cache_size = -500000"); // caches the whole database, as the back end is restarted often
    }

    void sign_in()
    {
        auto& accounts = _back_end.part<Accounts>();
        for (int i = 0; i < PLAYERS; i++) {
            const std::string id = accounts.create({"device", std::to_string(i)});
            id.copy(_shared.user_ids[i], sizeof _shared.user_ids[i] - 1);
            for (auto& token : _shared.tokens[i])
                text_in(accounts.open_session(id), "token").copy(token, sizeof token - 1);
        }
    }
    /// Handles several players' events in one transaction, as the server does to save on waiting for the disk.
    void work()
    {
        _repeat_unanswered();
        while (_shared.done < _shared.count) {
            const int begin = _shared.done, end = std::min(begin + 1 + begin % MOST_TOGETHER, _shared.count);
            _shared.under_way = end;
            _back_end.calls.together([&] {
                for (int i = begin; i < end; i++)
                    _shared.outcomes[i] = _do(_shared.events[i]);
                _database().run(fmt::format("PRAGMA user_version = {}", _shared.batch * BATCH + end));
                return Reply();
            });
            _shared.done = end;
        }
        _database().first<int>("PRAGMA wal_checkpoint");
    }
    void audit()
    {
        for (int i = 0; i < PLAYERS; i++) {
            const std::string id = _shared.user_ids[i];
            const Worth purse = _economy().purse(id);
            const auto entered = _database().first<std::int64_t, std::int64_t, std::int64_t>(
                "SELECT SUM(coins), SUM(gems), COUNT(*) FROM ledger WHERE user_id = $1", id);
            const std::tuple should_have(_shared.coins[i], _shared.gems[i], _shared.entries[i]);
            if (entered == should_have && purse.coins == _shared.coins[i] && purse.gems == _shared.gems[i])
                continue;
            fmt::print(stderr, "Player {} has {} coins and {} gems, and should have {} and {}.\n", i, purse.coins,
                purse.gems, _shared.coins[i], _shared.gems[i]);
            _shared.faults++;
        }
    }

private:
    /// Repeats the events that were stored when the back end was killed, but not answered. They must not be carried out
    /// twice.
    void _repeat_unanswered()
    {
        const int begin = _shared.done, end = _shared.under_way;
        if (begin >= end || _database().first<int>("PRAGMA user_version") != _shared.batch * BATCH + end)
            return;
        for (int i = begin; i < end; i++) {
            if (_shared.outcomes[i] != Economy::DONE)
                continue;
            const Economy::Outcome again = _do(_shared.events[i]);
            _shared.faults += again != Economy::REPEATED && _shared.events[i].kind != BooksEvent::CLAIM;
        }
        _shared.done = end;
    }
    Database& _database() { return _back_end.database; }

    static ServerSettings _settings(const std::filesystem::path& folder)
    {
        ServerSettings settings;
        settings.folder = folder;
        settings.is_development = true; // makes everything that has a price available for purchase
        settings.calls = {1e9, 1e9};
        return settings;
    }
    Economy::Outcome _do(const BooksEvent& event)
    {
        const std::string player = _shared.user_ids[event.player], reference = std::to_string(event.number);
        switch (event.kind) {
        case BooksEvent::PAY:
            return _economy().pay(player, {.coins = event.amount, .gems = 1}, "books", reference);
        case BooksEvent::CHARGE:
            return _economy().charge(player, {.coins = event.amount}, "books", reference);
        case BooksEvent::GRANT:
            return _economy().grant(player, {.coins = event.amount}, "Bravo", "books", reference);
        case BooksEvent::CLAIM: {
            const auto id = _database().first<std::string>(
                "SELECT id FROM pending_grants WHERE user_id = $1 AND place = 'books' AND reference = $2", player,
                reference);
            return _ask(event, "rpc_economy_claim_grant", {{"grant_id", id.value_or("none")}});
        }
        case BooksEvent::PURCHASE:
            return _ask(event, "rpc_economy_purchase", {{"item_id", _sold()[std::size_t(event.number)]->id}});
        }
        return Economy::REFUSED;
    }
    Economy::Outcome _ask(const BooksEvent& event, const char* name, const Json& with)
    {
        Json answer;
        _back_end.calls.take({name, with.dump(), _shared.tokens[event.player][event.device], "", ""},
            [&](int, const std::string& text) { answer = *parse_json(text); });
        return bool_in(answer, "ok")                      ? Economy::DONE
            : text_in(answer, "error") == "already_owned" ? Economy::REPEATED
                                                          : Economy::REFUSED;
    }

    SharedPages& _shared;
    BackEnd _back_end;
    Economy& _economy() const { return _back_end.part<Economy>(); }
};

/// Calculates the expected outcome of each event without a database.
class BooksCount {
public:
    BooksCount(std::int64_t events, std::uint64_t seed) : _was_done(std::size_t(events)), _random(seed) { }

    BooksEvent next(std::int64_t number)
    {
        BooksEvent event{.player = _below(PLAYERS), .device = _below(DEVICES), .number = number};
        const int dice = _below(100);
        if (dice < 15 && !_recent.empty()) { // the answer got lost, or the other device asks, too
            event = _recent[std::size_t(_below(int(_recent.size())))];
            event.device = _below(DEVICES);
            return event;
        }
        event.kind = dice < 50 ? BooksEvent::PAY
            : dice < 85        ? BooksEvent::CHARGE
            : dice < 93        ? BooksEvent::PURCHASE
            : dice < 96        ? BooksEvent::GRANT
                               : BooksEvent::CLAIM;
        event.amount = 1 + _below(event.kind == BooksEvent::CHARGE ? 120 : 80);
        if (event.kind == BooksEvent::PURCHASE)
            event.number = _below(int(_sold().size()));
        if (event.kind == BooksEvent::GRANT)
            _unclaimed.push_back(event);
        else if (event.kind == BooksEvent::CLAIM && !_unclaimed.empty()) {
            event = _unclaimed[std::size_t(_below(int(_unclaimed.size())))];
            event.kind = BooksEvent::CLAIM;
            std::erase_if(_unclaimed, [&](const BooksEvent& other) { return other.number == event.number; });
        }
        constexpr std::size_t MOST_RECENT = 5000;
        if (_recent.size() < MOST_RECENT)
            _recent.push_back(event);
        else
            _recent[std::size_t(number) % MOST_RECENT] = event;
        return event;
    }

    Economy::Outcome expect(const BooksEvent& event)
    {
        Purse& purse = _purses[std::size_t(event.player)];
        const auto number = std::size_t(event.number);
        std::int64_t coins = event.amount, gems = 0;
        switch (event.kind) {
        case BooksEvent::PURCHASE: {
            if (purse.owned[number])
                return Economy::REPEATED;
            const Good& good = *_sold()[number];
            if (purse.coins < good.price_coins || purse.gems < good.price_gems)
                return Economy::REFUSED;
            purse.owned[number] = true;
            coins = -good.price_coins;
            gems = -good.price_gems;
            break;
        }
        case BooksEvent::GRANT:
            if (_was_done[number])
                return Economy::REPEATED;
            _was_done[number] = true;
            return Economy::DONE;
        case BooksEvent::CLAIM:
            if (!_was_done[number])
                return Economy::REFUSED; // the grant doesn't exist yet
            if (!_claimed.insert(event.number).second)
                return Economy::DONE;
            break;
        case BooksEvent::CHARGE:
            coins = -coins;
            [[fallthrough]];
        case BooksEvent::PAY:
            if (_was_done[number])
                return Economy::REPEATED;
            if (purse.coins + coins < 0)
                return Economy::REFUSED;
            _was_done[number] = true;
            gems = event.kind == BooksEvent::PAY;
        }
        purse.coins += coins;
        purse.gems += gems;
        purse.entries++;
        return Economy::DONE;
    }

    void copy_to(SharedPages& shared) const
    {
        for (std::size_t i = 0; i < PLAYERS; i++) {
            shared.coins[i] = _purses[i].coins;
            shared.gems[i] = _purses[i].gems;
            shared.entries[i] = _purses[i].entries;
        }
    }
    Random& random() { return _random; }

private:
    struct Purse {
        std::int64_t coins = EconomyConfig::shared().starting_coins, gems = EconomyConfig::shared().starting_gems;
        std::int64_t entries = 1;
        std::vector<bool> owned = std::vector<bool>(_sold().size());
    };
    int _below(int count) { return _random.between(0, count - 1); }

    std::vector<Purse> _purses = std::vector<Purse>(PLAYERS);
    std::vector<bool> _was_done;
    std::set<std::int64_t> _claimed;
    std::vector<BooksEvent> _recent, _unclaimed;
    Random _random;
};

}

/// Starts a back end in a process of its own, and calls `work` there.
template <class Work> static pid_t _start(SharedPages& shared, const std::filesystem::path& folder, Work work)
{
    const pid_t process = fork();
    if (process == 0) {
        {
            BooksKeeper keeper(shared, folder);
            work(keeper);
        }
        _exit(0);
    }
    return process;
}

static bool _ends_well(pid_t process)
{
    int status = 0;
    return waitpid(process, &status, 0) == process && WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

/// Processes all events of the batch, and kills the back end at random moments. Returns how many times it was killed.
static int _play_batch(SharedPages& shared, const std::filesystem::path& folder, Random& random)
{
    int kills = 0;
    while (shared.done < shared.count) {
        const pid_t process = _start(shared, folder, [](BooksKeeper& keeper) { keeper.work(); });
        const int last = shared.done + random.between(1, shared.count); // beyond `count`, the process ends by itself
        while (last < shared.count && shared.done < last)
            usleep(500);
        if (last < shared.count)
            kill(process, SIGKILL);
        int status = 0;
        waitpid(process, &status, 0);
        kills += WIFSIGNALED(status);
    }
    return kills;
}

int main(int count, char** arguments)
{
    const std::int64_t events = count > 1 ? std::atoll(arguments[1]) : 10'000'000;
    const std::uint64_t seed = count > 2 ? std::strtoull(arguments[2], nullptr, 10) : 1;
    if (events <= 0)
        return fmt::print(stderr, "ludo-books [EVENTS [SEED]]\n"), 1;
    const auto folder = std::filesystem::temp_directory_path() / fmt::format("ludo-books-{}", getpid());
    std::filesystem::create_directories(folder);
    void* pages = mmap(nullptr, sizeof(SharedPages), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    auto& shared = *new (pages) SharedPages;
    BooksCount counted(events, seed);
    bool is_well = _ends_well(_start(shared, folder, [](BooksKeeper& keeper) { keeper.sign_in(); }));

    int kills = 0;
    for (std::int64_t number = 0; number < events && is_well;) {
        for (shared.count = 0; shared.count < BATCH && number < events; shared.count++)
            shared.events[shared.count] = counted.next(number++);
        shared.done = shared.under_way = 0;
        kills += _play_batch(shared, folder, counted.random());
        for (int i = 0; i < shared.count; i++)
            if (const auto expected = counted.expect(shared.events[i]); shared.outcomes[i] != expected) {
                fmt::print(stderr, "Event {} of kind {} came to {}, not {}.\n", shared.events[i].number,
                    int(shared.events[i].kind), int(shared.outcomes[i]), int(expected));
                is_well = false;
            }
        shared.batch++;
    }
    counted.copy_to(shared);
    is_well = _ends_well(_start(shared, folder, [](BooksKeeper& keeper) { keeper.audit(); })) && is_well;
    std::filesystem::remove_all(folder);
    fmt::print("{} events of {} players, {} kills: {}\n", events, PLAYERS, kills,
        is_well && shared.faults == 0 ? "the books are right." : "THE BOOKS ARE WRONG.");
    return is_well && shared.faults == 0 ? 0 : 1;
}
