#include "station/setup/master_computer/network_tools.h"

#include <cstdio>
#include <sstream>

#include "link/client/file_param_script.h"

#define PUBLIC_HOST "example.com"

namespace {

constexpr size_t LONGEST_NON_ANSWER = 20;  // the link's texts for a failure are shorter
constexpr size_t INDENT = 10;
constexpr int ANSWER_MS = 5000;

std::string Line(const std::string& output, int number) {
    std::istringstream lines(output);
    std::string line;
    for (int i = 0; i < number; ++i)
        if (!std::getline(lines, line)) return "";
    return line;
}

// Older tools indent by ten blanks and newer ones by eight.
std::string Detail(const std::string& output, int number) {
    const std::string line = Line(output, number);
    const size_t start = line.find_first_not_of(' ');
    return line.size() > INDENT && start != std::string::npos ? line.substr(start) : "";
}

TToolMessage ExplainGprs(const std::string& output) {
    if (output.size() <= LONGEST_NON_ANSWER) return {"", "GPRS NOT CONNECTED!", "", 1000};
    return {"GPRS CONNECTED!", Detail(output, 1), Detail(output, 2), ANSWER_MS};
}

TToolMessage ExplainNet(const std::string& output) {
    if (output.size() <= LONGEST_NON_ANSWER) return {"", "ETH1 is DOWN!", "", 1000};
    const bool hasLink = output.find("RUNNING") != std::string::npos;
    return {"ETH1 is UP!", hasLink ? "Link ok." : "No Link. Check cable!", "", ANSWER_MS};
}

TToolMessage ExplainPing(const std::string& output) {
    int received = 0;
    if (std::sscanf(output.c_str(), "%*9d packets transmitted, %9d", &received) != 1 || received < 1)
        return {"", "ERROR! Host " PUBLIC_HOST " is not reachable.", "", 1500};
    return {"Host " PUBLIC_HOST " response ok.", Line(output, 1), Line(output, 2), ANSWER_MS};
}

std::string Eth1(const std::string& tool) {
    return FileWord("/etc/sysconfig/network-scripts/" + tool) + " eth1; ";
}

std::string Service(const std::string& arguments) {
    return FileWord("/sbin/service") + " " + arguments + "; ";
}

}  // namespace

const TNetworkQuestion GPRS_INFO = {R"(ifconfig | grep -E "ppp|eth1" -A 6 | grep -E "inet |RX")", 1000,
                                    ExplainGprs};
const TNetworkQuestion NET_INFO = {R"(ifconfig | grep eth1 -A 6 | grep -E "eth1|RUNNING";)", 1000,
                                   ExplainNet};
const TNetworkQuestion PING = {"ping -c 1 -w 1 \"$(nslookup -timeout=1 -retry=1 " PUBLIC_HOST
                               " | grep -A 3 " PUBLIC_HOST
                               " | grep Address: | cut -c 10- | head --lines 1)\" | grep transmitted -A 2",
                               3000, ExplainPing};

std::string RestartEverythingCommand() {
    return Eth1("ifdown") + Eth1("ifup") + Service("portkeep stop") + Service("portkeep start") +
           Service("iptables restart");
}

std::string ApplyNewAddressCommand() {
    return "/bin/sleep 3; " + Eth1("ifdown") + "/bin/sleep 1; " + Eth1("ifup") + Service("portkeep restart") +
           "exit 0";
}
