#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/scene/within.h"
#include "game/connections/online/calls/reading.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_events.h"

Task<bool> NetworkManager::connect_socket_async()
{
    if (!is_authenticated()) {
        log_warning("NetworkManager: connect_socket_async() appelé sans session valide");
        co_return false;
    }
    if (is_socket_connected())
        co_return true;
    co_return co_await _connecting.join([this] { return _connect_socket(); });
}

Task<bool> NetworkManager::_connect_socket()
{
    _socket = std::make_unique<BackendSocket>(service<Network>(), *_endpoint, _session->token);
    const Weak<BackendSocket> opened(_socket.get());
    _socket->event.connect(this, &NetworkManager::_on_socket_event);
    _socket->closed.connect(this, &NetworkManager::_on_socket_closed);
    _socket->waiting_changed.connect(this, [](bool is_waiting) {
        if (auto* events = find_service<GameEvents>())
            events->net_line_waiting.emit(is_waiting);
    });
    const BackendAnswer answer = co_await _socket->connected();
    if (!answer.is_ok()) {
        log_warning("NetworkManager: échec de connexion au socket ({})", answer.fault());
        if (answer.is_signed_out() && _session)
            _session->expires_at = 0;
        if (opened && opened == _socket.get())
            _socket.reset();
        co_return false;
    }
    _reconnect_attempts = 0;
    _reconnection.stop();
    if (_session)
        _hasten_renewal();
    socket_connected.emit();
    co_return true;
}

Task<BackendAnswer> NetworkManager::socket_call_async(std::string name, Json with)
{
    _check_line();
    return _await_with_timeout(_socket->call(std::move(name), std::move(with)));
}

void NetworkManager::watch_line(bool closely)
{
    constexpr double MATCH_PATIENCE = 4.5; // the back end sends something twice as often
    constexpr double SECONDS_BETWEEN_CHECKS = 10;
    if (_socket)
        _socket->set_patience(closely ? MATCH_PATIENCE : BackendSocket::PATIENCE);
    if (closely)
        _next_line_check.stop();
    else
        _next_line_check.start(SECONDS_BETWEEN_CHECKS, true, Pace::REAL);
}

/// After a change of network, the old line may be dead without notice, while a new one would work at once.
Task<bool> NetworkManager::_is_line_dead()
{
    constexpr double LONGEST = 4;
    const Weak<BackendSocket> line(_socket.get());
    if (!is_socket_connected() || co_await within(LONGEST, line->ping(), Pace::REAL))
        co_return false;
    co_return line&& line == _socket.get();
}

Task<> NetworkManager::_check_line()
{
    if (co_await _is_line_dead())
        _socket->drop_connection();
}

/// Gives a dead line a new connection before the player joins a match, without bothering them. The line itself must
/// stay: the back end may not have received yet that the player has left another match.
Task<bool> NetworkManager::confirm_line_async()
{
    constexpr double LONGEST = 8;
    if (co_await _is_line_dead()) {
        const Weak<BackendSocket> line(_socket.get());
        line->drop_connection();
        if (!co_await within(LONGEST, line->ping(), Pace::REAL) && line)
            co_return false;
        if (line && !line->is_open())
            _socket.reset(); // the back end has given the line up, so a new one replaces it
    }
    co_return co_await ensure_online_ready_async();
}

Task<BackendAnswer> NetworkManager::late_call_async(
    std::string name, Json with, std::function<void(const BackendAnswer&)> late)
{
    _check_line();
    return _await_with_timeout(
        _socket->call(std::move(name), std::move(with)), SOCKET_CALL_TIMEOUT_SEC, std::move(late));
}

Task<BackendAnswer> NetworkManager::_await_with_timeout(
    Task<BackendAnswer> request, double timeout_sec, std::function<void(const BackendAnswer&)> late)
{
    if (const auto answer = co_await within(timeout_sec, request, Pace::REAL))
        co_return *answer;
    if (late)
        _await_late(std::move(request), std::move(late));
    co_return BackendAnswer{
        0, filled("Délai d'attente dépassé (%ds) : aucune réponse du serveur.", int(timeout_sec)), nullptr};
}

Task<> NetworkManager::_await_late(Task<BackendAnswer> request, std::function<void(const BackendAnswer&)> late)
{
    const BackendAnswer answer = co_await request;
    if (answer.is_ok())
        late(answer);
}

void NetworkManager::_on_socket_event(const std::string& name, const Json& body)
{
    if (name == "match_state")
        _on_received_match_state(body);
    else if (name == "matchmaker_matched")
        _on_received_matchmaker_matched(body);
    else if (name == "notification")
        received_notification.emit(notification_in(body));
    else if (name == "status_presence")
        received_status_presence.emit(texts_in(body, "joins"), texts_in(body, "leaves"));
    else if (name == "friends_changed")
        friends_changed.emit();
    else if (name == "channel_message")
        received_channel_message.emit(channel_message_in(body));
    else if (name == "channel_read")
        received_channel_read.emit(text_in(body, "channel_id"), dictionary_in(body, "read"));
}

// ---------------------------------------------------------------------------------------------------------------------
// Disconnecting

NetworkManager::~NetworkManager()
{
    cut_ties(); // otherwise its tasks would go on when the socket is destroyed
    if (_socket && !match_id.empty())
        _socket->drop_connection(); // the system has closed the game: the seat is kept until the player returns
}

void NetworkManager::disconnect_all()
{
    const bool was_in_match = !match_id.empty();
    std::exchange(_socket, nullptr).reset();
    _on_socket_lost();
    set_match_start(Json::object());
    last_lobby_state = Json::object();
    private_match_code.clear();
    _reconnect_attempts = 0;
    if (!was_in_match)
        return;
    match_left.emit();
    if (auto* events = find_service<GameEvents>())
        events->net_connection_lost.emit(); // the board may still be open
}

void NetworkManager::_on_socket_closed()
{
    _on_socket_lost();
    std::exchange(_socket, nullptr).reset();
    if (auto* events = find_service<GameEvents>())
        events->net_connection_lost.emit();
    _schedule_reconnect();
}

/// Reconnects soon if the player looks at the game, but with a random delay, so that not all players return at the same
/// moment. Tries ever more rarely in the background, and for guests without a session, who may well play offline.
void NetworkManager::_schedule_reconnect()
{
    if (_reconnection.is_running() || !_may_reconnect())
        return;
    _reconnect_attempts++;
    const double patience = RECONNECT_BASE_DELAY_SEC * std::pow(2.0, std::min(_reconnect_attempts, 10) - 1);
    const bool is_missed = _has_focus && (_session || has_saved_account());
    const double longest = is_missed ? RECONNECT_BASE_DELAY_SEC + chance().unit() : RECONNECT_MAX_DELAY_SEC;
    _reconnection.start(std::min(patience, longest), false, Pace::REAL);
}

Task<> NetworkManager::_reconnect()
{
    _reconnection.stop();
    if (!is_socket_connected() && _may_reconnect() && !co_await ensure_online_ready_async())
        _schedule_reconnect();
}

void NetworkManager::_set_focus(bool has_focus)
{
    _has_focus = has_focus;
    if (has_focus && _session && tree().clock().zone_minutes() != _sent_zone)
        _renew_session(); // the player has travelled, and their days start at another hour
    if (has_focus && _reconnection.is_running())
        _reconnect();
    else if (has_focus)
        _check_line();
}
