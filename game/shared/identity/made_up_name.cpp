/*
 * Builds both names from the start of the user id, so that the same id gives the same names; a
 * shorter id is used whole.
 */
#include "game/shared/identity/made_up_name.h"
#include "engine/base/text.h"

std::string MadeUpName::username(const std::string& user_id)
{
    return "joueur-" + user_id.substr(0, 10);
}

std::string MadeUpName::shown(const std::string& user_id)
{
    return "Joueur " + upper(user_id.substr(0, 4));
}
