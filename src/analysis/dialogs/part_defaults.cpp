/*
 * Gives a new analysis part its first properties and saves them. If asked and possible, it copies
 * the whole record the same physical part has among the part defaults, and stops there. Otherwise
 * layers of values are written over each other and the later one wins: the stored dialog values of
 * the part's kind, then an attribute file named on the part, then single attributes. For the ends,
 * the kind found by the library is weighed against the one the user set.
 */
#include "analysis/dialogs/part_defaults.h"

#include <string>

#include "analysis/design/design_tab.h"
#include "analysis/dialogs/part_record.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "dialogs/attributes/attribute_files.h"
#include "fundora/text.h"

namespace {

// The release codes of user-defined attributes: 0 connected, 1 pinned
void release(int part, const char* attribute, db_end_condition_s& end) {
    int code = -1;
    if (!models().GetAttribute(part, attribute, code) || (code != 0 && code != 1)) return;
    // Kind 0 makes the end a connection, even where a support was set before. The first four codes
    // stay 0; only the last two take the attribute's value.
    end.kind = 0;
    end.connection = {{0, 0, 0, 0, code, code}, {}};
}

// The library knows which ends stand on the ground, and gets what the user wants for such ends: the foot of a column is its start or its
// end, as it was drawn, and on another column it goes on.
db_end_condition_s endOf(const db_end_condition_s& found, const db_end_condition_s& own, const db_end_condition_s& other,
                         bool isUsersKind) {
    const int kind = isUsersKind ? own.kind : found.kind;
    // With found kind 1, own kind 0 and other kind 1, the result is the whole of other, so the
    // support's details follow the end that was found to need them.
    db_end_condition_s end = kind == own.kind ? own : kind == other.kind ? other : found;
    if (const db_end_condition_s& support = own.kind ? own : other; !end.kind && support.kind) {  // for the day when nothing is below it
        end.support = support.support;
        end.x = support.x;
        end.y = support.y;
    }
    return end;
}

bool copyFromDefaults(db_analysis_part_s& part) {  // what was set while no analysis model was active
    analysis::AnalysisModel_i* const defaults = analysis::Analysis_i::Get()->GetModelSet()->GetPartDefaults();
    const std::unique_ptr<coAnalysisPart_c> pattern = analysis::Analysis_i::Get()->NewPart();
    if (!defaults || defaults->GetId() == part.analysisModel || !pattern->Select(defaults->GetId(), part.part)) return false;
    db_analysis_part_s copy = pattern->Record();
    if (analysis::Analysis_i::Get()->IsGroundFound(pattern->GetId())) {  // it may have been built on since, or copied onto another part
        // Both ends are saved first, since copy.start is overwritten before copy.end is worked out
        // from it.
        const db_end_condition_s start = copy.start, end = copy.end;
        copy.start = endOf(part.start, start, end, false);
        copy.end = endOf(part.end, end, start, false);
    }
    // These four must stay those of the new part, or it would carry the identity and the model of
    // its pattern.
    copy.id = part.id;
    copy.state = part.state;
    copy.guid = part.guid;
    copy.analysisModel = part.analysisModel;
    part = std::move(copy);
    return true;
}

}  // namespace

bool adPartApplyDefaults(int id, bool fromDefaults) {
    const std::unique_ptr<coAnalysisPart_c> object = analysis::Analysis_i::Get()->NewPart();
    if (!object->Select(id)) return false;
    db_analysis_part_s& part = object->Record();
    const adPartKind_t* const kind = adPartKindOfPhysicalPart(part.part);
    if (!kind) return false;
    if (fromDefaults && copyFromDefaults(part)) return object->Modify();

    const db_analysis_part_s found = part;
    const dia_analysis_part_attr_t& stored = kind->stored;
    adPartWriteFields(stored, false, part);
    const db_end_condition_s start = part.start, end = part.end;
    // On a column a ticked support doesn't decide the kind, the library's finding does; a ticked
    // connection decides it on a column, too.
    const auto isUsersKind = [&](int isTicked, int isSupport) { return isTicked && !(isSupport && models().IsColumn(part.part)); };
    part.start = endOf(found.start, start, end, isUsersKind(stored.Support1Enable, stored.Support1));
    part.end = endOf(found.end, end, start, isUsersKind(stored.Support2Enable, stored.Support2));
    if (!stored.MemberAxisLocationEnable) part.memberAxis = found.memberAxis;
    if (found.analysisType == ANALYSIS_IGNORED && !stored.AnalysisClassTypeEnable) part.analysisType = ANALYSIS_IGNORED;
    vamDesignApplyStored(kind->extension, object.get());
    std::string set;
    if (models().GetAttribute(part.part, "AD_saved_prop", set); set == "0") {
        constexpr int ignored = 1;
        part.analysisType = ignored;
    } else if (!set.empty()) {
        // The file is read over a copy, so its values reach this part and the stored record of the
        // dialog stays as it is.
        dia_analysis_part_attr_t saved = kind->stored;
        if (diaReadDialogAttributeFile("dia_analysis_part_dialog", &saved, set.c_str(), kind->extension))
            adPartWriteFields(saved, true, part);
    }
    int value = 0;
    // The attribute counts from 0, the type codes from 1: 4 becomes code 5, the plain beam in the
    // dialog's class menu.
    if (models().GetAttribute(part.part, "AD_class_type", value)) adPartClassOfTypeCode(value + 1, part.analysisClass, part.analysisType);
    if (models().GetAttribute(part.part, "AD_builtup_mode", value) && value >= 0 && value <= 4) part.builtUpMode = value;
    if (std::string profile; models().GetAttribute(part.part, "AD_part_profile", profile)) part.profile = tools::Trimmed(profile);
    release(part.part, "AD_start_release", part.start);
    release(part.part, "AD_end_release", part.end);
    return object->Modify();
}
