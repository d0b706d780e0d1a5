#pragma once

#include <cstdint>
#include <string>

#include "station/data/game_db_srv.h"

class TGameClient;

// Pays the station's whole balance out because a command file says so. What no machine can pay is booked as
// handed over by the attendant who has sent the command. If he waits at another station for the answer (an
// order), the answer stands and falls with the booking.
class TCommandedPayout {
public:
    TCommandedPayout(TGameDBSrv& database, TGameClient& client);
    ~TCommandedPayout();

    void Start(int64_t order);  // 0: nobody waits for the answer

private:
    void OnHandpay();
    void OnBelowACoin();
    void OnPaid();
    void OnEnd();
    void OnEndUnlessPaying();

    void Commit();
    int Book();
    void GiveUpUnlessOrdered();
    void Answer(TPayoutOrder::TState state);

    TGameDBSrv& database;
    TGameClient& client;
    bool isPending = false;  // its hand pay needs no attendant here
    bool isBooking = false;  // and is being tried
    int64_t order = 0;
    int lockBefore = 0;
};
