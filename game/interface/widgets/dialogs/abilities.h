#pragma once

/// What the back action can close: a sheet, a side panel.
class Closable {
public:
    virtual void close() = 0;

protected:
    ~Closable() = default;
};

/// Open or not, whatever it shows meanwhile: a panel that slides away is closed already.
class Openable {
public:
    virtual bool is_open() const = 0;

protected:
    ~Openable() = default;
};

/// A screen that asks before it is left, or holds the player back by doing nothing.
class ConfirmsLeaving {
public:
    virtual void confirm_leave() = 0;

protected:
    ~ConfirmsLeaving() = default;
};
