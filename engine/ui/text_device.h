#pragma once
#include "engine/base/geometry.h"
#include <string>

enum class KeyboardHint { TEXT, NUMBER, PHONE, EMAIL, PASSWORD };

/// What text fields need of the device. The platform provides it as a service; without one the clipboard stays within
/// the game and no keyboard comes up.
class TextDevice {
public:
    virtual ~TextDevice() = default;
    virtual std::string clipboard() = 0;
    virtual void set_clipboard(const std::string& text) = 0;
    /// A field takes input at `caret`, in interface units: brings up the on-screen keyboard, places input methods.
    virtual void begin_input(KeyboardHint hint, const Rect& caret) = 0;
    virtual void end_input() = 0;
};
