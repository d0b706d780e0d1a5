#include "tests/station/devices/simulated/simulated_printer.h"

#include <algorithm>
#include <map>

namespace {

constexpr int PRINT_MS = 600;
constexpr int TAKEN_AFTER_MS = 1500;
constexpr int LOOKS_AGAIN_MS = 400;  // for the jam that it was told to forget

uint8_t Bit(int number, bool set) {
    return set ? 1 << number : 0;
}

}  // namespace

void TSimulatedPrinter::BeginTicket(const std::string& bytes) {
    if (!eager) jobs.clear();
    if (jobs.empty()) sinceChange.Restart();
    jobs.push_back(bytes);
}

void TSimulatedPrinter::OnTick() {
    jamFlag |= jammed && sinceForgotten.Ms() >= LOOKS_AGAIN_MS;
    if (!CanPrint()) jobs.clear();
    if (!jobs.empty() && !held && sinceChange.Ms() >= PRINT_MS) {
        tickets.push_back(jobs.front());
        jobs.pop_front();
        printedFlag = ticketInMouth = true;
        sinceChange.Restart();
    }
    if (taker && sinceChange.Ms() >= TAKEN_AFTER_MS) ticketInMouth = false;
}

// It remembers a finished ticket through a power cut.
void TSimulatedPrinter::OnPowerOff() {
    jobs.clear();
    resetFlag = true;
}

bool TSimulatedPrinter::OnOrder(const std::string& verb, const std::vector<long long>& numbers) {
    const std::map<std::string, bool*> switches = {
        {"chassis", &chassisOpen}, {"head", &headUp}, {"jam", &jammed},  {"low", &low},
        {"empty", &empty},         {"hold", &held},   {"taker", &taker}, {"eager", &eager},
    };
    if (verb == "take")
        ticketInMouth = false;
    else if (switches.count(verb))
        *switches.at(verb) = numbers.empty() || numbers[0] != 0;
    else
        return false;
    return true;
}

void TSimulatedGen2::OnReceived(TInput& input) {
    while (!input.empty()) {
        if (input.front() == '^') {
            const auto end = std::find(input.begin() + 1, input.end(), '^');
            if (end == input.end()) return;
            Obey(std::string(input.begin(), end + 1));
            input.erase(input.begin(), end + 1);
            continue;
        }
        if (input.front() == 0x05) {
            TFrame status = {'*', 'S', '|', '0', '|', 'S', 'I', 'M', '1', '|'};
            for (const int flag :
                 {Bit(2, empty) | Bit(3, headUp), 0, Bit(3, ticketInMouth) + 0, Bit(0, low) | Bit(1, jamFlag),
                  Bit(0, resetFlag) | Bit(2, chassisOpen) | Bit(5, printedFlag)})
                status.insert(status.end(), {static_cast<uint8_t>(0x40 | flag), '|'});
            status.push_back('*');
            Send(status);
        }
        if (input.front() == '3') Send({0x1B, '3'});
        input.pop_front();
    }
}

void TSimulatedGen2::Obey(const std::string& command) {
    if (command == "^C|^") {
        printedFlag = resetFlag = jamFlag = false;
        return;
    }
    commands.push_back(command);
    if (command[1] == 'P') BeginTicket(command);
    if (command == "^r|^") {
        OnPowerOff();
        printedFlag = false;
    }
}

void TSimulatedIthaca::OnReceived(TInput& input) {
    for (size_t used; !input.empty() && (used = Obey({input.begin(), input.end()})) > 0;)
        input.erase(input.begin(), input.begin() + static_cast<long>(used));
}

// How many bytes it has used.
size_t TSimulatedIthaca::Obey(const std::string& input) {
    if (input[0] == 0x05) {
        const int printer = Bit(0, IsReady() && (eager || (!IsPrinting() && !ticketInMouth))) |
                            Bit(3, headUp) | Bit(4, chassisOpen);
        const int paper = Bit(0, low) | Bit(1, !empty) | Bit(4, printedFlag) | Bit(5, printedFlag) |
                          Bit(6, ticketInMouth) | Bit(7, jamFlag);
        Send({0x1D, 'y', static_cast<uint8_t>(printer), static_cast<uint8_t>(paper)});
    } else if (input[0] == 0x1B) {
        if (input.size() < 2) return 0;
        if (input[1] == '*') {
            printedFlag = jamFlag = false;
            sinceForgotten.Restart();
        }
        if (input[1] == 'V') Send({'1', '7'});
        if (input[1] == '3') Send({0x1B, '3'});
        return 2;
    } else if (input[0] == 0x1D) {
        const size_t formFeed = input.find('\f');
        if (formFeed == std::string::npos) return 0;
        commands.push_back(input.substr(0, formFeed + 1));
        BeginTicket(commands.back());
        return formFeed + 1;
    }
    return 1;
}
