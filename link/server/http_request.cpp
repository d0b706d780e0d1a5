#include "link/server/http_request.h"

#include <strings.h>

#include <algorithm>
#include <cctype>

namespace {

// The value of a header line with that name, "" when there is none.
std::string HeaderValue(const std::string& header, const std::string& name) {
    for (size_t line = header.find('\n'); line != std::string::npos; line = header.find('\n', line + 1)) {
        const char* text = header.c_str() + line + 1;
        if (strncasecmp(text, name.c_str(), name.size()) != 0 || text[name.size()] != ':') continue;
        const size_t start = header.find_first_not_of(" \t", line + 1 + name.size() + 1);
        if (start == std::string::npos) return "";
        return header.substr(start, header.find_first_of("\r\n", start) - start);
    }
    return "";
}

}  // namespace

THttpRequests::TState THttpRequests::ReadHeader() {
    const size_t from = searched < 3 ? 0 : searched - 3;
    const size_t crlf = received.find("\r\n\r\n", from);
    const size_t lf = received.find("\n\n", from);
    searched = received.size();
    if (crlf == std::string::npos && lf == std::string::npos)
        return received.size() > MAX_HEADER ? REFUSED : INCOMPLETE;
    bodyStart = crlf < lf ? crlf + 4 : lf + 2;
    if (bodyStart > MAX_HEADER) return REFUSED;

    const std::string header = received.substr(0, bodyStart);
    const std::string length = HeaderValue(header, "Content-Length");
    if (length.empty() || length.size() > 9 ||
        !std::all_of(length.begin(), length.end(), [](unsigned char c) { return std::isdigit(c); }))
        return REFUSED;
    bodyLength = std::stoul(length);
    if (bodyLength == 0 || bodyLength > MAX_BODY) return REFUSED;

    const std::string connection = HeaderValue(header, "Connection");
    const bool oldVersion = header.substr(0, header.find('\n')).find("HTTP/1.0") != std::string::npos;
    keepsAlive = oldVersion ? strncasecmp(connection.c_str(), "keep-alive", 10) == 0
                            : strncasecmp(connection.c_str(), "close", 5) != 0;
    return COMPLETE;
}

THttpRequests::TState THttpRequests::Take(std::string& body, bool& keepAlive) {
    if (bodyStart == 0) {
        const TState header = ReadHeader();
        if (header != COMPLETE) return header;
    }
    if (received.size() < bodyStart + bodyLength) return INCOMPLETE;
    body = received.substr(bodyStart, bodyLength);
    keepAlive = keepsAlive;
    received.erase(0, bodyStart + bodyLength);
    searched = bodyStart = bodyLength = 0;
    return COMPLETE;
}
