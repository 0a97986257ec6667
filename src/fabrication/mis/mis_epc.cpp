// The EPC list: records of a keyword and a value in each line, by multi drawings. Parts that stand on none are left out.

#include <algorithm>
#include <cstdio>
#include <map>
#include <span>
#include <tuple>

#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "fabrication/mis/mis_values.h"
#include "fabrication/mis/mis_writers.h"
#include "fabrication/nc/nc_profile_names.h"
#include "fundora/conversion.h"
#include "fundora/text.h"
#include "misc/name_conversion.h"
#include "plana/drawings.h"
#include "plana/records/list_entry.h"

namespace {

constexpr int epcFormat = 19;

drawings::Drawings_i& theDrawings() { return *drawings::Drawings_i::Get(); }

// One part on a multi drawing. The record points into the list's own vector, so the list must
// outlive the rows and not change meanwhile.
struct EpcRow {
    const MisPartRecord* record = nullptr;
    std::string drawing;  // the multi drawing of its assembly
    int number = 0, phase = 0;
    bool isMain = false;

    bool IsOf(const EpcRow& other) const { return record->assembly == other.record->assembly; }
    // Asked only of neighbours within one assembly. Main parts are sorted first, so if the next is
    // a main part, this one is, too, and they count together even if their positions differ.
    bool CountsWith(const EpcRow& next) const {  // main parts do so, unless their marks only read the same
        return record->position == next.record->position ? record->number == next.record->number : next.isMain;
    }
};

// The sides are swapped for isMain, which puts main parts first within an assembly. Within a
// drawing a number belongs to one assembly mark, so the mark itself needs no comparing.
bool MisCompareEpcRows(const EpcRow& a, const EpcRow& b) {
    return std::tie(a.drawing, a.number, b.isMain, a.record->position, a.record->number) <
           std::tie(b.drawing, b.number, a.isMain, b.record->position, b.record->number);
}

// Must start at the first row of an assembly, where its main parts stand; the first row of another
// kind ends the count. Main parts in phases 1, 1 and 2 give 1: 2 and 2: 1.
std::map<int, int> MisCountPhases(std::span<const EpcRow> rows) {  // of the main parts at the beginning that share its assembly mark
    std::map<int, int> counts;
    for (const EpcRow& row : rows) {
        if (!row.isMain || !row.IsOf(rows[0])) break;
        ++counts[row.phase];
    }
    return counts;
}

// For each assembly mark on a multi drawing: the drawing, and which of its assemblies it is.
std::map<std::string, std::pair<std::string, int>> multiNumbers() {
    std::map<std::string, std::pair<std::string, int>> numbers;
    for (const int drawing : theDrawings().GetAllDrawingIds()) {
        // ReadDrawingEntry fills the entry, whose key is needed for the name below, so drawings
        // that can't be read are passed over.
        db_drawing_c_tag entry;
        if (theDrawings().GetDrawingKind(drawing) != drawings::KIND_MULTI || !theDrawings().ReadDrawingEntry(drawing, entry)) continue;
        const std::string name = theDrawings().GetDrawingMark(entry.key);
        int number = 0;
        // The first drawing that shows a mark keeps it. The number grows only when a mark is
        // really added, so repeated or already known marks leave no gaps: A, A, B get 1 for A and
        // 2 for B.
        for (const int object : theDrawings().GetModelObjects(drawing))
            if (const std::string mark = theDrawings().GetPositionText(object, 1);
                !mark.empty() && numbers.try_emplace(mark, name, number + 1).second)
                ++number;
    }
    return numbers;
}

class EpcList_c {
public:
    EpcList_c(const MisList_c& list, std::string& file) : file(file) {
        const auto numbers = multiNumbers();
        for (const MisPartRecord& record : list.Records()) {
            const auto found = numbers.find(record.assembly);
            if (found == numbers.end()) {
                // The list is const here, so these parts are counted in this class and not by the
                // list's own LeaveOut.
                std::printf("EPC warning: Part_id %d (part_pos: %s) has no multi number. Drawing not done? Part skipped.\n", record.part,
                            record.position.c_str());
                ++leftOut;
            } else
                rows.push_back(
                    {&record, found->second.first, found->second.second, models().GetPhaseOfObject(record.part), record.IsMain()});
        }
        // Rows that compare equal keep the order of the list, as the sort is stable. Write needs
        // this sorting, since it only looks at neighbours.
        std::ranges::stable_sort(rows, MisCompareEpcRows);
    }

    // Goes through the rows once and opens a drawing or an assembly where it differs from the row
    // before. Returns the sum of the counts written, or 0 with the file untouched if there are no
    // rows.
    int Write() {
        if (rows.empty()) return 0;
        qz_read_conversion_file(-1, epcFormat, profiles, "profile");
        qz_read_conversion_file(-1, epcFormat, materials, "material");
        // Written with Lines, so it doesn't raise the count of records; that starts at 2 instead.
        // The default grade given here is what "*" stands for in the members.
        Lines({"PARMS: 2063809928", "&V", "5.410", "P", "D", "&N", MisGetProjectText(1), MisGetProjectText(2), "Job Location", "0",
               "0.8125", defaultGrade, "4"});
        int running = 0;
        for (size_t i = 0; i < rows.size(); ++i) {
            const EpcRow& row = rows[i];
            const EpcRow *previous = i ? &rows[i - 1] : nullptr, *next = i + 1 < rows.size() ? &rows[i + 1] : nullptr;
            if (!previous || previous->drawing != row.drawing) Record({"&D", row.drawing, "MISC", "*", "0"});
            if (!previous || !previous->IsOf(row)) {
                // Row i is the first of its assembly, as MisCountPhases needs. The &S record says
                // how many phase lines follow, and these belong to it, so they aren't counted as
                // records.
                const std::map<int, int> phases = MisCountPhases(std::span(rows).subspan(i));
                Record({"&S", row.record->assembly, "*", std::to_string(phases.size())});
                for (const auto& [phase, count] : phases) Lines({std::to_string(phase), std::to_string(count), "*"});
            }
            ++running;
            // The order of the tests matters: next may be null at the last row, and CountsWith
            // makes sense only within one assembly.
            if (!next || !next->IsOf(row) || !row.CountsWith(*next)) {
                Member(row, running);
                members += std::exchange(running, 0);
            } else if (next->isMain != row.isMain) {
                Record({"&M", row.record->assembly, std::to_string(running), theDrawings().GetPartInfoText(row.record->part, 10), "0", "0",
                        "*", "*", "*", "0"});
                members += running;  // which go on into the next record
            }
        }
        // The closing record counts itself, hence the 1 added.
        Lines({"&H", std::to_string(members), std::to_string(records + 1)});
        return members;
    }
    int LeftOut() const { return leftOut; }

private:
    void Lines(std::initializer_list<std::string> lines) { file += MisJoin(lines, '\n') + "\n"; }
    void Record(std::initializer_list<std::string> lines) {
        Lines(lines);
        ++records;
    }

    // The material is converted before it is compared with the default grade, because the header
    // holds that grade in its final form.
    void Member(const EpcRow& row, int count) {
        const int part = row.record->part;
        std::string material = theDrawings().GetPartInfoText(part, 5), profile = NcProfileText(part);
        qz_convert_name(material, materials);
        qz_convert_name(profile, profiles);
        if (material == defaultGrade) material = "*";
        const double length = theDrawings().GetNetLength(part);
        // Metric lengths need one field, and the other two keep "0" and "*". Imperial ones are
        // split: 5 feet 3 1/2 inches give "5", "3" and "1/2", and without a fraction the "*"
        // stays.
        std::string size[3] = {tools::FormatText("%.2f", length), "0", "*"};
        if (conversion::get_use_imperial_units()) {
            int feet = 0, inches = 0, numerator = 0, denominator = 1;
            conversion::get_imperial_units(length, feet, inches, numerator, denominator);
            size[0] = std::to_string(feet);
            size[1] = std::to_string(inches);
            if (numerator) size[2] = std::to_string(numerator) + "/" + std::to_string(denominator);
        }
        Record({"&M", row.isMain ? row.record->assembly : row.record->position, std::to_string(count), profile, size[0], size[1], size[2],
                material, "*", "0"});
    }

    std::string& file;
    std::vector<EpcRow> rows;
    const std::string defaultGrade = conversion::getenv_imperial() ? "A36" : "S235JR";
    qz_conversion_table_t profiles, materials;
    int records = 2, members = 0, leftOut = 0;
};

}  // namespace

// Any row leads to at least one member, so 0 means that no part of the list stands on a multi
// drawing. Then only that message appears; otherwise a warning tells how many parts were left out.
int MisWriteEpcList(MisList_c& list, std::string& file) {
    EpcList_c epc(list, file);
    const int members = epc.Write();
    if (!members)
        msgShowByMode("dstv", "multi_numbering_has_to_be_set", msgPromptAndBell);
    else if (epc.LeftOut())
        msgShowMessageDialogWithArgument("mis_left_out", "dstv", "mis_parts_without_drawing", std::to_string(epc.LeftOut()), msgWarning);
    return members;
}
