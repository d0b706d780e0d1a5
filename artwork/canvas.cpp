#include "artwork/canvas.h"

#include <pango/pangocairo.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <utility>

namespace {

struct UnrefObject {
    void operator()(PangoLayout* layout) const { g_object_unref(layout); }
};
using Layout = std::unique_ptr<PangoLayout, UnrefObject>;

const char* FaceName(Face face) {
    switch (face) {
        case Face::App:
            return "Lato Bold";
        case Face::Heavy:
            return "Lato Heavy";
        case Face::Black:
            return "Lato Black";
        case Face::Medium:
            return "Lato Medium";
        case Face::Condensed:
            return "Open Sans";
        case Face::Engraved:
            return "Quattrocento";
        case Face::Console:
            return "DejaVu Sans Mono Bold";
    }
    return "";
}

Layout MakeLayout(cairo_t* context, const std::string& text, Face face, double size, double spacing) {
    Layout layout(pango_cairo_create_layout(context));
    cairo_font_options_t* options = cairo_font_options_create();
    cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
    cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
    pango_cairo_context_set_font_options(pango_layout_get_context(layout.get()), options);
    cairo_font_options_destroy(options);

    PangoFontDescription* font = pango_font_description_from_string(FaceName(face));
    if (face == Face::Condensed) {
        pango_font_description_set_family_static(font, "Open Sans Condensed");
        pango_font_description_set_weight(font, PANGO_WEIGHT_BOLD);
    }
    pango_font_description_set_absolute_size(font, size * PANGO_SCALE);
    pango_layout_set_font_description(layout.get(), font);
    pango_font_description_free(font);

    if (spacing != 0) {
        PangoAttrList* attributes = pango_attr_list_new();
        pango_attr_list_insert(attributes, pango_attr_letter_spacing_new(int(spacing * PANGO_SCALE)));
        pango_layout_set_attributes(layout.get(), attributes);
        pango_attr_list_unref(attributes);
    }
    pango_layout_set_text(layout.get(), text.c_str(), -1);
    return layout;
}

// Where the text begins and how wide it is. Of spaced letters the ink counts, not the space around them.
struct Extent {
    double left;
    double width;
};

Extent ExtentOf(PangoLayout* layout, bool spaced) {
    PangoRectangle ink, logical;
    pango_layout_get_extents(layout, &ink, &logical);
    const PangoRectangle& seen = spaced ? ink : logical;
    return {double(seen.x) / PANGO_SCALE, double(seen.width) / PANGO_SCALE};
}

double MiddleOfCapitals(cairo_t* context, const std::string& text, Face face, double size) {
    const bool digits =
        std::all_of(text.begin(), text.end(), [](unsigned char c) { return std::isdigit(c); });
    const Layout sample = MakeLayout(context, digits && !text.empty() ? text : "H0", face, size, 0);
    PangoRectangle ink;
    pango_layout_get_extents(sample.get(), &ink, nullptr);
    return (ink.y + ink.height / 2.0) / PANGO_SCALE;
}

}  // namespace

Canvas::Canvas(int width, int height, Background background)
    : width(width),
      height(height),
      surface(cairo_image_surface_create(background == Opaque ? CAIRO_FORMAT_RGB24 : CAIRO_FORMAT_ARGB32,
                                         width, height),
              cairo_surface_destroy),
      context(cairo_create(surface.get()), cairo_destroy) {
    if (cairo_status(context.get()) != CAIRO_STATUS_SUCCESS)
        throw std::runtime_error(cairo_status_to_string(cairo_status(context.get())));
    cairo_set_antialias(context.get(), CAIRO_ANTIALIAS_BEST);
    cairo_set_line_join(context.get(), CAIRO_LINE_JOIN_ROUND);
}

Canvas& Canvas::Rectangle(const Box& box) {
    cairo_rectangle(Context(), box.x, box.y, box.width, box.height);
    return *this;
}

Canvas& Canvas::Rounded(const Box& box, double radius) {
    const double r = std::max(0.0, std::min({radius, box.width / 2, box.height / 2}));
    cairo_new_sub_path(Context());
    cairo_arc(Context(), box.Right() - r, box.y + r, r, -M_PI / 2, 0);
    cairo_arc(Context(), box.Right() - r, box.Bottom() - r, r, 0, M_PI / 2);
    cairo_arc(Context(), box.x + r, box.Bottom() - r, r, M_PI / 2, M_PI);
    cairo_arc(Context(), box.x + r, box.y + r, r, M_PI, 1.5 * M_PI);
    cairo_close_path(Context());
    return *this;
}

Canvas& Canvas::Circle(double x, double y, double radius) {
    cairo_new_sub_path(Context());
    cairo_arc(Context(), x, y, radius, 0, 2 * M_PI);
    cairo_close_path(Context());
    return *this;
}

Canvas& Canvas::Polygon(const std::vector<Point>& corners) {
    cairo_new_sub_path(Context());
    for (const Point& corner : corners) cairo_line_to(Context(), corner.x, corner.y);
    cairo_close_path(Context());
    return *this;
}

Canvas& Canvas::Line(std::initializer_list<Point> points) {
    cairo_new_sub_path(Context());
    for (const Point& point : points) cairo_line_to(Context(), point.x, point.y);
    return *this;
}

Canvas& Canvas::RingSector(double x, double y, double innerRadius, double outerRadius, double from,
                           double to) {
    cairo_new_sub_path(Context());
    cairo_arc(Context(), x, y, outerRadius, from, to);
    cairo_arc_negative(Context(), x, y, innerRadius, to, from);
    cairo_close_path(Context());
    return *this;
}

void Canvas::Fill(Color color) {
    cairo_set_source_rgba(Context(), color.Red(), color.Green(), color.Blue(), color.opacity);
    cairo_fill_preserve(Context());
    if (!std::exchange(keepPath, false)) cairo_new_path(Context());
}

void Canvas::FillWith(cairo_pattern_t* pattern, std::initializer_list<ColorStop> stops) {
    for (const auto& [place, color] : stops)
        cairo_pattern_add_color_stop_rgba(pattern, place, color.Red(), color.Green(), color.Blue(),
                                          color.opacity);
    cairo_set_source(Context(), pattern);
    cairo_pattern_destroy(pattern);
    cairo_fill_preserve(Context());
    if (!std::exchange(keepPath, false)) cairo_new_path(Context());
}

void Canvas::FillDown(double top, double height, std::initializer_list<ColorStop> stops) {
    FillWith(cairo_pattern_create_linear(0, top, 0, top + height), stops);
}

void Canvas::FillAcross(double left, double right, std::initializer_list<ColorStop> stops) {
    FillWith(cairo_pattern_create_linear(left, 0, right, 0), stops);
}

void Canvas::FillAround(Point centre, double innerRadius, double outerRadius,
                        std::initializer_list<ColorStop> stops) {
    FillWith(cairo_pattern_create_radial(centre.x, centre.y, innerRadius, centre.x, centre.y, outerRadius),
             stops);
}

void Canvas::Stroke(Color color, double lineWidth) {
    cairo_set_source_rgba(Context(), color.Red(), color.Green(), color.Blue(), color.opacity);
    cairo_set_line_width(Context(), lineWidth);
    cairo_stroke_preserve(Context());
    if (!std::exchange(keepPath, false)) cairo_new_path(Context());
}

void Canvas::Hairline(const Box& box, double radius, Color color, double lineWidth) {
    Rounded(box.Inside(lineWidth / 2), radius - lineWidth / 2).Stroke(color, lineWidth);
}

void Canvas::Text(const std::string& text, Face face, double size, Color color, double x, double y,
                  Align align, double spacing) {
    const Layout layout = MakeLayout(Context(), text, face, size, spacing);
    const Extent extent = ExtentOf(layout.get(), spacing != 0);
    const double left = align == Align::Centre  ? x - extent.width / 2
                        : align == Align::Right ? x - extent.width
                                                : x;
    cairo_move_to(Context(), left - extent.left, y - MiddleOfCapitals(Context(), text, face, size));
    cairo_set_source_rgba(Context(), color.Red(), color.Green(), color.Blue(), color.opacity);
    pango_cairo_show_layout(Context(), layout.get());
    cairo_new_path(Context());
}

void Canvas::Glyph(const std::string& text, Face face, double size, Color color, double x, double baseLine) {
    const Layout layout = MakeLayout(Context(), text, face, size, 0);
    cairo_move_to(Context(), x, baseLine - double(pango_layout_get_baseline(layout.get())) / PANGO_SCALE);
    cairo_set_source_rgba(Context(), color.Red(), color.Green(), color.Blue(), color.opacity);
    pango_cairo_show_layout(Context(), layout.get());
    cairo_new_path(Context());
}

double Canvas::Paragraph(const std::string& text, Face face, double size, Color color, double x, double y,
                         double lineWidth, Align align) {
    const Layout layout = MakeLayout(Context(), text, face, size, 0);
    pango_layout_set_width(layout.get(), int(lineWidth * PANGO_SCALE));
    pango_layout_set_line_spacing(layout.get(), 1.16f);
    pango_layout_set_alignment(layout.get(), align == Align::Centre  ? PANGO_ALIGN_CENTER
                                             : align == Align::Right ? PANGO_ALIGN_RIGHT
                                                                     : PANGO_ALIGN_LEFT);
    cairo_move_to(Context(), x, y);
    cairo_set_source_rgba(Context(), color.Red(), color.Green(), color.Blue(), color.opacity);
    pango_cairo_show_layout(Context(), layout.get());
    cairo_new_path(Context());
    PangoRectangle logical;
    pango_layout_get_extents(layout.get(), nullptr, &logical);
    return y + double(logical.height) / PANGO_SCALE;
}
