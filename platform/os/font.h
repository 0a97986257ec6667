#pragma once

// Installed fonts: which there are, and the metrics, outlines and pictures of their characters. No display is needed.

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace os {

struct LogicalFont_s {
    std::string face{};
    int height = 0;  // pixels: below 0 of the characters, above 0 of the line
    int weight = 400;
    bool italic = false;
    int charset = 0;
    friend bool operator==(const LogicalFont_s&, const LogicalFont_s&) = default;
};

struct Metrics_s {                                                     // pixels
    double ascent = 0, descent = 0, lineHeight = 0, averageWidth = 0;  // descent: below the base line, positive
};
struct OutlinePoint_s {
    double x = 0, y = 0;
};
using Outline_t = std::vector<std::vector<OutlinePoint_s>>;  // closed contours: outer ones counter-clockwise, holes clockwise; y up
struct Gray_s {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;  // rows from the top; 255 is ink
};

class Font_c {
public:
    static std::optional<Font_c> Open(const LogicalFont_s&);  // a missing face gives its metric twin, else the default sans
    ~Font_c();
    Font_c(Font_c&&) noexcept;
    Font_c& operator=(Font_c&&) noexcept;

    Metrics_s Metrics() const;
    double Advance(char32_t) const;
    Outline_t Outline(char32_t, double tolerance) const;   // pixels from the base line; curves split until within the tolerance
    Gray_s Render(char32_t, int width, int height) const;  // in a cell of this size, the base line where the metrics put it

private:
    struct Face_s;
    explicit Font_c(std::unique_ptr<Face_s>);
    std::unique_ptr<Face_s> font;
};

std::string FontFile(std::string_view face);  // empty when there is no such face

}  // namespace os
