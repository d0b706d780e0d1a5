#include "station/menus/reports/filtered_report.h"

#include "station/menus/reports/this_station.h"

void TFilteredReport::SetChoices(std::string newTitle, std::vector<TChoice> newChoices) {
    title = std::move(newTitle);
    choices = std::move(newChoices);
    for (size_t i = 0; i < choices.size(); ++i)
        pFilter->AddValue(choices[i].Caption, "", static_cast<int64_t>(i));
}

void TFilteredReport::OnRefresh() {
    const TChoice& choice = choices.at(static_cast<size_t>(FilterValue));
    pDataSet->SQL = choice.SQL;
    pDataSet->Values = choice.Values;
    pCaptionLabel->setCaption(
        title + " [ Showing " + choice.Showing + " ]" +
        (this_station::HasKeyboard() ? " - press [ PAY ] button to change filter" : ""));
}

void TFilteredReport::action(const std::string& eventId, gcn::Widget* widget) {
    TLogBase::action(eventId == "btnPay" ? "btnHelp" : eventId, widget);
}
