#pragma once

#include <optional>
#include <set>
#include <string>

struct TSms {
    std::string Phone;  // digits only, with the country's code
    std::string Text;
};

// A message file of the SMS gateway: header lines, an empty line, the text. Nothing when it names no sender.
std::optional<TSms> ParseIncoming(const std::string& file);
std::string ComposeOutgoing(const TSms& message);

// "+999 40 123-456" and "0099940123456" are the same phone.
std::string PhoneDigits(const std::string& number);

// The two folders through which the program talks to the gateway.
class TSmsSpool {
public:
    TSmsSpool(std::string incomingFolder, std::string outgoingFolder);

    // The next message, and takes it out of the folder.
    std::optional<TSms> Receive();
    bool Send(const TSms& message);

private:
    const std::string incoming;
    const std::string outgoing;
    std::set<std::string> stuck;  // files that can't be taken out
    bool isIncomingAway = false, isOutgoingAway = false;
    unsigned sent = 0;
};
