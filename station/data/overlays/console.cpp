#include "station/data/overlays/console.h"

#include <SDL_console/SDL_console.h>

#include <algorithm>
#include <cstdio>

#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/sas/sas_module.h"

using brix2::pApp;

namespace {

constexpr int HEIGHT = 435;
constexpr int LINES = 100;
constexpr size_t LONGEST_NAME = 99;
constexpr size_t LONGEST_VALUE = 127;
constexpr char BOOKS_ARE_CLOSED[] = "Tickets and transfers are closed to the console.";

void SwitchSASLog(TConsole& console, bool on) {
    auto* sas = pApp->FindModule<TSASModuleIF>("SAS1");
    if (!sas) return;
    sas->setRXTXLog(on);
    console.WriteToConsole(on ? "sas rxtx enabled" : "sas rxtx disabled");
}

// The accounting link keeps its books in parameters. Whoever sets one prints a ticket that no credit paid
// for, and whoever reads one has a ticket's number.
bool IsOfAccountingBooks(const std::string& name) {
    constexpr const char* BEGINNINGS[] = {
        "TICKETS_TO_PRINT",    "TICKET_REC_TO_PRINT",  "TICKET_REDEMPTION_RESULT", "TICKET_PRINT_TRY",
        "TICKET_PRINT_DONE",   "VALIDATION_",          "MACHINE_VALIDATION_ID",    "PRINTED_VALIDATION_NUM",
        "AFT_CURRENT",         "AFT_HISTORY_",         "AFT_TRANSFER_STATUS",      "AFT_WIN_CREDITS_TO_PAY",
        "SAS_MOVEMENT_NUMBER", "SAS_HANDPAYS_REPORTED"};
    const std::string upper = MyUtils::ToUppercase(name);
    return std::any_of(std::begin(BEGINNINGS), std::end(BEGINNINGS),
                       [&](const char* beginning) { return upper.rfind(beginning, 0) == 0; });
}

void SetParameter(TConsole& console, const std::string& line) {
    std::string name;
    std::string value;
    ParseMessage(line, name, value);
    if (name.empty() || value.empty() || name.size() > LONGEST_NAME || value.size() > LONGEST_VALUE)
        console.WriteToConsole("usage: setparam PARAM_NAME=VALUE[number or string]");
    else if (IsOfAccountingBooks(name))
        console.WriteToConsole(BOOKS_ARE_CLOSED);
    else
        pApp->SetParam(name, value, true);
}

void ShowParameter(TConsole& console, const std::string& line) {
    std::string name;
    std::string value;
    ParseMessage(line, name, value);
    if (name.empty() || name.size() > LONGEST_VALUE) {
        console.WriteToConsole("usage: getparam PARAM_NAME");
        return;
    }
    if (IsOfAccountingBooks(name)) return console.WriteToConsole(BOOKS_ARE_CLOSED);
    value = pApp->GetParam(name)->AsString();
    if (value.empty())
        console.WriteToConsole(name + " is not yet defined.");
    else
        console.WriteToConsole(name + "=" + (IsSecretParameter(name) ? "***" : value));
}

void Quit(TConsole&, const std::string&) {
    SDL_Event event{};
    event.type = SDL_QUIT;
    SDL_PushEvent(&event);
}

void ShowHelp(TConsole& console, const std::string&) {
    for (const char* line :
         {"setparam PARAM_NAME=VALUE[number or string] - sets a parameter value",
          "getparam PARAM_NAME - returns a parameter value", "sas rxtx 1 - enable sas tx/rx output",
          "sas rxtx 0 - disable sas tx/rx output", "quit - exit application / or restart"})
        console.WriteToConsole(line);
}

const struct {
    const char* text;
    bool hasArguments;  // else the whole line must be the command
    void (*run)(TConsole&, const std::string& line);
} COMMANDS[] = {
    {"sas rxtx 1", false, [](TConsole& console, const std::string&) { SwitchSASLog(console, true); }},
    {"sas rxtx 0", false, [](TConsole& console, const std::string&) { SwitchSASLog(console, false); }},
    {"setparam", true, SetParameter},
    {"getparam", true, ShowParameter},
    {"quit", false, Quit},
    {"exit", false, Quit},
    {"help", false, ShowHelp},
};

TConsole* typedInto = nullptr;  // the library hands no data of ours over

void ConsoleCommandHandler(ConsoleInformation*, char* command) {
    if (typedInto) typedInto->ExecuteCommand(command);
}

}  // namespace

int ParseMessage(const std::string& line, std::string& name, std::string& value) {
    name.clear();
    value.clear();
    const size_t blank = line.find(' ');
    if (blank == std::string::npos) return -1;
    const size_t start = line.find_first_not_of(' ', blank);
    if (start == std::string::npos) return 0;
    const size_t end = line.find('=', start + 1);
    name = line.substr(start, end - start);
    if (end != std::string::npos) value = line.substr(line.rfind('=') + 1);
    return 0;
}

// The same names as in the database's change log.
bool IsSecretParameter(const std::string& name) {
    const std::string words = "_" + MyUtils::ToUppercase(name) + "_";
    const auto has = [&](const char* part) { return words.find(part) != std::string::npos; };
    return (has("KEY") && has("CODE")) || has("PASS") || has("REGISTRATION_KEY") || has("ACCESS_CODE") ||
           has("_PIN_");
}

int TConsole::Load(void*) {
    const std::string font = pApplication->GetParam("ImageDir")->AsString() + "/ConsoleFont.bmp";
    SDL_Surface* const screen = SDL_GetVideoSurface();
    if (screen) console = CON_Init(font.c_str(), screen, LINES, SDL_Rect{0, 0, 0, HEIGHT});
    if (!console) {
        std::puts("WARNING: Can not load GUI console!");
        return -1;
    }
    typedInto = this;
    char prompt[] = ":";
    CON_SetPrompt(console, prompt);
    CON_Topmost(console);
    CON_Alpha(console, 255);
    CON_SetExecuteFunction(console, ConsoleCommandHandler);
    SDL_EnableKeyRepeat(250, 30);
    Show();
    return 0;
}

int TConsole::Unload() {
    typedInto = nullptr;
    if (console) CON_Destroy(console);
    console = nullptr;
    return 0;
}

int TConsole::Poll() {
    if (console) CON_DrawConsole(console);
    return 0;
}

// Never claims an event: the keys also reach the others.
int TConsole::Ioctl(unsigned code, intptr_t data) {
    if (console && code == brix2::AIOCTL_HANDLE_SDL_EVENT && data != 0) {
        SDL_Event event = *reinterpret_cast<const SDL_Event*>(data);
        CON_Events(&event);
    }
    return 0;
}

void TConsole::OnShow() {
    if (console) CON_Show(console);
}

void TConsole::OnHide() {
    if (console) CON_Hide(console);
}

int TConsole::Write(const unsigned char* text, int length) {
    WriteToConsole(std::string(reinterpret_cast<const char*>(text), static_cast<size_t>(length)));
    return length;
}

// What is too long for a line of the console goes on in the next one.
void TConsole::WriteToConsole(const std::string& text) {
    if (!console) return;
    const size_t width = static_cast<size_t>(std::max(1, std::min(console->VChars, CON_CHARS_PER_LINE)));
    for (size_t at = 0; at == 0 || at < text.size(); at += width)
        CON_Out(console, "%s", text.substr(at, width).c_str());
}

void TConsole::ExecuteCommand(const std::string& line) {
    for (const auto& command : COMMANDS) {
        if (command.hasArguments ? line.rfind(command.text, 0) == 0 : line == command.text) {
            command.run(*this, line);
            return;
        }
    }
    WriteToConsole("Unknown command. Try help.");
}
