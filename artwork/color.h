#pragma once

// A colour as 0xRRGGBB, with its opacity.
struct Color {
    unsigned rgb = 0;
    double opacity = 1;

    constexpr double Red() const { return (rgb >> 16 & 255) / 255.0; }
    constexpr double Green() const { return (rgb >> 8 & 255) / 255.0; }
    constexpr double Blue() const { return (rgb & 255) / 255.0; }
    constexpr Color At(double newOpacity) const { return {rgb, newOpacity}; }

    // 0 is this colour, 1 the other.
    constexpr Color Towards(Color other, double part) const {
        unsigned mixed = 0;
        for (int shift = 16; shift >= 0; shift -= 8) {
            const double from = rgb >> shift & 255;
            const double to = other.rgb >> shift & 255;
            mixed |= static_cast<unsigned>(from + (to - from) * part + 0.5) << shift;
        }
        return {mixed, opacity};
    }
};

constexpr Color BLACK{0x000000};
constexpr Color WHITE{0xFFFFFF};
constexpr Color INK{0x15120E};

constexpr Color CLOTH_CENTRE{0x1B3D5C};
constexpr Color CLOTH{0x14304A};
constexpr Color CLOTH_RIM{0x0C2033};
constexpr Color CLOTH_LINE{0xD9CDB0};

constexpr Color WALNUT_TOP{0x3B2619};
constexpr Color WALNUT{0x2A1A12};
constexpr Color WALNUT_BOTTOM{0x170D08};

constexpr Color BRASS_LETTERS{0xE2CB98};
constexpr Color BRASS{0xB5965F};
constexpr Color BRASS_QUIET{0x6A5230};
constexpr Color BRASS_PLATE{0xC6AE7C};
constexpr Color BRASS_ENGRAVING{0x3A2A10};

constexpr Color LACQUER{0x0A121C};
constexpr Color LACQUER_EDGE{0x05080C};
constexpr Color DISPLAY{0xF3EAD6};
constexpr Color DISPLAY_SHADE{0xDDD0B2};

constexpr Color ACCENT{0xFFB238};  // what can be touched now, and nothing else
constexpr Color NUMERAL{0xF8F0DE};
constexpr Color WON_FIELD{0xFFF8E6};
constexpr Color OUTLINE{0x07090C};  // of everything that is cut out without soft edges

constexpr Color LIGHT_CAPTION{0xCDCDCD};
constexpr Color DARK_CAPTION{0x373737};
