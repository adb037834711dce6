#pragma once
#include "engine/base/flow.h"
#include "engine/platform/native_plugins.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/home/accounts/sign_in/sign_in_result.h"

/// Signs in with one provider and returns the proof of it. Uses the plug-in of the device, or another way if there is
/// none. The session uses the proof; this class doesn't keep it.
///
/// A sign-in belongs to this service, so it continues if the screen that started it is closed.
class ProviderSignIn : public Node {
public:
    /// True if the provider can be offered on this device.
    virtual bool is_available() const = 0;
    virtual Task<SignInResult> sign_in_async();

protected:
    /// What distinguishes a provider from the others.
    struct Provider {
        const char* name; ///< as players know it
        const char* plugin;
        const char* method; ///< of the plug-in, which answers with "…_success" or "…_error"
        double watchdog_sec; ///< timeout for the whole sign-in
        const char* unavailable; ///< message for the player
        struct Fault {
            std::vector<std::string_view> codes;
            const char* text;
        };
        std::vector<Fault> faults;
    };
    explicit ProviderSignIn(Provider provider) : _provider(std::move(provider)) { }

    void ready() override;
    /// True if a sign-in can be started.
    virtual bool _is_configured() const { return is_available(); }
    virtual std::vector<Json> _plugin_arguments() const { return {}; }
    /// Reads the proof from the first value of the plug-in's answer.
    virtual SignInResult _proof(const Json& answer) const = 0;
    /// Signs in without the plug-in.
    virtual Task<SignInResult> _fall_back() = 0;

    Task<SignInResult> _run_flow();
    SignInResult _busy() const;
    bool has_plugin() const { return _native; }

    bool _in_flight = false;
    Signal<> _flow_finished;

private:
    void _on_answer(const std::string& name, const std::vector<Json>& values);
    std::string _humanize_native_error(const std::string& code, const std::string& message) const;
    void _release();

    const Provider _provider;
    NativePlugin* _native = nullptr;
    Generation _flows;
    Timer _watchdog;
    Signal<SignInResult> _native_resolved;
};
