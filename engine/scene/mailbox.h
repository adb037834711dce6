#pragma once
#include "engine/scene/node.h"
#include <map>
#include <mutex>

/// The only way for other threads to reach the game.
///
///     Mailbox& mail = service<Mailbox>(); // on the main thread
///     std::thread([&mail, address] { mail.post([reply = fetch(address)] { service<Shop>().take(reply); }); });
///
/// A posted function runs on the main thread at the start of the next frame, in the order of posting. Posting wakes an
/// idle device; waiting for a post causes no frames.
///
/// Other threads must not touch anything else of the engine, except the log and what is documented as callable from any
/// thread: no node, signal or task, no `service<>()`, and no Weak, not even to copy or destroy one. Everything that a
/// posted function captures is destroyed on the main thread, even if the function never runs. So move whatever must not
/// be destroyed on another thread into the function.
///
/// An object that starts a thread joins it in its destructor. Start such an object after this service, so that it is
/// destroyed before it.
class Mailbox : public Node {
public:
    /// `wake` ends the device's idle wait. It is called from any thread.
    explicit Mailbox(std::function<void()> wake = [] { }) : _wake(std::move(wake)) { }

    /// Can be called from any thread.
    template <std::invocable Letter> void post(Letter letter)
    {
        _post(std::make_unique<LetterOf<Letter>>(std::move(letter)));
    }

    /// Lets other threads call one Object: `home.post([news = read()](Chat& chat) { chat.take(news); })`. Any thread
    /// may copy and destroy an Address. Functions that are due after the Object's end are discarded.
    template <class T> class Address {
    public:
        /// Can be called from any thread.
        template <std::invocable<T&> Letter> void post(Letter letter) const
        {
            _mail->post([mail = _mail, id = _id, receiver = _receiver, letter = std::move(letter)]() mutable {
                if (mail->_is_alive(id))
                    letter(*receiver);
            });
        }

    private:
        friend Mailbox;
        Address(Mailbox& mail, T& receiver) : _mail(&mail), _receiver(&receiver), _id(receiver.id()) { }

        Mailbox* _mail;
        T* _receiver;
        std::uint64_t _id;
    };
    /// Call it on the main thread.
    template <std::derived_from<Object> T> Address<T> address_of(T& receiver)
    {
        _remember(receiver);
        return Address<T>(*this, receiver);
    }

private:
    struct Letter {
        virtual ~Letter() = default;
        virtual void open() = 0;
    };
    template <class Content> struct LetterOf final : Letter {
        explicit LetterOf(Content content) : content(std::move(content)) { }
        void open() override { content(); }
        Content content;
    };

    void ready() override;
    void _post(std::unique_ptr<Letter> letter);
    void _deliver();
    void _remember(Object& receiver);
    bool _is_alive(std::uint64_t id) const;

    const std::function<void()> _wake;
    std::mutex _mutex;
    std::vector<std::unique_ptr<Letter>> _letters; ///< guarded by `_mutex`
    std::map<std::uint64_t, Weak<Object>> _receivers;
    std::size_t _cleanup_size = 16; ///< at this size, the entries of destroyed objects are removed
};
