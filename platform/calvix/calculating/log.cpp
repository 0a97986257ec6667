// Lines of the log, with the names that users know.

#include "calvix/calculating/warnings.h"

#include <algorithm>
#include <cstdlib>
#include <string>

#include "calvix/design.h"
#include "calvix/state.h"
#include "fundora/conversion.h"

namespace analysis {

// The other functions of this file write their lines through this one, directly or by warn. It
// needs an analysis, for the result of Get() is used at once.
void writeLog(const std::string& text) { Analysis_i::Get()->WriteLog(text, true); }

// Tells the user twice: as a line of the log and as a status of the model. Only the log line
// begins with WARNING, as the status has its number for that.
void warn(AnalysisModel_i& model, const std::string& text) {
    constexpr int aWarning = 801;
    writeLog("WARNING: " + text);
    model.AddStatus(aWarning, text);
}

// "NODE$4711" as a user finds it. withIds: also as a line of the log that shows the node when it is clicked
std::string withNodes(std::string text, const Frame_s& frame, bool withIds) {
    constexpr std::string_view token = "NODE$";
    for (size_t at = 0; (at = text.find(token, at)) != text.npos; at += token.size()) {
        // When the digits run to the end of the text, find_first_not_of gives npos, and min makes
        // that the text's length. The position is then usable for the replacement below.
        const size_t begin = at + token.size(), end = std::min(text.find_first_not_of("0123456789", begin), text.size());
        // The digits are the id of the node, and Node gives its index in the frame, or a negative
        // number if the frame lacks it.
        const int place = frame.Node(std::atoi(text.c_str() + begin));
        // An unknown node leaves its token in the text. The loop still steps past it, so it can't
        // go round forever.
        if (place < 0) continue;
        const Node_s& node = frame.nodes[static_cast<size_t>(place)];
        const auto length = [](double mm) { return conversion::Format("%.0f", mm); };
        // Users know a node by its number, which differs from the id in the token. The id appears
        // only behind "NodeId:".
        const std::string name = "node " + std::to_string(node.number);
        const std::string position = " (" + length(node.at.x) + ", " + length(node.at.y) + ", " + length(node.at.z) + ')';
        text.replace(at, end - at, name + position + (withIds ? " NodeId: " + std::to_string(node.id) : ""));
    }
    return text;
}

// "LOAD$-3" as a user knows it: load groups by their number, combinations by its negative
std::string withLoads(std::string text, AnalysisModel_i& model) {
    constexpr std::string_view token = "LOAD$";
    for (size_t at = 0; (at = text.find(token, at)) != text.npos; at += 1) {
        // The minus sign belongs to the id here, because combinations have negative ones.
        const size_t begin = at + token.size(), end = std::min(text.find_first_not_of("-0123456789", begin), text.size());
        const int id = std::atoi(text.c_str() + begin);
        LoadCombination_c combination;
        LoadGroup_s group;
        // Unlike an unknown node, an unknown load doesn't keep its token: it is written with an
        // empty name, as load group "".
        const std::string name = id < 0                          ? model.GetCombination(-id, combination) ? combination.name : ""
                                 : model.GetLoadGroup(id, group) ? group.name
                                                                 : "";
        text.replace(at, end - at, (id < 0 ? "load combination \"" : "load group \"") + name + '"');
    }
    return text;
}

// Limits that hold for a whole calculation go to the log alone. Those that concern certain parts
// are warnings that list them. Which materials occur is read from the notes, so they must come
// from the design of this same model.
void tellOfDesign(AnalysisModel_i& model, const DesignNotes_s& notes) {
    Ids_t composite;
    // The ids are those of the analysis records, but the list collects the building parts behind
    // them, for these are what the user can find. Ignored parts are left out, as nothing is
    // calculated for them.
    for (const int id : model.GetAnalysisParts())
        if (const auto* part = db().Get<db_analysis_part_s>(id); part && part->composite.on && part->analysisType != ANALYSIS_IGNORED)
            composite.push_back(part->part);
    if (!composite.empty()) warn(model, "these composite beams are calculated without their slabs, as steel alone:" + listOf(composite));
    if (model.GetAnalysisMethod() == P_DELTA)
        writeLog(
            "Second order (P-delta): axial forces act where the ends of members have gone, in each load combination by itself. Not "
            "counted: "
            "how members bow between their ends, unless they have inner nodes, and imperfections that aren't drawn as loads.");
    if (notes.hasSteel)
        writeLog(
            "Steel: elastic stresses; flexural buckling by EN 1993-1-1, 6.3.1, with bending by 6.3.3 and its greatest factors. Not "
            "checked: "
            "torsional buckling, as of angles, lateral-torsional and local buckling, deflections. Hollow profiles count as cold formed. "
            "Lengths that aren't typed are those between the places where a part is held; frames that sway need more.");
    // The 20 mm and 30 mm are plain text, tied to nothing here. Whoever changes these values in
    // the design has to change this line as well.
    if (notes.hasConcrete)
        writeLog(
            "Concrete: reinforcement along the parts by EN 1992-1-1, equal at opposite faces, for bending with axial force in all load "
            "cases. The middle of its bars lies 20 mm below the cover, which is 30 mm where the part names none. Not checked: shear, "
            "torsion, "
            "cracks, deflections. Its utilisation counts elastic stresses only.");
    if (notes.hasTimber) writeLog("Timber: elastic stresses only. Buckling is not checked.");
    // Comes from the design's own list, so it is told even when other concrete parts did get their
    // reinforcement.
    if (const Ids_t& bare = notes.withoutReinforcement; !bare.empty())
        warn(model, "these concrete parts get no reinforcement area, for they are no solid rectangles:" + listOf(bare));
}

}  // namespace analysis
