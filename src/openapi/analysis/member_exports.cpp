/*
 * Reads a member into a flat record and writes one back. Selecting also gathers the sections, the
 * material and its design code from the model, while modifying passes on only what belongs to the
 * member, with the sections by name.
 */
#include "openapi/analysis/member_exports.h"

namespace {

using Model_t = analysis::AnalysisModel_i;

int selectMember(Model_t& model, dotAdMemberRecord& r) {
    AnalysisMember_c member;
    if (!model.GetMember(r.head.object.id, member)) return 0;
    // Each section record is emptied before it is filled, so nothing that the caller left in it
    // can remain.
    const auto write = [&model](const AnalysisMemberEnd_t& end, Vector_c& point, dotAdRestraint_t& release,
                                dotAdCrossSectionRecord& section) {
        point = end.point;
        dotAdWrite(release, end.release);
        section = {};
        dotAdFillCrossSectionRecord(model, end.section, section);
    };
    write(member.start, r.start, r.startRelease, r.startSection);
    write(member.end, r.end, r.endRelease, r.endSection);
    std::ranges::copy(member.v, r.values);
    dotWrite(r.label.prefix, member.label.text);
    r.label.number = member.label.number;
    r.extraFlag = member.extra.flag;
    dotWrite(r.extraText, member.extra.text);
    std::ranges::copy(member.extra.v, r.extraValues);
    r.material = {};
    r.designCode = {};
    // The material is looked up with the owner in the head as well as the member, so the caller
    // has to set that owner.
    const std::string material = model.GetMemberMaterial(r.head.owner.id, member.id);
    dotAdFillMaterialRecord(model, material, r.material);
    dotAdGetMaterialDesignCode(model, material, r.designCode);
    r.materialType = r.material.type;
    return 1;
}

// The member is built from the record alone, without reading the present one. Fields left empty
// therefore reach the model as empty, and a caller best starts from a selected record.
int modifyMember(Model_t& model, dotAdMemberRecord& r) {
    AnalysisMember_c member;
    member.id = r.head.object.id;
    member.label = {dotRead(r.label.prefix), r.label.number};
    member.start = {r.start, dotAdRead(r.startRelease), dotRead(r.startSection.name)};
    member.end = {r.end, dotAdRead(r.endRelease), dotRead(r.endSection.name)};
    std::ranges::copy(r.values, member.v.begin());
    member.extra.flag = r.extraFlag;
    member.extra.text = dotRead(r.extraText);
    std::ranges::copy(r.extraValues, member.extra.v.begin());
    return model.ModifyMember(member);
}

}  // namespace

int DotAnalysisExportSelectAnalysisMember(dotAdMemberRecord* record) { return dotAdServeModel(selectMember, record); }
int DotAnalysisExportModifyAnalysisMember(dotAdMemberRecord* record) { return dotAdServeModel(modifyMember, record); }
