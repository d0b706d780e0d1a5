#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "station/data/db_data_set.h"
#include "station/gui/style_container.h"

class TDBGrid;

// The rows of a grid; action and key listeners of a panel go here.
class TDBGridListBox : public TWidget<gcn::ListBox> {
public:
    using TSelectFunction = int (*)(void* userData, const TDBField* key);

    TDBGridListBox(TDBGrid* grid, TDBDataSet* set);

    int setSelected(int index);  // kept within the rows and scrolled into view
    int getSelected() const { return selected; }
    void Last();
    void setRowHeight(int height);
    void setMyHeight(int height);
    int getPageLines() const { return pageLines; }
    int getTopRow() const { return topRow; }
    void setOnSelectFunction(TSelectFunction function, void* userData);

    void draw(gcn::Graphics* graphics) override;
    void logic() override {}
    void keyPressed(gcn::KeyEvent&) override {}
    void mousePressed(gcn::MouseEvent& event) override;
    void mouseWheelMovedUp(gcn::MouseEvent&) override {}
    void mouseWheelMovedDown(gcn::MouseEvent&) override {}

private:
    const TDBField* KeyOfSelected();

    TDBGrid* const grid;
    TDBDataSet* const set;
    int selected = -1;
    int topRow = 0;
    int rowHeight = 1;
    int pageLines = 1;
    TSelectFunction onSelect = nullptr;
    void* onSelectData = nullptr;
};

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

    // Width -1 takes what is left.
    void AddTitleColumn(const std::string& caption, const std::string& subCaption,
                        const std::string& fieldName, int width, gcn::Graphics::Alignment alignment,
                        bool money);
    void AddTitleColumn(const std::string& caption, const std::string& fieldName, int width,
                        gcn::Graphics::Alignment alignment = gcn::Graphics::LEFT, bool money = false) {
        AddTitleColumn(caption, "", fieldName, width, alignment, money);
    }
    void setTitleCaption(int column, const std::string& caption, const std::string& subCaption = "");
    void setTitleBarHeight(int height);
    void setRowsHeight(int height);
    int getTitleBarHeight() const { return titleBarHeight; }
    int getRowsHeight() const { return rowHeight; }

    int Previous();
    int Next();
    int PageUp();
    int PageDown();
    int SelectFirst();
    int SelectLast();
    int Refresh();  // runs the query again; -1 when it failed

    TDBGridListBox* getList() const { return list; }
    const std::vector<TCell>& getColumns() const { return columns; }
    void setOnSelectFunction(TDBGridListBox::TSelectFunction function, void* userData) {
        list->setOnSelectFunction(function, userData);
    }

    void draw(gcn::Graphics* graphics) override;

private:
    void DrawTitleBar(gcn::Graphics* graphics);

    TDBDataSet* const set;
    TDBGridListBox* list;
    std::vector<TCell> columns;
    int titleBarHeight = 0;
    int rowHeight = 1;
};
