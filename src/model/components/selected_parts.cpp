/*
 * Connects the selected parts by the automatic rules and tells the user what was left undone.
 * jointAutoConnectSelection sends the selection through jointConnectableParts and makes the
 * components as one change; if that is kept, it gathers what the rules passed over, such as flat
 * bars, loose plates and ends at unselected parts or at other materials. tellAfterwards joins
 * these groups and the warnings of the components into one text and a list to pick from. The
 * remaining functions put parts and components into words, or make fittings for the selected
 * parts.
 */
#include "model/components/selected_parts.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <unordered_set>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/error_listener.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_scan.h"
#include "corpa/inquire/figures.h"
#include "corpa/members/axes.h"
#include "corpa/members/folded_plates.h"
#include "corpa/members/welded_frames.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/on_concrete.h"
#include "corpa/objects/other_materials.h"
#include "corpa/objects/unheld.h"
#include "corpa/records/component.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fenestra/commands.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"
#include "model/components/component_commands.h"
#include "model/components/fitting_joints.h"
#include "model/operations/selected_objects.h"
#include "model/operations/whole_change.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

bool mayConnectPartsOf(int component) {  // parts that another component has made
    switch (models().dbGetObjectType(component)) {
        case DB_JOINT: return optOptions_c::Get().GetBool("QZ_CONNECT_CONNECTION_PARTS_IN_AUTOCONNECTION");
        case DB_MACRO: return optOptions_c::Get().GetBool("QZ_CONNECT_MACRO_PARTS_IN_AUTOCONNECTION");
        default: return false;
    }
}

bool isOmitted(const db_part_s& part) {
    // The option counts as a piece of the name or as a wildcard pattern, and is held against the
    // first 80 characters of the name. The test for an empty option is needed because find
    // succeeds with an empty text, so that every part would be left out.
    const std::string omitted = optOptions_c::Get().GetString("QZ_OMITTED_PART_NAME_IN_AUTOCONNECTION"), name = part.name.substr(0, 80);
    return !omitted.empty() && (name.find(omitted) != std::string::npos || tool_match_wildcard(omitted.c_str(), name.c_str(), 0));
}

bool isPlate(const db_part_s& part) {
    int type = 0;
    catalogs::ProfileManager_i* profiles = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    // Without a profile manager, or for a profile that it doesn't know, the answer is no, and the
    // part is treated as a bar.
    return profiles && profiles->GetProfileType(part.profile, type) && (type == 5 || type == 51 || type == 52);
}

bool connectsPlates() { return optOptions_c::Get().GetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION"); }

// Or it ends at one alone, as the posts of a balustrade do under their rail, where nobody has joined it yet.
bool leadsFromPartToPart(int id) {
    constexpr double near = 20;
    Ids_t at[2];
    // Takes the first two points of the axis, one for each slot of at. The increment of end is
    // hidden in the erase_if call below, so code put after that call would see the next slot.
    for (int end = 0; const Vector_c& point : models().GetAxisPoints(id)) {
        if (end == 2) break;
        geometry::Extrema_c reach;
        reach.Add(geometry::ToGlobal(point));
        reach.Grow(near);
        at[end] = models().ObjectsInBox(reach);
        std::erase_if(at[end++], [&](int other) {
            db_part_s part;
            if (other == id || !models().ReadObjectRecord(other, DB_PART, part) || isPlate(part)) return true;
            const double away = model::objects::DistanceToBar(geometry::ToGlobal(point), other);  // a skew one fills little of its box
            // A distance that isn't finite doesn't rule the other part out; a measured one of more
            // than 20 does.
            return std::isfinite(away) && away > near;
        });
    }
    const bool isHeld = !models().GetBolts(id).empty() || !models().GetWelds(id).empty();
    // The ends must find different parts. While no bolt or weld holds the bar, one end may find
    // nothing: a post under its rail passes with an empty foot. Once it is held, both ends must
    // find a part.
    return at[0] != at[1] && (!isHeld || (!at[0].empty() && !at[1].empty()));
}

Ids_t heldTo(int plate) {  // by welds and bolts
    // Each part gets in once, however many connectors lead to it: two bolts and a weld to the same
    // beam give one entry. holdsOthers relies on this when it counts.
    Ids_t held;
    for (const Ids_t& connectors : {models().GetBolts(plate), models().GetWelds(plate)})
        for (const int connector : connectors)
            for (const int part : models().GetConnection(connector).parts)
                if (part != plate && !std::ranges::count(held, part)) held.push_back(part);
    return held;
}

bool holdsOthers(int plate) { return heldTo(plate).size() > 1; }  // as end plates do that somebody has made by hand

bool isHeldAlong(int bar) {  // as a crane rail is on its beam
    constexpr double near = 100;
    const std::vector<Vector_c> line = models().GetAxisPoints(bar);
    // One and the same part must lie within 100 of all axis points. A bar that touches its beam
    // with one end and leads away from it isn't held along it.
    return std::ranges::any_of(heldTo(bar), [&line](int part) {
        const auto isBeside = [part](const Vector_c& p) { return model::objects::DistanceToBar(geometry::ToGlobal(p), part) < near; };
        return std::ranges::all_of(line, isBeside);
    });
}

// Those that the user may have meant as braces, ties or treads: other plates are short, and lie on one part.
Ids_t flatBarsLeftOut(Ids_t ids) {
    constexpr double longest = 1000;
    // True means that the part needs no mention. The order matters: the record must have been read
    // before its father, contour and profile are looked at.
    std::erase_if(ids, [](int id) {
        db_part_s part;
        model::store::Value_t length;
        if (!models().ReadObjectRecord(id, DB_PART, part) || part.father || isOmitted(part) || !isPlate(part)) return true;
        // Plates with a contour are settled here: they stay in the list if they have no weld and
        // BarsWhereItLies finds something. The tests for flat bars below don't apply to them.
        if (!part.contour.empty()) return !models().GetWelds(id).empty() || model::objects::BarsWhereItLies(id).empty();
        if (holdsOthers(id) || isHeldAlong(id) || models().IsConcrete(id) || model::objects::IsOfOtherMaterial(id))
            return true;  // a wall is no flat bar
        // The report value must come as a double, as std::get throws for another type. A bar of
        // 1200 stays whatever its ends do, one of 800 if it leads from part to part.
        const bool isLong = models().GetReportValue(id, "LENGTH", length) && std::get<double>(length) > longest;
        return !isLong && !leadsFromPartToPart(id);
    });
    // With the option on, jointConnectableParts lets plates through, so the rules have had them
    // and none was left out.
    return connectsPlates() ? Ids_t() : ids;
}

Ids_t platesUnheld(Ids_t ids) {
    std::erase_if(ids, [](int id) {
        db_part_s part;
        return !models().ReadObjectRecord(id, DB_PART, part) || isOmitted(part) || !isPlate(part);
    });
    // What may hold a plate is taken from the selection at this moment, not from ids, which says
    // which plates are asked about.
    const Ids_t bars = jointConnectableParts(mopGetSelectedObjects());
    const std::unordered_set<int> chosen(bars.begin(), bars.end());
    return model::objects::UnheldPlates(ids, [&](int id) { return chosen.contains(id); });
}

std::map<std::string, Ids_t> connectedWithWarning(const Ids_t& components) {  // by what is wrong with them
    std::map<std::string, Ids_t> parts;
    for (const int id : components) {
        db_joint_c_tag joint;
        std::string reason = model::objects::ReasonOfStatus(id);
        // Components without a reason drop out here, and so do those whose record can't be read as
        // a joint.
        if (reason.empty() || !models().ReadObjectRecord(id, DB_JOINT, joint)) continue;
        // Callers put a colon and names behind the reason, so a full stop at its end has to go.
        if (reason.ends_with('.')) reason.pop_back();
        Ids_t& sharing = parts[reason];
        const int other = joint.secondaries.empty() ? 0 : joint.secondaries.front();  // of a detail a point
        // Names the first secondary if that is a part, else the main part. A second component with
        // the same reason and the same part adds nothing.
        const int part = models().dbGetObjectType(other) == DB_PART ? other : joint.main;
        if (!std::ranges::count(sharing, part)) sharing.push_back(part);
    }
    return parts;
}

// Timber that ends at steel or lies on it, else steel that does so at timber
Ids_t unheldAtOtherMaterial(const Ids_t& selected, const Ids_t& steel) {
    Ids_t others = mopOpenComponents(selected);
    std::erase_if(others, [](int id) { return !model::objects::IsOfOtherMaterial(id); });
    // Without other material in the selection the steel isn't asked about either.
    if (others.empty()) return {};
    Ids_t unheld = model::objects::Unheld(others, [](int id) { return !jointConnectableParts({id}).empty(); });
    // The steel gets its turn when all the other material is held, so one joint that is missing
    // isn't told from both of its sides.
    return unheld.empty() ? model::objects::Unheld(steel, model::objects::IsOfOtherMaterial) : unheld;
}

Ids_t largeLeaves(const Ids_t& parts) {  // a part of each
    const model::objects::PartedFrames_c known;
    Ids_t found;
    std::unordered_set<int> named, seen;
    for (const int id : parts) {
        const int assembly = models().GetAssemblyOf(id);
        // The leaf is tested for each part, the frame once for each assembly, since insert into
        // seen succeeds for the first of its parts alone. named then lets one part of each
        // assembly into the result.
        const bool isLarge = model::objects::IsOfLargeLeaf(id) || (seen.insert(assembly).second && model::objects::IsOfLargeFrame(id));
        if (isLarge && named.insert(assembly).second) found.push_back(id);
    }
    return found;
}

struct Left_s {  // by the rules
    Ids_t flats, onConcrete, atUnselected, atOtherMaterial, largeLeaves;
};

void select(const Ids_t& components) {  // with their parts: files and drawings of what is selected need the plates, too
    drSelection_t made;
    for (const int id : components) made.push_back({id, 0, sel_get_object_select_type(id)});
    selt_add_list(made, true);
}

constexpr size_t mostNamed = 5;  // in one sentence

// What a sentence doesn't name stands in a list, each line of which selects its part.
class LeftToUser_c {
public:
    void Add(const std::string& heading, const Ids_t& parts) {
        // One group of more than five is enough to show the whole list, with the smaller groups in
        // it. Five or fewer are all named in the sentence.
        hasMore |= parts.size() > mostNamed;
        // The heading carries all parts of its group, the lines below it one part each.
        lines.push_back({heading + ':', parts});
        for (const int part : parts) {
            const auto* const record = model::store::Db().Get<db_part_s>(part);
            geometry::Extrema_c box;
            const std::string place = models().GetExtrema(part, 3, box) ? ", " + model::inquire::PositionCode(box, true) : "";
            lines.push_back({"    " + jointNamesOf({part}) + (record ? ", " + record->profile : "") + place, {part}});
        }
    }
    void Show() const {  // else that of an earlier time closes
        qzShowObjectsInListDialog("left_unconnected", "albl_Left_unconnected", hasMore ? lines : std::vector<qzListLine_s>());
    }

private:
    std::vector<qzListLine_s> lines;
    bool hasMore = false;
};

void tellAfterwards(const model::objects::AutoConnected_s& connected, const Left_s& left) {
    if (!das_getcommandname()) msgClearPrompt();  // of tries after which another one came right: this tells what is left of them
    std::string text;
    LeftToUser_c list;
    const auto add = [&](const char* reason, const Ids_t& parts) {
        if (parts.empty()) return;
        std::string sentence = msgGetText("info", reason);
        // The heading is what stands before ": %s", so it must be cut off before the names are put
        // in. If the message has no such ending, rfind gives npos and the whole sentence becomes
        // the heading.
        list.Add(sentence.substr(0, sentence.rfind(": %s")), parts);
        size_t position = 0;
        msgPutArgument(sentence, position, jointNamesOf(parts));
        text += (text.empty() ? "" : ". ") + sentence;
    };
    add("no_component_by_rules", connected.unruled);
    add("no_connection_on_heads", connected.unframed);
    add("others_spliced_there", connected.crossed);
    add("held_by_hinge_alone", connected.hinged);
    add("left_unheld", connected.unheld);
    add("too_large_for_lorry", connected.tooLarge);
    add("leaf_too_large_for_lorry", left.largeLeaves);
    add("left_at_unselected", left.atUnselected);
    add("flat_bars_left_out", left.flats);
    add("left_at_other_material", left.atOtherMaterial);
    add("loose_on_concrete", left.onConcrete);
    // Components that were kept can have something wrong with them as well, so they are asked
    // together with the new ones.
    Ids_t components = connected.made;
    components.insert(components.end(), connected.kept.begin(), connected.kept.end());
    for (const auto& [reason, parts] : connectedWithWarning(components)) {
        text += (text.empty() ? "" : ". ") + reason + ": " + jointNamesOf(parts);
        list.Add(reason, parts);
    }
    list.Show();
    // The number of connections is told if there is nothing else to say. When nothing was made and
    // nothing is wrong, no message comes at all.
    if (text.empty() && !connected.made.empty()) msgShowInfoText("info", "connections_made", std::to_string(connected.made.size()));
    if (text.empty()) return;
    msgShowInfoRaw(text);
    msgTellWarningListener(text);
    logPrintf(1, "%s\n", text.c_str());
}

}  // namespace

std::string jointWarningsOf(const Ids_t& components) {
    std::string text;
    // The map sorts the reasons, so the same components give the same order. The text has no full
    // stop at its end, as tellAfterwards does it, too.
    for (const auto& [reason, parts] : connectedWithWarning(components))
        text += (text.empty() ? "" : ". ") + reason + ": " + jointNamesOf(parts);
    return text;
}

std::string jointPartsAndPlace(int component) {
    std::string text;
    // An empty piece adds no comma, so a part without position and name leaves no gap in the text.
    const auto add = [&](const std::string& piece) { text += (text.empty() || piece.empty() ? "" : ", ") + piece; };
    for (const int part : models().GetConnection(component).parts) {
        const auto valueOf = [&](const char* name) {
            model::Value_t value;
            // A value that is missing or isn't a text counts as empty.
            const auto* known = models().GetReportValue(part, name, value) ? std::get_if<std::string>(&value) : nullptr;
            return known ? *known : std::string();
        };
        add(std::string(tools::Trimmed(valueOf("PART_POS") + ' ' + valueOf("NAME"))));
    }
    const model::store::Object_s* row = model::store::Db().Find(component);
    // The place is left out if the row is gone or holds another kind of record; the names gathered
    // so far are still returned.
    if (const auto* fields = row ? dynamic_cast<const db_component_fields_s*>(row->record.get()) : nullptr) {
        geometry::Extrema_c at;
        at.Add(fields->frame[0]);
        add(model::inquire::PositionCode(at, true));
    }
    return text;
}

Ids_t jointConnectableParts(const Ids_t& ids) {
    const bool withPlates = connectsPlates();
    Ids_t parts;
    std::unordered_set<int> seen;  // who selects all has the assemblies, too
    const auto add = [&](int id, bool isMember) {
        db_part_s part;
        if (seen.contains(id) || !models().ReadObjectRecord(id, DB_PART, part) || isOmitted(part)) return;
        if (models().IsConcrete(id) || model::objects::IsOfOtherMaterial(id) || (!withPlates && isPlate(part))) return;
        // Members of a selected assembly count as meant, whoever made them. A part that was
        // selected by itself and made by a component needs the option for that kind of component.
        if (!isMember && part.father && !mayConnectPartsOf(part.father)) return;
        // Marked as seen after all tests have passed, not before: a part that was refused by
        // itself can still come in as a member of an assembly later in the loop.
        seen.insert(id);
        parts.push_back(id);
    };
    for (const int id : mopOpenComponents(ids)) {
        if (models().dbGetObjectType(id) != DB_ASSEMBLY)
            add(id, false);
        else
            for (const int member : models().GetAssemblyService()->GetAssemblyObjectsAll(id)) add(member, true);
    }
    return parts;
}

int jointAutoConnectSelection() {
    const jointKeepChosen_c chosen;  // what the user places next is no matter of the rules
    // Asks the same filter for a single part, so the rules and the messages agree on what can
    // carry another part.
    const auto maySupport = [](int part) { return !jointConnectableParts({part}).empty(); };
    const Ids_t selected = mopGetSelectedObjects();
    model::objects::AutoConnected_s connected;
    const bool isKept = mopChangeWhole("albl_Connecting_parts", [&] {
        connected = model::objects::ConnectAutomatically(jointConnectableParts(selected), maySupport);
        models().CommitChanges();
    });
    // connected may have been filled although the change wasn't kept, so nothing of it may be
    // selected, told or counted.
    if (!isKept) return 0;
    select(connected.made);
    // Loose plates join the parts that the rules left unheld, and so share their sentence.
    for (const int plate : platesUnheld(selected)) connected.unheld.push_back(plate);
    // Asked anew, as the parts are looked at in their state after the change.
    const Ids_t parts = jointConnectableParts(selected);
    const std::unordered_set<int> among(parts.begin(), parts.end());
    const auto isUnselected = [&](int id) { return !among.contains(id) && maySupport(id); };
    tellAfterwards(connected, {.flats = flatBarsLeftOut(selected),
                               .onConcrete = model::objects::LooseOnConcrete(parts),
                               .atUnselected = model::objects::Unheld(parts, isUnselected),
                               .atOtherMaterial = unheldAtOtherMaterial(selected, parts),
                               .largeLeaves = largeLeaves(parts)});
    return static_cast<int>(connected.made.size());
}

int jointCreateFittingJoints(const char*) {
    const Ids_t parts = mopGetSelectedObjects({SEL_PART, SEL_PART_INSIDE});
    // The result says whether there were parts to work on: it is 1 even when there was nothing to
    // fit and the warning came.
    if (!parts.empty() && !models().CreateFittings(parts)) msgShowWarning("nothing_to_fit");
    return !parts.empty();
}

std::string jointNamesOf(const Ids_t& parts) {
    std::string names;
    // Runs one step past mostNamed, so that a sixth part turns into the dots: seven parts give
    // five names and "…", five parts give just their names.
    for (size_t i = 0; i < parts.size() && i <= mostNamed; ++i) {
        db_part_s part;
        models().ReadObjectRecord(parts[i], DB_PART, part);
        names += (i ? ", " : "") + (i < mostNamed ? part.name + " " + std::to_string(parts[i]) : "…");
    }
    return names;
}
