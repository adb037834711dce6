#pragma once
#include "engine/base/json.h"
#include "engine/base/signal.h"
#include <functional>

class SettingsManager;

/// A preference as it is stored in the settings file.
class StoredSetting {
public:
    StoredSetting(SettingsManager& store, std::string_view section, std::string_view key);
    StoredSetting(const StoredSetting&) = delete;
    virtual ~StoredSetting() = default;

    /// Reads the value from its section. Uses the fallback if the key is missing or has another type.
    virtual void load(const Json& section) = 0;
    virtual Json stored() const = 0;

    const std::string section;
    const std::string key;
    bool is_chosen = false; ///< assigned since the game was started, other than by loading the file

protected:
    void _changed();

    SettingsManager& _store;
};

/// A preference that is read like its value. Assigning a value checks it, announces it and has it saved.
template <class T> class Setting : public StoredSetting {
public:
    using Check = std::function<T(T)>;
    using Announce = std::function<void(const T&)>;

    Setting(SettingsManager& store, std::string_view section, std::string_view key, T initial, Announce announce = {},
        Check check = {})
        : StoredSetting(store, section, key),
          if_missing(initial),
          _value(initial),
          _check(std::move(check)),
          _announce(std::move(announce))
    {
    }
    Setting(SettingsManager& store, std::string_view section, std::string_view key, T initial, Signal<T>& changed,
        Check check = {})
        : Setting(store, section, key, initial, [&changed](const T& value) { changed.emit(value); }, std::move(check))
    {
    }

    operator const T&() const { return _value; }
    const T& get() const { return _value; }

    Setting& operator=(T value)
    {
        _value = _check ? _check(std::move(value)) : std::move(value);
        if (_announce)
            _announce(_value);
        _changed();
        return *this;
    }

    void load(const Json& section) override { *this = _read(section); }
    Json stored() const override
    {
        if constexpr (std::is_enum_v<T>)
            return int(_value);
        else
            return _value;
    }

    /// The value if the file doesn't have this key.
    T if_missing;

private:
    T _read(const Json& section) const
    {
        if constexpr (std::is_same_v<T, bool>)
            return bool_in(section, key, if_missing);
        else if constexpr (std::is_same_v<T, double>)
            return real_in(section, key, if_missing);
        else if constexpr (std::is_same_v<T, std::string>)
            return text_in(section, key, if_missing);
        else
            return T(std::clamp<std::int64_t>(int_in(section, key, if_missing), INT_MIN, INT_MAX));
    }

    T _value;
    Check _check;
    Announce _announce;
};
