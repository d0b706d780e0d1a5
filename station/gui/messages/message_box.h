#pragma once

#include <optional>

#include "station/gui/widgets/style_list_box.h"

// Lines of text on a picture, shown for a time in front of everything beside it.
class TMessageBox : public TStyleListBox {
public:
    TMessageBox(gcn::Container* parent, int x, int y, int width, int height, int columns, int rows,
                TPicture image, gcn::Font* font, int topOffset, int margin);

    // Fills the lines 1 to 3; line 0 and the last one stay. 0 ms shows it until it is hidden.
    int ShowMessage(const std::string& title, const std::string& text, const std::string& text2, int showMs,
                    int titleId = 0, int textId = 0, int text2Id = 0);
    int ShowMessage(int showMs);  // as it is
    // On as many lines as the text needs, smaller when there are too few.
    int ShowLongText(const std::string& title, const std::string& text, int showMs);
    void SetCaption(int column, int row, const std::string& text, int languageId = 0);
    void HideMessage();
    bool IsUntilHidden() const { return isVisible() && ShowForMs == 0; }
    bool IsBrief() const;  // gone before a hand can come to it
    // By itself, and so lately that a hand was on its way to it.
    bool HasJustGoneFrom(int x, int y) const;

    void logic() override;

private:
    void ForgetLongText();
    void SpreadLines();

    const int roomForLines;
    const int rowHeight;
    std::optional<uint32_t> goneAt;  // by itself
    gcn::Font* usualFont = nullptr;  // while a long text has one of its own
};
