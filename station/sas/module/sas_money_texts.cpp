#include "station/sas/module/sas_money_texts.h"

#include <cmath>
#include <map>

#include "framework/my_utils.h"
#include "station/sas/line/sas_text.h"
#include "station/sas/module/sas_amounts.h"

namespace {

const std::map<std::string, std::string> CURRENCY_WORDS = {
    {"EUR", "EURO"},    {"USD", "DOLLARS"}, {"CSD", "DINARA"}, {"GPB", "POUNDS"},
    {"GBP", "POUNDS"},  {"RUR", "RUBLE"},   {"RON", "LEI"},    {"BAM", "MARKA"},
    {"AUD", "DOLLARS"}, {"HRK", "KUNA"},    {" $ ", "PESOS"},  {"ALL", "LEKE"},
};

const std::map<std::string, uint8_t> COUNTRY_CODES = {
    {"EUR", 0x27}, {"USD", 0x25}, {"GBP", 0x0F}, {"CZK", 0x0A}, {"RUR", 0x1F},
    {"RON", 0x1E}, {"BGN", 0x06}, {"PLN", 0x1C}, {"AUD", 0x02}, {"CHF", 0x23},
};

// By hundredths of a cent.
const std::map<long long, uint8_t> DENOMINATION_CODES = {
    {5, 0x1F},        {10, 0x1E},      {20, 0x1D},      {25, 0x1C},       {50, 0x1B},       {100, 0x01},
    {200, 0x17},      {300, 0x18},     {500, 0x02},     {1000, 0x03},     {1500, 0x19},     {2000, 0x0B},
    {2500, 0x04},     {4000, 0x1A},    {5000, 0x05},    {10000, 0x06},    {20000, 0x0C},    {25000, 0x0D},
    {50000, 0x07},    {100000, 0x08},  {200000, 0x09},  {250000, 0x0E},   {500000, 0x0F},   {1000000, 0x0A},
    {2000000, 0x10},  {2500000, 0x11}, {5000000, 0x12}, {10000000, 0x13}, {20000000, 0x14}, {25000000, 0x15},
    {50000000, 0x16},
};

template <class Map>
typename Map::mapped_type Find(const Map& map, const typename Map::key_type& key,
                               const typename Map::mapped_type& otherwise) {
    const auto found = map.find(key);
    return found == map.end() ? otherwise : found->second;
}

}  // namespace

std::string CurrencyLetters(const std::string& currency) {
    return currency.find("€") != std::string::npos ? "EUR" : currency;
}

std::string FormatToCurrency(uint64_t cents, const std::string& currency) {
    return std::to_string(cents / CENTS) + "." + LastDigits(std::to_string(cents), 2) +
           (currency.empty() ? "" : " " + currency);
}

std::string AmountToWords(uint64_t cents, const std::string& currency) {
    const std::string rest = MyUtils::NumberToText(std::to_string(cents % CENTS));
    return MyUtils::NumberToText(std::to_string(cents / CENTS)) + Find(CURRENCY_WORDS, currency, currency) +
           " AND " + (rest.empty() ? "NO " : rest) + "CENTS";
}

std::string TicketFormatDate(const std::string& date) {
    const std::string digits = LastDigits(date, 8);
    return digits.substr(2, 2) + "/" + digits.substr(0, 2) + "/" + digits.substr(4);
}

uint8_t DenomiToSASCode(double denomination) {
    return Find(DENOMINATION_CODES, std::llround(denomination * 10000), 0);
}

uint8_t CurrencyToCountryCode(const std::string& currency) {
    return Find(COUNTRY_CODES, CurrencyLetters(currency), 0);
}
