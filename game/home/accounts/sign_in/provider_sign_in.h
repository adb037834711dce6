#pragma once
#include "engine/base/flow.h"
#include "engine/platform/native_plugins.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/home/accounts/sign_in/sign_in_result.h"

/// Gets a proof from one provider that the player has an account there: by the device's own plug-in, or else in a way
/// that works without one. The session makes use of the proof; nothing of it stays here.
///
/// A sign-in belongs to the service: it goes on when the screen that wanted it is left.
class ProviderSignIn : public Node {
public:
    /// Whether it can be offered on this device.
    virtual bool is_available() const = 0;
    virtual Task<SignInResult> sign_in_async();

protected:
    /// What differs from one provider to the other.
    struct Ways {
        const char* name; ///< as players call it
        const char* plugin;
        const char* prefix; ///< of all that the plug-in is asked and answers
        double watchdog_sec; ///< after which nobody waits for an answer any more
        const char* unavailable; ///< for the player
        struct Fault {
            std::vector<std::string_view> codes;
            const char* text;
        };
        std::vector<Fault> faults;
    };
    explicit ProviderSignIn(Ways ways) : _ways(std::move(ways)) { }

    void ready() override;
    /// Whether a flight can begin at all.
    virtual bool _is_configured() const { return is_available(); }
    virtual std::vector<Json> _plugin_arguments() const { return {}; }
    virtual SignInResult _proof(const Json& given) const = 0;
    /// Without the plug-in.
    virtual Task<SignInResult> _fall_back() = 0;

    Task<SignInResult> _fly();
    SignInResult _busy() const;
    bool has_plugin() const { return _native; }

    bool _in_flight = false;
    Signal<> _flow_finished;

private:
    void _on_answer(const std::string& name, const std::vector<Json>& values);
    std::string _humanize_native_error(const std::string& code, const std::string& message) const;
    void _release();

    const Ways _ways;
    NativePlugin* _native = nullptr;
    Generation _flights;
    Timer _watchdog;
    Signal<SignInResult> _native_resolved;
};
