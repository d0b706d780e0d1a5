#pragma once

#include <flxmlrpc/XmlRpcValue.h>

#include <string>
#include <utility>

#include "link/server/script.h"

// For a scripted master that runs what "RunScript" brings.

inline std::string Replaced(std::string text, const std::string& from, const std::string& to) {
    for (size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
        text.replace(at, from.size(), to);
    return text;
}

inline std::string ScriptOf(const std::string& body) {
    const size_t begin = body.find("<value>") + 7;
    std::string script = body.substr(begin, body.find("</value>") - begin);
    script = Replaced(Replaced(script, "<string>", ""), "</string>", "");
    for (const auto& [code, character] :
         {std::pair{"&lt;", "<"}, {"&gt;", ">"}, {"&quot;", "\""}, {"&apos;", "'"}, {"&amp;", "&"}})
        script = Replaced(script, code, character);
    return script;
}

inline std::string RunAsMaster(const std::string& script, int milliseconds = 5000) {
    const TScriptResult result = RunScript(script, milliseconds);
    XmlRpc::XmlRpcValue answer;
    answer[0] = 0;
    answer[1] = result.Status;
    if (!result.Output.empty()) answer[2] = result.Output;
    return answer.toXml();
}
