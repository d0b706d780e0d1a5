#include "station/gui/input/board_keys.h"

namespace {

struct TBoardKey {
    int column;
    int row;
    const char* eventId;
};

constexpr TBoardKey KEYS[] = {
    {0, 3, "btn0"},
    // Outside bets
    {25, 1, "btn2to1_1"},
    {25, 3, "btn2to1_2"},
    {25, 5, "btn2to1_3"},
    {3, 7, "btn1-18"},
    {7, 7, "btnEven"},
    {11, 7, "btnBlack"},
    {15, 7, "btnRed"},
    {19, 7, "btnOdd"},
    {23, 7, "btn19-36"},
    {5, 8, "btn1st12"},
    {13, 8, "btn2nd12"},
    {21, 8, "btn3rd12"},
    // Function keys
    {110, 110, "btnHelp"},
    {111, 111, "btnDenomi"},
    {112, 112, "btnPay"},
    {113, 113, "btnDenomiPlus"},
    {114, 114, "btnDenomiMinus"},
    {118, 118, "btnLang"},
    {210, 210, "btnBigSeries"},
    {212, 212, "btnOrphans"},
    {214, 214, "btnSeries58"},
    {216, 216, "btnNeighb"},
    {217, 217, "btnNeighb"},
    {217, 217, "btnNeighb1"},
    {218, 218, "btnClear"},
    {220, 220, "btnRepeat"},
    {222, 222, "btnChip"},
    {224, 224, "btnLock"},
    {226, 226, "btnZerroGame"},
    {228, 228, "btnMem"},
    {230, 230, "btnMax"},
    {232, 232, "btnStart"},
    {233, 233, "btnBet"},
    {234, 234, "btnChip1"},
    {235, 235, "btnChip2"},
    {236, 236, "btnChip3"},
    {237, 237, "btnChip4"},
    {238, 238, "btnChip5"},
    {239, 239, "btnChip6"},
    {240, 240, "btnNeighb1"},
    {241, 241, "btnJugada"},
    {241, 1, "btnAutoJugadaOn"},
    {241, 2, "btnAutoJugadaOff"},
    {242, 242, "btnApuesta"},
    {243, 243, "btnRiesgo"},
    {243, 1, "btnAutoRiesgoOn"},
    {243, 2, "btnAutoRiesgoOff"},
    {244, 244, "btnCobrar"},
    {244, 1, "btnAutoCobrarOn"},
    {244, 2, "btnAutoCobrarOff"},
    {245, 245, "btnUndo"},
};

// Numbers lie in columns of three, the lowest at the bottom; 0 for any other cell.
int NumberAt(int column, int row) {
    const bool isNumber =
        column >= 2 && column <= 24 && column % 2 == 0 && (row == 1 || row == 3 || row == 5);
    return isNumber ? (column / 2 - 1) * 3 + (7 - row) / 2 : 0;
}

}  // namespace

std::vector<std::string> BoardKeyEventIds(int key) {
    const int column = key >> 16;
    const int row = key & 0xFFFF;
    if (const int number = NumberAt(column, row)) return {"btn" + std::to_string(number)};
    std::vector<std::string> ids;
    for (const TBoardKey& known : KEYS)
        if (known.column == column && known.row == row) ids.emplace_back(known.eventId);
    return ids;
}
