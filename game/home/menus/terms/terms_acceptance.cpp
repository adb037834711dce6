#include "game/home/menus/terms/terms_acceptance.h"
#include "engine/base/log.h"
#include "engine/files/config_file.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"

static constexpr std::string_view VERSION = "accepted_version", MOMENT = "accepted_at";

bool TermsAcceptance::is_accepted()
{
    const ConfigFile file{std::string(PATH)};
    return text_in(file.section(SECTION), VERSION) == CURRENT_VERSION;
}

bool TermsAcceptance::is_required()
{
    const auto* device = find_service<Device>();
    return device && device->facts().has_display && !is_accepted();
}

void TermsAcceptance::accept()
{
    ConfigFile file{std::string(PATH)};
    file.set(SECTION, VERSION, CURRENT_VERSION);
    file.set(SECTION, MOMENT, Tree::current().clock().unix_seconds());
    if (!file.save())
        log_warning("TermsAcceptance: impossible d'enregistrer l'acceptation dans {}.", PATH);
}
