#include "station/sas/polls/sas_channel.h"

#include "station/sas/line/sas_log.h"
#include "station/sas/module/sas_module_base.h"
#include "station/sas/polls/long_poll_answers.h"

using namespace brix2;

namespace {

constexpr uint32_t LINK_DOWN_MS = 30000;
constexpr uint32_t QUESTION_MS = 15000;
constexpr uint8_t SEND_HANDPAY_INFORMATION = 0x1B;

bool IsIntact(const TSASPoll& poll) {
    return poll.IsComplete(LongPollForm(poll.Command())) && poll.IsCrcOK();
}

}  // namespace

TSASChannel::TSASChannel(TSASModule& module, TSASChannelConf conf)
    : Module(module), Conf(std::move(conf)), Link(Conf, LongPollForm), Aft(module), Ticketing(module) {}

void TSASChannel::Load() {
    lastPollTimer.Start(LINK_DOWN_MS);
    lastAckTimer.Start(LINK_DOWN_MS);
    Aft.Init();
    Ticketing.Init();
    Link.Load();
    thread.Start([this] { ChannelThread(); });
}

void TSASChannel::UnLoad() {
    Link.Unload();
    thread.Stop("SAS");
    Aft.Close();
    Ticketing.Close();
}

bool TSASChannel::IsLinkDown() {
    return lastPollTimer.IsTimeout() || lastAckTimer.IsTimeout() ||
           Link.Synchronized != TSASLink::SYNCHRONIZED;
}

void TSASChannel::ChannelThread() {
    TFrame frame;
    while (Link.IsLoaded()) frame = frame ? Handle(*frame) : ReadPoll();
}

TSASChannel::TFrame TSASChannel::ReadPoll() {
    TFrame frame;
    while (Link.Synchronized != TSASLink::SYNCHRONIZED && (frame = Link.ReadPoll())) {
        if (!frame->IsForOthers(Conf.Address)) continue;
        Link.Synchronized = TSASLink::SYNCHRONIZED;
        unackedGeneralPolls = 0;
        return frame;
    }
    frame = Link.ReadPoll();
    if (!frame) return std::nullopt;
    CheckForQuestionRX(*frame);
    if (Link.Synchronized != TSASLink::SYNCHRONIZED) return std::nullopt;  // it has ended an outage
    if (frame->IsFor(Conf.Address)) lastPollTimer.Start(LINK_DOWN_MS);
    return frame;
}

bool TSASChannel::WritePoll(const TSASPoll& poll, const TSASPoll& response) {
    if (response.Data.empty()) return false;
    const uint32_t elapsed = TSASTimer::Since(poll.LastByteTicks);
    if (elapsed > Conf.MaxResponseTimeMs) {
        SAS_Log(LT_WARNING,
                "SAS Poll not sent (%s), because response time is (%u) - configured max_response_time(%u)",
                response.GetAsStr().c_str(), elapsed, Conf.MaxResponseTimeMs);
        return false;
    }
    if (elapsed < Conf.MinResponseDelayMs)
        std::this_thread::sleep_for(std::chrono::milliseconds(Conf.MinResponseDelayMs - elapsed));
    if (SAS_isRXTXLog())
        SAS_Log(LT_CONSOLE_MESSAGE, "SAS TX: %s (%u ms)", response.GetAsStr().c_str(), platform::Ticks());
    return Link.WritePoll(response, false);
}

TSASChannel::TFrame TSASChannel::Handle(const TSASPoll& poll) {
    const bool isMine = poll.IsFor(Conf.Address);
    if (isMine && poll.IsGeneralPoll()) return AnswerGeneralPoll(poll);
    if (isMine || poll.IsForOthers(Conf.Address)) unackedGeneralPolls = 0;
    if (poll.IsLongPoll() && poll.Address() == TSASPoll::BROADCAST) CarryOutBroadcast(poll);
    if (!isMine) return std::nullopt;

    const uint8_t event = RealTimeReporting ? Exceptions.PeekException().Code : uint8_t{EXC_NONE};
    return event != EXC_NONE && event != EXC_NO_ACTIVITY ? AnswerWithEvent(poll) : AnswerLongPoll(poll);
}

TSASChannel::TFrame TSASChannel::AnswerGeneralPoll(const TSASPoll& poll) {
    if (unackedGeneralPolls < Conf.GeneralPollRetries) ++unackedGeneralPolls;
    const bool awaitsAck = unackedGeneralPolls < Conf.GeneralPollRetries;
    const structExcStr exception = awaitsAck ? Exceptions.TakeException() : Exceptions.PeekException();
    const bool isSent =
        WritePoll(poll, RealTimeReporting ? BuildRealTimeEventResponse(exception, Conf.Address)
                                          : TSASPoll({exception.Code}));
    if (isSent && !RealTimeReporting && exception.Code == EXC_HANDPAY_PENDING)
        handpayQuestionTimer.Start(QUESTION_MS);
    if (!awaitsAck) return std::nullopt;

    const TFrame next = ReadPoll();
    const bool isAcknowledged = IsAcknowledged(poll, next);
    if (isAcknowledged) unackedGeneralPolls = 0;
    if (isAcknowledged && isSent)
        OnDelivered(exception.Code);
    else
        Exceptions.PutBack();
    return next;
}

TSASChannel::TFrame TSASChannel::AnswerWithEvent(const TSASPoll& poll) {
    const structExcStr exception = Exceptions.TakeException();
    const bool isSent = WritePoll(poll, BuildRealTimeEventResponse(exception, Conf.Address));
    const TFrame next = ReadPoll();
    if (isSent && next && !(*next == poll))
        OnDelivered(exception.Code);
    else
        Exceptions.PutBack();
    return next;
}

void TSASChannel::OnDelivered(uint8_t exception) {
    const bool isHandpayEnd = exception == EXC_HANDPAY_RESET || exception == EXC_HANDPAY_CANCELED;
    if (isHandpayEnd) handpayQuestionTimer.Stop();
    if (isHandpayEnd || exception == EXC_HANDPAY_PENDING) Module.HeardHandpayEvent = exception;
    Exceptions.Delivered();
}

TSASChannel::TFrame TSASChannel::AnswerLongPoll(const TSASPoll& poll) {
    const char type = LongPollForm(poll.Command()).Type;
    if (type == ' ') return std::nullopt;
    if (type != 'R' && !IsIntact(poll)) {
        WritePoll(poll, TSASPoll::Nack(Conf.Address));
        return std::nullopt;
    }

    const auto exclusively = [this](const std::function<void()>& step) {
        const auto lock = Module.LockState();
        if (step) step();
    };
    TLongPollAnswer answer;
    exclusively([&] { answer = BuildLongPollResponse(poll, *this); });
    if (!WritePoll(poll, answer.Frame)) return std::nullopt;
    exclusively(answer.OnSent);
    if (type == 'M') return std::nullopt;

    const TFrame next = ReadPoll();
    if (IsAcknowledged(poll, next)) exclusively(answer.OnAcknowledged);
    return next;
}

// All machines hear it, so none may answer.
void TSASChannel::CarryOutBroadcast(const TSASPoll& poll) {
    if (LongPollForm(poll.Command()).Type != 'S' || !IsIntact(poll)) return;
    const auto lock = Module.LockState();
    BuildLongPollResponse(poll, *this);
}

bool TSASChannel::IsAcknowledged(const TSASPoll& poll, const TFrame& next) {
    if (!next) return false;
    const bool asksAgain = poll.IsGeneralPoll() ? next->IsGeneralPoll()
                                                : next->IsLongPoll() && next->Command() == poll.Command();
    if (!next->IsForOthers(Conf.Address) && (!next->IsFor(Conf.Address) || asksAgain)) return false;
    lastAckTimer.Start(LINK_DOWN_MS);
    return true;
}

// A host that was told of a hand pay has to ask for its amount.
void TSASChannel::CheckForQuestionRX(const TSASPoll& frame) {
    if (!frame.IsLongPoll() || !frame.IsFor(Conf.Address)) return;
    if (frame.Command() == SEND_HANDPAY_INFORMATION) {
        // The question shows that the event was heard, also by a host that acknowledges none. Right after a
        // general poll it is the acknowledgement.
        const bool isAcknowledgement =
            unackedGeneralPolls > 0 && unackedGeneralPolls < Conf.GeneralPollRetries;
        if (handpayQuestionTimer.IsSet() && !isAcknowledgement) {
            Exceptions.RemovePriorityExc(EXC_HANDPAY_PENDING);
            OnDelivered(EXC_HANDPAY_PENDING);
        }
        handpayQuestionTimer.Stop();
    }
    if (!handpayQuestionTimer.IsTimeout()) return;
    handpayQuestionTimer.Stop();
    if (Module.HandpayCredits == 0 || !Module.HandpayPending) return;
    Exceptions.AddException(EXC_HANDPAY_PENDING);
    SAS_Log(LT_ERROR,
            "SAS poll for 0x%x was not received within %u ms. Another HAND_PAY_JACKPOT_IS_PENDING exception "
            "was issued.",
            EXC_HANDPAY_PENDING, QUESTION_MS);
}
