/*
 * Turns the conflicts of a shared model into text for users: a sentence for each, followed by
 * indented lines for the fields that differ. shrDescribeConflicts looks up each field in words,
 * which gives its label and tells whether its values are worth showing, while sentence() and
 * shown() format the parts. Fields that nobody sets by hand are left out, and a replacement with
 * nothing else to tell goes with them.
 */
#include "model/sharing/conflict_list.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/dstring.h"
#include "fundora/text.h"

namespace {

struct Word_s {
    std::string_view field;  // or what begins its name, up to a dot
    const char* label;       // null: nobody has set it himself
    bool hasValue = true;    // that users can read
};
// Several fields share a label on purpose: start, end, up, p and place all read as a position, and
// equal lines are later merged into one.
constexpr Word_s words[] = {{"name", "albl_Name"},
                            {"profile", "albl_Profile"},
                            {"material", "albl_Material"},
                            {"finish", "albl_Finish"},
                            {"group", "albl_Class"},
                            {"phase", "albl_Phase"},
                            {"lot", "albl_Lot"},
                            {"size", "albl_Size"},
                            {"grade", "albl_Grade"},
                            {"standard", "albl_Bolt_standard"},
                            {"length", "albl_Length"},
                            {"hole", "albl_Tolerance"},
                            {"radius", "albl_Radius"},
                            {"start", "albl_Position", false},
                            {"end", "albl_Position", false},
                            {"up", "albl_Position", false},
                            {"p", "albl_Position", false},
                            {"place", "albl_Position", false},
                            {"contour", "albl_Shape", false},
                            {"polygons", "albl_Shape", false},
                            {"parts", "albl_Parts", false},
                            {"main", "albl_Parts", false},
                            {"secondary", "albl_Parts", false},
                            {"secondaries", "albl_Parts", false},
                            {"partNumber", "albl_Part_numbering"},
                            {"assemblyNumber", "albl_Assembly_numbering"},
                            {"series", "albl_Assembly_numbering"},
                            {"number", nullptr},
                            {"assembly", nullptr},
                            {"kind", nullptr},
                            {"label", nullptr}};

// Rounds numbers to two decimals: 12.3456 becomes 1234.56, then 1235, then 12.35. Text that is no
// number stays as it is, and an empty value becomes a dash so that the arrow has something on both
// sides.
std::string shown(const std::string& value) {
    const auto number = tools::ReadNumber(value);
    if (value.empty()) return "-";
    return number ? tools::ShortestNumber(std::round(*number * 100) / 100) : value;
}

std::string sentence(const model::Conflict_s& one) {
    static constexpr const char* labels[] = {"albl_Conflict_replaced", "albl_Conflict_deleted_there", "albl_Conflict_deleted_here",
                                             "albl_Conflict_fallen"};
    // The kind of conflict is the index, so the labels must stand in the order of its enum, and a
    // new kind needs a label here.
    std::string text = diaGetLabelText(labels[one.what]);
    StdStringReplaceAll(text, "[OBJECT]", one.object);
    StdStringReplaceAll(text, "[USER]", one.writer.empty() ? diaGetLabelText("albl_Another_user") : one.writer);
    return text;
}

}  // namespace

std::string shrDescribeConflicts(const std::vector<model::Conflict_s>& conflicts) {
    std::string text;
    for (const model::Conflict_s& one : conflicts) {
        std::vector<std::string> lines;
        for (const auto& [name, ours, theirs] : one.fields) {
            // Only the part before the first dot is looked up: "start.x" is found as "start". A
            // name without a dot is taken whole.
            const auto known = std::ranges::find(words, std::string_view(name).substr(0, name.find('.')), &Word_s::field);
            const bool isWord = known != std::end(words);
            if (isWord && !known->label) continue;
            // An unknown field appears under its raw name, always with its values, so that no
            // difference is lost.
            std::string line = "    " + (isWord ? diaGetLabelText(known->label) : name);
            if (!isWord || known->hasValue) line += ": " + shown(ours) + " -> " + shown(theirs);
            // Changes in start.x and end.y give the same line without values, and it is shown
            // once.
            if (std::ranges::find(lines, line) == lines.end()) lines.push_back(line);
        }
        // Other kinds of conflict, such as a deleted object, are told even without lines.
        if (one.what == model::Conflict_s::Replaced && lines.empty()) continue;  // both have numbered it, say
        text += sentence(one) + "\n";
        for (const std::string& line : lines) text += line + "\n";
    }
    return text;
}
