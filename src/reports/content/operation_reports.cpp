/*
 * Tells the user what failed or came out otherwise in a model operation.
 * qzReportOperationProblems, registered with the model library, takes the findings one kind after
 * another and hands them to the helpers above it. Most helpers turn their findings into groups of
 * object ids; warnOf makes a short message of these, and noteNamed a list in which each line
 * carries the objects it speaks of. Failed components and parted pairs are also passed to
 * tellOfLostJoints, so that it can leave out what they have told already.
 */
#include "reports/content/operation_reports.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/error_listener.h"
#include "base/messages/message.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "base/tools/unit_settings.h"
#include "corpa/inquire/figures.h"
#include "corpa/objects/changed_cuts.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/contacts.h"
#include "corpa/objects/loads_on_parts.h"
#include "corpa/objects/lost_joints.h"
#include "corpa/objects/stretched.h"
#include "corpa/records/load.h"
#include "corpa/store/store.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "model/components/selected_parts.h"
#include "model/copy_move/bars_in_openings.h"
#include "model/operations/load_names.h"
#include "reports/content/report_run.h"
#include "reports/content/template_files.h"

namespace {

// `message` is the key of a label, while `details` is appended as it stands, so it must already be
// readable text. The dialog has just the OK button.
void tell(const char* message, const std::string& details = {}) {
    kit_dad_displayquestiondialog(diaGetLabelText("albl_Warning"), "main_frame", "warning", (diaGetLabelText(message) + details).c_str(),
                                  diaGetLabelText("albl__OK"), nullptr, nullptr, nullptr, nullptr, nullptr);
}

// "End plate: P\1 COLUMN, P\2 GIRDER, 1/A/+3600. The bolts don't fit on the plate."
std::string describe(const model::FailedComponent_s& component) {
    const std::string text = jointPartsAndPlace(component.id);
    return component.name + (text.empty() ? "" : ": ") + text + (component.reason.empty() ? "" : ". ") + component.reason;
}

// The file gets every component with its GUID, the message only the first five without it.
void qzReportFailedComponents(const std::vector<model::FailedComponent_s>& components) {
    constexpr size_t mostInMessage = 5;
    std::string lines, first;
    for (const auto& component : components) {
        const std::string line = describe(component);
        lines += " GUID: " + models().GetGuidText(component.id) + " : " + line + '\n';
        // The distance from the start of the vector is the index, which works only because
        // `component` is a reference into it. Of seven components, 0 to 4 get into the message and
        // an ellipsis follows.
        if (&component - components.data() < std::ptrdiff_t(mostInMessage)) first += '\n' + line;
    }
    if (components.size() > mostInMessage) first += "\n…";
    const std::string folder = qzResolveReportPath("./logs"), path = folder + "/failed_plugins_" + db_get_username() + ".qzr";
    tool_mkdir(folder, false);
    // If the file can't be saved, no list opens, but the message below still comes.
    if (tools::SaveFile(path, lines)) qzShowReportInListDialog(path.c_str());
    // The count is written only for more than one component, as in " 7:".
    tell("albl__failedJointsNoRollback", (components.size() > 1 ? " " + std::to_string(components.size()) + ":" : "") +
                                             first);  // the model library keeps the rest of the operation
}

void qzReportModifiedLockedObjects(const Ids_t& objects) {
    const std::string name = "locked_objects_report", path = qzResolveReportPath("./modified_locked_objects.qzr");
    // The list needs its template and a successful run; the warning after it depends on neither.
    if (TemplateFileExists(name, tplReportTemplate) && qzRunReportTemplate(name, path, false, &objects))
        qzShowReportInListDialog(path.c_str());
    tell("albl__LockedObjectsModified");
}

// A part without a name, or whose value isn't text, gives an empty string.
std::string nameOf(int part) {
    model::Value_t value;
    const auto* name = models().GetReportValue(part, "NAME", value) ? std::get_if<std::string>(&value) : nullptr;
    return name ? *name : std::string();
}

std::string namesOf(const Ids_t& parts) {  // "COLUMN, WALL"
    std::string names;
    for (const int part : parts) names += (names.empty() ? "" : ", ") + nameOf(part);
    return names;
}

// Takes the place of the part with the smallest box, measured by its diagonal: of a column with
// 4000 and a slab with 20000 the column decides. `parts` must not be empty, as the smallest of
// none is undefined.
std::string placeOf(const Ids_t& parts) {
    std::vector<geometry::Extrema_c> boxes(parts.size());
    for (size_t part = 0; part < boxes.size(); ++part) models().GetExtrema(parts[part], 3, boxes[part]);
    const auto sizeOf = [](const geometry::Extrema_c& box) { return geometry::Distance(box.min, box.max); };
    return model::inquire::PositionCode(std::ranges::min(boxes, {}, sizeOf), true);  // a slab is everywhere
}

std::string lengthText(double length) {
    constexpr int quantity = 10;
    // Rounded to a whole number before the units are applied, so 149.6 is written as 150.
    return untFormatUnitValue(quantity, std::round(length), 1);
}

constexpr double Slightly = 20;  // as ends beside an axis shift when it gets steeper

// `count` counts groups, while the sets merge what is equal: two groups at one place give a count
// of 2 but name the place once.
struct Alike_s {
    int count = 0;
    std::set<std::string> places;
    std::set<int> parts;
};

// Those of equal names in one line: "2 COLUMN, WALL: 1/A/+0; 2/A/+0". `slight`: so many of the last ones share a line, to hide no others.
void noteNamed(const char* message, const std::vector<Ids_t>& groups, size_t slight = 0) {
    std::map<std::string, Alike_s> alike;
    Alike_s common;
    std::set<int> all;
    for (size_t i = 0; i < groups.size(); ++i) {
        Ids_t group = groups[i];
        // Sorted by name, so that WALL with COLUMN and COLUMN with WALL fall under one key. It
        // works on a copy, since the order of `groups` decides which are slight.
        std::ranges::sort(group, {}, nameOf);
        // Written as a sum because a difference of unsigned sizes could wrap. Of five groups with
        // `slight` 2, those at 3 and 4 share the common line.
        const bool isSlight = i + slight >= groups.size();
        Alike_s& one = isSlight ? common : alike[namesOf(group)];
        ++one.count;
        // Groups in the common line differ in names, so it lists these instead of places.
        one.places.insert(isSlight ? namesOf(group) : placeOf(group));
        one.parts.insert(group.begin(), group.end());
        all.insert(group.begin(), group.end());
    }
    // The heading carries the parts of all groups, each line below it only its own.
    std::vector<qzListLine_s> lines{{qzHeadingOfNamed(message), {all.begin(), all.end()}}};
    const auto add = [&lines](const std::string& names, const Alike_s& one) {
        std::string places;
        for (const std::string& place : one.places) places += (places.empty() ? "" : "; ") + place;
        lines.push_back({"    " + std::to_string(one.count) + ' ' + names + ": " + places, {one.parts.begin(), one.parts.end()}});
    };
    for (const auto& [names, one] : alike) add(names, one);
    // The common line comes after the named ones, and only if some group was slight.
    if (common.count) add(tools::FormatText(msgGetText("info", "parts_parted_slightly").c_str(), lengthText(Slightly).c_str()), common);
    qzNameObjects(lines);
}

// "2. COLUMN, WALL, 1/A/+0; COLUMN, WALL, 2/A/+0"
void warnOf(const char* message, const std::vector<Ids_t>& groups, size_t slight = 0) {
    if (groups.empty()) return;
    constexpr size_t most = 3;
    std::string all = std::to_string(groups.size()) + ". ", first;
    for (size_t i = 0; i < groups.size(); ++i) {
        // The short text is frozen before the fourth group is added: four groups give "4. A; B; C;
        // ...". With three or fewer `first` stays empty and the full text serves as both.
        if (i == most) first = all + "; ...";
        all += (i ? "; " : "") + namesOf(groups[i]) + ", " + placeOf(groups[i]);
    }
    msgShowWarning(message, first.empty() ? all : first, all);
    noteNamed(message, groups, slight);
}

void tellOfWorse(const Ids_t& connections) {
    msgShowWarning("connections_worse", std::to_string(connections.size()) + ". " + jointWarningsOf(connections));
    // One line for each reason, so connections that suffer from the same thing stand together
    // under the common heading.
    std::map<std::string, Ids_t> alike;
    for (const int id : connections) alike[model::objects::ReasonOfStatus(id)].push_back(id);
    std::vector<qzListLine_s> lines{{qzHeadingOfNamed("connections_worse"), connections}};
    for (const auto& [reason, ids] : alike) lines.push_back({"    " + jointWarningsOf(ids), ids});
    qzNameObjects(lines);
}

// Makes a group of each part, for warnings that concern single parts and not pairs.
std::vector<Ids_t> eachAlone(const Ids_t& parts) {
    std::vector<Ids_t> groups;
    for (const int id : parts) groups.push_back({id});
    return groups;
}

// Sorting from far to near puts the slight pairs at the end, where noteNamed expects them.
// Distances of 50, 30, 12 and 5 give `slight` 2; exactly 20 isn't slight. The stable sort keeps
// pairs of equal distance in their order.
void tellOfParted(std::vector<model::objects::Apart_s> pairs) {  // the farthest first
    std::ranges::stable_sort(pairs, std::greater(), &model::objects::Apart_s::by);
    std::vector<Ids_t> groups;
    for (const auto& [one, other, by] : pairs) groups.push_back({one, other});
    const auto slight = std::ranges::count_if(
        pairs, [](double by) { return by < Slightly; }, &model::objects::Apart_s::by);
    warnOf("parts_parted", groups, size_t(slight));
}

// Brings each finding into the form of groups: pairs keep both partners together, single parts go
// through eachAlone, and the misplaced bolts come as groups already.
void tellOfGrid(const model::objects::Parted_s& parted) {
    std::vector<Ids_t> strayed, opened, crossed;
    for (const auto& [a, b] : parted.openedAnew) opened.push_back({a, b});
    for (const auto& [beam, floor] : parted.crossedAnew) crossed.push_back({beam, floor});
    for (const model::objects::Strayed_s& one : parted.strayed) strayed.push_back({one.part, one.from});
    tellOfParted(parted.pairs);
    warnOf("parts_strayed", strayed);
    warnOf("parts_hanging", eachAlone(parted.hanging));
    warnOf("parts_standing_out", eachAlone(parted.standingOut));
    warnOf("stairs_uneven", eachAlone(parted.unevenStairs));
    warnOf("parts_opened_anew", opened);
    warnOf("parts_crossed_anew", crossed);
    warnOf("parts_curved_anew", eachAlone(parted.curvedAnew));
    warnOf("bolts_misplaced", parted.ofMisplacedBolts);
    cmdTellShortBars(parted.bars);
}

// What nothing else has told of
void tellOfLostJoints(const std::vector<model::FailedComponent_s>& failed, const model::objects::Parted_s& parted) {
    model::objects::LostJoints_s lost = model::objects::TakeLostJoints();
    // A lost pair is dropped if a failed component has either of its parts, or if the same pair
    // was told of as parted.
    std::erase_if(lost.pairs, [&](const std::pair<int, int>& pair) {
        const auto tells = [&pair](const model::FailedComponent_s& one) {
            const Ids_t parts = models().GetConnection(one.id).parts;
            return std::ranges::count(parts, pair.first) || std::ranges::count(parts, pair.second);
        };
        // The ids are put in ascending order before the comparison, so 9 and 4 match a lost pair
        // of 4 and 9. The lost pairs must have the smaller id first.
        const auto isSame = [&pair](const auto& other) { return std::pair<int, int>(std::minmax(other.one, other.other)) == pair; };
        return std::ranges::any_of(failed, tells) || std::ranges::any_of(parted.pairs, isSame);
    });
    std::vector<Ids_t> apart;
    for (const auto& [a, b] : lost.pairs) apart.push_back({a, b});
    const auto isToldOf = [&parted](int part) { return std::ranges::count(parted.hanging, part) > 0; };
    // One part already reported as hanging is enough to leave out the whole group.
    std::ranges::copy_if(lost.leftAlone, std::back_inserter(apart),
                         [&](const Ids_t& group) { return std::ranges::none_of(group, isToldOf); });
    warnOf("joints_lost", apart);
    // Both sources lead to the same message, so groups that tellOfGrid has shown are removed
    // first.
    std::erase_if(lost.ofBolts, [&](const Ids_t& parts) { return std::ranges::count(parted.ofMisplacedBolts, parts) > 0; });
    warnOf("bolts_misplaced", lost.ofBolts);
    if (lost.onPartedAnchors.empty()) return;
    msgShowWarning("anchors_parted", jointNamesOf(lost.onPartedAnchors));
    noteNamed("anchors_parted", eachAlone(lost.onPartedAnchors));
}

void tellOfStretched(const std::map<int, double>& members) {
    if (members.empty()) return;
    std::string all;
    std::vector<Ids_t> each;
    for (const auto& [id, longer] : members) {
        // The sign only picks the wording: -35 is told as shorter by 35.
        const std::string by = lengthText(std::abs(longer));
        all += (all.empty() ? "" : "; ") + jointNamesOf({id}) + ", " +
               tools::FormatText(msgGetText("info", longer > 0 ? "grid_longer" : "grid_shorter").c_str(), by.c_str());
        each.push_back({id});
    }
    msgShowWarning("members_stretched", all);
    noteNamed("members_stretched", each);
}

void tellOfLeftLoads(const std::map<int, Ids_t>& loads) {
    std::string all;
    // The heading stands first with no objects; the loop adds each load that it finds.
    std::vector<qzListLine_s> lines{{qzHeadingOfNamed("loads_left"), {}}};
    for (const auto& [id, parts] : loads) {
        const auto* const load = model::store::Db().Get<db_load_s>(id);
        // A load that is no longer in the store is passed over, and if none is left nothing is
        // shown.
        if (!load) continue;
        const std::string text = mopNameOfLoad(*load) + ", " + namesOf(parts) + ", " + placeOf(parts);
        all += (all.empty() ? "" : "; ") + text;
        lines[0].objects.push_back(id);
        lines.push_back({"    " + text, {id}});
    }
    if (all.empty()) return;
    msgShowWarning("loads_left", all);
    qzNameObjects(lines);
}

}  // namespace

void qzRegisterOperationReports() { models().SetOperationReport(qzReportOperationProblems); }

bool qzReportOperationProblems() {
    const auto failed = models().TakeFailedComponents();
    if (!failed.empty()) qzReportFailedComponents(failed);
    if (const Ids_t worse = model::objects::TakeWorsened(); !worse.empty()) tellOfWorse(worse);
    // Kept in a variable because two helpers need it: tellOfGrid shows it, and tellOfLostJoints
    // uses it to avoid telling the same twice.
    const model::objects::Parted_s parted = model::objects::TakeParted();
    tellOfGrid(parted);
    tellOfLostJoints(failed, parted);
    tellOfStretched(model::objects::TakeStretched());
    tellOfLeftLoads(model::objects::TakeLeftLoads());
    // Bound by position, so the names must follow the order of the members in what TakeChangedCuts
    // returns.
    const auto [missed, otherwise, drilled, inRows] = model::objects::TakeChangedCuts();
    warnOf("cuts_missing_part", eachAlone(missed));
    warnOf("cuts_otherwise", eachAlone(otherwise));
    warnOf("holes_between_edges", eachAlone(drilled));
    warnOf("holes_in_rows", eachAlone(inRows));
    cmdTellBaredStarters();
    cmdTellPartedRows();
    cmdTellCrampedLinks();
    const Ids_t locked = models().TakeModifiedLocked();
    if (!locked.empty()) qzReportModifiedLockedObjects(locked);
    // Only failed components and locked objects count as something to tell; the warnings in
    // between don't change the result.
    return !failed.empty() || !locked.empty();
}
