/*
 * Turns the open model into a map from names to texts, compares two such maps, and looks through
 * rows for states that must not occur. contentOfModel walks three databases and passes the rows it
 * keeps to addRow, and those of the model database also to addDerived unless derived values are
 * omitted. The names made there matter later: differences knows by their endings which figures may
 * deviate a little. flawOfModel needs no map; it reads the rows themselves and stops at the first
 * flaw.
 */
#include "content.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <set>

#include "corpa/model/dump.h"
#include "corpa/model/model.h"
#include "corpa/model/texts.h"
#include "corpa/records/assembly.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/types.h"
#include "corpa/store/shared.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/records/list_entry.h"
#include "view/table/view_table.h"

namespace store = model::store;

namespace {

std::string textOf(const store::Value_t& value) {
    if (const auto text = std::get_if<std::string>(&value)) return '"' + *text + '"';
    if (const auto whole = std::get_if<int32_t>(&value)) return std::to_string(*whole);
    // The # keeps point and zeros, so a double 2 reads 2.0000000000000000 and differs from the
    // whole number 2. With 17 digits, two different finite doubles never give the same text.
    return tools::FormatText("%#.17g", std::get<double>(value));
}

// The name comes with a space at its end, as in "1 PART 117 ", and each entry adds its own ending:
// the header, a field, or @ and an attribute.
void addRow(Content_t& content, const std::string& name, const store::Object_s& row) {
    content[name + "header"] = row.guid.Text() +
                               tools::FormatText(" father %d flags %x change %d made %ld changed %ld by ", row.father, row.flags,
                                                 row.modification, row.created, row.modified) +
                               row.owner.Text();
    // References are written as bare ids, so one that moves to another row shows as a difference.
    for (const std::string& line : model::fieldsAsText(*row.record, [](int id) { return std::to_string(id); })) {
        // Only the first " = " splits the line; a text value that contains the same signs stays
        // whole.
        const size_t sign = line.find(" = ");
        content[name + line.substr(0, sign)] = line.substr(sign + 3);
    }
    if (row.attributes)
        for (const auto& [attribute, value] : *row.attributes) content[name + '@' + attribute.Text()] = textOf(value);
}

// What the model cannot give leaves no entry, so a figure that is there only before or only after
// shows as a difference too.
void addDerived(Content_t& content, const std::string& name, const store::Object_s& row) {
    model::Model_i& models = *model::Model_i::Get();
    if (geometry::Extrema_c box; ClassFlag(*row.record, false) && models.GetExtrema(row.id, 5, box))
        content[name + "(box)"] =
            tools::FormatText("%.3f %.3f %.3f, %.3f %.3f %.3f", box.min.x, box.min.y, box.min.z, box.max.x, box.max.y, box.max.z);
    for (const std::string figure : {"LENGTH", "VOLUME_NET", "WEIGHT"})
        if (store::Value_t value; (row.type == DB_PART || row.type == DB_ASSEMBLY) && models.GetReportValue(row.id, figure, value))
            content[name + '(' + figure + ')'] = tools::FormatText("%.9g", std::get<double>(value));
    // The suffix makes a position that merely lost its validity differ, even when its text stayed
    // the same.
    if (model::Position_s position; (row.type == DB_PART || row.type == DB_ASSEMBLY) && models.GetPosition(row.id, position))
        content[name + "(position)"] = position.text + (models.IsNumbered(row.id) ? "" : ", not up to date");
}

// Looks for the id among the attribute values of all rows, so each stored text costs a pass
// through the database. Attributes of a view without a name don't count.
bool isLabelInUse(int text) {  // by what outlasts the session; other kinds of texts always count
    const store::Store_c& database = store::Db(store::DB_MODEL);
    if (const auto* row = database.Get<db_text_s>(text); !row || row->kind != model::STORED_TEXT) return true;
    for (const int id : database.Ids()) {
        const auto* view = database.Get<applView_t>(id);
        if (const auto& attributes = database.Find(id)->attributes; attributes && (!view || applViewHasName(*view)))
            for (const auto& [name, value] : *attributes)
                if (value == store::Value_t(text)) return true;
    }
    return false;
}

// Climbs from the assembly through its parents; an id met twice means a ring, also when the ring
// lies further up.
std::string flawOfAssembly(const store::Store_c& database, const db_assembly_s& assembly) {
    std::set<int> above;
    for (const db_assembly_s* next = &assembly; next; next = database.Get<db_assembly_s>(next->parent))
        if (!above.insert(next->id).second) return "lies inside itself";
    if (database.Referrers(assembly.id).empty()) return "is empty";
    const auto* main = database.Get<db_part_s>(assembly.mainObject);
    // Without a main part the holder is the assembly itself, and the test passes. Otherwise it
    // climbs from the main part: if that lies in 20 and 20 lies in 10, the holder goes 20, 10 and
    // assembly 10 is in order. Reaching 0 first means that the part belongs elsewhere.
    int holder = main ? main->assembly : assembly.id;
    while (holder && holder != assembly.id) {  // one that consists of sub-assemblies has its main part in there
        const auto* below = database.Get<db_assembly_s>(holder);
        holder = below ? below->parent : 0;
    }
    return holder ? "" : "has a main part that belongs to another";
}

// Gives the first rule that the row breaks, or an empty text.
std::string flawOf(const store::Store_c& database, const store::Object_s& row) {
    for (const std::string& line : model::fieldsAsText(*row.record, [](int) { return "id"; }))
        if (const std::string value = line.substr(line.find(" = ")); value.find('"') == value.npos)
            if (value.find("nan") != value.npos || value.find("inf") != value.npos) return "holds what is no number: " + line;
    // A corner with all coordinates at 1e11 is 1.732e11 away and still passes. The comparison is
    // negated so that a length that is NaN fails too.
    if (const auto* point = database.Get<db_point_s>(row.id); point && !(geometry::Length(point->p) < 1.8e11))
        return "lies out of reach";  // each coordinate may go to 1e11
    if (row.type == DB_PART && !database.Get<db_assembly_s>(database.Get<db_part_s>(row.id)->assembly)) return "has no assembly";
    const auto* bars = database.Get<db_rebar_s>(row.id);
    const auto* treatment = database.Get<db_surface_s>(row.id);
    // A row that is neither bar nor treatment asks for id 0, which must find nothing: the next
    // condition would otherwise read through a null treatment.
    const auto* host = database.Get<db_part_s>(bars ? bars->part : treatment ? treatment->part : 0);
    if (host && host->type == DB_PART && host->assembly != (bars ? bars->assembly : treatment->assembly))
        return "lies in another assembly than its part";
    return row.type == DB_ASSEMBLY ? flawOfAssembly(database, *database.Get<db_assembly_s>(row.id)) : "";
}

// Parts that are equal to 1e-5 mm share one body, so that a figure depends a little on which of them came first.
bool isSameFigure(const std::string& name, const std::string& was, const std::string& is) {
    constexpr double allowed = 1e-5, allowedOfGiants = 1e-2, giant = 1e12;  // more mm³ than a hall has
    if (!name.ends_with("(LENGTH)") && !name.ends_with("(VOLUME_NET)") && !name.ends_with("(WEIGHT)")) return false;
    const double a = std::strtod(was.c_str(), nullptr), b = std::strtod(is.c_str(), nullptr);
    // The tolerance is relative: 6000 and 6000.05 count as the same, for 0.05 is below 0.060, but
    // 6000 and 6000.07 don't. "(none)" reads as 0, so a figure that appears or vanishes is never
    // excused.
    return a > 0 && b > 0 && std::abs(a - b) <= (a > giant ? allowedOfGiants : allowed) * std::max(a, b);
}

}  // namespace

std::string flawOfModel(const std::set<int>& changed) {
    model::Model_i& models = *model::Model_i::Get();
    if (int log, correction; models.CountProblems() > 0) {
        models.CheckDatabase("CHECK", log, correction);
        return "the model's own check finds fault with it: see check_database.log in its folder";
    }
    const store::Store_c& database = store::Db(store::DB_MODEL);
    // The set is sorted, so the flaw reported is that of the lowest id. Ids of rows that are gone
    // may be in it; Find gives null for them and they are skipped.
    std::set<int> ids = changed;
    for (const int id : database.Ids(DB_ASSEMBLY)) ids.insert(id);  // they also change by their members
    for (const int id : ids)
        if (const store::Object_s* row = database.Find(id))
            if (const std::string flaw = flawOf(database, *row); !flaw.empty())
                return std::string(TypeName(row->type)) + ' ' + std::to_string(id) + ' ' + flaw;
    return {};
}

Content_t contentOfModel(Omit_s omit) {
    const geometry::SystemScope global{geoTransformation_t()};  // figures round differently in a work plane
    Content_t content;
    for (const int number : {store::DB_MODEL, store::DB_LIBRARY, store::DB_DRAWINGS})
        for (const store::Store_c& database = store::Db(number); const int id : database.Ids()) {
            // A copy, so that clearing the time below leaves the database as it is.
            store::Object_s row = *database.Find(id);
            if (omit.looking && row.type == DB_DRAWING) row.modified = 0;  // the list of drawings notes anew what it finds out
            const std::string name = tools::FormatText("%d %s %d ", number, std::string(TypeName(row.type)).c_str(), id);
            // Stays null unless screen is omitted, which also switches off the erasing further
            // down.
            const auto* view = omit.screen ? database.Get<applView_t>(id) : nullptr;
            if (const auto* drawing = database.Get<db_drawing_c_tag>(id); omit.screen && drawing && !drawing->exists) continue;
            if ((omit.screen && row.type == DB_WINDOW) || (view && !applViewHasName(*view))) continue;
            if (omit.screen && row.type == DB_STORED_TEXT && !isLabelInUse(id)) continue;
            addRow(content, name, row);
            // Erasing has to follow addRow, which writes all fields without regard to what is
            // omitted.
            if (view)
                for (const char* field : {"header", "view_number", "visibility"}) content.erase(name + field);
            if (omit.looking && row.type == DB_VIEW)
                for (const char* field : {"header", "display_system", "projection", "rotate_x", "rotate_z", "representation", "geometry"})
                    content.erase(name + field);
            if (!omit.derived && number == store::DB_MODEL) addDerived(content, name, row);
        }
    const store::Shared_s& file = store::Shared_s::Of(store::Db(store::DB_MODEL));
    // Names of rows begin with a number, so these can't collide with them.
    content["guid"] = file.guid.Text();
    for (const auto& [key, value] : file.meta) content["meta " + key] = textOf(value);
    for (const char* key : {"saved_at", "saved_by", "version_major", "version_minor"})
        content.erase(std::string("meta ") + key);        // of the file
    if (omit.looking) content.erase("meta __CurrentLG");  // an autosave between two looks writes it
    if (!omit.blocks)
        for (const auto& [key, bytes] : file.extra) content["block " + key] = bytes;
    return content;
}

std::string differences(const Content_t& before, const Content_t& after) {
    if (before == after) return {};
    std::set<std::string> names;
    // Names from both sides, so that an entry missing on one of them is compared as "(none)".
    for (const Content_t* content : {&before, &after})
        for (const auto& [name, value] : *content) names.insert(name);
    const auto valueIn = [](const Content_t& content, const std::string& name) {
        return content.contains(name) ? content.at(name) : "(none)";
    };
    std::string lines;
    int count = 0;
    for (const std::string& name : names)
        if (const std::string was = valueIn(before, name), is = valueIn(after, name);
            was != is && !isSameFigure(name, was, is) && ++count <= 12)
            lines += "\n  " + name + ": " + was.substr(0, 200) + " -> " + is.substr(0, 200);
    return count ? lines + tools::FormatText("\n  %d differences", count) : "";
}
