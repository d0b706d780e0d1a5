#include "station/gui/drawing/gui_files.h"

#include <set>

#include "framework/application.h"

std::string ImagePath(const std::string& file) {
    if (file.compare(0, 1, "/") == 0 || brix2::pApp == nullptr) return file;
    return brix2::pApp->GetParam("ImageDir")->AsString() + file;
}

void ReportMissing(const std::string& path, const std::string& reason) {
    static std::set<std::string> reported;
    if (!reported.insert(path).second) return;
    brix2::logman::WriteLog(brix2::LS_GUI | brix2::LT_WARNING,
                            "Can not load " + path + ", a plain one stands in for it: " + reason);
}
