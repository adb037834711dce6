#pragma once

/// Implemented by panels that the back action can close, such as sheets and side panels.
class Closable {
public:
    virtual void close() = 0;

protected:
    ~Closable() = default;
};

/// Implemented by panels that know whether they are open. A panel that is still sliding away is already closed.
class Openable {
public:
    virtual bool is_open() const = 0;

protected:
    ~Openable() = default;
};

/// Implemented by screens that ask before they are left. Doing nothing keeps the player on the screen.
class ConfirmsLeaving {
public:
    virtual void confirm_leave() = 0;

protected:
    ~ConfirmsLeaving() = default;
};
