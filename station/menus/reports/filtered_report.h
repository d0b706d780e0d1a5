#pragma once

#include <string>
#include <vector>

#include "platform/database_value.h"
#include "station/gui/panels/log_base.h"

// A report whose filter chooses one of a few queries, and whose title says which.
class TFilteredReport : public TLogBase {
public:
    using TLogBase::TLogBase;

    void OnRefresh() override;
    void action(const std::string& eventId, gcn::Widget* widget) override;

protected:
    struct TChoice {
        std::string Caption;
        std::string Showing;  // ends the title
        std::string SQL;
        std::vector<platform::DatabaseValue> Values = {};
    };
    // The first choice is the one at the start.
    void SetChoices(std::string title, std::vector<TChoice> choices);

private:
    std::string title;
    std::vector<TChoice> choices;
};
