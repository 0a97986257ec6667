/*
 * Carries the values of a load between the model's db_load_s and the record behind the load
 * dialogs. diaSetLoadFromRecord writes the ticked values, or all of them, converts their units and
 * then derives the corners that the load's form does not show. diaSetRecordFromLoad goes the other
 * way and blanks those corners again. Both walk the same table of forces and use the same factors,
 * so a change to either holds for both directions.
 */
#include "analysis/dialogs/load_record.h"

#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

namespace {

using Record_t = dia_loadm_load_t;

// One row for each force field: its value, its tick, the component it sets and the corner of the
// load it belongs to.
constexpr struct Force_s {
    double Record_t::*value;
    int Record_t::*enable;
    double Vector_c::*axis;
    int corner;
} forces[] = {{&Record_t::px1, &Record_t::szP1x, &Vector_c::x, 0}, {&Record_t::py1, &Record_t::szP1y, &Vector_c::y, 0},
              {&Record_t::pz1, &Record_t::szP1z, &Vector_c::z, 0}, {&Record_t::px2, &Record_t::szP2x, &Vector_c::x, 1},
              {&Record_t::py2, &Record_t::szP2y, &Vector_c::y, 1}, {&Record_t::pz2, &Record_t::szP2z, &Vector_c::z, 1},
              {&Record_t::px3, &Record_t::szP3x, &Vector_c::x, 2}, {&Record_t::py3, &Record_t::szP3y, &Vector_c::y, 2},
              {&Record_t::pz3, &Record_t::szP3z, &Vector_c::z, 2}, {&Record_t::px4, &Record_t::szP4x, &Vector_c::x, 3},
              {&Record_t::py4, &Record_t::szP4y, &Vector_c::y, 3}, {&Record_t::pz4, &Record_t::szP4z, &Vector_c::z, 3}};

// A 5 typed for a line load is kept as 0.005 and for an area load as 0.000005. Reading the load
// divides by the same factor.
double perMillimetre(int type) {  // the model's unit of a force in that of the dialog
    return type == DB_POINT_LOAD ? 1 : type == DB_LINE_LOAD ? 1e-3 : 1e-6;
}
constexpr double perMetre = 1e3;  // Nm to Nmm; of spread moments both are the same

// How many corners have forces of their own in the dialog. A line load of form 1001 has one, as
// its end repeats its start.
size_t cornersOf(const db_load_s& load) {
    const bool isSingle = load.type == DB_POINT_LOAD || load.type == DB_UNIFORM_LOAD || (load.type == DB_LINE_LOAD && load.form == 1001);
    return isSingle ? 1 : load.type == DB_LINE_LOAD ? 2 : 4;
}

// What the dialog offers leaves it to the program how a floor spans. In the model that is the same in every work plane.
const Vector_c offeredWay{1, 0, 0};
// Only the offered (1, 0, 0) is turned into the current work plane; any other direction is kept as
// typed.
Vector_c wayOfModel(const Vector_c& typed) { return typed == offeredWay ? geometry::DirectionToLocal(offeredWay) : typed; }
// The reverse of wayOfModel. It compares with a tolerance because turning a direction there and
// back leaves rounding errors.
Vector_c wayOfDialog(const Vector_c& way) {
    return geometry::Distance(geometry::DirectionToGlobal(way), offeredWay) < 1e-6 ? offeredWay : way;
}

// Forms that show fewer values than the load has corners
void completeForces(db_load_s& load) {
    // These rules work on the merged load, so ticking the form alone is enough: a line load from 5
    // to 8 that is set to 1001 becomes 5 at both ends.
    if (load.type == DB_LINE_LOAD && load.form == 1001) {
        load.magnitudes[1] = load.magnitudes[0];
        load.moment2 = load.moment;
    }
    if (load.type == DB_LINE_LOAD && load.form == 1003) {
        load.magnitudes[1] = {};
        load.moment = load.moment2 = {};
    }
    auto& m = load.magnitudes;
    // Puts the fourth corner in the plane of the other three: 2, 4 and 6 give 2 + 6 - 4 = 4.
    if (load.type == DB_AREA_LOAD && load.form == 1002) m[3] = m[0] + m[2] - m[1];
    if (load.type == DB_AREA_LOAD && load.form == 1003) m[3] = m[2];
    if (load.type == DB_UNIFORM_LOAD) load.magnitudes[1] = load.magnitudes[2] = load.magnitudes[3] = load.magnitudes[0];
}

}  // namespace

// With all set the ticks are ignored, otherwise a value without its tick leaves the load's own
// untouched. A load group of 0 is not written even then.
void diaSetLoadFromRecord(db_load_s& load, const dia_loadm_load_t& from, bool all) {
    const auto on = [all](int enable) { return all || enable; };
    const int type = load.type;
    if (on(from.szGroupName) && from.optmnu_load_group) load.loadGroup = from.optmnu_load_group;
    if (on(from.szPartNames)) {
        load.filterMode = from.filtermode;
        // One tick covers the mode and its text: modes below 2 take the name filter, the others
        // the selection filter.
        load.filter = from.filtermode < 2 ? from.name_filter : from.select_filter;
    }
    if (type == DB_TEMPERATURE_LOAD) {
        if (from.LoadSelection == 1) {  // either of the two: what the load was before must not count beside it
            if (on(from.AxialElongationEnable)) load.temperatures = {0, 0, 0, from.AxialElongation};
            return;
        }
        // A ticked temperature clears the elongation, but the other temperatures stay. A load with
        // {0, 0, 0, 0.5} and only a change of 20 ticked becomes {20, 0, 0, 0}; with nothing ticked
        // it keeps its elongation.
        const auto take = [&load](int enable, size_t which, double value) {
            if (enable) {
                load.temperatures[which] = value;
                load.temperatures[3] = 0;
            }
        };
        take(on(from.TemperatureChangeEnable), 0, from.TemperatureChange);
        take(on(from.TempDiffSideToSideEnable), 1, from.TempDiffSideToSide);
        take(on(from.TempDiffTopToBottomEnable), 2, from.TempDiffTopToBottom);
        // Temperature loads end here, so forces, reach and spanning are not written to them.
        return;
    }
    if (type != DB_POINT_LOAD && type != DB_UNIFORM_LOAD && on(from.szLoadForm)) load.form = from.LoadFormOptionmenu;
    for (const auto& [value, enable, axis, corner] : forces)
        if (on(from.*enable)) load.magnitudes[corner].*axis = from.*value * perMillimetre(type);
    if (type == DB_POINT_LOAD) {
        if (on(from.szMxx)) load.moment.x = from.mxx * perMetre;
        if (on(from.szMyy)) load.moment.y = from.myy * perMetre;
        if (on(from.szMzz)) load.moment.z = from.mzz * perMetre;
    }
    if (type == DB_LINE_LOAD) {
        // The x moments of a line load are taken without a factor, while those of a point load
        // above are multiplied by 1000.
        if (on(from.szT1)) load.moment.x = from.t1;
        if (on(from.szT2)) load.moment2.x = from.t2;
        if (on(from.szA)) load.distances[0] = from.a;
        if (on(from.szB)) load.distances[1] = from.b;
    }
    if (on(from.szDx)) load.reach[0] = from.Dx;
    if (on(from.szDy)) load.reach[1] = from.Dy;
    if (on(from.szDz)) load.reach[2] = from.Dz;
    if (on(from.LoadSpanningEnable)) load.spanning = from.LoadSpanning;
    if (on(from.PrimaryAxisEnable)) load.primaryAxis = wayOfModel({from.PrimaryAxisX, from.PrimaryAxisY, from.PrimaryAxisZ});
    if (on(from.AutoPrimaryAxisWeightEnable)) load.automaticAxisWeight = from.AutoPrimaryAxisWeight != 0;
    if (on(from.PrimaryAxisWeightEnable)) load.axisWeight = from.PrimaryAxisWeight;
    if (on(from.LoadDispersionAngleEnable)) load.dispersionAngle = from.LoadDispersionAngle;
    if (on(from.AutoCreateFixedSupportsEnable)) load.createFixedSupports = from.AutoCreateFixedSupports != 0;
    // Must come last, since it needs the new form and the new forces together.
    completeForces(load);
}

// Leaves the ticks of the record alone. Fields of other load types are filled too: a moment.x of
// 2000 gives both mxx 2 and t1 2000, and on the way back the load's type decides which is read.
void diaSetRecordFromLoad(dia_loadm_load_t& to, const db_load_s& load) {
    to.optmnu_load_group = load.loadGroup;
    to.filtermode = load.filterMode;
    // Only the filter field that belongs to the mode is written; the other keeps its text.
    tools::CopyUtf8(load.filterMode < 2 ? to.name_filter : to.select_filter, load.filter);
    to.LoadFormOptionmenu = load.form;
    for (const auto& [value, enable, axis, corner] : forces)
        to.*value = static_cast<size_t>(corner) < cornersOf(load) ? load.magnitudes[corner].*axis / perMillimetre(load.type) : 0;
    to.mxx = load.moment.x / perMetre;
    to.myy = load.moment.y / perMetre;
    to.mzz = load.moment.z / perMetre;
    to.t1 = load.moment.x;
    to.t2 = load.moment2.x;
    to.a = load.distances[0];
    to.b = load.distances[1];
    to.Dx = load.reach[0];
    to.Dy = load.reach[1];
    to.Dz = load.reach[2];
    // A load whose elongation is 0 is shown as a temperature change.
    to.LoadSelection = load.temperatures[3] != 0;
    to.TemperatureChange = load.temperatures[0];
    to.TempDiffSideToSide = load.temperatures[1];
    to.TempDiffTopToBottom = load.temperatures[2];
    to.AxialElongation = load.temperatures[3];
    // Any spanning but 2 is shown as 1, so the menu always has a valid choice.
    to.LoadSpanning = load.spanning == 2 ? 2 : 1;
    const Vector_c way = wayOfDialog(load.primaryAxis);
    to.PrimaryAxisX = way.x;
    to.PrimaryAxisY = way.y;
    to.PrimaryAxisZ = way.z;
    to.AutoPrimaryAxisWeight = load.automaticAxisWeight;
    to.PrimaryAxisWeight = load.axisWeight;
    to.LoadDispersionAngle = load.dispersionAngle;
    to.AutoCreateFixedSupports = load.createFixedSupports;
}
