/*
 * Asks the user for a colour and keeps the chooser's sixteen custom colours from one call to the
 * next.
 */
#include "dialogs/controls/colour_chooser.h"

#include <algorithm>
#include <array>
#include <optional>
#include <span>

#include "fenestra/questions.h"

namespace {

// No value means that they don't exist yet, and diaSetCustomColours is refused. Sixteen zeros
// exist and can be replaced, but count as having none.
std::optional<std::array<uint32_t, 16>> custom;

bool hasAny(std::span<const uint32_t> colours) {
    return std::ranges::any_of(colours, [](uint32_t colour) { return colour != 0; });
}

}  // namespace

bool diaChooseColour(int* red, int* green, int* blue) {
    constexpr int solidColours = 0x81, fullyOpen = 0x02, grey = 125;
    if (!red || !green || !blue) return false;
    if (!custom) custom.emplace();
    const bool isGiven = *red != -1 && *green != -1 && *blue != -1;
    auto [r, g, b] = isGiven ? std::array{*red, *green, *blue} : std::array{grey, grey, grey};
    // The chooser gets copies of the three parts, so cancelling leaves the caller's values alone.
    // The custom colours are passed as the kept array itself.
    if (!dad_choosecolour(&r, &g, &b, custom->data(), solidColours | (isGiven ? fullyOpen : 0))) return false;
    *red = r;
    *green = g;
    *blue = b;
    return true;
}

bool diaGetCustomColours(uint32_t (&colours)[16]) {
    if (!diaHasCustomColours()) return false;
    std::ranges::copy(*custom, colours);
    return true;
}
bool diaSetCustomColours(const uint32_t (&colours)[16]) {
    if (!custom || !hasAny(colours)) return false;
    custom = std::to_array(colours);
    return true;
}

int diaClearCustomColours() {
    custom.emplace();
    return 1;
}

bool diaHasCustomColours() { return custom && hasAny(*custom); }
