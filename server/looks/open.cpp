#include "server/looks/open.h"
#include "server/economy/economy.h"
#include "server/matches/match_extra.h"

namespace {

struct SkinWish {
    std::string skin;
    void read(Given& given) { given.text("skin", skin, 0, 64); }
};

/// Tells a table in what its players have come, and each of them what he wore last, on whatever device.
class WornLooks final : public MatchExtra, public EconomyViewPart {
public:
    explicit WornLooks(Database& database) : _database(database) { }
    void describe(const std::string& user_id, Json& economy) override { economy["equippedSkin"] = _skin_of(user_id); }
    void describe_lobby(const MatchFacts& match, Json& lobby_state) override
    {
        lobby_state["skins"] = _skins_of(match, [](const auto& player) { return player.user_id; });
    }
    void describe_start(const MatchFacts& match, Json& match_start) override
    {
        match_start["equippedSkins"] = _skins_of(match, [](const auto& player) { return std::to_string(player.seat); });
    }

private:
    std::string _skin_of(const std::string& user_id) const
    {
        return _database.first<std::string>("SELECT skin FROM worn_skins WHERE user_id = $1", user_id).value_or("");
    }
    template <class Key> Json _skins_of(const MatchFacts& match, Key key) const
    {
        Json skins = Json::object();
        for (const MatchFacts::Player& player : match.players)
            if (std::string skin = _skin_of(player.user_id); !skin.empty())
                skins[key(player)] = std::move(skin);
        return skins;
    }

    Database& _database;
};

}

static Reply _wear(Call& call, const SkinWish& wish)
{
    if (!wish.skin.empty() && !call.back_end.part<Economy>().owns(call.user_id(), wish.skin))
        return refuse("not_owned", 403);
    call.database().run("INSERT INTO worn_skins (user_id, skin) VALUES ($1, $2) "
                        "ON CONFLICT (user_id) DO UPDATE SET skin = excluded.skin",
        call.user_id(), wish.skin);
    return {};
}

void open_looks(BackEnd& back_end)
{
    back_end.database.lay_out("looks", {R"(
        CREATE TABLE worn_skins (
            user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
            skin TEXT NOT NULL);)"});
    auto& looks = back_end.start<WornLooks>(back_end.database);
    back_end.provide<MatchExtra>(looks);
    back_end.provide<EconomyViewPart>(looks);
    back_end.calls.add("rpc_looks_wear", _wear);
}
