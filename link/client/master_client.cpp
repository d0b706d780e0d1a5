#include "link/client/master_client.h"

#include <fcntl.h>
#include <sys/timerfd.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstdint>

using XmlRpc::XmlRpcClient;
using XmlRpc::XmlRpcDispatch;
using XmlRpc::XmlRpcValue;

TMasterClient::TMasterClient(const std::string& host, int port)
    : XmlRpcClient(host.c_str(), port),
      timer(timerfd_create(CLOCK_MONOTONIC, TFD_NONBLOCK | TFD_CLOEXEC), _disp) {}

TMasterClient::~TMasterClient() = default;

bool TMasterClient::Call(const std::string& method, const XmlRpcValue& parameters, XmlRpcValue& result,
                         double timeoutSeconds) {
    const double seconds = std::max(timeoutSeconds, 0.001);
    itimerspec end{};
    end.it_value.tv_sec = static_cast<time_t>(seconds);
    end.it_value.tv_nsec = static_cast<long>((seconds - std::floor(seconds)) * 1e9);
    timerfd_settime(timer.getfd(), 0, &end, nullptr);
    if (stopped) return false;

    // The library's own time limit goes by the wall clock: a clock set back would keep the caller for as
    // long.
    _disp.addSource(&timer, XmlRpcDispatch::ReadableEvent);
    const bool answered = execute(method.c_str(), parameters, result, -1);
    _disp.removeSource(&timer);

    isUnanswered = !answered && _connectionState == READ_HEADER && getfd() >= 0;
    isRefused = _connectionState == IDLE && (!answered || isFault());
    if (_connectionState != IDLE) close();
    return answered && !isFault();
}

void TMasterClient::Interrupt() {
    itimerspec now{};
    now.it_value.tv_nsec = 1;
    timerfd_settime(timer.getfd(), 0, &now, nullptr);
}

void TMasterClient::Stop() {
    stopped = true;
    Interrupt();
}

unsigned TMasterClient::handleEvent(unsigned eventType) {
    const unsigned events = XmlRpcClient::handleEvent(eventType);
    if (events == 0) _disp.exit();  // answered or failed: the timer alone is nothing to wait for
    return events;
}

bool TMasterClient::doConnect() {
    if (!XmlRpcClient::doConnect()) return false;
    fcntl(getfd(), F_SETFD, FD_CLOEXEC);
    return true;
}
