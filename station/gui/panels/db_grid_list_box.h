#pragma once

#include "station/gui/widgets/widget_adapter.h"

class TDBDataSet;
class TDBField;
class TDBGrid;

// The rows of a TDBGrid. A press on one selects it and is reported as the list's action.
class TDBGridListBox : public TPressedWidget<gcn::ListBox> {
public:
    using TSelectFunction = int (*)(void* userData, const TDBField* key);

    TDBGridListBox(const TDBGrid* grid, TDBDataSet* set);

    int setSelected(int index);  // the nearest row there is, scrolled into view; -1 when there is none
    int getSelected() const { return selected; }
    void Last();
    void setRowHeight(int height);
    void setMyHeight(int height);
    int getPageLines() const { return pageLines; }
    int getTopRow() const { return topRow; }
    // Called with the selected row's key field (TDBDataSet::KeyField), or null.
    void setOnSelectFunction(TSelectFunction function, void* userData);

    void draw(gcn::Graphics* graphics) override;
    void logic() override {}
    void keyPressed(gcn::KeyEvent&) override {}
    void mousePress(int x, int y, unsigned button) override;
    void mouseClick(int, int, unsigned) override {}
    void mouseWheelMovedUp(gcn::MouseEvent&) override {}
    void mouseWheelMovedDown(gcn::MouseEvent&) override {}
    void mouseDragged(gcn::MouseEvent&) override {}

private:
    void DrawRow(gcn::Graphics* graphics, int y, bool isSelected);
    const TDBField* KeyOfSelected();
    void UpdatePageLines();

    const TDBGrid* const grid;
    TDBDataSet* const set;
    int selected = -1;
    int topRow = 0;
    int rowHeight = 1;
    int pageLines = 1;
    TSelectFunction onSelect = nullptr;
    void* onSelectData = nullptr;
};
