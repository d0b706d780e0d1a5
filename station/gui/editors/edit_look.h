#pragma once

#include <guichan.hpp>

// A text field's background tells the operator how its value stands.
constexpr int EDIT_UNCHANGED = 0xFFFFFF;
constexpr int EDIT_CHANGED = 0xFC1111;
constexpr int EDIT_FOCUSED = 0xB6B200;  // and unchanged
constexpr int EDIT_DISABLED = 0xA0A0A0;

constexpr unsigned EDIT_FRAME = 2;
constexpr unsigned EDIT_FOCUSED_FRAME = 3;

int EditColor(bool changed, bool focused);

// A text field's inside, its text moved to the left by `scroll`.
void DrawField(gcn::Graphics* graphics, const gcn::TextField& field, int scroll);

// Rings around a widget, from the outside in; each is `change` lighter than the one before, or darker.
enum class TShade { Lighter, Darker };
void DrawRings(gcn::Graphics* graphics, const gcn::Widget& widget, unsigned rings, gcn::Color color,
               TShade change);

// The small sign in the corner that tells number fields from text fields.
void DrawCornerMark(gcn::Graphics* graphics, const gcn::Widget& widget, bool isNumber);
