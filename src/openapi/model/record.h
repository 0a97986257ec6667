#pragma once

// The frame of the programming interface: flat functions through which .NET code, in the same process, reads and changes the model.
//
// To add an export
// 1. Declare its record here, or in a header for its kind of objects: the fields in .NET's order, texts as char arrays, points as
//    Vector_c. Write every gap of the layout as a field, `int32_t gap`, and assert the size: the other side has it in its own code.
//        struct dotThing_t {
//            dotObjectHead_t head;                  // "openapi/model/object_records.h"
//            char name[80];
//            int32_t count, gap;
//            Vector_c corners[50];
//        };
//        static_assert(sizeof(dotThing_t) == 1456);
// 2. Write the operation on references to its records. It answers 0 when it failed, best by `return dotRefuse("why")`. dotRead and dotWrite
// carry texts, dotPart
//    counts and lists; what is longer than a record comes and goes through "openapi/model/list_handlers.h".
// 3. Export it. dotServe refuses null pointers and keeps exceptions on this side; dotServeModel also wants an open model.
//        VG_EXPORT int dotExportCreateThing(dotThing_t* thing) { return dotServeModel(createThing, thing); }
//
// The caller owns its records. Points are in the current coordinate system, texts in UTF-8, lengths in millimetres. Calls come on the
// thread of the user interface, one at a time or one inside the other. Nothing commits but dotExportCommitChanges: the caller tells what is
// one step to undo.

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <exception>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/model_library.h"
#include "base/plugins/refusals.h"
#include "base/process/vg_export.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "geometry/plain.h"
#include "openapi/model/changes_in_turn.h"

static_assert(sizeof(Vector_c) == 24);

struct dotClientId_t {  // a .NET client: what waits for it between two calls is kept under this key
    int32_t words[2];
    friend auto operator<=>(const dotClientId_t&, const dotClientId_t&) = default;
};

struct dotPointColumns_t {  // lists of points in most records
    static constexpr size_t capacity = 99;
    double x[capacity], y[capacity], z[capacity];

    Vector_c Get(size_t i) const { return {x[i], y[i], z[i]}; }
    void Set(size_t i, const Vector_c& p) {
        x[i] = p.x;
        y[i] = p.y;
        z[i] = p.z;
    }
};

template <class... Records>
struct dotOperation_t {  // with the name of the export that it belongs to
    template <class Operation>
    requires std::is_invocable_v<Operation&, Records&...> dotOperation_t(
        Operation&& operation, const char* call = __builtin_FUNCTION())  // NOLINT: converts by intent
        : run([&operation](Records&... records) { return int(operation(records...)); }), call(call) {}
    std::function<int(Records&...)> run;  // as long as the call lasts
    const char* call;
};

template <class... Records>
int dotServe(const std::type_identity_t<dotOperation_t<Records...>>& operation, Records*... records) {
    dotCall_c call(operation.call);
    if (!call.IsOnItsThread()) return 0;
    dotBuildWaitingConnections(operation.call);
    int answer = 0;
    const bool isGiven = (... && records);
    if (!isGiven) dotRefuse("a record is missing");
    if (isGiven) try {
            answer = operation.run(*records...);
        } catch (const std::exception& problem) {
            dotRefuse(std::string("it failed, ") + problem.what());
        }
    if (!answer)
        call.TellRefusal([&] {
            std::string values;
            if (isGiven) (..., dotTellArgument(values, *records));
            return values;
        });
    return answer;
}

template <class... Records>
int dotServeModel(const std::type_identity_t<dotOperation_t<Records...>>& operation, Records*... records) {
    const auto serve = [&](Records&... given) { return models().IsModelOpen() ? operation.run(given...) : dotRefuse("no model is open"); };
    return dotServe({serve, operation.call}, records...);
}

// Texts. What is too long is cut between two characters; a text without its zero ends with the field.
inline std::string_view dotWithoutHalfLetter(std::string_view text) {  // .NET fills a field to its last byte
    size_t letter = text.size();
    while (letter > 0 && (text[letter - 1] & 0xC0) == 0x80) --letter;
    const auto lead = letter > 0 ? static_cast<unsigned char>(text[letter - 1]) : 0u;
    const size_t bytes = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : lead >= 0xC0 ? 2 : 1;
    return lead >= 0xC0 && text.size() - letter + 1 < bytes ? text.substr(0, letter - 1) : text;
}
template <size_t N>
std::string dotRead(const char (&field)[N]) {
    return std::string(dotWithoutHalfLetter({field, strnlen(field, N)}));
}
template <size_t N, class Text>
void dotReadInto(Text& stored, const char (&field)[N]) {  // one that was too long for the field comes back cut: it stays whole
    const std::string given = dotRead(field), before(stored);
    if (given != tools::CutUtf8(before, N - 1)) stored = given;
}
inline void dotWrite(std::span<char> field, std::string_view text) {
    const std::string cut = tools::CutUtf8(text.substr(0, text.find('\0')), field.size() - 1);
    std::ranges::fill(std::ranges::copy(cut, field.begin()).out, field.end(), '\0');
}

inline void dotCopyText(char& out, size_t size, std::string_view text) {  // into a buffer of its own: no byte behind the text is touched
    const std::string cut = tools::CutUtf8(text, size - 1);
    std::memcpy(&out, cut.c_str(), cut.size() + 1);
}

inline bool dotAreNumbers(std::span<const double> values) {  // none infinite, undefined or beyond all reason
    return std::ranges::all_of(values, [](double value) { return std::abs(value) < 1e11; });
}

// The first `count` entries of a list that a caller has filled, whatever it says about their number.
template <class T, size_t N>
std::span<T> dotPart(T (&list)[N], int count) {
    return std::span<T>(list).first(std::clamp<int>(count, 0, N));
}
