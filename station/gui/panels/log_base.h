#pragma once

#include <memory>
#include <vector>

#include "station/data/db_data_set.h"
#include "station/gui/editors/param_slide_value.h"
#include "station/gui/panels/db_grid.h"
#include "station/gui/panels/menu_panel_base.h"

// A report: one query in a table. Columns that don't fit go on further pages, which show the same rows.
class TLogBase : public TMenuPanelBase {
public:
    static constexpr size_t MAX_PAGES = 9;

    // Made for 820 x 710.
    TLogBase(gcn::Container* parent, int x, int y, int width, int height);

    void RefreshData();  // runs the query again, once "Please wait..." is on the screen
    int SetNavVisible(bool visible);
    virtual TDBGrid* AddPage();  // its columns are the caller's; null when there are too many pages

    // Where pDataSet->SQL is built when it depends on FilterValue; else the constructor sets it.
    virtual void OnRefresh() {}
    virtual void OnPageChange() {}
    virtual void OnAfterGridRefresh();  // selects the first row

    int OnShow() override;
    void logic() override;
    void action(const std::string& eventId, gcn::Widget* widget) override;

protected:
    void Read(TDBGrid& grid);  // runs its query now; a failure is shown
    // The selected row's text in that column also stands below the table, where nothing cuts it off.
    void ShowWhole(const char* field);

    TStyleLabel* pCaptionLabel;
    const std::unique_ptr<TDBDataSet> pDataSet;
    gcn::SDLTrueTypeFont* pFont;
    TDBGrid* pGrid;             // the first page
    TParamSlideValue* pFilter;  // the choices are the derived panel's
    int FilterValue = 0;        // the choice that the rows were read for
    TStyleButton2* pBtnOdd;
    TStyleButton2* pBtnEven;
    TStyleButton2* pBtnBlack;
    TStyleButton2* pBtnRed;
    TStyleButton2* pBtnNextPage;
    TStyleButton2* pBtnPrevPage;
    std::vector<TDBGrid*> Pages;
    size_t CurrentPage = 0;
    TStyleLabel* pTimeLabel;

private:
    TDBGrid* NewPage();
    void GridRefresh();
    void TurnPage(size_t steps);
    static int OnRowSelected(void* report, const TDBField* text);

    std::vector<TStyleLabel*> wholeText;
    bool isQueryDue = false;  // requests that come together are one query
};
