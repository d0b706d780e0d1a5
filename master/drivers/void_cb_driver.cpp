#include "master/drivers/void_cb_driver.h"

#include "link/wheel_order.h"
#include "master/drivers/cb3_protocol.h"
#include "platform/clock.h"

int TVoidCBDriver::Load(void*) {
    lastRefresh = platform::Ticks();
    loaded = true;
    WithState([](TCylinderState& now) { now.CommunicationOK = true; });
    return 0;
}

void TVoidCBDriver::SetWheel(bool doubleZero, int zeroNumberOffset) {
    TBoardDriver::SetWheel(doubleZero, zeroNumberOffset);
    WithState([=](TCylinderState&) { board.Habits.Slots = NumbersOnWheel(doubleZero); });
}

int TVoidCBDriver::Send(easyserial::TMessage message) {
    return WithState([&](TCylinderState& now) {
        if (!loaded) return -1;
        const easyserial::TMessage answer = board.Answer(message);
        if (message.Command == cb3::ERROR_CLEAR) now.LocalErrorClear();
        now.Update(board.Report());
        return answer.Command == cb3::ACK ? 0 : -1;
    });
}

void TVoidCBDriver::Refresh(TCylinderState& now) {
    if (!loaded) return;
    const uint32_t time = platform::Ticks();
    board.Advance(time - lastRefresh);
    lastRefresh = time;
    while (board.HasEvent()) now.TakeEvent(board.NextEvent().Data);
    now.Update(board.Report());
}
