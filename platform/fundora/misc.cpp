#include "fundora/misc.h"

#include <sys/random.h>

#include <cmath>
#include <numbers>

#include "fundora/text.h"

std::string mainGUIDCreator::CreateGuid() {
    unsigned char bytes[16];
    if (getrandom(bytes, sizeof bytes, 0) != sizeof bytes) std::abort();  // never a second object of the same name
    bytes[6] = (bytes[6] & 0x0F) | 0x40;                                  // version 4
    bytes[8] = (bytes[8] & 0x3F) | 0x80;
    std::string text;
    for (size_t i = 0; i < sizeof bytes; ++i) {
        if (i == 4 || i == 6 || i == 8 || i == 10) text += '-';
        text += "0123456789ABCDEF"[bytes[i] >> 4];
        text += "0123456789ABCDEF"[bytes[i] & 15];
    }
    return text;
}

double tool_vector_angle(const Vector_c& v, int plane) {
    const double x = plane == 3 ? v.y : v.x, y = plane >= 2 ? v.z : v.y;
    const double angle = tool_rad_to_deg(std::atan2(y, x));
    return angle < 0 ? std::fmod(angle + 360, 360) : angle;
}

double tool_rad_to_deg(double radians) { return radians * 180 / std::numbers::pi; }
double tool_deg_to_grad(double degrees) { return degrees * 10 / 9; }

std::string tools::CutUtf8(std::string_view text, size_t bytes) {
    if (text.size() <= bytes) return std::string(text);
    while (bytes > 0 && (text[bytes] & 0xC0) == 0x80) --bytes;
    return std::string(text.substr(0, bytes));
}

int tools::ParseAttributeLine(std::string_view line, std::string& name, int& i, double& d, std::string& text) {
    line = Trimmed(line);
    constexpr std::string_view behindOwner = "_attributes.";  // the owner's name may have blanks and dots
    const size_t owner = line.substr(0, line.find('"')).find(behindOwner);
    if (owner != std::string_view::npos) line.remove_prefix(owner + behindOwner.size() - 1);
    const size_t dot = line.find('.'), blank = line.find_first_of(" \t");
    if (dot == std::string_view::npos || blank == std::string_view::npos || dot > blank || dot + 1 == blank) return -1;
    const std::string_view value = Trimmed(line.substr(blank));
    int kind = -1;
    if (value.size() >= 2 && value.front() == '"' && value.back() == '"') {  // quotes inside stay as they were written
        text = value.substr(1, value.size() - 2);
        kind = 2;
    } else if (const auto integer = ReadInteger(value)) {
        i = *integer;
        kind = 0;
    } else if (const auto number = ReadNumber(value)) {
        d = *number;
        kind = 1;
    }
    if (kind >= 0) name = line.substr(dot + 1, blank - dot - 1);
    return kind;
}
