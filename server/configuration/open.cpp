/*
 * Starts the configuration, offers it as the server's feature switches and answers clients with
 * parts of it. Each call reads the current document, so changes arrive without a restart; events
 * are left out.
 */
#include "server/configuration/open.h"
#include "server/base/call.h"
#include "server/configuration/configuration.h"

static Reply _remote_config(Call& call)
{
    const Json& document = call.back_end.part<Configuration>().document();
    return {{"revision", int_in(document, "revision")}, {"platforms", dictionary_in(document, "platforms")},
        {"features", dictionary_in(document, "features")}, {"motd", dictionary_in(document, "motd")},
        {"serverTimeMs", call.now()}};
}

void open_configuration(BackEnd& back_end)
{
    back_end.provide<FeatureSwitches>(back_end.start<Configuration>(back_end));
    back_end.calls.add("rpc_remote_config", _remote_config);
}
