/*
 * Starts the parts that accounts consist of, then adds the calls that use them. The order matters:
 * IssuerKeys looks up IdentityTokens in its constructor.
 */
#include "server/accounts/open.h"
#include "server/accounts/account.h"
#include "server/accounts/accounts.h"
#include "server/accounts/identity_tokens.h"
#include "server/accounts/issuer_keys.h"
#include "server/accounts/player_days.h"
#include "server/accounts/sign_in.h"

void open_accounts(BackEnd& back_end)
{
    back_end.provide<Authenticator>(back_end.start<Accounts>(back_end));
    back_end.start<PlayerDays>(back_end);
    const std::filesystem::path& folder = back_end.settings.folder;
    back_end.start<IdentityTokens>(folder.empty() ? folder : folder / "issuers", back_end.settings.is_development);
    // Without a folder there are no provider files that could name an address.
    if (!folder.empty())
        back_end.start<IssuerKeys>(back_end);
    add_sign_in_calls(back_end);
    add_account_calls(back_end);
}
