#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "station/data/db_data_set.h"
#include "station/gui/panels/db_grid.h"

// The cells of each row with "|" between them. Times of day differ from run to run, and read "T".
inline std::vector<std::string> GridLines(TDBGrid& page) {
    const auto isTime = [](std::string text) {
        std::replace_if(
            text.begin(), text.end(), [](char c) { return c >= '0' && c <= '9'; }, '0');
        return text == "0000-00-00 00:00:00";
    };
    std::vector<std::string> lines;
    TDBDataSet& rows = page.getDataSet();
    rows.First();
    for (int row = 0; row < rows.Count(); ++row, rows.Next()) {
        std::string line;
        for (const TDBGrid::TCell& column : page.getColumns()) {
            const TDBField* field = rows.GetFieldByName(column.fieldName);
            const std::string text = field ? field->asString(column.money) : "no " + column.fieldName;
            line += "|" + (isTime(text) ? "T" : text);
        }
        lines.push_back(line.substr(1));
    }
    return lines;
}
