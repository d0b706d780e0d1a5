#pragma once

#include "master/drivers/cb3driver.h"

// Says one thing at a time to the board: a command or a request for its report, which waits for the commands.
class TLegacyCB3Driver : public TCB3Driver {
public:
    ~TLegacyCB3Driver() override { TLegacyCB3Driver::Unload(); }  // its thread uses what is below

protected:
    void stateStatusRequest() override;
    bool HasConfigurationTimeLimit() const override { return false; }
    const char* ErrorText(TBoardError error) const override;
    void LogCommandRefused(const easyserial::TMessage& command, const easyserial::TMessage& answer) override;
    void LogCommandFailed(const easyserial::TMessage& command, int answer) override;

private:
    size_t commandsSinceReport = 0;
};
