/*
 * Reads hatch patterns from text files and turns the hatch settings of a drawing object into a
 * fill for the graphics kit. The patterns are loaded on first use into one list for the process,
 * which stays until forgetHatches drops it; the next use reads the files again. fillOf tries the
 * built-in names first and then this list. Samples in dialogs are painted through fillOf too, so
 * they follow the same rules.
 */
#include "plana/hatches.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>

#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "os/text.h"
#include "plana/kit_painter.h"
#include "plana/state.h"

namespace drawings {

namespace {

// The position is the code, and the table of styles in fillOf follows the same order. Position 0
// means no hatch.
constexpr std::array builtIn{"None", "hardware_SOLID", "hardware_BRICKS", "hardware_CHESS", "hardware_LINES"};

// Case is ignored; -1 means that the name can only be a pattern from a file.
int builtInCode(const std::string& name) {
    const auto found = std::ranges::find_if(builtIn, [&](const char* known) { return os::CompareNoCase(name, known) == 0; });
    return found == builtIn.end() ? -1 : static_cast<int>(found - builtIn.begin());
}

// An empty optional means "not read yet", which differs from a list that was read and has no
// entries.
std::optional<std::vector<Hatch_s>>& loaded() {
    static std::optional<std::vector<Hatch_s>> all;
    return all;
}

}  // namespace

// A line with '*' starts a hatch, and the lines of numbers after it add families to it. Text after
// ';' is ignored. A bad line is logged and skipped, and the rest of its hatch is kept.
std::vector<Hatch_s> readHatches(const std::string& text, const std::string& file) {
    std::vector<Hatch_s> all;
    size_t number = 0;
    for (size_t at = 0; at < text.size(); ++number) {
        const size_t end = std::min(text.find('\n', at), text.size());
        std::string_view line = std::string_view(text).substr(at, end - at);
        at = end + 1;
        line = tools::Trimmed(line.substr(0, line.find(';')));
        if (line.empty()) continue;
        if (line[0] == '*') {
            // The name ends at the comma: "*Brick, red" has it at 6, so five characters from 1 are
            // taken. Without a comma the count is huge and substr cuts it to the rest of the line.
            all.push_back({std::string(tools::Trimmed(line.substr(1, line.find(',') - 1))), {}});
            continue;
        }
        std::vector<double> values;
        // Numbers before the first '*' line have no hatch to belong to.
        bool good = !all.empty();
        for (size_t from = 0; good && from <= line.size();) {
            const size_t comma = std::min(line.find(',', from), line.size());
            const auto value = tools::ReadNumber(line.substr(from, comma - from));
            good = value.has_value();
            values.push_back(value.value_or(0));
            from = comma + 1;
        }
        // The size is tested first, so values[4] is read only if it exists.
        if (!good || values.size() < 5 || values[4] == 0) {
            logPrintf(2, "Error: %s:%zu: no family of hatch lines\n", file.c_str(), number + 1);
            continue;
        }
        // The first value is turned from degrees into radians, 45 into about 0.785. Everything
        // after the fifth value goes into the last member, which may stay empty.
        all.back().families.push_back({values[0] * std::numbers::pi / 180, values[1], values[2], values[3], values[4],
                                       std::vector<double>(values.begin() + 5, values.end())});
    }
    return all;
}

// Of hatches whose names differ at most in case, the first one read wins, so the order of the
// folders decides. The reference holds until forgetHatches.
const std::vector<Hatch_s>& hatches() {
    if (loaded()) return *loaded();
    std::vector<Hatch_s> all;
    for (const std::string& folder : sysSystemDirectories_c::GetSystemDirectories("hatches"))
        for (const std::string& file : tools::CachedFileSystem_c::GetSystemFiles(folder, ".htc")) {
            const std::string path = tool_create_full_filename(folder, file);
            std::string text;
            // Each line gets its line break back, so that the numbers logged by readHatches match
            // the file.
            for (const std::string& line : tool_read_lines(path)) text += line + '\n';
            for (Hatch_s& hatch : readHatches(text, path))
                if (std::ranges::none_of(all, [&](const Hatch_s& known) { return os::CompareNoCase(known.name, hatch.name) == 0; }))
                    all.push_back(std::move(hatch));
        }
    return *(loaded() = std::move(all));
}

// Null if there is no such hatch. The pointer goes into the shared list and is lost with
// forgetHatches.
const Hatch_s* findHatch(const std::string& name) {
    const auto found = std::ranges::find_if(hatches(), [&](const Hatch_s& hatch) { return os::CompareNoCase(hatch.name, name) == 0; });
    return found == hatches().end() ? nullptr : &*found;
}

void forgetHatches() { loaded().reset(); }

// "Automatic" is replaced by the name the caller passes. No name, "None", an unknown name or a
// pattern without families gives the default state. A built-in name wins over a pattern of the
// same name in a file.
grprDrawState fillOf(const drHatch_s& hatch, const std::string& automatic, double offsetX, double offsetY) {
    const std::string& name = hatch.hatch_name == "Automatic" ? automatic : hatch.hatch_name;
    grprDrawState state;
    const int code = name.empty() ? 0 : builtInCode(name);
    if (code == 0) return state;
    const uint8_t colour = static_cast<uint8_t>(hatch.hatch_color ? hatch.hatch_color : 155);  // old files hold 0 for "not set"
    if (code > 0) {
        // Indexed by the built-in code: "hardware_CHESS" has code 3 and gets style 5. Entry 0 only
        // keeps the positions aligned, as code 0 has returned above.
        constexpr int16_t styles[] = {0, 1, 2, 5, 4};  // of the kit
        grprDrawState_Init(state, colour, styles[code]);
        return state;
    }
    const Hatch_s* pattern = findHatch(name);
    if (!pattern || pattern->families.empty()) return state;
    grprDrawState_Init(state, colour, 1);
    grprBrush_c& brush = state.brush;
    brush.families = pattern->families;
    brush.background = static_cast<uint8_t>(hatch.HatchBackgroundColor);
    brush.angle = hatch.hatch_angle;
    brush.originX = offsetX;
    brush.originY = offsetY;
    // With 1 the scales stored in the hatch are ignored and the pattern keeps its own size.
    brush.spacing = hatch.HatchAutomaticOrCustom == 1 ? Vector_c{1, 1, 0} : Vector_c{hatch.hatch_scale_x, hatch.hatch_scale_y, 0};
    return state;
}

// By code and by name -----------------------------------------------------------------------------------------------------------------

std::vector<std::string> DrawingResources_i::GetHatchNames() {
    std::vector<std::string> all;
    for (const Hatch_s& hatch : hatches()) all.push_back(hatch.name);
    return all;
}

std::string DrawingResources_i::GetHatchName(int code) {
    // A code out of range answers "None".
    return builtIn[code >= 0 && code < static_cast<int>(builtIn.size()) ? static_cast<size_t>(code) : 0];
}

// Samples in dialogs ------------------------------------------------------------------------------------------------------------------

namespace {

void paintSample(const drHatch_s& hatch, const Vector_c (&corners)[4]) {
    const grprDrawState fill = fillOf(hatch);
    if (fill.style == 0) return;
    auto outline = std::make_unique<grprPathPrimitive_ci>();
    // The remainder joins the fourth corner to the first, which closes the outline.
    for (int i = 0; i < 4; ++i) outline->Add(new grprLineSegmentPrimitive_ci(corners[i], corners[(i + 1) % 4]));
    grprGraphicalPrimitiveGroup_ci area(static_cast<uint8_t>(hatch.hatch_color), int16_t(1), uint8_t(1), fill);
    area.Add(std::make_unique<grprAreaPrimitive_ci>(std::move(outline)));
    grprPaint(area);
}

}  // namespace

void DrawingResources_i::DrawBuiltInHatch(int code, const Vector_c (&corners)[4], int colour) {
    drHatch_s hatch;
    hatch.hatch_name = GetHatchName(code);
    hatch.hatch_color = colour;
    paintSample(hatch, corners);
}

void DrawingResources_i::DrawHatchSample(int index, const Vector_c (&corners)[4], int colour, double angle, double sx, double sy, double) {
    // The index may stem from an older list, so it is checked against the present one; out of
    // range, nothing is drawn.
    if (index < 0 || index >= static_cast<int>(hatches().size())) return;
    drHatch_s hatch;
    hatch.hatch_name = hatches()[static_cast<size_t>(index)].name;
    hatch.hatch_color = colour;
    hatch.hatch_angle = angle;
    hatch.hatch_scale_x = sx;
    hatch.hatch_scale_y = sy;
    // Any value but 1 makes fillOf use sx and sy.
    hatch.HatchAutomaticOrCustom = 0;
    paintSample(hatch, corners);
}

}  // namespace drawings
