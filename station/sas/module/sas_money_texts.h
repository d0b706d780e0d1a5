#pragma once

#include <cstdint>
#include <string>

// "EUR" for a "€": no printer has one, and no host knows it.
std::string CurrencyLetters(const std::string& currency);
// "123.45", and with a currency "123.45 EUR".
std::string FormatToCurrency(uint64_t cents, const std::string& currency = "");
// "TWELVE EURO AND THIRTY FOUR CENTS"
std::string AmountToWords(uint64_t cents, const std::string& currency);
// MMDDYYYY as DD/MM/YYYY
std::string TicketFormatDate(const std::string& date);

// 0 for what SAS has no code for.
uint8_t DenomiToSASCode(double denomination);
uint8_t CurrencyToCountryCode(const std::string& currency);
