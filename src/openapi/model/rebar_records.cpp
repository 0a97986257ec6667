/*
 * Moves the values that all reinforcement shares between dotReinforcement_t and coRebar_c, and
 * packs and expands lists of spacings. The setters stop at the first value that the bars refuse
 * and leave storing to the caller. dotSetRebarValues runs the steps for names, plane and cover
 * together with the size; kinds that have no single size call the steps on their own. Lists longer
 * than the record are told with their full count, and that count later tells the setters to keep
 * the part that did not fit.
 */
#include "openapi/model/rebar_records.h"

#include <cmath>
#include <utility>

#include "indexa/reinforcement.h"

namespace {

constexpr double sameSpacing = 0.0001;
// Bounds what dotExpandSpacings may allocate for a count taken from the record.
constexpr int mostSpacings = 100'000;

// A count above 99 means that the record shows only the beginning. If the bars have 120 radii and
// the count is 120, the first 99 come from the record and the other 21 from the bars. With a count
// of 99 or less, the old tail is dropped.
template <size_t N>
std::vector<double> listOf(const double (&list)[N], int count, const std::vector<double>& now) {
    const auto part = dotPart(list, count);
    std::vector<double> values(part.begin(), part.end());
    if (count > int(N) && now.size() > N) values.insert(values.end(), now.begin() + N, now.end());
    return values;
}

// The count may exceed the room in the list: 120 values write 99 and tell 120, which listOf relies
// on. Places behind a shorter list are not cleared.
template <size_t N>
void writeList(const std::vector<double>& values, double (&list)[N], int32_t& count) {
    count = int32_t(values.size());
    std::copy_n(values.begin(), std::min(values.size(), N), list);
}

// No father is fine, but an identifier for which no type is found is not. The type is written to
// the record even when the answer is false.
bool findFatherType(dotReinforcement_t& record) {
    dotObjectType_t type{};
    dotGetDotType(record.father, type);
    record.fatherType = type.type;
    const bool isPart = type.type == DOT_BEAM || type.type == DOT_POLYBEAM || type.type == DOT_CONTOUR_PLATE || type.type == DOT_BREP;
    return isPart || (!type.type && !record.father.id);
}

bool isInCatalog(const std::string& grade, const std::string& size) {  // so is everything while there is none
    catalogs::RebarCatalog_i* const catalog = catalogs::GetRebarCatalog();
    return !catalog || catalog->All().empty() || catalog->Find(grade, size);
}

// The two structures order their fields differently, with the shape first here and last in the
// record. Both are filled by position, so a new or moved field must be followed in both functions.
db_hook_s hookOf(const dotRebarHook_t& hook) { return {hook.shape, hook.angle, hook.radius, hook.length}; }
dotRebarHook_t hookOf(const db_hook_s& hook) { return {hook.angle, hook.radius, hook.length, hook.shape, 0}; }

}  // namespace

bool dotSetRebarFather(dotReinforcement_t& record, coRebar_c& bars) {
    if (!findFatherType(record)) return dotRefuse("they lie in a part, and their father is none");
    return bars.SetFather(record.father.id) && bars.SetCreationMethod(record.creationMethod);
}

bool dotSetRebarPlane(const dotReinforcement_t& record, coRebar_c& bars) {
    const std::vector<double> radii = listOf(record.radii, record.radiusCount, bars.GetBendingRadii());
    // All numbers are checked before the first setter, so a bad one leaves the bars as they were.
    if (!dotAreNumbers(radii) || !dotAreNumbers({{record.planeOffset, record.startOffset, record.endOffset, record.secondPlaneOffset}}))
        return false;
    // The answer is not counted, or kinds without this offset would fail as a whole.
    bars.SetSecondFromPlaneOffset(record.secondPlaneOffset);  // other kinds have none
    return bars.SetBendingRadii(radii) && bars.SetFromPlaneOffset(record.planeOffset) && bars.SetStartOffsetType(record.startOffsetType) &&
           bars.SetStartOffset(record.startOffset) && bars.SetEndOffsetType(record.endOffsetType) && bars.SetEndOffset(record.endOffset);
}

bool dotSetRebarOnPlaneOffsets(const dotReinforcement_t& record, coRebar_c& bars) {
    const std::vector<double> offsets = listOf(record.onPlaneOffsets, record.onPlaneCount, bars.GetOnPlaneOffsets());
    return dotAreNumbers(offsets) && bars.SetOnPlaneOffsets(offsets);
}

bool dotSetRebarNames(const dotReinforcement_t& record, coRebar_c& bars) {
    std::string name = bars.GetName(), grade = bars.GetGrade(), prefix;
    int start = 0;
    // Asked for the present prefix; the start number is replaced by the record's in any case.
    bars.GetSeries(prefix, start);
    dotReadInto(name, record.name);
    dotReadInto(grade, record.grade);
    dotReadInto(prefix, record.prefix);
    return bars.SetName(name) && bars.SetGrade(grade) && bars.SetSeries(prefix, record.startNumber) && bars.SetClass(record.number);
}

bool dotSetRebarValues(const dotReinforcement_t& record, coRebar_c& bars) {
    std::string size = bars.GetSize();
    const auto before = std::pair(bars.GetGrade(), size);
    dotReadInto(size, record.size);
    const std::string grade = dotRead(record.grade);
    // The catalog is asked only when size or grade changes. Bars whose size it does not have can
    // still be renamed or moved. The check comes before the first setter, so a refusal changes
    // nothing.
    if (before != std::pair(grade, size) && !isInCatalog(grade, size))
        return dotRefuse("the catalog has no bars of size " + dotQuoted(size) + " and grade " + dotQuoted(grade));
    return dotSetRebarNames(record, bars) && bars.SetSize(size) && dotSetRebarPlane(record, bars) &&
           dotSetRebarOnPlaneOffsets(record, bars);
}

bool dotSetRebarHooks(dotRebarHook_t& start, dotRebarHook_t& end, coRebar_c& bars) {
    if (!dotAreNumbers({{start.angle, start.radius, start.length, end.angle, end.radius, end.length}})) return false;
    if (!bars.SetStartHook(hookOf(start)) || !bars.SetEndHook(hookOf(end))) return false;
    // Read back after both are set, so the caller sees the values that the bars now hold instead
    // of those it sent.
    dotReadRebarHooks(bars, start, end);
    return true;
}

bool dotReadRebar(const coRebar_c& bars, dotReinforcement_t& record) {
    dotReadHead(bars, record.head.object);
    record.number = bars.GetClass();
    dotWrite(record.grade, bars.GetGrade());
    dotWrite(record.size, bars.GetSize());
    dotWrite(record.name, bars.GetName());
    std::string prefix;
    bars.GetSeries(prefix, record.startNumber);
    dotWrite(record.prefix, prefix);
    // A fixed value, not one read from the bars; a record that is selected and then used to modify
    // passes it on to SetCreationMethod.
    record.creationMethod = 2;
    writeList(bars.GetBendingRadii(), record.radii, record.radiusCount);
    writeList(bars.GetOnPlaneOffsets(), record.onPlaneOffsets, record.onPlaneCount);
    record.planeOffset = bars.GetFromPlaneOffset();
    record.secondPlaneOffset = bars.GetSecondFromPlaneOffset();
    record.startOffsetType = bars.GetStartOffsetType();
    record.startOffset = bars.GetStartOffset();
    record.endOffsetType = bars.GetEndOffsetType();
    record.endOffset = bars.GetEndOffset();
    record.father.id = bars.GetFather();
    // Comes last because it looks up the father by the identifier just written. On false the other
    // values are already in the record.
    return findFatherType(record);
}

void dotReadRebarHooks(const coRebar_c& bars, dotRebarHook_t& start, dotRebarHook_t& end) {
    start = hookOf(bars.GetStartHook());
    end = hookOf(bars.GetEndHook());
}

// Spacings of 100, 100, 200, 100 become values 100, 200, 100 with repeats 2, 1, 1 and a count of
// 4. Only neighbours are joined, so the order survives. Unused entries have 0 repeats.
bool dotPackSpacings(const std::vector<double>& spacings, const dotSpacings_t& out) {
    std::ranges::fill(out.repeats, 0);
    std::ranges::fill(out.values, 0);
    out.count = int32_t(spacings.size());
    int entry = -1;
    for (size_t i = 0; i < spacings.size(); ++i) {
        const bool isSame = i > 0 && std::abs(spacings[i] - spacings[i - 1]) < sameSpacing;
        // A hundredth entry has no place. The count already holds the full number, so the caller
        // can tell that the list is incomplete.
        if (!isSame && ++entry == int(std::size(out.values))) return false;
        if (!isSame) out.values[entry] = spacings[i];
        ++out.repeats[entry];
    }
    return true;
}

// Undoes dotPackSpacings: repeats 2, 1, 1 with a count of 4 give four spacings again. All 99
// values must be numbers, even those with no repeats.
std::optional<std::vector<double>> dotExpandSpacings(const dotSpacings_t& from) {
    if (from.count < 1 || from.count > mostSpacings || !dotAreNumbers(from.values)) return {};
    std::vector<double> spacings;
    // Negative repeats count as 0 and surplus ones are cut: 5 repeats with a count of 3 give 3.
    // The list never grows past the count, so the upper limit of the clamp stays at 0 or above.
    for (size_t i = 0; i < std::size(from.values); ++i)
        spacings.insert(spacings.end(), std::clamp<int>(from.repeats[i], 0, from.count - int(spacings.size())), from.values[i]);
    // Too few repeats for the count, as in a list that was packed incompletely, give no result
    // instead of a shorter list.
    if (int(spacings.size()) < from.count) return {};
    return spacings;
}
