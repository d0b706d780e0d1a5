#pragma once

#include <cstdint>
#include <vector>

#include "station/gui/widgets/style_container.h"
#include "station/gui/widgets/style_label.h"

// One cell of a TStyleListBox.
class TLBCell : public TStyleLabel {
public:
    TLBCell(const std::string& caption, int width, int height, int column, int row);

    const int Column;
    const int Row;
    bool ColumnVisible = true;
};

// Columns by rows of labels. It starts hidden, and can slide in and out or show itself for a time.
class TStyleListBox : public TStyleContainer {
public:
    TStyleListBox(gcn::Container* parent, int x, int y, int width, int height, int columns, int rows,
                  int topOffset, int margin);

    void SetCellCaption(int column, int row, const std::string& text, int languageId = 0);
    void SetCellFont(int column, int row, gcn::Font* font);
    void SetCellAligment(int column, int row, gcn::Graphics::Alignment alignment);
    void SetCellBackgroundColor(int column, int row, const gcn::Color& color);
    void SetCellX(int column, int row, int value);
    void SetCellY(int column, int row, int value);
    void SetCellWidth(int column, int row, int value);
    void SetCellHeight(int column, int row, int value);
    int GetCellX(int column, int row) const;  // 0 for a cell that doesn't exist
    int GetCellY(int column, int row) const;
    int GetCellWidth(int column, int row) const;
    int GetCellHeight(int column, int row) const;
    TLBCell* GetCell(int column, int row) const;  // null for a cell that doesn't exist

    void NShow();  // at once
    void NHide();
    void ShowForTime(uint32_t ms);  // 0: until hidden
    void Show();                    // slides in from the left
    void Hide();
    bool IsShownFor(uint32_t ms) const;  // longer than that, from now on

    int VisibleColumnsCount() const;
    int VisibleColumnsWidth() const;
    void AutoDistributeColumns(bool keepWidths, int gap);
    void SetColumnVisible(int column, bool visible, int gap);

    void logic() override;

protected:
    std::vector<TLBCell*> Cells;  // column by column
    uint32_t ShowForMs = 0;       // 0: until hidden

private:
    bool SlidingIn = false;
    bool SlidingOut = false;
    uint32_t ShownAt = 0;
    const int Columns;
    const int Rows;
    const int Margin;
};
