#pragma once

#include <vector>

#include "station/gui/panels/db_grid_list_box.h"
#include "station/gui/widgets/style_container.h"

// A loaded result as a table with one selected row. The owner fills the result's SQL and names the columns.
class TDBGrid : public TStyleContainer {
public:
    struct TCell {
        std::string caption;
        std::string subCaption;
        std::string fieldName;
        int width;
        gcn::Graphics::Alignment alignment;
        bool money;  // shown with the currency's decimals
    };

    TDBGrid(TDBDataSet* set, int titleBarHeight, int rowHeight, gcn::Container* parent, int x, int y,
            int width, int height, gcn::Font* font);

    void Place(const gcn::Rectangle& place);  // the rows follow; call it before the columns are added

    // Width -1 takes what is left.
    void AddTitleColumn(const std::string& caption, const std::string& subCaption,
                        const std::string& fieldName, int width, gcn::Graphics::Alignment alignment,
                        bool money);
    void AddTitleColumn(const std::string& caption, const std::string& fieldName, int width,
                        gcn::Graphics::Alignment alignment = gcn::Graphics::LEFT, bool money = false) {
        AddTitleColumn(caption, "", fieldName, width, alignment, money);
    }
    void setTitleBarHeight(int height);
    void setRowsHeight(int height);
    int getTitleBarHeight() const { return titleBarHeight; }

    int Previous();
    int Next();
    int PageUp();
    int PageDown();
    int SelectFirst();
    int SelectLast();
    int Refresh();  // runs the query again; -1 when it failed, and then there are no rows

    TDBGridListBox* getList() const { return list; }
    TDBDataSet& getDataSet() const { return *set; }
    const std::vector<TCell>& getColumns() const { return columns; }
    void setOnSelectFunction(TDBGridListBox::TSelectFunction function, void* userData);

    void draw(gcn::Graphics* graphics) override;

private:
    int Move(int rows);
    void DrawTitleBar(gcn::Graphics* graphics);

    TDBDataSet* const set;
    TDBGridListBox* const list;
    std::vector<TCell> columns;
    int titleBarHeight = 0;
};
