/*
 * Turns conflicts and news of a shared model into text and shows it as a list. shrDescribeFields
 * makes the lines for the fields of one object, sentence the line about the object itself, and
 * shrDescribeConflicts joins both into paragraphs, on which the functions for conflicts and for
 * news build. Fields that users cannot see yield no line, and an object changed in nothing else is
 * left out. Lists are kept under logs in the project folder, where shrShowNews finds the last news
 * again.
 */
#include "sharing/conflict_list.h"

#include <algorithm>
#include <cmath>
#include <sstream>
#include <string_view>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "base/tools/dstring.h"
#include "base/tools/tool_scan.h"
#include "base/tools/unit_settings.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/object/engine/queries.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "model/components/selected_parts.h"
#include "model/copy_move/bars_in_openings.h"

namespace {

// A null label hides the field, hasValue = false gives the label alone, and otherwise both values
// follow the label. A field without a row is told under a name made by readable.
struct Word_s {
    std::string_view field;  // the whole name, or its beginning up to a dot
    const char* label;       // null: nobody has set it himself
    bool hasValue = true;    // that users can read
};
// A row for "text.3" matches that field alone, one for "start" also "start.0" or "start.2". Fields
// that share a label and have no value, such as contour and polygons, end up as one line, since
// shrDescribeFields drops equal lines.
constexpr Word_s words[] = {{"text.0", "albl_Project_number"},
                            {"text.1", "albl_Name"},
                            {"text.2", "albl_Builder"},
                            {"text.3", "albl_Object"},
                            {"text.4", "albl_Address"},
                            {"text.5", "albl_Designer"},
                            {"text.6", "albl_Start_date"},
                            {"text.7", "albl_End_date"},
                            {"text.8", "albl_Info_1"},
                            {"text.9", "albl_Info_2"},
                            {"coordinates.0", "albl_X"},
                            {"coordinates.1", "albl_Y"},
                            {"coordinates.2", "albl_Z"},
                            {"planes", "albl_Position", false},
                            {"name", "albl_Name"},
                            {"mark", "albl_Mark"},
                            {"profile", "albl_Profile"},
                            {"material", "albl_Material"},
                            {"finish", "albl_Finish"},
                            {"group", "albl_Class"},
                            {"phase", "albl_Phase"},
                            {"lot", "albl_Lot"},
                            {"status", "albl_State"},
                            {"size", "albl_Size"},
                            {"grade", "albl_Grade"},
                            {"standard", "albl_Bolt_standard"},
                            {"length", "albl_Length"},
                            {"hole", "albl_Tolerance"},
                            {"radius", "albl_Radius"},
                            {"start", "albl_Position"},
                            {"end", "albl_Position"},
                            {"up", "albl_Position", false},
                            {"p", "albl_Position"},
                            {"place", "albl_Position", false},
                            {"positions", "albl_Position", false},
                            {"contour", "albl_Shape", false},
                            {"polygons", "albl_Shape", false},
                            {"parts", "albl_Parts", false},
                            {"main", "albl_Parts", false},
                            {"secondary", "albl_Parts", false},
                            {"secondaries", "albl_Parts", false},
                            {"partNumber", "albl_Part_numbering"},
                            {"assemblyNumber", "albl_Assembly_numbering"},
                            {"series", "albl_Assembly_numbering"},
                            {"m3_new_options_om", "albl_New_objects", false},
                            {"m3_modified_options_om", "albl_Modified_objects", false},
                            {"m3_use_old_numbers", "albl_Use_old_numbers_again", false},
                            {"m3_use_std_parts", "albl_Check_for_standard_parts", false},
                            {"m3_automatic_cloning", "albl_Automatic_cloning", false},
                            {"m3_holes", "albl_Holes", false},
                            {"m3_profile_name", "albl_Part_name", false},
                            {"m3_beam_orientation", "albl_Beam_orientation", false},
                            {"m3_column_orientation", "albl_Column_orientation", false},
                            {"checkbutton_3664", "albl_Reinforcement", false},
                            {"checkbutton_3664_1", "albl_Embedded_objects", false},
                            {"checkbutton_3664_2", "albl_Surface_treatment", false},
                            {"checkbutton_3664_3", "albl_Welds", false},
                            {"m3_tolerance", "albl_Tolerance_of_steel"},
                            {"m3_tolerance_1", "albl_Tolerance_of_concrete"},
                            {"m3_tolerance_2", "albl_Tolerance_of_reinforcement"},
                            {"m3_tolerance_3", "albl_Tolerance_of_other_objects"},
                            {"m3_SortBy1", "albl_Sort_order", false},
                            {"m3_SortBy2", "albl_Sort_order", false},
                            {"m3_SortBy3", "albl_Sort_order", false},
                            {"m3_SortByUDA1", "albl_Sort_order", false},
                            {"m3_SortByUDA2", "albl_Sort_order", false},
                            {"m3_SortByUDA3", "albl_Sort_order", false},
                            {"radiobox_11900", "albl_Sort_order", false},
                            {"radiobox", "albl_Sort_order", false},
                            {"radiobox_1", "albl_Sort_order", false},
                            {"number", nullptr},
                            {"assembly", nullptr},
                            {"kind", nullptr},
                            {"frame", nullptr},  // of a connection, which goes with its parts
                            {"label", nullptr}};

// The whole name is tried first, then the part before the dot. Without a dot, find answers npos
// and substr the whole name, so the second try repeats the first. The answer points into words, or
// is null when no row fits.
const Word_s* wordOf(const std::string_view name) {
    for (const std::string_view part : {name, name.substr(0, name.find('.'))})
        if (const auto known = std::ranges::find(words, part, &Word_s::field); known != std::end(words)) return known;
    return nullptr;
}

// A declared attribute gives its label. Otherwise the name is cut at its first dot and converted
// letter by letter.
std::string readable(const std::string& name) {  // "patternX" is "Pattern x"
    if (const auto attribute = od_find_part_attribute_info(name); attribute && !attribute->label.empty())
        return msgGetTextOrDefault("j_d", attribute->label, attribute->label);
    std::string text;
    for (const char c : name.substr(0, name.find('.'))) {
        // Letters are converted by their ASCII distance of 32, so bytes of other characters pass
        // unchanged. A capital begins a new word only behind a small letter: "UDAName" stays as it
        // is.
        const bool isCapital = c >= 'A' && c <= 'Z', isSmall = c >= 'a' && c <= 'z';
        if (text.empty() && isSmall)
            text += char(c - 32);
        else if (isCapital && !text.empty() && text.back() >= 'a' && text.back() <= 'z')
            (text += ' ') += char(c + 32);
        else
            text += c;
    }
    return text;
}

// The part before the dot decides, so "coordinates.1" counts as "coordinates". A number in a field
// that is not listed is shown without unit and conversion.
bool isLength(std::string_view field) {  // stored in millimetres
    constexpr std::string_view lengths[] = {
        "coordinates", "size",         "length",         "radius",         "start",         "end",   "p",
        "shortening",  "cambering",    "thickness",      "depth",          "offset",        "cover", "patternX",
        "patternY",    "m3_tolerance", "m3_tolerance_1", "m3_tolerance_2", "m3_tolerance_3"};
    return std::ranges::find(lengths, field.substr(0, field.find('.'))) != std::end(lengths);
}

// Words are converted one by one, so a place such as "0 1500 300" keeps its three numbers. A word
// that is no number makes the whole value a text, which is answered unchanged; an empty value
// becomes "-". Millimetres are shown without their unit.
std::string shown(const std::string& value, bool isLength) {  // a number, a place, or a text
    constexpr int length = 10;
    const std::string unit = isLength ? untGetUnitLabel(length) : "";
    const bool isInOtherUnits = isLength && unit != "mm";
    std::istringstream words(value);
    std::string text;
    for (std::string word; words >> word;) {
        const auto number = tools::ReadNumber(word);
        if (!number) return value;
        // Rounds to two places, 12.3456 to 12.35. Adding 0.0 turns a negative zero, as -0.001
        // would leave, into a plain 0.
        text += (text.empty() ? "" : " ") +
                (isInOtherUnits ? untFormatUnitValue(length, *number, 1) : tools::ShortestNumber(std::round(*number * 100) / 100 + 0.0));
    }
    if (text.empty()) return "-";
    return isInOtherUnits && unit != "ft-in" ? text + ' ' + unit : text;
}

// Connections are told by their parts and place, other objects by the position code of their
// assembly, or by their own if they are in none. one.place serves for objects that are not found
// here and for those without a code.
std::string placeOf(const model::Conflict_s& one) {  // in the grid. Identifiers are others at each user's
    const model::store::Object_s* const object = model::store::Db().Find(model::store::Guid_s::Parse(one.guid));
    if (object && (object->type == DB_JOINT || object->type == DB_MACRO)) return " (" + jointPartsAndPlace(object->id) + ")";
    const int assembly = object ? models().GetAssemblyOf(object->id) : 0;
    model::Value_t value;
    if (object) models().GetReportValue(assembly ? assembly : object->id, "ASSEMBLY_POSITION_CODE", value);
    const auto* const text = std::get_if<std::string>(&value);
    const std::string& place = text && !text->empty() ? *text : one.place;
    return place.empty() ? place : ", " + place;
}

std::string sentence(const model::Conflict_s& one) {
    // The value of one.what is the index, so the labels have to keep the order of that
    // enumeration, and a value added there needs its label at the same position.
    static constexpr const char* labels[] = {"albl_Conflict_replaced",     "albl_Conflict_deleted_there",
                                             "albl_Conflict_deleted_here", "albl_Conflict_fallen",
                                             "albl_Conflict_remarked",     "albl_Conflict_remarked_there",
                                             "albl_Conflict_kept",         "albl_Conflict_stayed",
                                             "albl_Conflict_twice",        "albl_Conflict_doubled",
                                             "albl_Conflict_left",         "albl_Conflict_in_opening",
                                             "albl_Conflict_in_joint",     "albl_Conflict_renumbered",
                                             "albl_Conflict_locked",       "albl_Conflict_locked_later",
                                             "albl_Conflict_locked_here",  "albl_News_made",
                                             "albl_News_changed",          "albl_News_deleted"};
    std::string text = diaGetLabelText(labels[one.what]);
    StdStringReplaceAll(text, "[OBJECT]", one.object + placeOf(one));
    StdStringReplaceAll(text, "[USER]", one.writer.empty() ? diaGetLabelText("albl_Another_user") : one.writer);
    return text;
}

std::string newsFile() { return applJoinPath(db_get_project_directory_name(), "logs/sharing_changes.log"); }

}  // namespace

std::string shrDescribeMarks(const char* text, const std::vector<std::string>& marks) {
    std::string line;
    // The message goes before the first mark and a comma before the others: B/1 and B/2 give the
    // message, then "B/1, B/2".
    for (const std::string& mark : marks) line += (line.empty() ? msgGetText("numbering", text) : ", ") + mark;
    return line.empty() ? line : line + '\n';
}

std::string shrDescribeMarks(const model::News_s& news) {
    return shrDescribeMarks("other_marks", news.otherMarks) + shrDescribeMarks("issued_marks", news.issuedMarks) +
           shrDescribeMarks("issued_elsewhere", news.issuedElsewhere) + shrDescribeMarks("kept_marks", news.keptMarks);
}

std::string shrShowConflicts(std::vector<model::Conflict_s> conflicts, const std::string& ofAll, bool isShownAlone,
                             const std::string& news) {
    // Bars in an opening are checked again now: their conflict is told only if they are still
    // found and cmdStandInOpening agrees.
    std::erase_if(conflicts, [](const model::Conflict_s& one) {
        const model::store::Object_s* const bars = model::store::Db().Find(model::store::Guid_s::Parse(one.guid));
        return one.what == model::Conflict_s::InOpening && !(bars && cmdStandInOpening(bars->id));
    });
    std::string text = shrDescribeConflicts(conflicts);
    // With no conflict to tell and isShownAlone false, ofAll and news are dropped as well: nothing
    // is written or shown, and the empty answer lets the caller tell them elsewhere.
    if (!text.empty() || isShownAlone) text = ofAll + text + news;
    const std::string list = applJoinPath(db_get_project_directory_name(), "logs/conflicts.log");
    if (!text.empty() && tools::SaveFile(list, text)) qzShowReportInListDialog(list.c_str());
    return text;
}

std::string shrDescribeNews(model::News_s& news, const std::string& settings) {
    // An entry without a visible change gives an empty text and goes, and the number of changed
    // objects falls with it. This relies on news holding no Replaced or Stayed entries, which can
    // be empty as well.
    news.changed -= int(std::erase_if(news.all, [](const model::Conflict_s& one) { return shrDescribeConflicts({one}).empty(); }));
    const auto isGrid = [](const model::Conflict_s& one) {
        const model::store::Object_s* const object = model::store::Db().Find(model::store::Guid_s::Parse(one.guid));
        return object && object->type == DB_RASTER;
    };
    // Grids move to the front and keep their order. others is the range behind them in the same
    // vector, so news.all must not grow or be reordered while order holds pointers into it.
    const auto others = std::ranges::stable_partition(news.all, isGrid);
    std::vector<std::pair<std::string, model::Conflict_s*>> order;  // by kind and axis
    // The key is the name up to " (" or " id:", whichever comes first, and the place: "Beam id:12"
    // at A/1 gives "Beam, A/1". With neither, the whole name stays.
    for (model::Conflict_s& one : others)
        order.emplace_back(one.object.substr(0, std::min(one.object.find(" ("), one.object.find(" id:"))) + placeOf(one), &one);
    std::ranges::stable_sort(order, [](const auto& a, const auto& b) { return tool_strcmp_natural(a.first.c_str(), b.first.c_str()) < 0; });
    std::string text = settings + shrDescribeConflicts({news.all.begin(), others.begin()});
    if (news.dragged) text += diaGetLabelText("albl_News_dragged") + (' ' + std::to_string(news.dragged)) + '\n';
    for (const auto& [name, one] : order) text += shrDescribeConflicts({*one});
    // If Count() is 120 and 100 entries are listed, 20 are left to mention. The smaller of both is
    // subtracted because size_t would wrap to a huge number if there were more entries than
    // Count() tells.
    const size_t more = size_t(news.Count()) - std::min(size_t(news.Count()), news.all.size());
    if (more) text += diaGetLabelText("albl_News_more") + (' ' + std::to_string(more)) + '\n';
    return text;
}

std::string shrDescribeNewsBeside(const std::vector<model::Conflict_s>& conflicts, model::News_s news, const std::string& settings) {
    // True for a change of mark that a conflict tells with the same two values, be it on another
    // object: with P/1 and P/2 told there, the same step needs no second telling.
    const auto isNewMarkTold = [&](const model::Conflict_s::Field_s& field) {  // of its equals, or of its assembly
        return field.name == "mark" && std::ranges::any_of(conflicts, [&field](const model::Conflict_s& told) {
                   return std::ranges::any_of(told.fields, [&field](const model::Conflict_s::Field_s& its) {
                       return its.name == field.name && its.ours == field.ours && its.theirs == field.theirs;
                   });
               });
    };
    // Only Changed entries can go, so the number erased may be taken from news.changed as it is.
    // An entry goes if its object is among the conflicts, or if all its fields are marks told
    // there. One without fields needs the explicit test, because all_of is true for an empty
    // range.
    news.changed -= int(std::erase_if(news.all, [&](const model::Conflict_s& one) {
        if (one.what != model::Conflict_s::Changed) return false;
        const bool isAllTold = !one.fields.empty() && std::ranges::all_of(one.fields, isNewMarkTold);
        return isAllTold || std::ranges::count(conflicts, one.guid, &model::Conflict_s::guid) > 0;
    }));
    return shrDescribeNews(news, settings);
}

// Takes the counts as they stand at the call. shrDescribeNews lowers changed by the entries it
// drops, so the order of both calls decides which number is told.
std::string shrCountsOf(const model::News_s& news) {
    std::string text = diaGetLabelText("albl_News_counts");
    for (const auto& [sign, count] : {std::pair("[NEW]", news.made), {"[CHANGED]", news.changed}, {"[DELETED]", news.deleted}})
        StdStringReplaceAll(text, sign, std::to_string(count));
    return text;
}

void shrKeepNews(const std::string& text) {
    // Without text the file goes, so that shrShowNews does not show older news.
    if (text.empty())
        tool_remove_file(newsFile());
    else
        tools::SaveFile(newsFile(), text);
}

bool shrShowNews() { return tool_exist_file(newsFile()) && qzShowReportInListDialog(newsFile().c_str()); }

std::vector<std::string> shrDescribeFields(const model::Conflict_s& one) {
    std::vector<std::string> lines;
    for (const auto& [name, ours, theirs] : one.fields) {
        const Word_s* const known = wordOf(name);
        if ((known && !known->label) || name.starts_with("__")) continue;
        std::string line = known ? diaGetLabelText(known->label) : readable(name);
        const auto text = [&name](const std::string& value) {
            // A status is a code whose text has a label of its own: value 2 is looked up as
            // "albl_Connection_state_2".
            return name == "status" ? diaGetLabelText(("albl_Connection_state_" + value).c_str()) : shown(value, isLength(name));
        };
        if (!known || known->hasValue) line += ": " + text(ours) + " -> " + text(theirs);
        if (std::ranges::find(lines, line) == lines.end()) lines.push_back(line);
    }
    return lines;
}

std::string shrDescribeConflicts(const std::vector<model::Conflict_s>& conflicts) {
    std::string text;
    for (const model::Conflict_s& one : conflicts) {
        const std::vector<std::string> lines = shrDescribeFields(one);
        // These kinds are about fields, so without a visible one there is nothing to tell. The
        // others, a deletion for instance, get their sentence in any case.
        const bool isByFields =
            one.what == model::Conflict_s::Replaced || one.what == model::Conflict_s::Stayed || one.what == model::Conflict_s::Changed;
        if (isByFields && lines.empty()) continue;  // both have numbered it, say
        text += sentence(one);
        if (one.what == model::Conflict_s::Twice && !lines.empty()) (text += ' ') += diaGetLabelText("albl_Conflict_twice_unlike");
        if (one.what == model::Conflict_s::Doubled && !lines.empty()) (text += ' ') += diaGetLabelText("albl_Conflict_doubled_unlike");
        text += "\n";
        for (const std::string& line : lines) text += "    " + line + "\n";
    }
    return text;
}
