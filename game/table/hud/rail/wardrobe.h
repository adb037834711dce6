#pragma once

/// Changing looks during a match. Provided by the room for it; without it nobody is offered to.
class Wardrobe {
public:
    /// The seat whose looks this device decides; -1 for none.
    virtual int seat() const = 0;
    virtual bool is_open() const = 0;
    virtual void open() = 0;
    virtual void close() = 0;

protected:
    ~Wardrobe() = default;
};
