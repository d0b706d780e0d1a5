#pragma once

#include <cstdint>

// What the rest of the program may ask of the game module "GameMan1". Any thread may call it.
// Found by pApp->FindModule<TRGSA>("GameMan1"); the module itself is also a brix2::TAppModule.
class TRGSA {
public:
    virtual ~TRGSA() = default;

    // Everything as of one moment; null pointers are skipped. winNumber is -1 until the game has its final
    // one, 37 is "00"; fullGameTime (ms) is -1 once a bet has set the bet time.
    virtual int GetGameData(uint32_t* gameId, int16_t* timeLeft, int32_t* fullGameTime, int32_t* fullBetTime,
                            int16_t* remainingTimePercent, int16_t* gamePhase, int16_t* winNumber,
                            int16_t* luckyNumber, int32_t* gamePhaseSubId) = 0;

    // The ball is out: until its number is final, no order may move it.
    virtual bool IsBallDeciding() { return false; }

    // ResumeFromError with the access code: also after what has come so often that somebody has to see to it.
    virtual int ContinueByAttendant() { return ResumeFromError(); }

    virtual int GamePause() = 0;   // 0; -2 refused in this phase
    virtual int GameResume() = 0;  // 0
    // 0; -3 in a regular phase, where it counts as a start press; -4 when it takes ContinueByAttendant.
    virtual int ResumeFromError() = 0;
    virtual int GameReset() = 0;                       // starts the current game over
    virtual int SAReset() = 0;                         // back to the init state
    virtual int GameSetNextPhase(uint16_t phase) = 0;  // 0 for 10..66, else -1; changes nothing
    // One of the POWER_ phases, entered when the running game is finished; STARTING_GAME_STATE takes it back.
    // 0; -2 for an unknown command.
    virtual int SetAfterGameFinishState(uint16_t command) = 0;
    // A TStationEvent and the terminal's number. 0; -2 for an unknown code.
    virtual int generateStationEvent(int code, int data) = 0;
    virtual int SetBetCreditStatus(bool betPlaced, bool creditOnTable) = 0;
    virtual void StakeWaits() {}  // a station has bets that the database hasn't stored yet
    virtual int ClientBettingFinished() = 0;
};
