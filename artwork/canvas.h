#pragma once

#include <cairo.h>

#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

#include "artwork/color.h"
#include "station/gui/drawing/screen_area.h"

struct Point {
    double x = 0;
    double y = 0;
};

struct Box {
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;

    constexpr Box(double x, double y, double width, double height)
        : x(x), y(y), width(width), height(height) {}
    Box(const TScreenArea& area) : Box(area.x, area.y, area.width, area.height) {}

    constexpr Box Inside(double margin) const {
        return {x + margin, y + margin, width - 2 * margin, height - 2 * margin};
    }
    constexpr double CentreX() const { return x + width / 2; }
    constexpr double CentreY() const { return y + height / 2; }
    constexpr double Bottom() const { return y + height; }
    constexpr double Right() const { return x + width; }
};

enum class Face {
    App,        // Lato Bold
    Heavy,      // Lato Heavy
    Black,      // Lato Black: numerals of red and green cells
    Medium,     // Lato Medium: numerals of black cells
    Condensed,  // Open Sans Condensed Bold
    Engraved,   // Quattrocento
    Console,    // DejaVu Sans Mono
};
enum class Align { Left, Centre, Right };

struct ColorStop {
    double place;  // 0 is the start, 1 the end
    Color color;
};

// A picture being drawn, in its own pixels.
class Canvas {
public:
    enum Background { Opaque, Transparent };

    Canvas(int width, int height, Background background);

    int Width() const { return width; }
    int Height() const { return height; }
    cairo_t* Context() const { return context.get(); }
    cairo_surface_t* Surface() const { return surface.get(); }

    // Outlines. Each adds to the path that the next Fill, Stroke or Clip uses.
    Canvas& Rectangle(const Box& box);
    Canvas& Rounded(const Box& box, double radius);
    Canvas& Circle(double x, double y, double radius);
    Canvas& Polygon(const std::vector<Point>& corners);
    Canvas& Line(std::initializer_list<Point> points);
    Canvas& RingSector(double x, double y, double innerRadius, double outerRadius, double from, double to);

    void Fill(Color color);
    void FillDown(double top, double height, std::initializer_list<ColorStop> stops);
    void FillAround(Point centre, double innerRadius, double outerRadius,
                    std::initializer_list<ColorStop> stops);
    void FillAcross(double left, double right, std::initializer_list<ColorStop> stops);
    void Stroke(Color color, double lineWidth);
    void KeepPath() { keepPath = true; }  // the next Fill or Stroke leaves the path for another

    // A line just inside the edge of a rounded box.
    void Hairline(const Box& box, double radius, Color color, double lineWidth = 1);

    // y is the middle of the capital letters and digits, x the left edge, centre or right edge.
    void Text(const std::string& text, Face face, double size, Color color, double x, double y,
              Align align = Align::Centre, double spacing = 0);
    // One character with its base line at y.
    void Glyph(const std::string& text, Face face, double size, Color color, double x, double baseLine);
    // Lines of text below y, broken at that width; answers the y below them.
    double Paragraph(const std::string& text, Face face, double size, Color color, double x, double y,
                     double lineWidth, Align align = Align::Left);

    // Everything drawn while it lives stays inside the path.
    class Clip {
    public:
        explicit Clip(Canvas& canvas) : context(canvas.Context()) {
            cairo_save(context);
            cairo_clip(context);
        }
        ~Clip() { cairo_restore(context); }
        Clip(const Clip&) = delete;
        Clip& operator=(const Clip&) = delete;

    private:
        cairo_t* context;
    };

    // Everything drawn while it lives is moved (and turned and scaled by whoever uses the context).
    class Moved {
    public:
        Moved(Canvas& canvas, double x, double y) : context(canvas.Context()) {
            cairo_save(context);
            cairo_translate(context, x, y);
        }
        ~Moved() { cairo_restore(context); }
        Moved(const Moved&) = delete;
        Moved& operator=(const Moved&) = delete;

    private:
        cairo_t* context;
    };

private:
    void FillWith(cairo_pattern_t* pattern, std::initializer_list<ColorStop> stops);

    int width;
    int height;
    bool keepPath = false;
    std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> surface;
    std::unique_ptr<cairo_t, decltype(&cairo_destroy)> context;
};
