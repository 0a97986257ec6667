#pragma once

// An object representation is a table: each row says in which colour and how transparent the objects of a group (".PObjGrp") are shown.

#include <cstdint>
#include <string_view>
#include <vector>

enum diaColorCode_e : int {  // 0 to 99 are colours of the palette
    diaColorAsIs = -1,       // a later row may decide
    diaColorByClass = -2,
    diaColorByLot = -3,
    diaColorByPhase = -4,
    diaColorByAnalysisType = -5,
    diaAskAnalysisLimits = -6,  // these four are entries of the menu only
    diaAskAttribute = -7,
    diaAskColor = -8,
    diaColorSeparator = -100,
    diaAttributeColors = -8000,  // and down to -8999: a code for each attribute that the menu offers
    diaAnalysisColors = -9000,   // and below: one for each set of limits
    diaCustomColors = 100,       // plus red + green × 256 + blue × 65536
};

constexpr bool diaIsCustomColor(int code) { return code >= diaCustomColors; }
constexpr bool diaIsAnalysisColor(int code) { return code <= diaAnalysisColors; }
constexpr bool diaIsAttributeColor(int code) { return code <= diaAttributeColors && !diaIsAnalysisColor(code); }
constexpr int diaCustomColorCode(int red, int green, int blue) { return diaCustomColors + red + green * 256 + blue * 65536; }

constexpr int diaTransparencyAsIs = -1;
inline constexpr char diaSettingNotDefined[] = "(SETTING NOT DEFINED)";

struct dia_object_representation_table_t {
    int32_t rowId = 0;
    char group[128] = "All";
    int32_t colour = diaColorByClass;
    char colourLabel[256] = "";  // of the attribute; not in files
    char attribute[256] = "(SETTING NOT DEFINED)";
    double limits[4] = {0.5, 0.9, 1.0, 1.2};  // of the utilization: low, optimal, full, slight fail
    int32_t transparency = 10;                // 10 opaque, 0 invisible
    int32_t red = -1, green = -1, blue = -1;  // of a custom colour

    void SetColour(int code) {
        const auto component = [=](int shift) { return diaIsCustomColor(code) ? (code - diaCustomColors) >> shift & 255 : -1; };
        colour = code;
        red = component(0);
        green = component(8);
        blue = component(16);
    }
    bool HasGroup() const { return *group && std::string_view(group) != diaSettingNotDefined; }
};
using diaRepresentationRows_t = std::vector<dia_object_representation_table_t>;
