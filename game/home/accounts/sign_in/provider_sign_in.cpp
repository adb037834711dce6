/*
 * Runs a sign-in through the plug-in or the derived class's fallback, under a watchdog. With a
 * plug-in, `_run_flow` calls it and sleeps until `_on_answer` emits `_native_resolved`. If the
 * time runs out, `_release` emits an error instead and frees the service for the next call.
 */
#include "game/home/accounts/sign_in/provider_sign_in.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"

void ProviderSignIn::ready()
{
    // The plug-in is looked up only here, so `has_plugin()` is false until the node is ready.
    auto* plugins = find_service<NativePlugins>();
    _native = plugins ? plugins->find(_provider.plugin) : nullptr;
    if (_native)
        _native->answered.connect(this, &ProviderSignIn::_on_answer);
    _watchdog.timeout.connect(this, &ProviderSignIn::_release);
}

SignInResult ProviderSignIn::_busy() const
{
    return {.error = tr("Une connexion %s est déjà en cours.", _provider.name)};
}

Task<SignInResult> ProviderSignIn::sign_in_async()
{
    if (_in_flight)
        co_return _busy();
    if (!_is_configured())
        co_return SignInResult{.error = _provider.unavailable};
    co_return co_await _run_flow();
}

Task<SignInResult> ProviderSignIn::_run_flow()
{
    const auto flow = _flows.begin();
    _in_flight = true;
    _watchdog.start(_provider.watchdog_sec, false, Pace::REAL);
    SignInResult result;
    if (!_native) {
        result = co_await _fall_back();
    } else if (!_is_configured()) {
        // Tested again because a derived `sign_in_async` may come here directly, as Google's does.
        // The fallback checks its own credentials.
        result.error = _provider.unavailable;
    } else {
        _native->call(_provider.method, _plugin_arguments());
        result = co_await _native_resolved;
    }
    if (flow.is_current()) { // otherwise a newer sign-in has started after this one's timeout
        _in_flight = false;
        _watchdog.stop();
        _flow_finished.emit();
    }
    co_return result;
}

void ProviderSignIn::_release()
{
    log_warning("{}SignIn: flux bloqué relâché par le chien de garde ({:.0f} s).", replaced(_provider.name, " ", ""),
        _provider.watchdog_sec);
    // Cleared before the signals, so that a call they wake can start a new sign-in. A fallback
    // doesn't listen to `_native_resolved` and runs on until its own end.
    _in_flight = false;
    _native_resolved.emit({.error = "Délai dépassé. Réessayez."});
    _flow_finished.emit();
}

void ProviderSignIn::_on_answer(const std::string& name, const std::vector<Json>& values)
{
    const auto text = [&](std::size_t place) {
        return place < values.size() && values[place].is_string() ? values[place].get<std::string>() : "";
    };
    // For the method "tga_sign_in" the names are "tga_sign_in_success" and "tga_sign_in_error".
    // Others are ignored.
    if (name == std::string(_provider.method) + "_success") {
        SignInResult result = _proof(values.empty() ? Json() : values[0]);
        result.ok = true;
        _native_resolved.emit(result);
    } else if (name == std::string(_provider.method) + "_error")
        _native_resolved.emit({.error = _humanize_native_error(text(0), text(1))});
}

// A known code gives the provider's own text, such as "Connexion Google annulée." for "canceled".
// Otherwise the plug-in's message is shown, or a general one if that is empty.
std::string ProviderSignIn::_humanize_native_error(const std::string& code, const std::string& message) const
{
    for (const Provider::Fault& fault : _provider.faults)
        if (std::ranges::find(fault.codes, code) != fault.codes.end())
            return fault.text;
    return message.empty() ? tr("Échec de la connexion %s.", _provider.name) : message;
}
