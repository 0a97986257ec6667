/*
 * Answers template fields for drawings and their revisions. Two tables tie the names to functions,
 * and many entries only translate an older or longer name and send it through Answer again. Values
 * that the model doesn't keep are worked out here: scales and projection from the opened drawing,
 * the sheet size from the editor, and the usual hole or weld size from the parts that are drawn.
 * Reading a drawing that isn't the current one swaps the drawing database for a while, which
 * OpenDrawing_c does and undoes. Fields about the drawn object start from tplGetDrawnObject.
 */
#include "reports/content/objects/tpl_drawing.h"

#include <algorithm>
#include <map>
#include <set>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/inquire/content_value.h"
#include "drawings/production/drawing_list.h"
#include "fundora/date.h"
#include "fundora/text.h"
#include "fundora/text_order.h"
#include "plana/drawings.h"
#include "plana/records.h"
#include "reports/creators/object_creator.h"
#include "reports/creators/shown_objects.h"

namespace {

using Q = const tplQuestion_s&;

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

class OpenDrawing_c {  // as the current one for the length of a scope
public:
    // A new drawing or the active one is there already, so nothing is swapped and the destructor
    // has nothing to undo.
    explicit OpenDrawing_c(int drawing) : isThere(drawing == tplNewDrawing || drawing == plana().GetActiveDrawingId()) {
        constexpr int withoutPicture = 3;
        if (isThere || drawing <= 0) return;
        // The handle has to be saved before a new database takes the place of the current one.
        isAside = plana().SaveDrawingDatabaseHandle(before);
        plana().NewDrawingDatabase();
        isThere = plana().OpenDrawing(drawing, withoutPicture);
        // Set even if the drawing couldn't be opened, because the new database must be closed in
        // that case, too.
        isOther = true;
    }
    // Undoes the steps in reverse: the temporary database is closed before the earlier one
    // returns, and only a handle that was really saved is restored.
    ~OpenDrawing_c() {
        if (!isOther) return;
        plana().CloseDrawingDatabase();
        if (isAside) plana().RestoreDrawingDatabaseHandle(before);
    }
    // A copy would close and restore a second time.
    OpenDrawing_c(const OpenDrawing_c&) = delete;
    OpenDrawing_c& operator=(const OpenDrawing_c&) = delete;
    explicit operator bool() const { return isThere; }

private:
    int before = 0;
    bool isThere, isAside = false, isOther = false;
};

// The table lets only names ending in 1 to 5 come here, so "DRAWING_SCALE3" gives index 2. A
// drawing with fewer scales gets an empty text.
tplAnswer_t scale(Q q) {
    const std::vector<std::string> scales = tplGetDrawingScales(q.id);
    const size_t number = size_t(q.name.back() - '1');
    return number < scales.size() ? scales[number] : std::string();
}

tplAnswer_t projection(Q q) {
    // Must live until the fields are read, since its end closes the database they come from.
    const OpenDrawing_c open(q.id);
    const auto drawing = open ? plana().GetDrawing() : nullptr;
    if (!drawing) return {};
    return std::string(drawing->Fields().layout.projection_type == 1 ? "Third angle" : "First angle");
}

tplAnswer_t changes(Q q) {
    db_drawing_c_tag entry;
    const int state = plana().ReadDrawingEntry(q.id, entry) ? entry.status : 0;
    return gr_drawing_change_text(q.id, state, int(plana().GetDrawingStatus(q.id)));
}

// "DRAWING_USERFIELD_3" is looked up under its own name first and then as "USER_FIELD_3".
tplAnswer_t userField(Q q) {
    const std::string name(q.name), ofDialog = "USER_FIELD_" + name.substr(name.rfind('_') + 1);
    std::string text;
    if (!q.object.GetStringValue(name, text)) q.object.GetStringValue(ofDialog, text);
    return text;
}

tplAnswer_t sheetSize(Q q) {  // of the one in the editor as it is now
    const auto sheet = q.id == tplNewDrawing || q.id == plana().GetActiveDrawingId() ? plana().GetSheet() : nullptr;
    double width = 0, height = 0;
    // Without a sheet in the editor, or when its size can't be had, the stored size answers.
    if (!sheet || !sheet->GetSize(width, height)) return model::GetContentValue("DRAWING", q.id, q.name);
    if (q.name.ends_with("WIDTH")) return width;
    if (q.name.ends_with("HEIGHT")) return height;
    // The names ending in SIZE arrive here and get both measures without decimals, as in
    // "841x594".
    return tools::FormatText("%.0fx%.0f", width, height);
}

tplAnswer_t mainPart(Q q) {
    // For an assembly its main part is asked, otherwise the drawn object itself.
    const int drawn = tplGetDrawnObject(q.id), part = models().dbGetObjectType(drawn) == DB_ASSEMBLY ? models().GetMainPart(drawn) : drawn;
    if (part) return tplAskContent("PART", part, q.rest);
    // Without a part, only PART_POS is answered, with an empty text. Other names stay unanswered.
    return q.rest == "PART_POS" ? tplAnswer_t(std::string()) : std::nullopt;
}

tplAnswer_t usualSize(Q q) {  // of the holes or welds of what is drawn
    const bool areHoles = q.name.ends_with("HOLE_SIZE");
    const int drawn = tplGetDrawnObject(q.id);
    Ids_t parts = models().dbGetObjectType(drawn) == DB_ASSEMBLY ? model::GetListedMembers(drawn) : Ids_t{drawn};
    // A current drawing without a model object of its own is judged by the objects it shows.
    if (!drawn && (q.id == tplNewDrawing || q.id == plana().GetActiveDrawingId())) parts = tplGetShownObjects(0);
    // A set, because a group that joins several of the parts is found once for each of them but
    // must count once.
    std::set<int> groups;
    for (const int part : parts)
        if (models().dbGetObjectType(part) == DB_PART)
            for (const int id : models().GetRelated(part, areHoles ? DB_SCREW : DB_WELDING)) groups.insert(id);
    std::map<double, int> counts;
    for (const int id : groups) {
        const char* table = areHoles ? "HOLE" : "WELD";
        const double size = tplTypedValueToDouble(model::GetContentValue(table, id, areHoles ? "DIAMETER" : "SIZE1").value_or(0));
        // Sizes are weighted by number: groups of 4 and 2 holes of 18 make 6 and win over 5 holes
        // of 22. A group that doesn't tell its number counts as one.
        if (size > 0) counts[size] += tplTypedValueToInt(model::GetContentValue(table, id, "NUMBER").value_or(1));
    }
    // Of sizes that are equally frequent the smallest is taken, as the map is in ascending order
    // and the first maximum wins.
    const auto most = std::ranges::max_element(counts, {}, [](const auto& one) { return one.second; });
    return most == counts.end() ? 0.0 : most->first;
}

// Goes through Answer and so through mainPart, which finds the part to ask.
tplAnswer_t position(Q q) {
    const bool isAssembly = models().dbGetObjectType(tplGetDrawnObject(q.id)) == DB_ASSEMBLY;
    return q.object.Answer(isAssembly ? "MAINPART.ASSEMBLY_POS" : "MAINPART.PART_POS");
}

// Both "ASSEMBLY.*" and "CAST_UNIT.*" come here, so either spelling works for either kind. A
// drawing of a single part gets no answer.
tplAnswer_t assembly(Q q) {  // the object decides which kind it is
    const int drawn = tplGetDrawnObject(q.id);
    if (models().dbGetObjectType(drawn) != DB_ASSEMBLY) return {};
    return tplAskContent(models().IsCastUnit(drawn) ? "CAST_UNIT" : "ASSEMBLY", drawn, q.rest);
}

// The drawing gives the number of its last revision, and the record found by it gives the id that
// the revision's fields need.
tplAnswer_t lastRevision(Q q) {
    db_revision_c_tag revision;
    const bool isRevised = q.id > 0 && models().GetRevision(q.id, models().GetLastRevision(q.id), revision);
    return isRevised ? tplAskContent("REVISION", revision.id, q.rest) : std::nullopt;
}

const tplFields_c drawingFields{
    {"SCALE1", scale},
    {"SCALE2", scale},
    {"SCALE3", scale},
    {"SCALE4", scale},
    {"SCALE5", scale},
    {"DRAWING_SCALE1", scale},
    {"DRAWING_SCALE2", scale},
    {"DRAWING_SCALE3", scale},
    {"DRAWING_SCALE4", scale},
    {"DRAWING_SCALE5", scale},
    {"PROJECTION", projection},
    {"CHANGES", changes},
    {"DRAWING_CHANGES", changes},
    {"SIZE", sheetSize},
    {"WIDTH", sheetSize},
    {"HEIGHT", sheetSize},
    {"DRAWING_SIZE", sheetSize},
    {"DRAWING_WIDTH", sheetSize},
    {"DRAWING_HEIGHT", sheetSize},
    {"DR_PART_POS", position},
    {"DEFAULT_HOLE_SIZE", usualSize},
    {"DEFAULT_WELD_SIZE", usualSize},
    {"DR_DEFAULT_HOLE_SIZE", usualSize},
    {"DR_DEFAULT_WELD_SIZE", usualSize},
    {"DRAWING_CREATE_DATE", [](Q q) { return q.object.Answer("DATE_CREATE"); }},
    {"DRAWING_MODIFY_DATE", [](Q q) { return q.object.Answer("DATE_MODIFY"); }},
    {"DRAWING_ISSUE_DATE", [](Q q) { return q.object.Answer("DATE_ISSUE"); }},
    {"DRAWING_PLOT_DATE", [](Q q) { return q.object.Answer("DATE_PLOT"); }},
    {"DRAWING_BASE_NAME", [](Q q) { return q.object.Answer("NAME_BASE"); }},
    {"DRAWING_PLOT_FILE", [](Q q) { return q.object.Answer("PLOTFILE"); }},
    {"DRAWING_USERFIELD_*", userField},
    {"USERFIELD_*", userField},
    {"MAINPART.*", mainPart},
    {"REVISION.*", lastRevision},
    {"ASSEMBLY.*", assembly},
    {"CAST_UNIT.*", assembly},
    {"REPORT.*", [](Q q) { return q.object.GetCommonValue(q.rest); }},
    {"DRAWING.*", [](Q q) { return q.object.Answer(q.rest); }},
    {"USERDEFINED.*", tplField::UserDefined},
};

// --- Revisions

int lastOf(int revision) {  // of the same drawing
    db_revision_c_tag last;
    const int drawing = tplTypedValueToInt(model::GetContentValue("REVISION", revision, "DRAWING").value_or(0));
    return models().GetRevision(drawing, models().GetLastRevision(drawing), last) ? last.id : revision;
}

// A date of 0 means none and gives an empty text. The order of the date follows the user's
// imperial setting.
tplAnswer_t dateText(int revision) {
    const int date = tplTypedValueToInt(model::GetContentValue("REVISION", revision, "DATE_CREATE").value_or(0));
    const bool isImperial = optOptions_c::Get().IsImperialDate();
    return date ? tools::get_date_time_string_ex(date, {.imperialDate = isImperial}) : std::string();
}

tplAnswer_t date(Q q) { return dateText(q.id); }
tplAnswer_t lastDate(Q q) { return dateText(lastOf(q.id)); }
tplAnswer_t ofLast(Q q) {  // "LAST_MARK", "REVISION_LAST_MARK"
    // Cuts after "LAST_" rather than at the first underscore, so that both spellings leave "MARK".
    return model::GetContentValue("REVISION", lastOf(q.id), q.name.substr(q.name.find("LAST_") + std::string_view("LAST_").size()));
}
tplAnswer_t last(Q q) { return model::GetContentValue("REVISION", q.id, "LAST"); }

// "REVISION_LAST_MARK" fits two patterns, and both lead to the same value: "REVISION_*" would ask
// again for "LAST_MARK", which ofLast answers, too.
const tplFields_c revisionFields{
    {"DATE", date},
    {"DATE_STR", date},
    {"REVISION_DATE", date},
    {"DATE_LAST", lastDate},
    {"REVISION_LAST_DATE", lastDate},
    {"REVISION_LAST", last},
    {"REVISON_CREATED_BY", [](Q q) { return model::GetContentValue("REVISION", q.id, "CREATED_BY"); }},  // so they are spelt in templates
    {"REVISON_LAST_CREATED_BY", [](Q q) { return model::GetContentValue("REVISION", lastOf(q.id), "CREATED_BY"); }},
    {"REVISION_CREATED_BY", [](Q) -> tplAnswer_t { return {}; }},
    {"LAST_*", ofLast},
    {"REVISION_LAST_*", ofLast},
    {"REVISION_*", [](Q q) { return q.object.Answer(q.name.substr(q.name.find('_') + 1)); }},
    {"USERDEFINED.*", tplField::UserDefined},
};

}  // namespace

tplAnswer_t tplDrawing_c::Answer(std::string_view name) { return Lookup(drawingFields, "DRAWING", name); }
tplAnswer_t tplRevision_c::Answer(std::string_view name) { return Lookup(revisionFields, "REVISION", name); }

// A drawing not yet stored has no id to look up, so its object is read from the properties of the
// current one. 0 also stands for a drawing without properties.
int tplGetDrawnObject(int drawing) {
    if (drawing != tplNewDrawing) return drawing > 0 ? plana().GetModelObjectOfDrawing(drawing) : 0;
    const auto properties = plana().GetDrawing();
    return properties ? properties->Fields().object : 0;
}

std::vector<std::string> tplGetDrawingScales(int drawing) {
    std::vector<std::string> scales;
    const OpenDrawing_c open(drawing);
    constexpr uint32_t unlisted = DR_VIEW_INVISIBLE | DR_VIEW_KEY_PLAN | DR_VIEW_KEY_PLAN_CONTAINER | DR_VIEW_SECTION;
    constexpr int container = 13, linkedContainer = 14;
    constexpr size_t most = 5;
    // If the drawing can't be opened, the loop runs over no views and the list stays empty.
    for (const int id : open ? plana().GetViews() : Ids_t()) {
        drView_s view;
        if (!plana().ReadRecord(id, view) || view.placement & unlisted || view.view_type == container || view.view_type == linkedContainer)
            continue;
        const std::string text = plana().FormatScale(view.scale);
        // Scales are compared as shown, so two that look the same count once. The first five in
        // the order of the views are kept, and a sixth is dropped wherever it would sort.
        if (scales.size() < most && !std::ranges::count(scales, text)) scales.push_back(text);
    }
    // Plain text order would put "1:10" before "1:5". The fields SCALE1 to SCALE5 follow the order
    // made here.
    std::ranges::sort(scales, tools::NaturalLess);
    return scales;
}
