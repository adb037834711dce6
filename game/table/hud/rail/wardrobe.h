#pragma once

/// Lets players change their look during a match. Implemented by the wardrobe module; without it, there is no button.
class Wardrobe {
public:
    /// Returns the seat whose look can be changed on this device, or -1 for none.
    virtual int seat() const = 0;
    virtual bool is_open() const = 0;
    virtual void open() = 0;
    virtual void close() = 0;

protected:
    ~Wardrobe() = default;
};
