/*
 * Turns typed coordinates or a typed distance into a pick of the running command. The first key
 * opens the dialog; on OK the text is offered to .NET code, and only if that declines does
 * pickTyped put the position into the numeric snap values, send numeric_pick and restore the
 * earlier values. A single number usually gives no position by itself: it waits in typedDistance
 * while the message runs, and acmdKeyInAdjustAlongLine moves the point to that distance from the
 * origin.
 */
#include "commands/model/key_in.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <numbers>
#include <optional>
#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_scan.h"
#include "base/tools/unit_settings.h"
#include "commands/acmd_command_stack.h"
#include "commands/model/pick_helpers.h"
#include "dialogs/frame/numeric_snap.h"
#include "fundora/process.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "geometry/vector_math.h"
#include "os/text.h"
#include "plana/drawings.h"
#include "view/manipulation/notices.h"
#include "view/windows/interaction.h"

using geometry::Cross;
using geometry::Length;

namespace {

constexpr const char* field = "LocationTF";
// A shorter way counts as having no direction. It also keeps the division in
// acmdKeyInAdjustAlongLine away from zero.
constexpr double shortestWay = 0.01;

// Set and reset within pickTyped. If it stayed set, later picks with the pointer would be moved to
// the old distance.
std::optional<double> typedDistance;  // while a pick runs that was typed as a distance

// --- From where it counts ------------------------------------------------------------------------

enum Mode_e { AlongLine, Relative, Absolute, Global };  // the first three as .NET code knows them

// An empty option gives the default. The result can be longer than one byte, which is why
// takePrefix removes its size and not 1.
std::string prefix(const char* option, char otherwise) {  // one character, as "§" or by its code: "\167"
    const std::string text = optOptions_c::Get().GetString(option);
    const int code = text.empty() ? otherwise : tool_char_from_name(text.c_str(), otherwise);
    return os::FromUtf16(std::u16string(1, static_cast<char16_t>(code)));
}

std::string acmdKeyInAbsolutePrefix() { return prefix("QZ_KEYIN_ABSOLUTE_PREFIX", '$'); }
std::string acmdKeyInAlongLinePrefix() { return prefix("QZ_KEYIN_ALONG_LINE_PREFIX", '#'); }
std::string acmdKeyInGlobalPrefix() { return prefix("QZ_KEYIN_GLOBAL_PREFIX", '!'); }
std::string acmdKeyInRelativePrefix() { return prefix("QZ_KEYIN_RELATIVE_PREFIX", '@'); }

Mode_e acmdKeyInDefaultMode() {
    const std::string mode = tools::AsciiLower(optOptions_c::Get().GetString("QZ_KEYIN_DEFAULT_MODE"));
    // Any other text, also an empty option, means Absolute.
    return mode == "relative" ? Relative : mode == "global" ? Global : mode == "along line" ? AlongLine : Absolute;
}

std::optional<Mode_e> takePrefix(std::string_view& text) {
    const std::pair<std::string, Mode_e> prefixes[] = {{acmdKeyInAlongLinePrefix(), AlongLine},
                                                       {acmdKeyInGlobalPrefix(), Global},
                                                       {acmdKeyInRelativePrefix(), Relative},
                                                       {acmdKeyInAbsolutePrefix(), Absolute}};
    // The order decides if two options name the same character: the first match wins. Without a
    // match the text stays untouched.
    for (const auto& [character, mode] : prefixes) {
        if (!text.starts_with(character)) continue;
        text.remove_prefix(character.size());
        return mode;
    }
    return std::nullopt;
}

// --- Values --------------------------------------------------------------------------------------

struct Values_s {
    double values[3] = {};  // x, y and z, or the distance and its angles in degrees
    int count = 0;
    bool isPolar = false;

    Vector_c Point() const {
        if (!isPolar) return {values[0], values[1], values[2]};
        // For 100<90 the turn is 90 degrees and the rise 0, which gives 0, 100, 0. A rise of 90
        // points straight up along z.
        const double turn = values[1] * std::numbers::pi / 180, rise = values[2] * std::numbers::pi / 180;
        return Vector_c{std::cos(rise) * std::cos(turn), std::cos(rise) * std::sin(turn), std::sin(rise)} * values[0];
    }
};

double readLength(std::string_view text) { return untParseUnitValue(10, text); }
double readAngle(std::string_view text) { return untParseUnitValue(5, text); }

// What can't be read counts 0: a slip of the finger would build at the origin.
bool isPosition(std::string_view text) {
    const auto isValue = [](std::string_view value) {
        // The parsers give 0 both for a zero and for nonsense. So a 0 is believed only if the text
        // has a 0 and no other digit: 0.0 passes, abc doesn't.
        const bool isZero = value.find_first_of("123456789") == value.npos && value.find('0') != value.npos;
        return value.empty() || isZero || readLength(value) != 0 || readAngle(value) != 0;
    };
    if (text.empty()) return false;
    // An empty value between separators is accepted, as in 100,,50. A separator after the third
    // value makes the text unreadable.
    for (int count = 1; count <= 3; ++count) {
        const size_t end = text.find_first_of(",<");
        if (!isValue(text.substr(0, end))) return false;
        if (end == text.npos) return true;
        text.remove_prefix(end + 1);
    }
    return false;
}

Values_s readValues(std::string_view text) {
    Values_s read;
    // One comma anywhere makes the comma the separator for the whole text; only without it can <
    // make the values polar.
    const char separator = text.find(',') != text.npos ? ',' : '<';
    read.isPolar = separator == '<' && text.find('<') != text.npos;
    for (bool isMore = true; isMore && read.count < 3;) {
        const size_t end = std::min(text.find(separator), text.size());
        isMore = end < text.size();
        const std::string_view part = text.substr(0, end);
        // In polar values the first is a length and the others are angles.
        read.values[read.count] = read.isPolar && read.count ? readAngle(part) : readLength(part);
        // After the last value there is no separator to skip, and the limit keeps the removal
        // inside the text.
        text.remove_prefix(std::min(end + 1, text.size()));
        ++read.count;
    }
    return read;
}

// --- Handles of .NET code may take them ----------------------------------------------------------

// A count may stand before the values: 3*500,0
bool acmdKeyInOfferToInterface(std::string_view text) {
    enum { NoRepeat, CountOnly, ValuesOnly, CountAndValues, RepeatMode = 3 };
    dmNumericInput_t input;
    std::optional<Mode_e> mode = takePrefix(text);
    const size_t star = text.find('*');
    // A prefix rules out a count, so a star after one is not split off here.
    if (!mode && star != text.npos) {
        input.repeatCount = std::atoi(std::string(text.substr(0, star)).c_str());
        text.remove_prefix(star + 1);
        // 3*500,0 gives count 3 and the values 500,0; 3* is a count alone; *500 has values and a
        // repeat count of 0.
        input.repeatKind = star == 0 ? ValuesOnly : text.empty() ? CountOnly : CountAndValues;
        input.mode = RepeatMode;
    } else {
        mode = mode.value_or(acmdKeyInDefaultMode());
        // Global has the number 3, which would be taken for RepeatMode on the other side. It is
        // sent as Absolute, and the values are made local below to match.
        input.mode = std::min(*mode, Absolute);
    }
    Values_s read = readValues(text);
    input.isPolar = read.isPolar;
    input.isSingle = read.count == 1;
    // One number may be meant as a length or as an angle, so both readings are sent.
    if (input.isSingle) input.angle = readAngle(text);
    if (mode == Global && !read.isPolar && !input.isSingle) {
        const Vector_c local = geometry::ToLocal(read.Point());
        read.values[0] = local.x;
        read.values[1] = local.y;
        read.values[2] = local.z;
    }
    std::ranges::copy(read.values, input.values);
    return dmNotifyNumericInputComplete(input);
}

// --- The running command takes them as its pick --------------------------------------------------

// It may be shown from the pick before the last: the pointer hasn't moved since.
Vector_c pointerOf(const dia_snap_numeric_values_t& shown) {
    return Vector_c{shown.x, shown.y, shown.z} + (shown.lock_relative ? shown.origin : Vector_c());
}

// From the last pick towards the pointer.
std::optional<geoTransformation_t> acmdKeyInAlongLineSystem(const dia_snap_numeric_values_t& shown) {
    Vector_c last;
    const Vector_c from = acmd_stack_get_last_pick(last) ? geometry::ToLocal(last) : shown.origin;
    const Vector_c to = pointerOf(shown);
    // The next call changes the current system; the scope brings the old one back after the result
    // has been copied.
    const geometry::SystemScope scope(geometry::Current());
    // The third point lies sideways of the way: for a way along x the product points along y. For
    // a way along z it is zero, and the three points span no plane.
    if (!geo_set_transformation_by_three_points(from, to, from + Cross(to - from, Vector_c{0, 0, -1}))) return std::nullopt;
    return geometry::Current();
}

std::optional<Vector_c> distanceOrigin() {  // that of the rubber band; else the last point made, as for the next column
    Vector_c from;
    const bool isKnown = acmd_stack_get_pick(glIsCopyWithDialog() ? -1 : 0, from) || acmd_stack_get_last_pick(from);
    return isKnown ? std::optional(from) : std::nullopt;
}

const char* whyNoDistance(const dia_snap_numeric_values_t& shown) {
    const auto from = distanceOrigin();
    if (!from) return "distance_needs_pick";
    const Vector_c to = pointerOf(shown);
    const bool isUnknown = !acmd_stack_pick_count() && Length(to) == 0;  // it wasn't in a view since the command began
    return isUnknown || Length(to - geometry::ToLocal(*from)) < shortestWay ? "distance_needs_direction" : nullptr;
}

const char* pickTyped(std::string_view text, const dia_snap_numeric_values_t& before) {  // a message when it tells no position
    const bool isModel = drawings::Drawings_i::Get()->GetEditorMode() == drawings::EDITOR_MODEL;
    const std::optional<Mode_e> given = takePrefix(text);
    if (!isPosition(text)) return "position_unreadable";
    const Mode_e mode = given.value_or(acmdKeyInDefaultMode());
    std::optional<geoTransformation_t> system;
    // Outside the model editor there is no such system, and AlongLine is treated as Relative
    // further down.
    if (mode == AlongLine && isModel) system = acmdKeyInAlongLineSystem(before);

    Values_s read = readValues(text);
    if (!std::ranges::all_of(read.values, acmd_is_coordinate)) return "position_unreadable";
    if (const char* reason = read.count == 1 && !system ? whyNoDistance(before) : nullptr) return reason;
    dia_snap_numeric_values_t typed = before;
    typed.lock_ortho = typed.lock_semi_ortho = 0;
    typed.lock_x = typed.lock_y = typed.lock_z = 1;
    typed.lock_r = typed.lock_xy_angle = typed.lock_xz_angle = 0;
    if (read.count == 1 && !system) {
        // The pointer's position is sent as the point, and it gets its real distance only in
        // acmdKeyInAdjustAlongLine.
        typedDistance = read.values[0];  // from the last pick towards the pointer
        const Vector_c to = pointerOf(before);
        typed.x = to.x;
        typed.y = to.y;
        typed.z = to.z;
        typed.lock_relative = 0;
    } else {
        const bool isLocked = read.isPolar ? before.lock_xz_angle : before.lock_z;
        // A locked third value fills in for one that wasn't typed: 100,200 with z locked at 50
        // gives 100,200,50.
        if (read.count == 2 && isLocked) read.values[2] = read.isPolar ? before.xz_angle : before.z;
        if (read.count == 3 && !isModel) read.values[2] = 0;
        Vector_c point = read.Point();
        typed.lock_relative = mode == Relative || (mode == AlongLine && !system);
        if (system) {
            const geometry::SystemScope scope(*system);
            // From the system along the line to global, and then to the current one below; the
            // snap values are local.
            point = geometry::ToGlobal(point);
        }
        if (system || mode == Global) point = geometry::ToLocal(point);
        typed.x = point.x;
        typed.y = point.y;
        typed.z = point.z;
    }
    diaNumericSnapSetValues(diaSnapAll, &typed);
    // To the input that waits (data/kit/inputs.ail), whose callback reads these values.
    if (das_sendmessage("numeric_pick") != FNK_ERROR_OK) msgShowByMode("info", "no_typed_position", msgPromptAndBell);
    // Both are undone after the message, whether or not an input took it, so the user's own locks
    // and values return.
    typedDistance.reset();
    diaNumericSnapSetValues(diaSnapAll, &before);
    return nullptr;
}

int acmdKeyInOKPCB() {
    constexpr int control = 17;
    const bool isOnlyReference = tools::getasynckeystate(control);
    // The earlier modifier is kept and put back below, on each way out.
    const int modifier = isOnlyReference ? acmd_set_pick_modifier(1) : 0;
    char text[256] = {};
    dia_snap_numeric_values_t values;
    const bool isRead = kit_dad_getfieldvalue(field, text) == FNK_ERROR_OK;
    // The order matters: .NET code is asked before the snap values are read, and pickTyped runs
    // only if that reading succeeded.
    const bool isDone = !isRead || acmdKeyInOfferToInterface(text) || !diaNumericSnapGetValues(&values);
    const char* const reason = isDone ? nullptr : pickTyped(text, values);
    if (isOnlyReference) acmd_set_pick_modifier(modifier);
    if (reason) msgShowByMode("prompt", reason, msgPromptAndBell);
    return reason != nullptr;  // then the dialog stays, with the text
}

int acmdKeyInCancelCB() {
    dmNotifyNumericInputCancelled();
    return 0;
}

// --- The dialog opens with the first key ---------------------------------------------------------

std::string characterOf(std::string_view key) {                           // empty: begins no position
    // N5 becomes 5.
    if (key.size() == 2 && key[0] == 'N') return std::string(1, key[1]);  // of the numeric keypad
    const char first = key.empty() ? '\0' : key[0];
    // The keys are fixed but the prefixes can be set, so @ enters whatever character now stands
    // for Relative.
    switch (first) {
        case '@': return acmdKeyInRelativePrefix();
        case '$': return acmdKeyInAbsolutePrefix();
        case '#': return acmdKeyInAlongLinePrefix();
        case '!': return acmdKeyInGlobalPrefix();
        case ',': return ".";
        default: return first && std::strchr("0123456789-.*", first) ? std::string(1, first) : std::string();
    }
}

int acmdKeyInCB(const char* key) {
    // Opens only if .NET code asks for input or a command is running; otherwise the key has no
    // effect.
    if (!key || (!dmNotifyNumericInputRequested() && acmd_get_context_depth() < 1)) return 0;
    kit_dad_displaydialog("KeyIn", "dia_keyin", nullptr);
    kit_dad_setcurrentdialog("KeyIn");
    kit_dad_selectfield(field);
    char text[256] = {};
    // Text already in the field is kept and the new character goes behind it.
    kit_dad_getfieldvalue(field, text);
    kit_dad_setfieldvalue(field, (text + characterOf(key)).c_str());
    return 0;
}

}  // namespace

bool acmdKeyInAdjustAlongLine(Vector_c& point) {
    const auto from = distanceOrigin();
    // An ordinary pick leaves the point unchanged and counts as success.
    if (!typedDistance || !from) return true;
    const Vector_c way = point - *from;
    if (Length(way) < shortestWay) return false;
    // From 0,0,0 with the pointer at 30,40,0 the way is 50 long, so a typed 100 gives 60,80,0. A
    // negative distance goes the opposite way.
    point = *from + way * (*typedDistance / Length(way));
    return true;
}

DA_CALLBACK(acmdKeyInCB);
DA_CALLBACK(acmdKeyInOKPCB);
DA_CALLBACK(acmdKeyInCancelCB);
