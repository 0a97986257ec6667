// A whole file that has moved, as its engineer has taken another origin.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <array>
#include <functional>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <string>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/model_library.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"
#include "fundora/conversion.h"
#include "geometry/geo_extrema.h"
#include "geometry/vector_math.h"

namespace next_file {

// Of members that have come or gone with files, and were deleted here since
std::vector<Line_t> Comparer_c::DeletedLines() const {
    std::vector<Line_t> lines;
    for (const auto& [words, pieces] : deletedLines)
        if (pieces.size() == 1) lines.push_back({pieces[0][0], pieces[0][1]});
    std::unordered_set<std::string> standing;
    for (const int id : before) standing.insert(models().GetGuidText(id));
    for (const auto& [file, contents] : lastFiles)
        for (const auto& [content, guid] : contents)
            if (content.front() == lineSign && !standing.contains(guid)) lines.push_back(lineFrom(content).second);
    return lines;
}

namespace {

using Spot_t = std::array<Cell_t, 2>;  // size and place

struct Span_s {
    int part;
    Cell_t size;
    Vector_c at;
};

Cell_t cellOf(const Vector_c& p) { return rounded({p}, 10).front(); }

Spot_t spotOf(const Span_s& span, const Vector_c& by = {}) { return {span.size, cellOf(span.at - by)}; }

std::vector<Span_s> spansOf(const auto& parts, const std::function<Line_t(int part)>& lineOf) {
    std::vector<Span_s> spans;
    for (const int part : parts) {
        geometry::Extrema_c box;
        for (const Vector_c& p : lineOf(part)) box.Add(p);
        if (!box.IsEmpty()) spans.push_back({part, cellOf(box.max - box.min), box.min});
    }
    std::ranges::sort(spans, {}, [](const Span_s& span) { return std::pair(span.size, cellOf(span.at)); });
    return spans;
}

// The way that most speak for. A move keeps the order: the first and the last part of each length stay so.
std::optional<Vector_c> wayBetween(const std::vector<Span_s>& was, const std::vector<Span_s>& now) {
    std::map<Cell_t, std::pair<int, Vector_c>> ways;  // how many speak for each
    for (auto it = now.begin(); it != now.end();) {
        const auto next = std::ranges::upper_bound(it, now.end(), it->size, {}, &Span_s::size);
        if (const auto same = std::ranges::equal_range(was, it->size, {}, &Span_s::size); !same.empty())
            for (const Vector_c& by : {it->at - same.front().at, std::prev(next)->at - same.back().at}) {
                auto& [count, way] = ways[rounded({by}, 1).front()];
                ++count;
                way = by;
            }
        it = next;
    }
    if (ways.empty()) return std::nullopt;
    return std::ranges::max_element(ways, {}, [](const auto& way) { return way.second.first; })->second.second;
}

std::string toldOfWay(const char* name, const Vector_c& by) {
    std::string way, text = msgGetText("info", name);
    for (const double mm : {by.x, by.y, by.z}) way += (way.empty() ? "" : ", ") + conversion::Format("%.0f", mm);
    size_t position = 0;
    msgPutArgument(text, position, way);
    return text;
}

bool isWanted(const std::string& question) {
    return kit_dad_displayquestiondialog(diaGetLabelText("albl_Import"), "main_frame", "win_question", question.c_str(),
                                         diaGetLabelText("albl__Yes"), diaGetLabelText("albl__No"), nullptr, nullptr, nullptr,
                                         nullptr) == 1;
}

}  // namespace

std::string Comparer_c::MoveBack() {
    const auto lineOf = [this](int part) {  // as such a file has it
        const auto words = hasAxesAlone ? sent.find(part) : sent.end();
        const std::optional<Sent_s> told = words == sent.end() ? std::nullopt : sentFrom(words->second, part);
        return told ? told->ends : models().GetReferenceLine(part);
    };
    std::set<int> known;
    std::ranges::copy(std::views::keys(marks), std::inserter(known, known.end()));
    std::ranges::copy(std::views::keys(sent), std::inserter(known, known.end()));
    const std::vector<Span_s> was = spansOf(known, lineOf), now = spansOf(parts, lineOf);
    const std::optional<Vector_c> by = wayBetween(was, now);
    if (!by || geometry::Length(*by) < mostMoved) return {};

    std::map<Spot_t, int> earlier;
    for (const Span_s& span : was) earlier.emplace(spotOf(span), span.part);
    const auto foundAt = [&](const Vector_c& way) {
        Ids_t found;
        for (const Span_s& span : now)
            if (const auto one = earlier.find(spotOf(span, way)); one != earlier.end()) found.push_back(one->second);
        return found;
    };
    const Ids_t found = foundAt(*by);
    if (found.size() < fewestAlike || !(FindOrigin(found).isWhole || IsMostOfExport(found))) return {};
    const std::vector<Line_t> gone = DeletedLines();
    const auto stoodHere = [&](const Span_s& span) {  // equal ones in a row, of which some were deleted, may look moved by one
        const Line_t ends = endsOf(span.part).uncut;
        const auto isOne = [&ends](const Line_t& line) { return areOneButForCuts(ends, line); };
        return !earlier.contains(spotOf(span)) && std::ranges::any_of(gone, isOne);
    };
    if (found.size() <= foundAt({}).size() + size_t(std::ranges::count_if(now, stoodHere))) return {};
    const bool isBack = isWanted(toldOfWay("import_has_moved", *by)) && models().MoveObjects(parts, *by * -1);
    return isBack ? toldOfWay("parts_imported_back", *by) + ' ' : "";
}

bool Comparer_c::IsMostOfExport(const Ids_t& found) const {
    std::map<int, size_t> sizes, shares;
    for (const auto& [id, number] : exports) ++sizes[number];
    for (const int id : found)
        if (const auto one = exports.find(id); one != exports.end()) ++shares[one->second];
    return std::ranges::any_of(shares, [&sizes](const auto& share) { return 2 * share.second >= sizes[share.first]; });
}

}  // namespace next_file
