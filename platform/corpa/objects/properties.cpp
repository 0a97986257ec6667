/*
 * Finds, reads and writes the named properties of model records, driven by the table in
 * properties.inc. FindProperty picks the entry by the record's family and the name; the entry then
 * goes with the same record to ReadProperty or WriteProperty. Its field decides the path: a name
 * starting with @ is worked out by a function here, the three pattern fields of a bolt group are
 * reconciled with the bolts' real positions, and the rest goes to ReadField and WriteField.
 * Writing changes the record in memory that the caller passes in.
 */
#include "corpa/objects/properties.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/classes.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/field_access.h"
#include "corpa/records/assembly.h"
#include "corpa/records/load.h"
#include "expression/expression.h"
#include "fundora/text.h"
#include "geometry/current_system.h"

namespace model::objects {

namespace {

// The order counts: FindProperty answers the first entry that fits, so of two with the same name,
// one for the family and one for co_object, the earlier wins.
constexpr Property_s properties[] = {
#include "corpa/objects/properties.inc"
};

// The answer is compared with the owner of the table's entries, so the spelling must agree with
// properties.inc. Types that share a family share its properties: all five loads go by
// loadm_pointload, and @loadType tells them apart. A type not listed here has only the properties
// of co_object.
std::string_view familyOf(int type) {
    switch (type) {
        case DB_PART:
        case DB_ANTIMATERIAL:
        case DB_ADDMATERIAL:
        case DB_WELD_CUT: return "co_part";
        case DB_SCREW: return "co_bolt";
        case DB_WELDING: return "co_weld";
        case DB_REBAR: return "CoRebar";
        case DB_REBAR_SPLICE: return "CoRebarSplice";
        case DB_ASSEMBLY: return "co_assembly";
        case DB_RASTER: return "co_grid";
        case DB_PLANE: return "co_plane";
        case DB_LINE:
        case DB_CIRCLE: return "co_construction_line";
        case DB_JOINT:
        case DB_MACRO:
        case DB_COMPONENT: return "co_component";
        case DB_PARAMETER: return "co_parameter";
        case DB_DISTANCE: return "co_distance";
        case DB_EQUATION: return "co_equation";
        case DB_SKETCH: return "co_sketch";
        case DB_SKETCH_ITEM:
        case DB_SKETCH_LINE: return "co_sketch_item";
        case DB_SURFACING: return "co_surface";
        case DB_CHAMFER: return "co_chamfer";
        case DB_POINT_LOAD:
        case DB_LINE_LOAD:
        case DB_AREA_LOAD:
        case DB_UNIFORM_LOAD:
        case DB_TEMPERATURE_LOAD: return "loadm_pointload";
        case DB_LOADGROUP: return "loadm_loadgroup";
        case DB_TASK: return "co_task";
        case DB_HIERARCHIC_DEFINITION:
        case DB_HIERARCHIC_OBJECT: return "co_hierarchic_object";
        case DB_POUR_OBJECT: return "co_pour_object";
        case DB_FOREIGN_OBJECT: return "reference_object";
        default: return "co_object";
    }
}

bool sameName(std::string_view a, std::string_view b) {  // "pro" as it stands, the rest without regard to case
    // So "proLength" finds proLENGTH, but "PROLENGTH" does not.
    return a.substr(0, 3) == b.substr(0, 3) && tools::EqualIgnoringCase(a, b);
}

std::string positionText(const store::Record_s& r) {
    Position_s position;
    return Model_i::Get()->GetPosition(r.id, position) ? position.text : std::string();
}

std::string seriesText(const db_series_s& series) { return series.prefix + "/" + std::to_string(series.start); }

const store::Record_s* assemblyOf(const store::Record_s& r) {
    // Null for a record that is no db_object_s, or when no assembly can be read; whoever uses the
    // result has to check.
    const auto* object = dynamic_cast<const db_object_s*>(&r);
    return object ? read<db_assembly_s>(object->assembly) : nullptr;
}

double diameterOf(const db_rebar_s& rebar, const std::string& sizes) {
    // The first diameter counts when the size yields several; 0 when it yields none.
    const std::vector<double> diameters = BarDiameters(rebar.grade, sizes);
    return diameters.empty() ? 0 : diameters[0];
}

double extreme(const std::vector<double>& values, bool largest) {
    // An empty list gives 0, since max and min need at least one element.
    return values.empty() ? 0 : largest ? std::ranges::max(values) : std::ranges::min(values);
}

Vector_c definitionPoint(const store::Record_s& r, int n) {
    // With n = 1 this is the start, with any other n the end. A point record answers its own place
    // for both, and a part with at least two contour points answers the first or last of them,
    // ahead of its start and end ids. These are given as stored; only points looked up by id are
    // converted by ToLocal.
    const auto* part = dynamic_cast<const db_part_s*>(&r);
    const auto* bolt = dynamic_cast<const db_bolt_s*>(&r);
    if (const auto* point = dynamic_cast<const db_point_s*>(&r)) return point->p;
    if (part && part->contour.size() > 1) return (n == 1 ? part->contour.front() : part->contour.back()).p;
    const int id = part ? (n == 1 ? part->start : part->end) : bolt ? (n == 1 ? bolt->start : bolt->end) : 0;
    return geometry::ToLocal(pointAt(id));
}

using Worked_t = void (*)(const store::Record_s&, PropertyValue_s&);

Worked_t workedOut(std::string_view name) {
    // The keys are views of string literals, so they stay valid as long as the table. The lambdas
    // capture nothing, which lets them become plain function pointers. Many cast the record with
    // static_cast and without a check: an entry in properties.inc may name such a field only for
    // an owner whose records are of that class.
    static const std::unordered_map<std::string_view, Worked_t> table = {
        {"@id", [](auto& r, auto& v) { SetInteger(v, r.id); }},
        {"@guid", [](auto& r, auto& v) { SetText(v, Model_i::Get()->GetGuidText(r.id)); }},
        {"@type", [](auto& r, auto& v) { SetInteger(v, r.type); }},
        {"@father", [](auto& r, auto& v) { SetInteger(v, find(r.id) ? find(r.id)->father : 0); }},
        {"@isComponent", [](auto& r, auto& v) { SetInteger(v, find(r.id) && find(r.id)->father); }},
        {"@created", [](auto& r, auto& v) { SetInteger(v, int(Model_i::Get()->GetCreationTime(r.id))); }},
        {"@className", [](auto& r, auto& v) { SetText(v, Model_i::Get()->GetClassName(r.id)); }},
        {"@one", [](auto&, auto& v) { SetInteger(v, 1); }},
        {"@positions",
         [](auto& r, auto& v) {
             // Both ends under the names by which they can also be asked for singly.
             v.positions = {{"proPOSITION1", definitionPoint(r, 1)}, {"proPOSITION2", definitionPoint(r, 2)}};
         }},
        {"@position1", [](auto& r, auto& v) { v.point = definitionPoint(r, 1); }},
        {"@position2", [](auto& r, auto& v) { v.point = definitionPoint(r, 2); }},
        {"@partSeries",
         [](auto& r, auto& v) {
             // Prefix P and start 1 read "P/1". A record of none of these classes leaves the value
             // as it came.
             if (auto* part = dynamic_cast<const db_part_s*>(&r)) SetText(v, seriesText(part->partNumber));
             if (auto* rebar = dynamic_cast<const db_rebar_s*>(&r)) SetText(v, seriesText(rebar->series));
             if (auto* assembly = dynamic_cast<const db_assembly_s*>(&r)) SetText(v, seriesText(assembly->series));
         }},
        {"@assemblySeries", [](auto& r, auto& v) { SetText(v, seriesText(static_cast<const db_part_s&>(r).assemblyNumber)); }},
        {"@position", [](auto& r, auto& v) { SetText(v, positionText(r)); }},
        {"@assemblyPosition", [](auto& r, auto& v) { SetText(v, assemblyOf(r) ? positionText(*assemblyOf(r)) : std::string()); }},
        {"@isMain",
         [](auto& r, auto& v) { SetInteger(v, assemblyOf(r) && static_cast<const db_assembly_s*>(assemblyOf(r))->mainObject == r.id); }},
        {"@level", [](auto& r, auto& v) { SetInteger(v, Model_i::Get()->GetAssemblyService()->GetLevel(r.id)); }},
        {"@length", [](auto& r, auto& v) { SetNumber(v, Model_i::Get()->GetLength(r.id)); }},
        {"@weight",
         [](auto& r, auto& v) {
             // The value is set only if the report delivers a double; otherwise it keeps what the
             // caller had in it, and ReadProperty still answers true.
             Value_t weight;
             if (Model_i::Get()->GetReportValue(r.id, "WEIGHT", weight) && std::holds_alternative<double>(weight))
                 SetNumber(v, std::get<double>(weight));
         }},
        {"@boltSize", [](auto& r, auto& v) { SetNumber(v, static_cast<const db_bolt_s&>(r).size); }},
        {"@tolerance",
         [](auto& r, auto& v) { SetNumber(v, static_cast<const db_bolt_s&>(r).hole - static_cast<const db_bolt_s&>(r).size); }},
        {"@hasOwnSection", [](auto& r, auto& v) { SetInteger(v, !static_cast<const db_weld_s&>(r).seams[2].section.empty()); }},
        {"@diameter",
         [](auto& r, auto& v) { SetNumber(v, diameterOf(static_cast<const db_rebar_s&>(r), static_cast<const db_rebar_s&>(r).size)); }},
        {"@crossDiameter",
         [](auto& r, auto& v) {
             SetNumber(v, diameterOf(static_cast<const db_rebar_s&>(r), static_cast<const db_rebar_s&>(r).crossSize));
         }},
        {"@barCount",
         [](auto& r, auto& v) {
             // The bars are counted from the geometry of the object, not from a field of the
             // record. The handle belongs to this function and is released at its end.
             const std::unique_ptr<coCommonObject_c> handle(Model_i::Get()->GetObject(r.id));
             if (auto* rebar = dynamic_cast<const coRebar_c*>(handle.get())) SetInteger(v, int(rebar->GetBarPolylines().size()));
         }},
        {"@spacingsLong", [](auto& r, auto& v) { SetText(v, Model_i::Get()->FormatList(static_cast<const db_rebar_s&>(r).spacings)); }},
        {"@leastLong", [](auto& r, auto& v) { SetNumber(v, extreme(static_cast<const db_rebar_s&>(r).spacings, false)); }},
        {"@mostLong", [](auto& r, auto& v) { SetNumber(v, extreme(static_cast<const db_rebar_s&>(r).spacings, true)); }},
        {"@spacingsCross",
         [](auto& r, auto& v) { SetText(v, Model_i::Get()->FormatList(static_cast<const db_rebar_s&>(r).crossSpacings)); }},
        {"@leastCross", [](auto& r, auto& v) { SetNumber(v, extreme(static_cast<const db_rebar_s&>(r).crossSpacings, false)); }},
        {"@mostCross", [](auto& r, auto& v) { SetNumber(v, extreme(static_cast<const db_rebar_s&>(r).crossSpacings, true)); }},
        {"@componentName",
         [](auto& r, auto& v) {
             // A component without a name goes by its number: joint_no 144 gives "144".
             if (auto* component = dynamic_cast<const db_component_fields_s*>(&r))
                 SetText(v, component->name.empty() ? std::to_string(component->joint_no) : component->name);
             if (auto* component = dynamic_cast<const db_common_s*>(&r)) SetText(v, component->name);
         }},
        {"@runningNumber", [](auto& r, auto& v) { SetInteger(v, Model_i::Get()->GetSystemNumber(static_cast<const db_object_s&>(r))); }},
        {"@inputCount",
         [](auto& r, auto& v) {
             // Without a list of inputs the parts are counted instead: three secondaries and a
             // main part make 4, without the main part 3.
             if (auto* component = dynamic_cast<const db_component_fields_s*>(&r))
                 SetInteger(
                     v, int(component->inputs.empty() ? component->secondaries.size() + (component->main != 0) : component->inputs.size()));
         }},
        {"@pointCount",
         [](auto& r, auto& v) {
             if (auto* component = dynamic_cast<const db_component_fields_s*>(&r)) SetInteger(v, int(component->points.size()));
         }},
        {"@inquiry",
         [](auto& r, auto& v) {
             // The value is formatted as a list of one, so it reads like the other lists of
             // distances.
             const auto& distance = static_cast<const db_distance_s&>(r);
             SetText(v, distance.name + " = " + Model_i::Get()->FormatList(std::vector{distance.value}));
         }},
        {"@loadGroup",
         [](auto& r, auto& v) {
             // A load whose group cannot be read gives an empty text.
             const db_loadgroup_s* group = read<db_loadgroup_s>(static_cast<const db_load_s&>(r).loadGroup);
             SetText(v, group ? group->name : std::string());
         }},
        {"@loadType",
         [](auto& r, auto& v) {
             // Whatever is none of the four named types counts as a temperature load, so a further
             // load type in the family needs a branch of its own.
             SetText(v, r.type == DB_LINE_LOAD      ? "loadm_lineload"
                        : r.type == DB_AREA_LOAD    ? "loadm_areaload"
                        : r.type == DB_UNIFORM_LOAD ? "loadm_uniformload"
                        : r.type == DB_POINT_LOAD   ? "loadm_pointload"
                                                    : "loadm_temperatureload");
         }},
        {"@number", [](auto& r, auto& v) { SetInteger(v, static_cast<const db_part_s&>(r).number.number); }},
    };
    // Null for a name that is not in the table, which ReadProperty turns into false.
    const auto found = table.find(name);
    return found == table.end() ? nullptr : found->second;
}

int setWorkedOut(store::Record_s& record, std::string_view name, const PropertyValue_s& value) {
    // Kind 0 carries an integer, kind 2 a text, the others a number. A text that does not begin
    // with a number gives 0, which @boltSize then refuses.
    const double number = value.kind == 0 ? value.integer : value.kind == 2 ? std::atof(value.text.c_str()) : value.number;
    if (auto* bolt = dynamic_cast<db_bolt_s*>(&record)) {  // the hole keeps its play when the bolt grows
        if (name == "@boltSize") {
            if (!(number > 0)) return PROPERTY_REFUSED;
            // The hole comes first because it needs the old size: size 20 with hole 22, set to 24,
            // gives hole 26 and then size 24, and the play stays 2.
            bolt->hole += number - bolt->size;
            bolt->size = number;
            return PROPERTY_DONE;
        }
        if (name == "@tolerance") {
            // Here the size stays and the hole follows: size 20 and tolerance 3 give hole 23.
            bolt->hole = bolt->size + number;
            return PROPERTY_DONE;
        }
    }
    if (auto* component = dynamic_cast<db_component_fields_s*>(&record); component && name == "@componentName") {
        component->name = value.text;
        return PROPERTY_DONE;
    }
    // All other worked out properties can only be read.
    return PROPERTY_REFUSED;
}

// These three together determine the positions, so none of them may be read or written by itself
// like an ordinary field.
bool isPattern(std::string_view field) { return field == "distX" || field == "distY" || field == "shape"; }

// Mirrored, or with a bolt that was moved by itself, a group no longer stands as its texts say.
db_bolt_s withTrueTexts(const db_bolt_s& bolt, double offset[2]) {
    // The texts are trusted if they yield as many bolts as there are and each real bolt lies
    // within 0.01 of a told one. If one of four was moved by 5, the copy gets new texts made from
    // the real positions, and offset takes what the texts cannot say. The bolt passed in stays
    // unchanged.
    const std::vector<Vector_c> told = MakeBoltPositions(bolt.distX, bolt.distY, bolt.shape);
    const auto isThere = [&](const Vector_c& p) {
        return std::ranges::any_of(told, [&](const Vector_c& q) { return geometry::Distance(p, q) < 0.01; });
    };
    db_bolt_s described = bolt;
    offset[0] = offset[1] = 0;
    // A group without stored positions has nothing to compare with and keeps its texts.
    if (!bolt.positions.empty() && (told.size() != bolt.positions.size() || !std::ranges::all_of(bolt.positions, isThere)))
        DescribeBoltPositions(bolt.positions, described.distX, described.distY, described.shape, offset);
    return described;
}

// What tells where the bolts of a group stand: they move at once. A single distance may come as a number.
int setPattern(db_bolt_s& bolt, std::string_view field, const PropertyValue_s& value) {
    double offset[2];
    // The other two fields must first describe the bolts as they stand; otherwise changing distX
    // would bring back an outdated distY.
    db_bolt_s changed = withTrueTexts(bolt, offset);
    // Number and integer become text because distX and distY are kept as such: the integer 80 is
    // stored as "80". The shape takes the way back through atoi.
    const std::string text = value.kind == 1   ? expression::Text(value.number)
                             : value.kind == 0 ? std::to_string(value.integer)
                                               : value.text;
    if (field == "shape")
        changed.shape = std::atoi(text.c_str());
    else
        (field == "distX" ? changed.distX : changed.distY) = text;
    changed.positions = MakeBoltPositions(changed.distX, changed.distY, changed.shape);
    // All work was done on a copy, so a pattern that yields no bolts is refused with the group
    // untouched.
    if (changed.positions.empty()) return PROPERTY_REFUSED;
    // MakeBoltPositions knows only the texts, so the group must be shifted back by the offset to
    // stay where it was.
    for (Vector_c& p : changed.positions) p += {offset[0], offset[1], 0};
    bolt = changed;
    return PROPERTY_DONE;
}

}  // namespace

const Property_s* FindProperty(const store::Record_s& record, const std::string& name) {
    // The same name may lead to different entries for records of different families, so an entry
    // is not to be used for a record of another type. The pointer leads into the constant table
    // and stays valid.
    const std::string_view family = familyOf(record.type);
    for (const Property_s& one : properties)
        if ((one.owner == family || one.owner == std::string_view("co_object")) && sameName(one.name, name)) return &one;
    return nullptr;
}

std::vector<PropertyEntry_s> PropertiesOf(const store::Record_s& record, int group) {
    std::vector<PropertyEntry_s> result;
    const std::string_view family = familyOf(record.type);
    // With group other than 0 only these names are listed. They are compared exactly, without the
    // leniency of sameName.
    static constexpr std::string_view ofWholeGroup[] = {"proNUMBER_OF_BARS", "proCC_LONG", "proCC_CROSS",
                                                        "proCATALOG_NAME",   "proLENGTH",  "proWIDTH"};
    // Entries of co_object are left out unless that is the record's own family, though
    // FindProperty does find them; so are entries with an empty label.
    for (const Property_s& one : properties)
        if (one.owner == family && *one.label && (!group || std::ranges::find(ofWholeGroup, one.name) != std::end(ofWholeGroup)))
            result.push_back({one.name, one.label, one.kind});
    return result;
}

bool ReadProperty(const store::Record_s& record, const Property_s& property, int sub, PropertyValue_s& value) {
    value.kind = property.kind;
    // Pattern fields of a bolt are read from the reconciled copy, so the answer fits the real
    // positions even if the stored texts do not. The offset is not needed for that.
    if (const auto* bolt = dynamic_cast<const db_bolt_s*>(&record); bolt && isPattern(property.field)) {
        double offset[2];
        return ReadField(withTrueTexts(*bolt, offset), property.field, sub, value);
    }
    if (*property.field != '@') return ReadField(record, property.field, sub, value);
    const Worked_t function = workedOut(property.field);
    if (function) function(record, value);
    return function != nullptr;
}

int WriteProperty(store::Record_s& record, const Property_s& property, int sub, const PropertyValue_s& value) {
    // Before the check of kinds, as setWorkedOut converts by itself: a bolt size may come as the
    // text "24".
    if (*property.field == '@') return setWorkedOut(record, property.field, value);
    // Kind 4 goes only with kind 4; differences between the other kinds are left to the code
    // below.
    if ((property.kind == 4) != (value.kind == 4)) return PROPERTY_WRONG_KIND;
    // Must come before WriteField, which would change the text alone and leave the bolts where
    // they are.
    if (const std::string_view field = property.field; isPattern(field))
        if (auto* bolt = dynamic_cast<db_bolt_s*>(&record)) return setPattern(*bolt, field, value);
    bool fits = true;
    if (!WriteField(record, property.field, sub, value, fits)) return PROPERTY_REFUSED;  // no such corner
    return fits ? PROPERTY_DONE : PROPERTY_WRONG_KIND;
}

}  // namespace model::objects
