/*
 * Carries values between the records of the reinforcement dialogs and the model's bars, groups,
 * meshes, strands and splices. A write first reads the object into a record of its own, compares
 * that with the wanted one through Changes_c, and sets what is ticked, for many fields after
 * checking that it differs. It stops with false at a refused value, when earlier setters may
 * already have changed the object. Order matters: the old bar is remembered before grade and size
 * change, and followOwnSize runs after them. Callbacks registered during static initialization
 * give new objects the values applied last, through the same write functions.
 */
#include "dialogs/reinforcement/rebar_values.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <map>
#include <set>

#include "base/model_library.h"
#include "corpa/model/settings.h"
#include "fundora/text.h"
#include "model/operations/xbc_object.h"

namespace {

// --- Codes of the menus

constexpr int methods[] = {1, 5, 0, 1, 2, 3, 4, 6};    // of the dialog, for each way in which the model spaces bars
// Indexed by the method of the dialog, 0 to 6. Types 0 and 3 both show as method 1, which goes
// back as type 3; a group of type 0 therefore keeps its type until its spacing is really written.
constexpr int spacingTypes[] = {2, 3, 4, 5, 6, 1, 7};  // and back
// A type outside 0 to 7 is shown as method 1 instead of reading past the table.
int methodOf(int spacingType) { return spacingType >= 0 && spacingType < 8 ? methods[spacingType] : 1; }
// Menu value 1 becomes type 2, and each other value type 1. offsetMenuValue is the inverse: 0 goes
// to type 1 and comes back as 0, 1 goes to type 2 and comes back as 1.
int offsetTypeOf(int menuValue) { return menuValue == 1 ? 2 : 1; }  // the length of the leg; cover
int offsetMenuValue(int type) { return type == 2; }
// The position in this array is the value of form_type, so the order must stay that of the menu.
constexpr std::array meshKinds = {REBAR_MESH_POLYGON, REBAR_MESH_RECTANGLE, REBAR_MESH_BENT};  // in the order of the form menu
enum MeshSpacing_e { ExactSpacing = 1, VaryingSpacing = 5 };
constexpr int exactSpacings = 0;      // in the record
constexpr double leastOverhang = 25;  // of a sheet that is cut to its outline

// --- Values

template <size_t N>
void put(char (&field)[N], const std::string& text) {
    tools::CopyUtf8(field, text);
}

// Text that does not fit is cut at the last blank, so that no distance loses digits: with N = 8,
// "100 200 300" becomes "100 200". Without a blank it is cut at N - 1. As a write compares with a
// record that was cut in the same way, a longer list in the model survives until the user edits
// the field.
template <size_t N>
void putList(char (&field)[N], const std::vector<double>& values) {  // the whole distances that it has room for
    std::string text = models().FormatList(values);
    if (text.size() >= N) text.resize(std::min(text.rfind(' ', N - 1), N - 1));
    put(field, text);
}

// For example 12.004 counts as equal to 12, while 12.01 is a change. Has picks this overload for
// doubles; whole numbers and texts must match exactly.
bool same(double a, double b) { return std::abs(a - b) < 0.005; }  // as fine as fields show it
bool same(int a, int b) { return a == b; }
bool same(const char* a, const char* b) { return !std::strcmp(a, b); }

// What to write into an object of which the dialog would show `shown`.
template <class Record>
class Changes_c {
public:
    // Keeps references, not copies: both records must outlive this object, so do not pass
    // temporaries.
    Changes_c(const Record& wanted, const Record& shown) : wanted(wanted), shown(shown) {}

    // True when the check box is on and at least one of the members differs. Several members are
    // given where one check box covers them together, such as an offset and its type.
    template <class... Members>
    bool Has(int Record::*enable, Members... members) const {
        return wanted.*enable && (!same(wanted.*members, shown.*members) || ...);
    }

private:
    const Record& wanted;
    const Record& shown;
};

bool readList(const char* text, std::vector<double>& values) { return models().ParseList(text, values); }

// Series, name, grade and class stand under the same names in all records.
template <class Record>
bool writeNames(const Changes_c<Record>& changed, const Record& wanted, coRebar_c& object) {
    // Prefix and start number can only be set together, so the object's own pair is read first and
    // the ticked halves replace it. With just the prefix ticked, the start number stays that of
    // the object.
    std::string prefix;
    int start = 0;
    object.GetSeries(prefix, start);
    if (changed.Has(&Record::serie_enable, &Record::serie)) prefix = wanted.serie;
    if (changed.Has(&Record::start_no_enable, &Record::start_no)) start = wanted.start_no;
    if (!object.SetSeries(prefix, start)) return false;
    if (changed.Has(&Record::name_enable, &Record::name)) object.SetName(wanted.name);
    if (changed.Has(&Record::grade_enable, &Record::grade) && !object.SetGrade(wanted.grade)) return false;
    return !changed.Has(&Record::class_no_enable, &Record::class_no) || object.SetClass(wanted.class_no);
}

template <class Record>
void readNames(const coRebar_c& object, Record& values) {
    std::string prefix;
    object.GetSeries(prefix, values.start_no);
    put(values.serie, prefix);
    put(values.name, object.GetName());
    put(values.grade, object.GetGrade());
    values.class_no = object.GetClass();
}

// For the other kinds the second distance from the plane is neither shown nor written.
bool hasTwoPlaneOffsets(const coRebar_c& object) {
    const int kind = object.GetKind();
    return kind == REBAR_GROUP || kind == REBAR_CURVE || kind == REBAR_CIRCLE || kind == REBAR_MESH_BENT;
}

template <class Record>
void readCovers(const coRebar_c& object, Record& values) {
    putList(values.bending_radius, object.GetBendingRadii());
    putList(values.offset_xy, object.GetOnPlaneOffsets());
    // The second distance is added only if it differs: 25 and 40 give a list of two, 25 and 25 a
    // list of one. writeCovers reads a single value as valid for both, so the short form loses
    // nothing.
    std::vector<double> planes{object.GetFromPlaneOffset()};
    if (hasTwoPlaneOffsets(object) && !same(planes[0], object.GetSecondFromPlaneOffset()))
        planes.push_back(object.GetSecondFromPlaneOffset());
    putList(values.offset_z, planes);
    values.start_offset = object.GetStartOffset();
    values.start_offset_type = offsetMenuValue(object.GetStartOffsetType());
    values.end_offset = object.GetEndOffset();
    values.end_offset_type = offsetMenuValue(object.GetEndOffsetType());
}

template <class Record>
bool writeCovers(const Changes_c<Record>& changed, const Record& wanted, coRebar_c& object) {
    std::vector<double> list;
    // A list that cannot be read refuses the whole write. An empty one is passed on here, whereas
    // the two offsets below replace it by a zero.
    if (changed.Has(&Record::bending_radius_enable, &Record::bending_radius)) {
        if (!readList(wanted.bending_radius, list)) return false;
        object.SetBendingRadii(list);
    }
    if (changed.Has(&Record::offset_xy_enable, &Record::offset_xy)) {
        if (!readList(wanted.offset_xy, list)) return false;
        object.SetOnPlaneOffsets(list.empty() ? std::vector{0.0} : list);
    }
    if (changed.Has(&Record::offset_z_enable, &Record::offset_z)) {
        if (!readList(wanted.offset_z, list)) return false;
        if (list.empty()) list = {0};
        object.SetFromPlaneOffset(list.front());
        // With one value in the list both planes get it, so typing 30 over "25 40" also moves the
        // second plane. Values after the second are ignored.
        if (hasTwoPlaneOffsets(object)) object.SetSecondFromPlaneOffset(list.size() > 1 ? list[1] : list.front());
    }
    // One check box covers the offset and its type; a change of either writes both.
    if (changed.Has(&Record::start_offset_enable, &Record::start_offset, &Record::start_offset_type)) {
        object.SetStartOffset(wanted.start_offset);
        object.SetStartOffsetType(offsetTypeOf(wanted.start_offset_type));
    }
    if (changed.Has(&Record::end_offset_enable, &Record::end_offset, &Record::end_offset_type)) {
        object.SetEndOffset(wanted.end_offset);
        object.SetEndOffsetType(offsetTypeOf(wanted.end_offset_type));
    }
    return true;
}

template <class Record>
void readHooks(const coRebar_c& object, Record& values) {
    const db_hook_s start = object.GetStartHook(), end = object.GetEndHook();
    values.start_hook_type = start.shape;
    values.start_hook_angle = start.angle;
    values.start_hook_radius = start.radius;
    values.start_hook_length = start.length;
    values.end_hook_type = end.shape;
    values.end_hook_angle = end.angle;
    values.end_hook_radius = end.radius;
    values.end_hook_length = end.length;
}

diaBar_t barOf(const coRebar_c& object) {  // the longitudinal wires of a mesh have the hooks
    const auto* const mesh = dynamic_cast<const coRebarMesh_c*>(&object);
    if (!mesh) return {object.GetGrade(), object.GetSize()};
    std::string longitudinal, cross;
    mesh->GetSizeTexts(longitudinal, cross);
    // The size text may hold several wires and repeats, so it is expanded and the first wire
    // stands for the mesh. A text without sizes gives an empty size.
    const std::vector<std::string> sizes = diaRebarExpandRepeatList(longitudinal);
    return {object.GetGrade(), sizes.empty() ? "" : sizes[0]};
}

// The dialog shows the bending radius and the standard hooks of one bar; others have those of their own size.
struct Given_s {
    bool radius, startHook, endHook;
};
// Call this after grade, size, radii and hook shapes were written, with the bar as it was before.
// A given radius stays as it is. A given hook keeps its shape but gets the standard angle, radius
// and length for the object's own bar, since the numbers in the dialog belong to another one. What
// was not given changes only if the bar did.
void followOwnSize(const diaBar_t& before, const Given_s& given, coRebar_c& object) {
    const diaBar_t now = barOf(object);
    if (!given.radius && now != before)
        if (const auto radius = diaBendingRadiusFor(now, before, object.GetBendingRadii())) object.SetBendingRadii({*radius});
    // Taken after the radius may have been replaced above, because the standard hooks are looked
    // up with it.
    const std::string radii = models().FormatList(object.GetBendingRadii());
    const auto standard = [&](db_hook_s hook) {
        // If no standard hook is found for this shape, the hook stays as it was.
        if (double values[3]; diaGetStandardHook(now.first, now.second, radii, hook.shape, values)) {
            hook.angle = values[0];
            hook.radius = values[1];
            hook.length = values[2];
        }
        return hook;
    };
    if (given.startHook || now != before) object.SetStartHook(standard(object.GetStartHook()));
    if (given.endHook || now != before) object.SetEndHook(standard(object.GetEndHook()));
}

// --- Groups

std::vector<double> spacingsOf(const dia_rebar_attr_t& values) {
    // A number of bars travels as a list with one entry, so 8 bars are {8}. That lets all methods
    // share the same comparison, check and setter.
    if (values.creation_method == 0) return {double(values.number_of_bars)};
    if (values.creation_method == 5) return diaRebarDistances(values.spacings);
    return {values.creation_method == 1 ? values.target_space : values.exact_space};
}

void readGroup(const coRebarGroup_c& group, dia_rebar_attr_t& values) {
    const int type = group.GetSpacingType();
    const std::vector<double> spacings = group.Record().spacings;
    const double first = spacings.empty() ? 0 : spacings[0];
    // The method decides which field receives the spacing, and the others are emptied. Type 4 with
    // 150 gives method 2, an exact_space of 150, a target_space of 0 and an empty list.
    values.creation_method = methodOf(type);
    values.number_of_bars = group.GetBarCount();
    values.target_space = values.creation_method == 1 ? first : 0;
    values.exact_space = values.creation_method >= 2 && values.creation_method != 5 ? first : 0;
    putList(values.spacings, values.creation_method == 5 ? spacings : std::vector<double>());
    // The menu counts from 0 and the model from 1; writeGroup adds the 1 again.
    values.exclude_type = group.GetExcludeType() - 1;
    values.rebar_group_type = group.GetForm();
    // A group without polygons yet still shows one cross section.
    values.number_of_cross_sections = std::max(group.GetPolygonCount(), 1);
}

bool writeGroup(const dia_rebar_attr_t& wanted, const dia_rebar_attr_t& shown, coRebarGroup_c& group) {
    using R = dia_rebar_attr_t;
    const Changes_c changed(wanted, shown);
    const std::vector<double> spacings = spacingsOf(wanted);
    // Both parts are needed: changing from method 1 with 200 to method 2 with 200 leaves the lists
    // equal, but the type must still be written. Methods and distances share the check box
    // spacings_enable.
    const bool isSpacedAnew = wanted.creation_method != shown.creation_method ||
                              !std::ranges::equal(spacings, spacingsOf(shown), [](double a, double b) { return same(a, b); });
    if (wanted.spacings_enable && isSpacedAnew) {
        // The check comes first because it also bounds creation_method, which is then the index
        // into spacingTypes.
        if (!diaAreRebarSpacingsFine(wanted) || !group.SetSpacingType(spacingTypes[wanted.creation_method])) return false;
        group.SetSpacings(spacings);
    }
    if (changed.Has(&R::exclude_enable, &R::exclude_type) && !group.SetExcludeType(wanted.exclude_type + 1)) return false;
    if (!changed.Has(&R::group_type_enable, &R::rebar_group_type)) return true;
    // The form is tested against the sections the group already has before it is set.
    return diaCanTakeRebarForm(group, wanted.rebar_group_type) && group.SetForm(wanted.rebar_group_type);
}

// --- Strands

using Lengths_t = std::array<double, 4>;

// Lengths are compared exactly here, not to 0.005, so strands that look alike in the fields can
// stand in different rows. Rows follow the order in which their lengths first appear.
diaUnbonding_t rowsOf(const std::vector<db_unbonding_s>& strands) {  // strands with the same lengths share a row
    std::vector<std::pair<Lengths_t, std::string>> groups;
    for (const db_unbonding_s& one : strands) {
        const Lengths_t lengths{one.a, one.b, one.c, one.d};
        auto group = std::ranges::find(groups, lengths, [](const auto& row) { return row.first; });
        // The twelve characters held back leave room for a blank, a number of up to ten digits and
        // the terminating zero.
        if (group == groups.end() || group->second.size() > sizeof dia_unbonding_table_t::ColStrandLocations - 12)
            group = groups.insert(groups.end(), {lengths, ""});
        group->second += (group->second.empty() ? "" : " ") + std::to_string(one.strand);
    }
    diaUnbonding_t rows;
    for (const auto& [lengths, numbers] : groups) {
        dia_unbonding_table_t& row = rows.emplace_back();
        put(row.ColStrandLocations, numbers);
        row.ColFromStart = lengths[0];
        row.ColMiddleToStart = lengths[1];
        row.ColMiddleToEnd = lengths[2];
        row.ColFromEnd = lengths[3];
    }
    return rows;
}

// Compares row by row and the strand numbers as text, so "1 2" and "2 1" count as different. That
// costs a needless write but never misses a change of the numbers.
bool sameRows(const diaUnbonding_t& a, const diaUnbonding_t& b) {
    return std::ranges::equal(a, b, [](const dia_unbonding_table_t& x, const dia_unbonding_table_t& y) {
        return same(x.ColStrandLocations, y.ColStrandLocations) && same(x.ColFromStart, y.ColFromStart) &&
               same(x.ColMiddleToStart, y.ColMiddleToStart) && same(x.ColMiddleToEnd, y.ColMiddleToEnd) && same(x.ColFromEnd, y.ColFromEnd);
    });
}

// Appends to the vector, which the caller hands over empty. Each word must be a whole number from
// 1 to 10000: "3.5" or "0" refuses the table, and strands from earlier rows are then left in the
// vector. No rows at all are valid and give an empty list.
bool strandsOf(const diaUnbonding_t& rows, std::vector<db_unbonding_s>& strands) {
    for (const dia_unbonding_table_t& row : rows)
        for (const std::string& word : diaRebarExpandRepeatList(row.ColStrandLocations)) {
            const std::optional<double> number = tools::ReadNumber(word);
            if (!number || *number < 1 || *number > 10000 || *number != std::floor(*number)) return false;
            strands.push_back({int(*number), row.ColFromStart, row.ColMiddleToStart, row.ColMiddleToEnd, row.ColFromEnd});
        }
    // A negative length in any column refuses the table as well.
    return std::ranges::none_of(strands, [](const db_unbonding_s& one) { return std::min({one.a, one.b, one.c, one.d}) < 0; });
}

// --- New objects take all that was applied last

template <class Record>
Record allOf(Record values) {
    // Works on a copy, so the check boxes in the record of applied values keep their state.
    diaSetRebarEnables(values, 1);
    return values;
}

// The getter is a template argument, which makes a plain function without captured state for each
// kind, as RegisterDialog is given below.
template <auto Applied>
int giveRebar(coCommonObject_c& object) {
    // The cast to a reference throws std::bad_cast for an object of another class, so a function
    // must be registered under a kind that it can handle.
    return diaWriteRebar(allOf(Applied()), dynamic_cast<coRebar_c&>(object));
}
int giveMesh(coCommonObject_c& object) {
    dia_rebar_mesh_attr_t values = allOf(diaGetRebarMeshAttributes());
    // diaWriteRebarMesh refuses a ticked form that differs from the mesh, and the form applied
    // last may be another.
    values.form_type_enable = 0;  // it was made for the form
    return diaWriteRebarMesh(values, dynamic_cast<coRebarMesh_c&>(object));
}
int giveStrands(coCommonObject_c& object) {
    // diaWriteStrands does not write nPattern, so the number of patterns has to be set here.
    if (!dynamic_cast<coRebar_c&>(object).SetPolygonCount(diaGetStrandPatternAttributes().nPattern)) return false;
    return diaWriteStrands(allOf(diaGetStrandPatternAttributes()), diaGetStrandUnbonding(), dynamic_cast<coRebarStrand_c&>(object));
}
int giveSplice(coCommonObject_c& object) {
    return diaWriteRebarSplice(allOf(diaGetRebarSpliceAttributes()), dynamic_cast<coRebarSplice_c&>(object));
}

// The array exists for its initializers, which register the functions before anything asks for
// them by kind. Nobody reads the results, hence maybe_unused. A new kind of bar needs an entry
// here to receive the applied values.
[[maybe_unused]] const bool isRegistered[] = {xbcObject_c::RegisterDialog(DB_REBAR, REBAR_SINGLE, giveRebar<diaGetSingleRebarAttributes>),
                                              xbcObject_c::RegisterDialog(DB_REBAR, REBAR_GROUP, giveRebar<diaGetRebarGroupAttributes>),
                                              xbcObject_c::RegisterDialog(DB_REBAR, REBAR_CURVE, giveRebar<diaGetRebarCurveAttributes>),
                                              xbcObject_c::RegisterDialog(DB_REBAR, REBAR_CIRCLE, giveRebar<diaGetRebarCircleAttributes>),
                                              xbcObject_c::RegisterDialog(DB_REBAR, REBAR_MESH_RECTANGLE, giveMesh),
                                              xbcObject_c::RegisterDialog(DB_REBAR, REBAR_MESH_POLYGON, giveMesh),
                                              xbcObject_c::RegisterDialog(DB_REBAR, REBAR_MESH_BENT, giveMesh),
                                              xbcObject_c::RegisterDialog(DB_REBAR, REBAR_STRAND, giveStrands),
                                              xbcObject_c::RegisterDialog(DB_REBAR_SPLICE, -1, giveSplice)};

}  // namespace

bool diaReadRebar(const coRebar_c& object, dia_rebar_attr_t& values) {
    readNames(object, values);
    readCovers(object, values);
    readHooks(object, values);
    put(values.size, object.GetSize());
    // For an object that is not a group, the fields of spacing, form and sections keep what the
    // caller had in them.
    if (const auto* group = dynamic_cast<const coRebarGroup_c*>(&object)) readGroup(*group, values);
    return true;
}

// A group that is not stored yet can take any form, and so can one that already has it.
bool diaCanTakeRebarForm(const coRebarGroup_c& group, int form) {
    if (!group.GetId() || group.GetForm() == form) return true;
    // Forms 0 and 5 need one section, 1 needs two, 4 takes two or more, and the rest need three. A
    // stored group with two sections can thus change to form 1 or 4, but not to 2.
    const int sections = form == 0 || form == 5 ? 1 : form == 1 ? 2 : form == 4 ? 0 : 3, has = group.GetPolygonCount();
    return sections ? sections == has : has >= 2;
}

bool diaWriteRebar(const dia_rebar_attr_t& wanted, coRebar_c& object, bool isOneOfSeveral) {
    using R = dia_rebar_attr_t;
    R shown;
    diaReadRebar(object, shown);
    const Changes_c changed(wanted, shown);
    // Must be taken before writeNames sets the grade and SetSize the size; otherwise followOwnSize
    // would see no change of the bar.
    const diaBar_t before = barOf(object);
    if (!writeNames(changed, wanted, object)) return false;
    if (changed.Has(&R::size_enable, &R::size) && !object.SetSize(wanted.size)) return false;
    if (!writeCovers(changed, wanted, object)) return false;

    // Starts from the object's own hooks, since a setter takes all four values while each has its
    // own check box here. Ticking only the length leaves shape, angle and radius alone. Ticked
    // values are not compared with the shown ones.
    db_hook_s start = object.GetStartHook(), end = object.GetEndHook();
    if (wanted.start_hook_enable) start.shape = wanted.start_hook_type;
    if (wanted.start_hook_angle_enable) start.angle = wanted.start_hook_angle;
    if (wanted.start_hook_radius_enable) start.radius = wanted.start_hook_radius;
    if (wanted.start_hook_length_enable) start.length = wanted.start_hook_length;
    if (wanted.end_hook_enable) end.shape = wanted.end_hook_type;
    if (wanted.end_hook_angle_enable) end.angle = wanted.end_hook_angle;
    if (wanted.end_hook_radius_enable) end.radius = wanted.end_hook_radius;
    if (wanted.end_hook_length_enable) end.length = wanted.end_hook_length;
    if (!object.SetStartHook(start) || !object.SetEndHook(end)) return false;
    // Comes after the hooks, because it looks up the standard values by the shape that was just
    // set.
    if (isOneOfSeveral)
        followOwnSize(before, {bool(wanted.bending_radius_enable), bool(wanted.start_hook_enable), bool(wanted.end_hook_enable)}, object);

    // The group is compared with the record read at the start, before any setter ran.
    auto* const group = dynamic_cast<coRebarGroup_c*>(&object);
    return !group || writeGroup(wanted, shown, *group);
}

bool diaAreRebarSpacingsFine(const dia_rebar_attr_t& values) {
    const std::vector<double> spacings = spacingsOf(values);
    // The upper limit is the last index of spacingTypes. An empty list is refused, a distance of 0
    // is accepted.
    return values.creation_method >= 0 && values.creation_method <= 6 && !spacings.empty() &&
           std::ranges::all_of(spacings, [](double one) { return one >= 0; });
}

bool diaReadRebarMesh(const coRebarMesh_c& mesh, dia_rebar_mesh_attr_t& values) {
    readNames(mesh, values);
    readCovers(mesh, values);
    readHooks(mesh, values);
    std::string longitudinal, cross;
    mesh.GetSizeTexts(longitudinal, cross);
    put(values.LongitudinalDiameter, longitudinal);
    put(values.CrossDiameter, cross);
    put(values.aMeshCatalogType, mesh.GetCatalogName());
    // A kind that is not in meshKinds gives 3, one past the last entry of the menu.
    values.form_type = int(std::ranges::find(meshKinds, mesh.GetKind()) - meshKinds.begin());
    values.SpacingType = mesh.GetSpacingType() == 8 ? VaryingSpacing : ExactSpacing;
    putList(values.SpacingX, mesh.GetSpacings(1));
    putList(values.SpacingY, mesh.GetSpacings(2));
    mesh.GetOverhangs(values.LeftOverhangLongitudinal, values.RightOverhangLongitudinal, values.LeftOverhangCross,
                      values.RightOverhangCross);
    mesh.GetLengths(values.length, values.width);
    values.cross_bar_location = mesh.GetCrossBarLocation();
    values.cut_mesh_by_father_cuts = mesh.GetCutByFatherCuts();
    return true;
}

bool diaWriteRebarMesh(const dia_rebar_mesh_attr_t& wanted, coRebarMesh_c& mesh, bool isOneOfSeveral) {
    using R = dia_rebar_mesh_attr_t;
    R shown;
    diaReadRebarMesh(mesh, shown);
    // Tested before the first setter, so a mesh of another form is turned down unchanged.
    if (wanted.form_type_enable && wanted.form_type != shown.form_type) return false;
    const Changes_c changed(wanted, shown);
    const diaBar_t before = barOf(mesh);
    if (!writeNames(changed, wanted, mesh) || !writeCovers(changed, wanted, mesh)) return false;
    if (changed.Has(&R::MeshCatalogTypeEnable, &R::aMeshCatalogType)) mesh.SetCatalogName(wanted.aMeshCatalogType);
    if (changed.Has(&R::size_enable, &R::LongitudinalDiameter, &R::CrossDiameter) &&
        !mesh.SetSizeTexts(wanted.LongitudinalDiameter, wanted.CrossDiameter))
        return false;
    // A mesh without an id gets the type whether or not its box is ticked. This must precede the
    // overhangs below, which ask the mesh for its type.
    if (!mesh.GetId() || changed.Has(&R::SpacingTypeEnable, &R::SpacingType))
        mesh.SetSpacingType(wanted.SpacingType == VaryingSpacing ? 8 : exactSpacings);
    // One check box covers both directions, but each list is written only if its own text changed.
    // Both members must be arrays of the same length, or the braced list of pairs has no common
    // type.
    if (wanted.PitchingEnable)
        for (const auto& [direction, member] : {std::pair(1, &R::SpacingX), std::pair(2, &R::SpacingY)}) {
            if (same(wanted.*member, shown.*member)) continue;
            const std::vector<double> spacings = diaRebarDistances(wanted.*member);
            // Stricter than for groups: a distance of 0 is refused here too.
            if (std::ranges::any_of(spacings, [](double one) { return one <= 0; }) || !mesh.SetSpacings(spacings, direction)) return false;
        }
    double left, right, crossLeft, crossRight, length, width;
    // SetOverhangs takes all four values at once, so the unticked ones are filled from the mesh.
    // Each box covers one side in both directions.
    mesh.GetOverhangs(left, right, crossLeft, crossRight);
    if (wanted.LeftOverhangEnable) {
        left = wanted.LeftOverhangLongitudinal;
        crossLeft = wanted.LeftOverhangCross;
    }
    if (wanted.RightOverhangEnable) {
        right = wanted.RightOverhangLongitudinal;
        crossRight = wanted.RightOverhangCross;
    }
    // Of 100 only 25 remains, while 10 stays 10. The limit also holds for an overhang that the
    // mesh already had, even if its box is off.
    if (mesh.GetSpacingType() == exactSpacings && mesh.GetKind() != REBAR_MESH_RECTANGLE) {  // it is cut behind the last wire that fits
        right = std::min(right, leastOverhang);
        crossRight = std::min(crossRight, leastOverhang);
    }
    mesh.SetOverhangs(left, right, crossLeft, crossRight);
    mesh.GetLengths(length, width);
    if (wanted.length_enable) length = wanted.length;
    if (wanted.width_enable) width = wanted.width;
    if (!mesh.SetLengths(length, width)) return false;
    // Unlike in diaWriteRebar, one check box carries all four values of a hook.
    if (wanted.start_hook_enable)
        mesh.SetStartHook({wanted.start_hook_type, wanted.start_hook_angle, wanted.start_hook_radius, wanted.start_hook_length});
    if (wanted.end_hook_enable)
        mesh.SetEndHook({wanted.end_hook_type, wanted.end_hook_angle, wanted.end_hook_radius, wanted.end_hook_length});
    // Passing true for the radius keeps the mesh's radii as they are, even if its wires changed.
    if (isOneOfSeveral) followOwnSize(before, {true, bool(wanted.start_hook_enable), bool(wanted.end_hook_enable)}, mesh);
    if (wanted.cross_bar_location_enable) mesh.SetCrossBarLocation(wanted.cross_bar_location);
    if (wanted.cut_mesh_by_father_cuts_enable) mesh.SetCutByFatherCuts(wanted.cut_mesh_by_father_cuts);
    return true;
}

bool diaReadStrands(const coRebarStrand_c& strands, dia_rebar_strand_pattern_t& values, diaUnbonding_t& rows) {
    std::string prefix;
    strands.GetSeries(prefix, values.StartNo);
    put(values.Serie, prefix);
    put(values.Name, strands.GetName());
    put(values.Size, strands.GetSize());
    put(values.Grade, strands.GetGrade());
    putList(values.BendRadius, strands.GetBendingRadii());
    values.ClassNo = strands.GetClass();
    values.PullForce = strands.GetTension();
    values.nPattern = std::max(strands.GetPolygonCount(), 1);
    rows = rowsOf(strands.GetUnbonding());
    // Without the test for rows, an empty table would count as symmetrical, because all_of is true
    // for an empty range.
    values.UBSymmetricity = !rows.empty() && std::ranges::all_of(rows, [](const dia_unbonding_table_t& row) {
        return same(row.ColFromStart, row.ColFromEnd) && same(row.ColMiddleToStart, row.ColMiddleToEnd);
    });
    return true;
}

bool diaWriteStrands(const dia_rebar_strand_pattern_t& wanted, const diaUnbonding_t& rows, coRebarStrand_c& strands, bool isOneOfSeveral) {
    using R = dia_rebar_strand_pattern_t;
    R shown;
    diaUnbonding_t shownRows;
    diaReadStrands(strands, shown, shownRows);
    const diaBar_t before = barOf(strands);
    const Changes_c changed(wanted, shown);
    // Both halves are set in one call; an unticked one is taken from what was just read from the
    // strands.
    if (!strands.SetSeries(wanted.SerieEnable ? wanted.Serie : shown.Serie, wanted.StartNoEnable ? wanted.StartNo : shown.StartNo))
        return false;
    if (changed.Has(&R::NameEnable, &R::Name)) strands.SetName(wanted.Name);
    if (changed.Has(&R::SizeEnable, &R::Size) && !strands.SetSize(wanted.Size)) return false;
    if (changed.Has(&R::GradeEnable, &R::Grade) && !strands.SetGrade(wanted.Grade)) return false;
    if (changed.Has(&R::BendRadEnable, &R::BendRadius)) {
        std::vector<double> radii;
        if (!readList(wanted.BendRadius, radii)) return false;
        strands.SetBendingRadii(radii);
    }
    // The dialog has no hooks for strands, so both are reported as not given and change only if
    // grade or size did.
    if (isOneOfSeveral) followOwnSize(before, {bool(wanted.BendRadEnable), false, false}, strands);
    if (changed.Has(&R::ClassNoEnable, &R::ClassNo) && !strands.SetClass(wanted.ClassNo)) return false;
    if (changed.Has(&R::PullForceEnable, &R::PullForce)) strands.SetTension(wanted.PullForce);
    // The table is rewritten as a whole, and only if a row differs from what the strands would
    // show.
    if (!wanted.UBTableEnable || sameRows(rows, shownRows)) return true;
    std::vector<db_unbonding_s> unbonding;
    return strandsOf(rows, unbonding) && strands.SetUnbonding(unbonding);
}

bool diaReadRebarSplice(const coRebarSplice_c& splice, dia_rebar_splice_attr_t& values) {
    values.Type = splice.GetJointType();
    values.LapLength = splice.GetLapLength();
    values.Offset = splice.GetOffset();
    values.Position = splice.GetBarPositions();
    return true;
}

bool diaWriteRebarSplice(const dia_rebar_splice_attr_t& wanted, coRebarSplice_c& splice) {
    using R = dia_rebar_splice_attr_t;
    R shown;
    diaReadRebarSplice(splice, shown);
    const Changes_c changed(wanted, shown);
    if (changed.Has(&R::TypeEnable, &R::Type)) splice.SetJointType(wanted.Type);
    if (changed.Has(&R::OffsetEnable, &R::Offset)) splice.SetOffset(wanted.Offset);
    if (changed.Has(&R::PositionEnable, &R::Position)) splice.SetBarPositions(wanted.Position);
    // The lap length comes last since it alone can be refused; type, offset and positions are
    // already set by then.
    return !changed.Has(&R::LapLengthEnable, &R::LapLength) || splice.SetLapLength(wanted.LapLength);
}

int diaGetPickedRebarSections(const coCommonObject_c& object) {
    const auto* const rebar = dynamic_cast<const coRebar_c*>(&object);
    if (!rebar) return 0;
    // The counts come from the applied records, not from the object. Anything but a bar gives 0,
    // and the remaining kinds of bars give 1.
    return rebar->GetKind() == REBAR_GROUP    ? diaGetRebarGroupAttributes().number_of_cross_sections
           : rebar->GetKind() == REBAR_STRAND ? diaGetStrandPatternAttributes().nPattern
                                              : 1;
}

// --- Check boxes: the whole numbers whose names say so

#define TEXT(member, size, field, value)
// Texts and decimal numbers expand to nothing, which leaves the whole numbers of the field lists
// to be looked at.
#define NUMBER(member, field, value)
// The third parameter must not be called value: the body means the argument of the enclosing
// function, and a macro parameter of that name would replace it. The name is tested at run time,
// and its variable lives inside the if, so many expansions fit into one function.
#define INTEGER(member, field, initial) \
    if (std::string_view name = #member; name.ends_with("_enable") || name.ends_with("Enable")) values.member = value;

// A new check box in the list is covered without a change here if it is an INTEGER and its name
// ends in one of the two ways.
void diaSetRebarEnables(dia_rebar_attr_t& values, int value) {
#include "dialogs/reinforcement/rebar_fields.inc"
}
void diaSetRebarEnables(dia_rebar_mesh_attr_t& values, int value) {
#include "dialogs/reinforcement/mesh_fields.inc"
}
void diaSetRebarEnables(dia_rebar_strand_pattern_t& values, int value) {
#include "dialogs/reinforcement/strand_fields.inc"
}
void diaSetRebarEnables(dia_rebar_splice_attr_t& values, int value) {
#include "dialogs/reinforcement/splice_fields.inc"
}
