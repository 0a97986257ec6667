/*
 * Compares the profiles and grades that came back from another program with those of the model,
 * after bringing both to the spelling of the catalogs. Changed profiles are gathered by part,
 * sorted into rows by design group or by equal text and equal proposal, and shown in the
 * optimisation dialog. Changed grades only become lines of text.
 */
#include "analysis/manager/imported_names.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "analysis/design/optimisation_results.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "base/messages/short_list.h"
#include "calvix/analysis.h"
#include "exchange/api/catalog_names.h"
#include "fundora/text.h"
#include "model/components/selected_parts.h"

namespace {

using Names_t = std::vector<std::string>;
using Renamed_t = analysis::ImportedChanges_s::Renamed_s;

constexpr char proposals[] = "diaAnalysisOptimisation";

// As our catalogs have them; empty: nobody else has changed it
Names_t changedTo(const Renamed_t& one, std::string (*asHere)(const std::string&)) {
    std::set<std::string> names;
    for (const std::string& name : one.there) names.insert(asHere(name));
    const bool isKnown = names == std::set{asHere(one.here)} || (!one.sent.empty() && names == std::set{asHere(one.sent)});
    return isKnown ? Names_t() : Names_t(names.begin(), names.end());
}

// The rows that the user reads
class Proposals_c {
public:
    explicit Proposals_c(const std::map<int, Names_t>& changed) {
        // The design groups are entered before any row is named. Their sets are still empty and so
        // differ from every proposal, which keeps a part without a group from landing in the row
        // of a group with the same text.
        for (const auto& [part, names] : changed)
            if (const std::string group = library().GetDesignGroup(part); !group.empty()) proposed.try_emplace(group);
        for (const auto& [part, names] : changed) {
            const std::string group = library().GetDesignGroup(part), row = group.empty() ? RowOf(part, names) : group;
            for (const std::string& name : names) Add(part, name, row);
        }
    }
    void AddRestOfGroups(const Ids_t& all, const std::map<int, Names_t>& changed) {
        for (const int part : all)
            if (const std::string group = library().GetDesignGroup(part);
                !group.empty() && proposed.contains(group) && !changed.contains(part))
                Add(part, "", group);
    }
    // A group's unchanged parts were added with an empty profile, which counts as one of its own:
    // a group with X and an unchanged part has two entries and is named in the note. The note
    // needs the dialog, so it is set only after the results are shown.
    void Show() const {
        vamOptimisationShowResults(parts, profiles, rows);
        Names_t several;
        for (const auto& [row, names] : proposed)
            if (names.size() > 1) several.push_back(row);
        const diaCurrentDialogScope_c shown{proposals};
        if (several.empty() || !shown) return;
        const std::string note = tools::FormatText(diaGetLabelText("albl_Several_profiles_in_file_note"), msgShortList(several).c_str());
        diaSetTextLabelText(proposals, "proposed_note", note.c_str());
        diaSetFieldAttributeFlag("proposed_note", diaFieldVisible, true);
    }

private:
    static analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }
    std::string RowOf(int part, const Names_t& names) {  // with others that become the same
        const std::string text = library().GetGroupText(part);
        const std::set<std::string> wanted(names.begin(), names.end());
        // Takes the first row that is new or already holds the same set. Parts of text T with X, X
        // and Y get the rows "T", "T" and "T (2)".
        for (int number = 1;; ++number) {
            const std::string row = number == 1 ? text : text + " (" + std::to_string(number) + ')';
            if (proposed.try_emplace(row, wanted).first->second == wanted) return row;
        }
    }
    void Add(int part, const std::string& profile, const std::string& row) {
        parts.push_back(part);
        profiles.push_back(profile);
        rows.push_back(row);
        proposed[row].insert(profile);
    }

    // The same index belongs together in all three lists; a part with two proposed names takes two
    // entries.
    Ids_t parts;
    Names_t profiles, rows;                                 // of these
    std::map<std::string, std::set<std::string>> proposed;  // by row
};

}  // namespace

// Answers the number of changed parts, without the unchanged ones that were added for their
// groups. The scope bears on these added parts only.
size_t analysisProposeImportedProfiles(analysis::AnalysisModel_i& model, const Ids_t& scope) {
    std::map<int, Names_t> changed;
    for (const Renamed_t& one : model.GetImportedChanges().profiles)
        if (Names_t names = changedTo(one, qz_catalog_profile); !names.empty()) changed[one.part] = std::move(names);
    if (changed.empty()) {
        if (diaIsDialogDisplayed(proposals)) diaDeleteKitDialog(proposals);  // those of an earlier file hold no more
        return 0;
    }
    Proposals_c rows(changed);
    rows.AddRestOfGroups(scope.empty() ? model.GetParts() : scope, changed);
    rows.Show();
    return changed.size();
}

std::string analysisListImportedGrades(analysis::AnalysisModel_i& model) {
    // Keyed by the text of the change, so parts with the same change share one line, and the lines
    // come out sorted.
    std::map<std::string, Ids_t> changes;
    for (const Renamed_t& one : model.GetImportedChanges().materials)
        if (const Names_t names = changedTo(one, qz_catalog_material); !names.empty())
            changes[one.here + " -> " + msgShortList(names)].push_back(one.part);
    std::string text;
    for (const auto& [change, parts] : changes) text += "- " + change + ": " + jointNamesOf(parts) + '\n';
    return text;
}
