/*
 * Lists the pending grants of `EconomyManager` as rows and claims them one by one. `_refresh`
 * rebuilds all rows from the manager's list, so anything that must survive a rebuild lives in
 * `_claiming`. A tap starts `_claim`, which marks the grant, waits for the reply, removes the mark
 * and then reports success or failure.
 */
#include "game/prizes/missions/grant_claim_strip.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/interface/display/notices.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/prizes/missions/mission_row.h"
#include "game/prizes/missions/reward_text.h"

static std::string _describe_reward(const Json& reward)
{
    const RewardSum sum{int32_in(reward, "coins"), int32_in(reward, "gems"), int32_in(reward, "fragments"),
        int32_in(reward, "xp"), text_in(reward, "itemId")};
    return sum.text();
}

GrantClaimStrip::GrantClaimStrip() : Column(12)
{
    // Stays hidden until `_refresh` finds a grant.
    hide();
}

void GrantClaimStrip::ready()
{
    service<EconomyManager>().grants_changed.connect(this, &GrantClaimStrip::_refresh);
    // The signal only reports later changes, so grants that are already there need this first
    // call.
    _refresh();
}

void GrantClaimStrip::_refresh()
{
    // Rows are queued for deletion, not deleted at once: `_claim` gets here from the
    // `claim_pressed` of one of these very rows.
    for (ClaimRow* row : all<ClaimRow>())
        row->queue_free();
    const Json& grants = service<EconomyManager>().get_pending_grants();
    for (const Json& grant : grants) {
        const std::string id = text_in(grant, "grantId");
        auto& row = add<ClaimRow>();
        row.set_row(text_in(grant, "title", "Récompense"), _describe_reward(dictionary_in(grant, "reward")));
        row.set_icon_name("gift");
        row.set_state(ClaimRow::CLAIMABLE);
        // The row is new, so a claim that is still under way must be marked on it again.
        row.set_claim_in_progress(_claiming.contains(id));
        row.claim_pressed.connect(this, [this, id] { _claim(id); });
    }
    set_visible(!grants.empty());
}

// Takes the id by value, because it is still needed after the wait, when the row that passed it
// may be gone.
Task<> GrantClaimStrip::_claim(std::string grant_id)
{
    // A second tap during a claim finds the id already in the set and ends here, so only one
    // request is sent.
    if (!_claiming.insert(grant_id).second)
        co_return;
    _refresh();
    auto& economy = service<EconomyManager>();
    const Json reply = co_await economy.claim_grant_async(grant_id);
    // The mark goes before the rebuild; otherwise the row would still look busy after a failure.
    _claiming.erase(grant_id);
    _refresh();
    if (bool_in(reply, "ok")) {
        Sounds::play("sfx_reward_claim");
        service<Notices>().notify_local("Récompense reçue", _describe_reward(dictionary_in(reply, "reward")), "REWARD");
        co_return;
    }
    tell_claim_failure(text_in(reply, "error"));
    if (text_in(reply, "error") == "expired")
        economy.refresh_async();
}

void tell_claim_failure(const std::string& error)
{
    const auto notify = [](const std::string& title, const std::string& body) {
        service<Notices>().notify_local(title, body, Notices::ERROR);
    };
    // Any code that isn't listed, even an empty one, ends in the general advice to try again.
    if (error == EconomyManager::ERROR_OFFLINE)
        notify("Connexion requise", "Reconnecte-toi pour réclamer tes récompenses.");
    else if (error == "not_eligible")
        notify("Encore une partie", "Joue une partie en ligne jusqu'au bout, et elle est à toi.");
    else if (error == "expired")
        notify("Récompense expirée", "");
    else
        notify("Réclamation impossible", "Réessaie dans un instant.");
}
